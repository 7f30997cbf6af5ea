#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

// A bad message came from outside and can't be read: it is dropped, nothing else.
class BadMessage : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// One message between client and host: its group and action, the player it concerns, and a body that is read in the
// order in which it was written.
class CommandMessage {
public:
    CommandMessage() = default;
    CommandMessage(int group, int action, std::int64_t targetID = 0) : cmd_(group), action_(action), targetID_(targetID) {}

    void Reset() { *this = {}; }

    void PutCmd(int group) { cmd_ = group; }
    void PutAction(int action) { action_ = action; }
    void SetTargetID(std::int64_t player) { targetID_ = player; }
    int Cmd() const { return cmd_; }
    int Action() const { return action_; }
    std::int64_t TargetID() const { return targetID_; }

    void WriteInt(std::int32_t value) { writeNumber(static_cast<std::uint32_t>(value), 4); }
    void WriteByte(std::uint8_t value) { writeNumber(value, 1); }
    void WriteUShort(std::uint16_t value) { writeNumber(value, 2); }
    void WriteString(std::string_view text) { WriteBinary(text); }
    void WriteBinary(std::string_view bytes);

    // Reading past the end throws BadMessage.
    std::int32_t ReadInt() { return static_cast<std::int32_t>(readNumber(4)); }
    std::uint8_t ReadByte() { return static_cast<std::uint8_t>(readNumber(1)); }
    std::uint16_t ReadUShort() { return static_cast<std::uint16_t>(readNumber(2)); }
    std::string ReadString() { return std::string{ReadBinary()}; }
    std::string_view ReadBinary();  // lives as long as the message
    bool AtEnd() const { return position_ == body_.size(); }

    template <class Pb>
    void WritePb(const Pb& record)
    {
        WriteBinary(record.SerializeAsString());
    }

    // An empty body is an empty record.
    template <class Pb>
    void ReadPb(Pb& record)
    {
        const std::string_view bytes = AtEnd() ? std::string_view{} : ReadBinary();
        if (!record.ParseFromArray(bytes.data(), static_cast<int>(bytes.size())))
            throw BadMessage{"a record that doesn't decode"};
    }

    const std::string& body() const { return body_; }
    void setBody(std::string body) { body_ = std::move(body), position_ = 0; }

private:
    void writeNumber(std::uint32_t value, int bytes);
    std::uint32_t readNumber(std::size_t bytes);

    int cmd_ = 0;
    int action_ = 0;
    std::int64_t targetID_ = 0;
    std::string body_;
    std::size_t position_ = 0;
};

#pragma once

#include "net/CommandMessage.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Frames travel over a pipe: four bytes of length, one that names the kind, and the rest.
enum class FrameKind : std::uint8_t {
    Hello = 1,    // the client names the conversation that it wants to go on with, or none
    Welcome = 2,  // the host answers with the conversation's name
    Unknown = 3,  // the host doesn't know that conversation any more
    Message = 4,
    Confirm = 5,  // how many messages have come so far
    Ask = 6,      // wants a Confirm, to see whether the line still lives
    Goodbye = 7,
};

struct PipeFrame {
    FrameKind kind;
    std::string_view content;  // valid until the reader is fed again
};

std::string encodeFrame(FrameKind kind, std::string_view content = {});

// Cuts a stream into frames. Throws BadMessage at the first thing that can't be one: the line is then of no more use.
class FrameReader {
public:
    explicit FrameReader(std::size_t largest) : largest_(largest) {}
    void allow(std::size_t largest) { largest_ = largest; }

    void feed(std::string_view bytes);
    std::optional<PipeFrame> next();

private:
    std::size_t largest_;
    std::string buffer_;
    std::size_t position_ = 0;
};

// Puts numbers and blocks into a frame and takes them out again.
class FrameWriter {
public:
    FrameWriter& number(std::uint64_t value);
    FrameWriter& block(std::string_view bytes);
    std::string take(FrameKind kind) const { return encodeFrame(kind, content_); }

private:
    std::string content_;
};

class FrameFields {
public:
    explicit FrameFields(const PipeFrame& frame) : rest_(frame.content) {}

    std::uint64_t number();
    std::string block();
    std::string rest() const { return std::string{rest_}; }

private:
    std::string_view take(std::size_t size);

    std::string_view rest_;
};

std::string encodeMessage(const CommandMessage& message);
CommandMessage decodeMessage(const PipeFrame& frame);

/*
 * Turns messages and fields into frames and back, with all numbers lowest byte first. On the way
 * out a message gets 16 bytes of group, action and target before its body, and the frame's head
 * before that. On the way in FrameReader collects the stream however it was cut and hands out
 * whole frames as views into its buffer, which FrameFields or decodeMessage() take apart.
 */
#include "net/Frame.h"

namespace {

constexpr std::size_t headSize = 5;

void appendNumber(std::string& out, std::uint64_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i)
        out.push_back(static_cast<char>(value >> (8 * i)));
}

std::uint64_t numberFrom(std::string_view bytes)
{
    std::uint64_t value = 0;
    for (std::size_t i = 0; i < bytes.size(); ++i)
        value |= std::uint64_t{static_cast<unsigned char>(bytes[i])} << (8 * i);
    return value;
}

} // namespace

std::string encodeFrame(FrameKind kind, std::string_view content)
{
    std::string frame;
    frame.reserve(headSize + content.size());
    // The length leaves out the head. A message with a body of 3 bytes has a content of 19, and
    // its frame is 24 bytes long.
    appendNumber(frame, content.size(), 4);
    frame.push_back(static_cast<char>(kind));
    frame.append(content);
    return frame;
}

void FrameReader::feed(std::string_view bytes)
{
    // Frames already handed out are erased here and not in next(), which is why their content
    // stays valid until now.
    buffer_.erase(0, position_);
    position_ = 0;
    buffer_.append(bytes);
}

std::optional<PipeFrame> FrameReader::next()
{
    const std::string_view waiting = std::string_view{buffer_}.substr(position_);
    if (waiting.size() < headSize)
        return std::nullopt;
    const std::size_t size = numberFrom(waiting.substr(0, 4));
    const auto kind = static_cast<FrameKind>(waiting[4]);
    // Judged by the head alone, so a frame that is too large is refused before its content gathers
    // in the buffer.
    if (size > largest_)
        throw BadMessage{"a frame above the limit"};
    // Relies on the kinds being numbered without a gap.
    if (kind < FrameKind::Hello || kind > FrameKind::Goodbye)
        throw BadMessage{"a frame of no known kind"};
    // position_ hasn't moved, so the same head is read again when more has come.
    if (waiting.size() < headSize + size)
        return std::nullopt;
    position_ += headSize + size;
    return PipeFrame{kind, waiting.substr(headSize, size)};
}

FrameWriter& FrameWriter::number(std::uint64_t value)
{
    appendNumber(content_, value, 8);
    return *this;
}

FrameWriter& FrameWriter::block(std::string_view bytes)
{
    // Eight bytes of length here, unlike the four of a block in a message's body.
    number(bytes.size());
    content_.append(bytes);
    return *this;
}

std::string_view FrameFields::take(std::size_t size)
{
    if (size > rest_.size())
        throw BadMessage{"a frame that ends too early"};
    const std::string_view taken = rest_.substr(0, size);
    rest_.remove_prefix(size);
    return taken;
}

std::uint64_t FrameFields::number()
{
    return numberFrom(take(8));
}

std::string FrameFields::block()
{
    return std::string{take(number())};
}

std::string encodeMessage(const CommandMessage& message)
{
    std::string content;
    content.reserve(16 + message.body().size());
    appendNumber(content, static_cast<std::uint32_t>(message.Cmd()), 4);
    appendNumber(content, static_cast<std::uint32_t>(message.Action()), 4);
    appendNumber(content, static_cast<std::uint64_t>(message.TargetID()), 8);
    content.append(message.body());
    return encodeFrame(FrameKind::Message, content);
}

CommandMessage decodeMessage(const PipeFrame& frame)
{
    // A substr beyond the end would throw out_of_range, which those who catch BadMessage would
    // miss.
    if (frame.content.size() < 16)
        throw BadMessage{"a message without its head"};
    CommandMessage message{static_cast<int>(numberFrom(frame.content.substr(0, 4))), static_cast<int>(numberFrom(frame.content.substr(4, 4))),
                           static_cast<std::int64_t>(numberFrom(frame.content.substr(8, 8)))};
    message.setBody(std::string{frame.content.substr(16)});
    return message;
}

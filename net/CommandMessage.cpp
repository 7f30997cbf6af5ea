/*
 * Packs numbers and blocks into the body, lowest byte first on every machine, and reads them back
 * from position_ on. A block is its length in four bytes and then its bytes.
 */
#include "net/CommandMessage.h"

void CommandMessage::writeNumber(std::uint32_t value, int bytes)
{
    for (int i = 0; i < bytes; ++i)
        body_.push_back(static_cast<char>(value >> (8 * i)));
}

std::uint32_t CommandMessage::readNumber(std::size_t bytes)
{
    // Compares with what is left, which relies on position_ never passing the end of the body.
    if (body_.size() - position_ < bytes)
        throw BadMessage{"the body ends too early"};
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < bytes; ++i)
        value |= std::uint32_t{static_cast<unsigned char>(body_[position_ + i])} << (8 * i);
    position_ += bytes;
    return value;
}

void CommandMessage::WriteBinary(std::string_view bytes)
{
    writeNumber(static_cast<std::uint32_t>(bytes.size()), 4);
    body_.append(bytes);
}

std::string_view CommandMessage::ReadBinary()
{
    const std::size_t size = readNumber(4);
    if (body_.size() - position_ < size)
        throw BadMessage{"a block that is longer than the body"};
    const std::string_view bytes{body_.data() + position_, size};
    position_ += size;
    return bytes;
}

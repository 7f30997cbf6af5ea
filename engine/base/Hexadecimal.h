#pragma once

#include <span>
#include <string>
#include <string_view>

namespace engine {

// Bytes in hexadecimal, two small digits each: a fingerprint, a checksum.
inline std::string hexadecimal(std::span<const unsigned char> bytes)
{
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

} // namespace engine

#include "net/StreamCipher.h"

#include <array>
#include <charconv>
#include <cstdint>
#include <fmt/core.h>
#include <numeric>
#include <utility>

namespace {

// RC4: the same again gives the text back.
std::string mixed(std::string_view text, std::string_view key)
{
    std::array<std::uint8_t, 256> state;
    std::iota(state.begin(), state.end(), std::uint8_t{0});
    for (std::size_t i = 0, j = 0; i < state.size(); ++i) {
        j = (j + state[i] + static_cast<std::uint8_t>(key[i % key.size()])) % 256;
        std::swap(state[i], state[j]);
    }
    std::string result;
    std::size_t i = 0;
    std::size_t j = 0;
    for (const char letter : text) {
        i = (i + 1) % 256;
        j = (j + state[i]) % 256;
        std::swap(state[i], state[j]);
        result += static_cast<char>(static_cast<std::uint8_t>(letter) ^ state[(state[i] + state[j]) % 256]);
    }
    return result;
}

} // namespace

std::string enciphered(std::string_view text, std::string_view key)
{
    if (key.empty())
        return std::string{text};
    std::string result;
    for (const char letter : mixed(text, key))
        result += fmt::format("{:02x}", static_cast<std::uint8_t>(letter));
    return result;
}

std::string deciphered(std::string_view text, std::string_view key)
{
    if (key.empty())
        return std::string{text};
    std::string bytes;
    for (std::size_t i = 0; i < text.size(); i += 2) {
        const std::string_view pair = text.substr(i, 2);
        std::uint8_t byte = 0;
        if (pair.size() < 2 || std::from_chars(pair.data(), pair.data() + 2, byte, 16).ptr != pair.data() + 2)
            return {};
        bytes += static_cast<char>(byte);
    }
    return mixed(bytes, key);
}

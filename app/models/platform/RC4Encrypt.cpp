#include "app/models/platform/RC4Encrypt.h"

#include "launcher/Launcher.h"

#include <array>
#include <cstdint>
#include <fmt/core.h>
#include <numeric>
#include <utility>

std::string RC4Encrypt::Encrypt(std::string_view text)
{
    const std::string key = Launcher::setting("cipherKey");
    if (key.empty())
        return std::string{text};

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
        result += fmt::format("{:02x}", static_cast<std::uint8_t>(letter) ^ state[(state[i] + state[j]) % 256]);
    }
    return result;
}

/*
 * Turns a player's number into base-32 digits plus a check letter, and back; both directions run
 * checkOf over the same digits.
 */
#include "app/logic/player/InviteCode.h"

#include <cctype>

namespace {

constexpr std::string_view letters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
// Eleven digits of 5 bits and the check letter: 55 bits can't overflow the signed result.
constexpr std::size_t longest = 12;

// A wrong letter changes it, and so do two that have changed places.
char checkOf(std::string_view digits)
{
    std::size_t sum = 0;
    for (std::size_t i = 0; i < digits.size(); ++i)
        sum += (i + 1) * letters.find(digits[i]);
    return letters[sum % 31];
}

}

std::string inviteCode::of(std::int64_t player)
{
    std::string code;
    for (auto rest = static_cast<std::uint64_t>(player); rest > 0; rest /= letters.size())
        code.insert(code.begin(), letters[rest % letters.size()]);
    // 33 has the digits 1 and 1, so BB; the check is 1*1 + 2*1 = 3, letter D, which makes BBD.
    return code + checkOf(code);
}

std::int64_t inviteCode::playerOf(std::string_view code)
{
    std::string written;
    for (const char letter : code)
        if (letter != ' ' && letter != '-')
            written += static_cast<char>(std::toupper(static_cast<unsigned char>(letter)));
    // Foreign letters must be turned away first, since checkOf relies on find succeeding.
    if (written.size() < 2 || written.size() > longest || written.find_first_not_of(letters) != std::string::npos)
        return 0;
    const std::string_view digits = std::string_view{written}.substr(0, written.size() - 1);
    if (checkOf(digits) != written.back())
        return 0;
    std::int64_t player = 0;
    for (const char letter : digits)
        player = player * std::int64_t(letters.size()) + std::int64_t(letters.find(letter));
    return player;
}

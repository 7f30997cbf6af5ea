/*
 * Formats countdowns, strips names and messages of signs that would upset the display, and reads
 * dates. Texts are handled as UTF-8 bytes; withFewMarks decodes them through lettersOf to
 * recognise marks, while filterEmoji needs only the first byte of a character.
 */
#include "app/logic/general/TextRules.h"

#include "app/config/Text.h"
#include "app/logic/general/Letters.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <ctime>
#include <fmt/core.h>

std::string functionCommon::getTimeStringBySeconds(std::int64_t seconds)
{
    seconds = std::max<std::int64_t>(seconds, 0);
    const std::int64_t days = seconds / 86400;
    // Hours are cut at 24 because the days stand apart: 90061 seconds are 1 day and 01:01:01.
    const std::string time = fmt::format("{:02}:{:02}:{:02}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60);
    return days > 0 ? textOf("countdown_days", {{"days", days}, {"time", time}}) : time;
}

std::string functionCommon::KillSign(std::string text)
{
    // The sign goes first. Between marks it would split one heap into two, each small enough to
    // stay.
    std::erase(text, '%');
    return withFewMarks(std::move(text));
}

std::string functionCommon::withFewMarks(std::string text)
{
    static constexpr std::pair<char32_t, char32_t> marks[]{
        {0x300, 0x36F}, {0x483, 0x489},   {0x591, 0x5BD},   {0x610, 0x61A},   {0x64B, 0x65F},  {0xE34, 0xE3A},
        {0xE47, 0xE4E}, {0x1AB0, 0x1AFF}, {0x1DC0, 0x1DFF}, {0x20D0, 0x20FF}, {0xFE20, 0xFE2F}};
    constexpr int most = 3;  // on one letter: no script needs more
    const auto letters = lettersOf(text);
    // As many letters as bytes means plain ASCII, which has no such marks. Bytes that don't decode
    // are also returned untouched.
    if (!letters || letters->size() == text.size())
        return text;
    std::string kept;
    int heap = 0;
    std::size_t at = 0;
    for (const char32_t letter : *letters) {
        // The bytes that this letter takes in the text, so that the original can be copied piece
        // by piece.
        const std::size_t size = letter < 0x80 ? 1 : letter < 0x800 ? 2 : letter < 0x10000 ? 3 : 4;
        const bool isMark = std::ranges::any_of(marks, [letter](const auto& range) { return range.first <= letter && letter <= range.second; });
        // The count runs on past the limit, so the fourth mark and those after it go until another
        // letter starts afresh.
        heap = isMark ? heap + 1 : 0;
        if (heap <= most)
            kept.append(text, at, size);
        at += size;
    }
    return kept;
}

std::string functionCommon::filterEmoji(std::string text)
{
    std::string kept;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        // From 0xF0 on a byte begins a character of four bytes, as emoji mostly are. Shorter
        // characters pass unchanged.
        if (byte < 0xF0) {
            kept += text[i];
            continue;
        }
        kept += '*';
        // Skips the other three bytes, or as many as are left when the text breaks off.
        i += std::min<std::size_t>(3, text.size() - 1 - i);
    }
    return kept;
}

std::int64_t functionCommon::convertToSecondByTimeStr(std::string_view text)
{
    std::array<int, 6> numbers{};  // year, month, day, hours, minutes, seconds
    std::size_t count = 0;
    for (std::size_t i = 0; i < text.size() && count < numbers.size(); ++count) {
        while (i < text.size() && !std::isdigit(static_cast<unsigned char>(text[i])))
            ++i;
        // Leaves before the count rises, so trailing signs don't pass for another number.
        if (i == text.size())
            break;
        // The cap keeps a long row of digits from overflowing the int.
        for (; i < text.size() && std::isdigit(static_cast<unsigned char>(text[i])); ++i)
            numbers[count] = std::min(numbers[count] * 10 + (text[i] - '0'), 99999);
    }
    // A date alone will do: the hours, minutes and seconds stay 0, which is midnight.
    if (count < 3)
        return 0;
    std::tm time{};
    // std::tm counts years from 1900 and months from 0.
    time.tm_year = numbers[0] - 1900;
    time.tm_mon = numbers[1] - 1;
    time.tm_mday = numbers[2];
    time.tm_hour = numbers[3];
    time.tm_min = numbers[4];
    time.tm_sec = numbers[5];
    // timegm reads the fields as UTC, where mktime would apply the machine's time zone.
    return ::timegm(&time);
}

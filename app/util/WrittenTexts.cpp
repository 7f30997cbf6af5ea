/*
 * Checks, cleans, counts and splits texts as UTF-8 bytes, without decoding them to code points.
 * The top bits of a byte tell where a letter starts, so in well-formed text counting and splitting
 * keep letters whole.
 */
#include "app/util/WrittenTexts.h"

#include <algorithm>
#include <array>
#include <cctype>

namespace functionCommon {

namespace {

constexpr std::string_view blanks = " \t\n\v\f\r";

// Beside those of ASCII. Punctuation of other writings, and what looks like money.
constexpr std::array<std::string_view, 28> specialCharacters{
    "€", "¥",  "￡", "£",  "：", "；", "（", "）", "。", "，", "、", "？", "！", "“",
    "”", "】", "【", "｛", "｝", "—",  "～", "《", "》", "·",  "…",  "•",  "『", "』",
};

bool continuesLetter(char byte)
{
    return (byte & 0xC0) == 0x80;
}

bool beginsEmoji(char byte)
{
    // Lead bytes from 0xF0 open four-byte sequences, code points from U+10000 on; a three-byte
    // symbol such as U+2600 counts as plain text.
    return static_cast<unsigned char>(byte) >= 0xF0;
}

void replaceAll(std::string& text, std::string_view part, std::string_view replacement)
{
    // The search resumes behind what was put in, so a value that itself holds the part is not
    // replaced again.
    for (std::size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + replacement.size()))
        text.replace(at, part.size(), replacement);
}

}

Trimmed trimStr(const std::string& text)
{
    if (text.empty() || blanks.find(text.front()) != std::string_view::npos)
        return {false, text};
    return {true, text.substr(0, text.find_last_not_of(blanks) + 1)};
}

int calcCharCount(std::string_view text)
{
    return static_cast<int>(std::ranges::count_if(text, [](char byte) { return !continuesLetter(byte); }));
}

std::string ReplaceSpecialCharacters(std::string text)
{
    // Spaces stay, and so do bytes from 0x80 on, which belong to longer letters.
    std::erase_if(text, [](unsigned char byte) { return byte < 0x80 && (std::ispunct(byte) || std::iscntrl(byte)); });
    for (const std::string_view special : specialCharacters)
        replaceAll(text, special, "");
    return text;
}

std::vector<TextPart> splitStrByEmoji(const std::string& text)
{
    std::vector<TextPart> parts;
    for (std::size_t i = 0; i < text.size();) {
        std::size_t end = i + 1;
        while (end < text.size() && continuesLetter(text[end]))
            ++end;
        const bool isEmoji = beginsEmoji(text[i]);
        // Plain letters join the part before them, while each emoji opens its own: "ab😀😀c" gives
        // "ab", "😀", "😀", "c".
        if (isEmoji || parts.empty() || parts.back().isEmoji)
            parts.push_back({isEmoji, {}});
        parts.back().text += text.substr(i, end - i);
        i = end;
    }
    return parts;
}

std::string insertNumberToStr(std::string text, std::string value)
{
    replaceAll(value, "%%", "%");
    replaceAll(text, "%d", value);
    return text;
}

}

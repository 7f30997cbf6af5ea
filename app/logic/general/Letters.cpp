/*
 * Decodes UTF-8 into one code point a letter and gives up on the whole text at the first malformed
 * sequence.
 */
#include "app/logic/general/Letters.h"

std::optional<std::u32string> lettersOf(std::string_view text)
{
    std::u32string letters;
    for (std::size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i]);
        // The first byte tells the length. 0 marks bytes that can't begin a letter, such as a
        // continuation byte.
        const std::size_t length =
            first < 0x80                    ? 1
            : first >= 0xC2 && first < 0xE0 ? 2
            : first >= 0xE0 && first < 0xF0 ? 3
            : first >= 0xF0 && first < 0xF5 ? 4
                                            : 0;
        if (length == 0 || i + length > text.size())
            return std::nullopt;
        // The mask strips the length bits: 0xC3 leaves 3, and with 0xA9 after it the letter
        // becomes 0xE9.
        char32_t letter = length == 1 ? first : first & (0x7F >> length);
        for (std::size_t k = 1; k < length; ++k) {
            const auto next = static_cast<unsigned char>(text[i + k]);
            if ((next & 0xC0) != 0x80)
                return std::nullopt;
            letter = (letter << 6) | (next & 0x3F);
        }
        letters.push_back(letter);
        i += length;
    }
    return letters;
}

#pragma once

#include "app/logic/general/TextRules.h"

#include <string>
#include <string_view>
#include <vector>

// Texts that players write, before they are sent or shown. KillSign and filterEmoji stand in TextRules.
namespace functionCommon {

struct Trimmed {
    bool acceptable;  // neither empty nor begun with a blank
    std::string text;
};
Trimmed trimStr(const std::string& text);
int calcCharCount(std::string_view text);  // letters, whatever they take in bytes
std::string ReplaceSpecialCharacters(std::string text);  // none are left: for names

struct TextPart {
    bool isEmoji;
    std::string text;
};
std::vector<TextPart> splitStrByEmoji(const std::string& text);

// Puts the value at every "%d"; "%%" in it becomes "%".
std::string insertNumberToStr(std::string text, std::string value);

}

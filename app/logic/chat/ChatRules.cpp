/*
 * Takes the first line of a text through KillSign, some tests and then the word mask.
 */
#include "app/logic/chat/ChatRules.h"

#include "app/config/player/PlayerLT.h"
#include "app/logic/general/Letters.h"
#include "app/logic/general/TextRules.h"

namespace ChatRules {

std::string firstLine(const std::string& text)
{
    return text.substr(0, text.find_first_of("\r\n"));
}

std::string heard(const std::string& text)
{
    // Cutting comes first, so later lines don't count against longestText.
    const std::string line = functionCommon::KillSign(firstLine(text));
    if (line.size() > longestText || line.find_first_not_of(" \t") == std::string::npos || !lettersOf(line))
        return {};
    return PlayerLT::CheckLeachKeyWord(line).masked;
}

}

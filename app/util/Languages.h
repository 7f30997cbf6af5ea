#pragma once

#include "app/component/Language.h"

#include <span>
#include <string>
#include <string_view>

// The language changes more than the texts. Layouts are mirrored by their loader; engine::isRightToLeft()
// tells the few who must know.
namespace functionCommon {

// The code of the present language as two services for translations write it.
std::string_view getGoogleChatLanguageSubfix();
std::string_view getBaiduChatLanguageSubfix();

// By LanguageType: what an alliance may choose as its own, as those write it who speak it.
std::span<const std::string_view> getAllianceLanguage();

}

/*
 * Looks up the present locale in a small table and hands out the code that each translation
 * service expects. The names of the alliance languages are a separate, fixed list.
 */
#include "app/util/Languages.h"

#include "app/config/Text.h"

#include <algorithm>
#include <array>

namespace functionCommon {

namespace {

struct Codes {
    std::string_view locale;
    std::string_view first;
    std::string_view second;
};
constexpr std::array codes{
    Codes{"en_us", "en", "en"},
    Codes{"arab", "ar", "ara"},
    Codes{"zh_cn", "zh-CN", "zh"},
    Codes{"cht", "zh-TW", "cht"},
};

const Codes& codesNow()
{
    const auto found = std::ranges::find(codes, locale(), &Codes::locale);
    // An unlisted locale gets the first row, so English must stay there.
    return found == codes.end() ? codes.front() : *found;
}

}

std::string_view getGoogleChatLanguageSubfix()
{
    return codesNow().first;
}

std::string_view getBaiduChatLanguageSubfix()
{
    return codesNow().second;
}

std::span<const std::string_view> getAllianceLanguage()
{
    // The position is the key: a name inserted in the middle would shift all those after it. Being
    // static, the list outlives the returned span.
    static constexpr std::array<std::string_view, 23> names{
        "English", "中文",  "Français", "Italiano", "Deutsch",    "Español", "Nederlands", "Русский",  "한국어",     "日本語", "Magyar", "Português",
        "العربية", "Norsk", "Polski",   "Türkçe",   "Українська", "Română",  "Български",  "繁體中文", "Tiếng Việt", "ไทย",    "فارسی",
    };
    return names;
}

}

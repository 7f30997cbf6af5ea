/*
 * Settles the game's language and applies it. The choice lies in the preferences; if there is
 * none, the device's language is mapped to one of four and stored at once, so later starts no
 * longer follow the device. setGameLanguage turns the number into a locale, and the writing
 * direction and the typesetter's language follow from that. inOwnDirection relies on the direction
 * set there.
 */
#include "app/component/Language.h"

#include "app/config/Text.h"
#include "engine/Device.h"
#include "engine/Preferences.h"
#include "engine/layout/Layout.h"
#include "engine/text/ShapedText.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr auto languageKey = "SystemLanguage";

LanguageType languageOfDevice()
{
    const std::string language = engine::deviceLanguage();
    if (language.starts_with("ar"))
        return LanguageType::ARABIC;
    // Must precede the test for "zh" alone, which would turn both into CHINESE.
    if (language == "zh-tw" || language == "zh-hk")
        return LanguageType::TraditionalChinese;
    return language.starts_with("zh") ? LanguageType::CHINESE : LanguageType::ENGLISH;
}

std::string_view localeOf(int language)
{
    switch (language) {
    case LanguageType::CHINESE: return "zh_cn";
    case LanguageType::ARABIC: return "arab";
    case LanguageType::TraditionalChinese: return "cht";
    default: return "en_us";
    }
}

} // namespace

int functionCommon::getGameLanguage()
{
    if (!engine::preferences().has(languageKey))
        engine::preferences().set(languageKey, int{languageOfDevice()});
    return static_cast<int>(engine::preferences().integer(languageKey));
}

void functionCommon::keepGameLanguage(LanguageType language)
{
    engine::preferences().set(languageKey, int{language});
}

void functionCommon::setGameLanguage(std::optional<int> language)
{
    setLocale(localeOf(language ? *language : getGameLanguage()));
    engine::setRightToLeft(locale() == "arab");
    engine::Typesetter::setLanguage(locale() == "cht" ? "zh-tw" : "zh-cn");
    engine::forgetLayouts();
}

std::string functionCommon::inOwnDirection(const std::string& sentence)
{
    constexpr auto rightToLeftMark = "\u200F", leftToRightMark = "\u200E";
    // In UTF-8, lead bytes D6 to DF cover U+0580 to U+07FF: U+0627 is D8 A7. Bytes that continue a
    // letter end at BF, so they never match. The parameter is unsigned because a signed char would
    // be negative here.
    const auto isArabicOrHebrew = [](unsigned char byte) { return byte >= 0xD6 && byte <= 0xDF; };  // the first of a letter's two
    if (engine::isRightToLeft() && !sentence.empty())
        return rightToLeftMark + sentence;
    return std::ranges::any_of(sentence, isArabicOrHebrew) ? leftToRightMark + sentence : sentence;
}

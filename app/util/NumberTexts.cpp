/*
 * Writes numbers for the screen: whole with grouped digits, shortened with a unit, as a percentage
 * or half hidden. numberText makes the plain digits that most of the others build on. The three
 * short forms differ only in the ShortForm they give to shortened, and units chooses the signs by
 * language.
 */
#include "app/util/NumberTexts.h"

#include "app/config/Text.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace functionCommon {

namespace {

std::size_t decimalsOf(const std::string& text)
{
    const std::size_t point = text.find('.');
    return point == std::string::npos ? 0 : text.size() - point - 1;
}

struct Unit {
    double size;
    const char* sign;
};

// Chinese counts in ten thousands and their square.
bool isChinese()
{
    return locale() == "zh_cn" || locale() == "cht";
}

// The largest first.
std::vector<Unit> units(bool hasCapitals = false)
{
    if (isChinese())
        return locale() == "cht" ? std::vector<Unit>{{1e8, "億"}, {1e4, "萬"}} : std::vector<Unit>{{1e8, "亿"}, {1e4, "万"}};
    return hasCapitals ? std::vector<Unit>{{1e9, "B"}, {1e6, "M"}, {1e3, "K"}} : std::vector<Unit>{{1e9, "b"}, {1e6, "m"}, {1e3, "k"}};
}

struct ShortForm {
    std::size_t longestPlain;  // so many characters a number may have before its smallest unit is used
    bool hasCapitals = false;  // and always a decimal: "1.0K"
};

std::string shortened(double number, const ShortForm& form)
{
    const std::string plain = numberText(number);
    const std::vector<Unit> all = units(form.hasCapitals);
    const auto unit = std::ranges::find_if(all, [&](const Unit& one) { return std::abs(number) >= one.size; });
    // Only the smallest unit respects the permitted length, and only for positive numbers. With a
    // limit of 4, 1234 stays plain, 12345 becomes "12.3k" and -1234 becomes "-1.2k".
    if (unit == all.end() || (unit->size == all.back().size && number > 0 && plain.size() <= form.longestPlain))
        return grouped(plain);
    const double value = number / unit->size;
    if (isChinese())
        return numberText(functionCommon::round(value, 1)) + unit->sign;
    const std::string text = numberText(value);
    // A single decimal or none stays as it is, so 12000 gives "12k"; with capitals it would be
    // "12.0K".
    return (decimalsOf(text) > 1 || form.hasCapitals ? fmt::format("{:.1f}", value) : text) + unit->sign;
}

}

std::string numberText(double number)
{
    // Fourteen significant digits hide binary noise, so 0.1 + 0.2 reads "0.3". From 1e14 on the
    // text has an exponent.
    return fmt::format("{:.14g}", number);
}

std::string convertkDecimalStyle(std::int64_t number)
{
    return grouped(std::to_string(number));
}

std::string convertkDecimalStyle(double number)
{
    return grouped(numberText(number));
}

std::string convertNumberToK(double number)
{
    return shortened(number, {4});
}

std::string convertNumberWithUnit(double number)
{
    return shortened(number, {5});
}

std::string convertNumberToKEx(double number)
{
    return shortened(number, {3, true});
}

std::string convertSousandToK(double number)
{
    const Unit unit = units().back();
    // The last unit is the smallest one, a thousand or in Chinese ten thousand; the limit is the
    // same for both.
    return number > 99999 ? numberText(round(number / unit.size)) + unit.sign : numberText(number);
}

std::string convertPercent(double fraction, std::optional<int> decimals)
{
    const double percent = fraction * 100;
    if (decimals)
        return fmt::format("{:.{}f}%", percent, *decimals);
    const std::string text = numberText(percent);
    // Without a fixed count at most two decimals remain: 0.125 gives "12.5%", 0.12346 gives
    // "12.35%".
    return (decimalsOf(text) > 2 ? fmt::format("{:.2f}", percent) : text) + "%";
}

double round(double value, int decimals)
{
    const double scale = std::pow(10, decimals);
    // Halves go up, below zero too: -2.5 becomes -2.
    return std::floor(value * scale + 0.5) / scale;
}

std::string convertNumberToUnknownnumber(std::int64_t count)
{
    if (count <= 0)
        return "0";
    std::string text = std::to_string(count);
    text.replace(0, (text.size() + 1) / 2, (text.size() + 1) / 2, '?');
    return text;
}

}

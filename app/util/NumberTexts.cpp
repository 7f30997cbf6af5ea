#include "app/util/NumberTexts.h"

#include <fmt/format.h>

#include <cmath>

namespace functionCommon {

namespace {

// Groups the digits before the point in threes.
std::string grouped(std::string text)
{
    const std::size_t first = text.starts_with('-') ? 1 : 0;
    std::size_t end = text.find('.');
    if (end == std::string::npos)
        end = text.size();
    while (end > first + 3) {
        end -= 3;
        text.insert(end, ",");
    }
    return text;
}

std::size_t decimalsOf(const std::string& text)
{
    const std::size_t point = text.find('.');
    return point == std::string::npos ? 0 : text.size() - point - 1;
}

struct ShortForm {
    std::size_t longestPlain;  // so many characters a number may have before it is given in thousands
    bool alwaysDecimal;
    const char* letters;       // thousands, millions, billions
};

std::string shortened(double number, const ShortForm& form)
{
    if (std::abs(number) < 1000)
        return numberText(number);
    const std::string plain = numberText(number);
    const int power = std::abs(number) >= 1e9 ? 3 : std::abs(number) >= 1e6 ? 2 : 1;
    if (power == 1 && number > 0 && plain.size() <= form.longestPlain)
        return grouped(plain);
    const double value = number / std::pow(1000, power);
    const std::string text = numberText(value);
    return (form.alwaysDecimal || decimalsOf(text) > 1 ? fmt::format("{:.1f}", value) : text) + form.letters[power - 1];
}

}

std::string numberText(double number)
{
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
    return shortened(number, {4, false, "kmb"});
}

std::string convertNumberWithUnit(double number)
{
    return shortened(number, {5, false, "kmb"});
}

std::string convertNumberToKEx(double number)
{
    return shortened(number, {3, true, "KMB"});
}

std::string convertSousandToK(double number)
{
    return number > 99999 ? numberText(round(number / 1000)) + "k" : numberText(number);
}

std::string convertPercent(double fraction, std::optional<int> decimals)
{
    const double percent = fraction * 100;
    if (decimals)
        return fmt::format("{:.{}f}%", percent, *decimals);
    const std::string text = numberText(percent);
    return (decimalsOf(text) > 2 ? fmt::format("{:.2f}", percent) : text) + "%";
}

double round(double value, int decimals)
{
    const double scale = std::pow(10, decimals);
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

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Numbers as the player reads them.
namespace functionCommon {

std::string convertkDecimalStyle(std::int64_t number);  // 1,234,567
std::string convertkDecimalStyle(double number);        // 1,234.5
inline std::string convertkDecimalStyle(int number)
{
    return convertkDecimalStyle(std::int64_t{number});
}

// Short forms. They differ in where they begin: "10k" from 10,000, "100k" from 100,000, "1.0K" from 1,000.
std::string convertNumberToK(double number);
std::string convertNumberWithUnit(double number);
std::string convertNumberToKEx(double number);
std::string convertSousandToK(double number);  // 457k, without decimals, from 100,000

// 0.125 is "12.5%". Without `decimals` as many as it takes, two at most.
std::string convertPercent(double fraction, std::optional<int> decimals = {});
double round(double value, int decimals = 0);  // a half goes up
std::string convertNumberToUnknownnumber(std::int64_t count);  // "???45": what a scout could see of 12,345

// A number in its shortest form: "2000", "0.07".
std::string numberText(double number);

}

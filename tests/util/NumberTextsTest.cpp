/*
 * Compares the written forms of numbers with what players should read, first in English and then
 * in languages that count in ten thousands. The locale is shared by the whole program, so the
 * second case sets it before each group and puts English back at the end.
 */
#include "app/config/Text.h"
#include "app/util/NumberTexts.h"

using namespace functionCommon;

TEST_CASE("numbers are written as the player reads them")
{
    struct {
        std::string written, expected;
    } const cases[] = {
        {convertkDecimalStyle(std::int64_t{1234567}), "1,234,567"},
        {convertkDecimalStyle(std::int64_t{-123}), "-123"},
        {convertkDecimalStyle(std::int64_t{-1000}), "-1,000"},
        {convertkDecimalStyle(1234.5), "1,234.5"},
        {convertNumberToK(999), "999"},
        {convertNumberToK(9999), "9,999"},
        {convertNumberToK(10000), "10k"},
        {convertNumberToK(12345), "12.3k"},
        {convertNumberToK(-1500), "-1.5k"},
        {convertNumberToK(2e9), "2b"},
        {convertNumberWithUnit(99999), "99,999"},
        {convertNumberWithUnit(456789), "456.8k"},
        {convertNumberWithUnit(5000000), "5m"},
        {convertNumberToKEx(999), "999"},
        {convertNumberToKEx(1000), "1.0K"},
        {convertSousandToK(456789), "457k"},
        {convertPercent(0.07), "7%"},
        {convertPercent(0.456789), "45.68%"},
        {convertPercent(0.5, 1), "50.0%"},
        {convertNumberToUnknownnumber(12345), "???45"},
    };
    for (const auto& each : cases)
        CHECK(each.written == each.expected);
    // A half goes up here, where the C library's round would give -3; the qualified name keeps the
    // two apart.
    CHECK(functionCommon::round(-2.5) == -2);
}

TEST_CASE("large numbers are counted as the language does")
{
    setLocale("zh_cn");
    CHECK(convertNumberWithUnit(99999) == "99,999");
    CHECK(convertNumberWithUnit(456789) == "45.7万");
    // 120040 is 12.004 ten thousands, and the zero after rounding to one place is dropped.
    CHECK(convertNumberWithUnit(120040) == "12万");
    CHECK(convertNumberToKEx(9999) == "9,999");
    CHECK(convertNumberToKEx(50000) == "5万");
    CHECK(convertSousandToK(456789) == "46万");
    setLocale("cht");
    CHECK(convertNumberToK(2.5e8) == "2.5億");
    setLocale("en_us");
}

/*
 * Checks the small helpers that turn times, dates, names, qualities, mails and directions into
 * what the player sees. Most cases are pairs of a written and an expected text. The time zone and
 * the page language belong to the whole process, so the tests that change them put them back
 * before they end.
 */
#include "app/logic/mail/MailRules.h"
#include "app/util/NodeEffects.h"
#include "app/util/Quality.h"
#include "app/util/TimeTexts.h"
#include "app/util/WrittenTexts.h"
#include "app/views/mail/MailKinds.h"
#include "app/views/main/PhoneServices.h"
#include "launcher/Launcher.h"

#include <cstdlib>
#include <ctime>

using namespace functionCommon;

TEST_CASE("times are written as the player reads them")
{
    // The server's dates are in UTC and shown in local time, so the cases with a time of day
    // expect the process to run in UTC.
    constexpr std::int64_t day = 86400;
    struct {
        std::string written, expected;
    } const cases[] = {
        {getTimeStringBySeconds(0), "00:00:00"},
        {getTimeStringBySeconds(day), "1d 00:00:00"},
        {getTimeStringBySeconds(day, TimeForm::Rough), "1d 0h"},
        {getTimeStringBySeconds(day + 3660, TimeForm::Minutes), "1d 1h 01"},
        {getTimeStringBySeconds(3599, TimeForm::Battle), "59:59"},
        {getTimeStringBySeconds(3600, TimeForm::Battle), "01:00:00"},
        {convertToDataByTimeStr("2016-05-03 09:07:05"), "2016-05-03"},
        {convertToDataByTimeStr("2016-05-03 09:07:05", DateForm::Moment), "05/03 09:07:05"},
        {convertToDataByTimeStr("2016-05-03 09:07:05", DateForm::Minutes), "09:07"},
        {convertToDataByTimeStr("2000-01-01"), "2000-01-01"},
        {convertToHourDataByTimeStr("2016-05-03 12"), "12:0:0"},
        {convertTimeToTimeBeforeString(0), "just now"},
        {convertTimeToTimeBeforeString(59), "59 s ago"},
        {convertTimeToTimeBeforeString(day - 1), "23 h ago"},
        {convertTimeToTimeAfterString(day), "in 1 d"},
    };
    for (const auto& each : cases)
        CHECK(each.written == each.expected);
}

TEST_CASE("the server's dates are shown by the player's own clocks")
{
    const char* const zone = std::getenv("TZ");
    // Copied before setenv, which may make the old pointer useless; afterwards zone just tells
    // whether there was a value.
    const std::string before = zone ? zone : "";
    ::setenv("TZ", "EAST-9", 1);
    ::tzset();
    // In this notation EAST-9 lies nine hours ahead of UTC, so 19:07 becomes 04:07 on the next
    // day.
    CHECK(convertToDataByTimeStr("2016-05-03 19:07:05") == "2016-05-04");
    CHECK(convertToDataByTimeStr("2016-05-03 19:07:05", DateForm::Minutes) == "04:07");
    CHECK(convertToDataByTimeStr("2000-01-01") == "2000-01-01");
    // Seconds are counted in UTC whatever the zone; read as local time, this would be 54000.
    CHECK(convertToSecondByTimeStr("1970-01-02 00:00:00") == 86400);
    zone ? ::setenv("TZ", before.c_str(), 1) : ::unsetenv("TZ");
    ::tzset();
}

TEST_CASE("a date is told by the clocks of the channel's area")
{
    // Without a page language there is no other area and therefore no result. With "2" the clock
    // goes back an hour, here across midnight into the day before.
    CHECK(!TransitionTimeStr("2016-05-03 00:30:00"));
    Launcher::setSetting("pagelanguage", "2");
    CHECK(TransitionTimeStr("2016-05-03 00:30:00") == "2016-05-02 23:30:00");
    CHECK(!TransitionTimeStr("soon"));
    Launcher::setSetting("pagelanguage", "");
}

TEST_CASE("what players write is cleaned")
{
    // A blank in front makes the name unacceptable, while blanks at the end are cut off.
    CHECK(!trimStr("  Anna").acceptable);
    CHECK(trimStr("Anna \t").text == "Anna");
    CHECK(!trimStr("").acceptable);
    // Characters are counted, not bytes, of which there are nine here.
    CHECK(calcCharCount("城堡城") == 3);
    CHECK(ReplaceSpecialCharacters("A·n_n(a) 1。") == "Anna 1");
    CHECK(insertNumberToStr("%d of %d", "5%%") == "5% of 5%");
    const auto parts = splitStrByEmoji("😀x城😀");
    // The parts are read by index below, so a wrong count has to stop the test.
    REQUIRE(parts.size() == 3);
    CHECK(parts[1].text == "x城");
    CHECK(parts[2].isEmoji);
}

TEST_CASE("quality follows the object or the colour")
{
    constexpr int green = 42000;
    CHECK(getQualityFrame({}, Colors::ORANGE) == "frame_orange");
    CHECK(getQualityFrame(green, Colors::ORANGE) == "frame_green");
    // For these frames the colour wins over the object, the other way round than in
    // getQualityFrame above.
    CHECK(getPVEQualityFrame(green, Colors::BLUE) == "frame_pve_blue");
    CHECK(getPVEQualityFrame({}, Colors::RED) == "frame_pve_white");
    CHECK(getQualityName({}) == "White");
}

TEST_CASE("mails find their boxes, and payers their tags")
{
    CHECK(MailRules::boxOf(MessageType::MAIL_BATTLE_RESULT) == MailType::BATTLE_MAIL);
    CHECK(MailRules::boxOf(MessageType::MAIL_SYSTEM) == MailType::ALLIANCE_MAIL);
    CHECK(MailRules::boxOf(44) == MailType::NOTICE_MAIL);
    CHECK(MailInvestiBuffDataHandle(434, 3700) == "01:01:40");
    CHECK(MailInvestiBuffDataHandle(430, 12) == "12");
    CHECK(MailInvestiBuffDataHandle(426, 0.1) == "10.00%");
    CHECK(getHelpShiftTags(0) == "r0");
    // A tag covers 200 and includes its upper end: 200 is still r1 and 1800 still r9, while 1801
    // opens r10.
    CHECK(getHelpShiftTags(200) == "r1");
    CHECK(getHelpShiftTags(1800) == "r9");
    CHECK(getHelpShiftTags(1801) == "r10");
}

TEST_CASE("figures turn to where they go")
{
    struct {
        Vec2 to;
        std::string_view name;
        bool flip;
    } const cases[] = {
        {{10, 0}, "right", false},     {{-10, 0}, "right", true},        {{0, 10}, "up", false}, {{4, 10}, "up", false},
        {{10, 10}, "right_up", false}, {{-10, -10}, "right_down", true}, {{0, 0}, "up", false},
    };
    for (const auto& each : cases) {
        const Direction direction = getDirectionOfTwoPoints({}, each.to);
        CHECK(direction.name == each.name);
        CHECK(direction.flip == each.flip);
    }
    // The true distance is about 5.75, so the fraction is dropped, not rounded.
    CHECK(getPosDistance({0, 0}, {3, 4.9f}) == 5);
}

/*
 * Couples two models of one player: month::Player reckons how the city grows, and a real host
 * reckons what events pay. Each morning the host is told what the builder has done, the prizes are
 * fetched, and mail and bag are emptied into the builder, who grows faster for it. Three such runs
 * are then compared by the days on which castle levels were reached.
 */
#include "tests/host/TestCity.h"

#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "host/core/Orders.h"
#include "host/task/Deeds.h"
#include "proto/MailPB.pb.h"
#include "proto/MiracleEventPB.pb.h"
#include "proto/DailyPB.pb.h"
#include "tests/tables/MonthPlayer.h"

#include <cstdio>
#include <cstdlib>

using namespace std::chrono_literals;

// Somebody builds against the tables and fetches on a real host whatever events have for him. It shows what they are good
// for: without them nobody comes far, and with them nobody has everything. `REALM_YEAR=1 year-tests` plays a whole year;
// after changing a prize, look at what it says.
namespace {

// Any value of the variable counts, even 0, since only its presence is tested.
const int days = std::getenv("REALM_YEAR") ? 365 : 75;

// The result of one run. A level missing from dayOf was not reached; hours and gold are totals,
// divided by the days only when printed.
struct Year {
    std::map<int, int> dayOf;  // a castle level, and the day on which it was reached
    double hours = 0, gold = 0;  // speed-ups and gold that events have brought
};

// What lies in letters and in the bag becomes the builder's.
void unload(Request& request, month::Player& builder, Year& year)
{
    // Speed-up times are in seconds: twelve of 300 seconds add 12 * 300 / 3600 = 1 hour.
    const auto take = [&](int object, double count) {
        builder.take(object, count);
        if (const auto time = ObjectLT::speedUpTimes().find(object); time != ObjectLT::speedUpTimes().end())
            year.hours += time->second * count / 3600;
        if (object == objectCateID::GOLD)
            year.gold += count;
    };
    for (auto row = request.db().query("SELECT letter FROM mail WHERE player = ?", request.player); row.step();) {
        tutorial::Mail letter;
        letter.ParseFromString(row.get<std::string>(0));
        for (const auto& item : letter.item())
            take(int(item.key()), double(item.value()));
    }
    // What has been taken is deleted, or it would be counted again the next morning.
    request.db().run("DELETE FROM mail WHERE player = ?", request.player);
    for (auto row = request.db().query("SELECT object, count FROM item WHERE player = ?", request.player); row.step();)
        take(row.get<int>(0), row.get<double>(1));
    request.db().run("DELETE FROM item WHERE player = ?", request.player);
}

Year play(const month::Habits& habits, bool withEvents)
{
    Year year;
    TestCity city{FirstCity::New};
    const PlayerId id = city.player.id;
    // From here on the host is spoken to only through perform(), without a client.
    city.player.net().close();
    month::Player builder{habits};
    city.host->perform(id, [&](Request& request) {
        month::Player nobody{habits};
        Year nothing;
        unload(request, nobody, nothing);  // what newcomers have is in the builder's own tables
    });
    // Totals as of the last morning. The host is given only the growth since then, so they must be
    // updated after the deeds are counted.
    double gathered = 0, trained = 0;
    builder.onMorning([&](int, month::Player& own) {
        // Without events the host is left alone, and the builder lives by his quests.
        if (!withEvents)
            return own.workOnQuests();
        // The host's day must pass first, so that the sign-in below falls on a new day.
        city.turn(24h);
        city.host->perform(id, [&](Request& request) {
            // The castle grows only in the builder's tables, so its level is copied over before
            // any order is given.
            request.db().run("UPDATE building SET lv = ? WHERE player = ? AND kind = ?", own.castle(), request.player, Build_Cate::Build_Castle);
            orders::give(request, CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_DATA, tutorial::NewPlayerEventListPB{});  // he came by
            tutorial::DailyLoginInfoPB sign;
            sign.set_id(DailyLoginCate::DailyLogin_Bonus);
            orders::give(request, CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN, sign);
            // All 64 stages are asked for each morning and the answers ignored. Today's deeds are
            // counted after this, so what they earn here is fetched tomorrow at the earliest.
            for (int stage = 6000; stage <= 6063; ++stage) {
                tutorial::NewPlayerEventListPB wish;
                wish.set_id(stage);
                orders::give(request, CMD_EVENT_MODULE, CTS_GET_NEWPLAYER_REWARD, wish);
            }
            for (const int resource : month::resources)
                deeds::count(request, TaskClass::PICK_RES, (own.gathered() - gathered) / 5, resource);
            // The kind of soldier rises with every eight castle levels and stops at three: level 7
            // gives 80000, level 20 gives 82000, level 24 and above 83000.
            deeds::count(request, TaskClass::PRODUCE_ARMY, own.trained() - trained, 0, 80000 + 1000 * std::min(3, own.castle() / 8));
            deeds::count(request, CountedDeed::heroRecruited, 3);
            deeds::count(request, CountedDeed::equipmentCrafted);
            deeds::count(request, TaskClass::COLLECT_GOOD, habits.goldPerDay, objectCateID::GOLD);
            gathered = own.gathered();
            trained = own.trained();
            // Comes last, so that today's prizes are in hand when the builder turns to his quests.
            unload(request, own, year);
        });
        own.workOnQuests();
    });
    builder.play(days, [&](int today, const month::Player& now) {
        for (const int level : {10, 20, 25, 30})
            if (now.castle() >= level)
                year.dayOf.try_emplace(level, today);
    });
    std::printf("%s, %s events:", habits.name, withEvents ? "with" : "without");
    for (const auto& [level, today] : year.dayOf)
        std::printf(" castle %d on day %d;", level, today);
    std::printf(" %.1f hours and %.0f gold a day\n", year.hours / days, year.gold / days);
    return year;
}

}

TEST_CASE("events are worth coming by for, and leave something to wish for")
{
    const Year alone = play(month::freePlayer, false);
    const Year free = play(month::freePlayer, true);
    const Year paying = play(month::payingPlayer, true);
    for (const int level : {10, 20, 25}) {
        REQUIRE(free.dayOf.contains(level));
        // Without events the level may never be reached, which counts as later.
        CHECK((!alone.dayOf.contains(level) || alone.dayOf.at(level) >= free.dayOf.at(level)));
        CHECK(paying.dayOf.at(level) <= free.dayOf.at(level));
    }
    CHECK(free.dayOf.at(20) > 10);
    // In the short run of 75 days this means that level 30 must not be reached at all; the 120
    // days matter only in a whole year.
    CHECK((!free.dayOf.contains(30) || free.dayOf.at(30) > 120));
}

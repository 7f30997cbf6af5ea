/*
 * Lets a lord with an active VIP dig at a place on the map that is his alone, while the season of
 * Lantern Days runs. Loading the hunt also mends it: a first one, or one whose place is taken by
 * now, gets a new place, which is stored at once. A dig pays out, counts, moves the place and
 * stores it before the new data is sent.
 */
#include "host/event/LanternDays.h"

#include "app/config/Certain.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/logic/event/EventRules.h"
#include "host/bag/Items.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "host/player/Players.h"
#include "host/vip/Vip.h"
#include "host/world/World.h"
#include "proto/MiracleEventPB.pb.h"

#include <algorithm>

namespace {

using namespace lanternDays;

constexpr int levels = 15;
constexpr int nearest = 4, furthest = 12;  // tiles from the city

struct Hunt {
    int dug = 0;  // today
    Tile place{};
};

// Writes today's date beside the count, so the count handed in must be today's, too. loadHunt()
// sees to that.
void keep(const Request& request, const Hunt& hunt)
{
    request.db().run("INSERT OR REPLACE INTO lantern (player, day, dug, x, y) VALUES (?, ?, ?, ?, ?)", request.player, players::dayOf(request.now),
                     hunt.dug, hunt.place.x, hunt.place.y);
}

Tile newPlace(const Request& request)
{
    Tile place = world::cityOf(request);
    // Both distances are drawn separately, each with its own side. From a city at 100, 100, with 5
    // across to the left and 9 along but not above, the place is 95, 109. If no free tile is found
    // near it, it is used as it is.
    const int across = chance::between(nearest, furthest), along = chance::between(nearest, furthest);
    const bool isLeft = chance::happens(0.5), isAbove = chance::happens(0.5);
    place.x += isLeft ? -across : across;
    place.y += isAbove ? -along : along;
    return world::freeNear(request, place, 0).value_or(place);
}

Hunt loadHunt(const Request& request)
{
    Hunt hunt;
    auto row = request.db().query("SELECT dug, x, y, day FROM lantern WHERE player = ?", request.player);
    const bool isKnown = row.step();
    if (isKnown) {
        hunt.place = {world::cityOf(request).kingdom, row.get<int>(1), row.get<int>(2)};
        // A count from another day is worth 0, so nothing has to be reset at midnight.
        hunt.dug = row.get<std::int64_t>(3) == players::dayOf(request.now) ? row.get<int>(0) : 0;
    }
    // Somebody may have built there meanwhile.
    if (!isKnown || world::find(request, hunt.place)) {
        hunt.place = newPlace(request);
        // Stored at once, else each request would show another place.
        keep(request, hunt);
    }
    return hunt;
}

int digsLeft(const Request& request, const Hunt& hunt)
{
    // At VIP level 5 there are (5 + 1) / 2 = 3 digs a day, so after one of them 2 are left. If
    // more was dug than the level allows, the answer is 0 and not less.
    return vip::isActive(request) ? std::max(0, digsAt(vip::level(request)) - hunt.dug) : 0;
}

tutorial::RamadanEventListPB lanternData(const Request& request)
{
    tutorial::RamadanEventListPB answer;
    if (const auto now = calendar::current(Season::LanternDays, request.now)) {
        const Hunt hunt = loadHunt(request);
        answer.set_remainnum(digsLeft(request, hunt));
        answer.mutable_point()->set_kingdom(hunt.place.kingdom);
        answer.mutable_point()->set_x(hunt.place.x);
        answer.mutable_point()->set_y(hunt.place.y);
        // Lists the digs for each level in order, starting with 1, 1, 2, 2 and ending with 8 for
        // level 15. Out of season the whole answer stays empty.
        for (int level = 1; level <= levels; ++level)
            answer.add_list()->set_num(digsAt(level));
        *answer.mutable_timeinfo() = now->info(request.now);
    }
    return answer;
}

void tellLanterns(Request& request)
{
    request.push(CMD_EVENT_MODULE, answerOf(CTS_GET_RAMADAN_DATA), lanternData(request));
}

// The answer has no error: whoever may not dig finds nothing.
void dig(Request& request)
{
    if (calendar::current(Season::LanternDays, request.now)) {
        Hunt hunt = loadHunt(request);
        if (digsLeft(request, hunt) > 0) {
            Goods goods{request, SystemCate::QuestSys};
            items::unpack(goods, certain(ObjectLT::GetResult(EventRules::lanternTreasure)));
            // The count and the new place are stored together, so a dig that was paid out uses up
            // both.
            ++hunt.dug;
            hunt.place = newPlace(request);
            keep(request, hunt);
        }
    }
    request.reply(tutorial::RamadanEventListPB{});
    tellLanterns(request);
}

// The player alone is the key, so each store replaces his row, and the day in it tells whose count
// it is.
const Feature lanternFeature{R"(
    CREATE TABLE IF NOT EXISTS lantern (
        player INTEGER PRIMARY KEY,
        day INTEGER NOT NULL,
        dug INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL);
)",
                             {{{CMD_EVENT_MODULE, CTS_GET_RAMADAN_DATA}, handle(lanternData)},
                              {{CMD_EVENT_MODULE, CTS_GET_RAMADAN_REWARD}, handle<tutorial::RamadanEventListPB>(dig)}}};

}

/*
 * Moves a city within its kingdom, either for an item that the player pays with or, without his
 * asking, when it has been ruined. Both ways end in move, which changes the ground and tells those
 * who look on. An exile also brings a time of peace, whose length depends on the last one, and a
 * notice that is pushed at once or kept for the next entry. Besides this, a player's first field
 * is laid near his city, once.
 */
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/player/People.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/march/Marches.h"
#include "host/player/Players.h"
#include "host/world/Kingdom.h"
#include "host/world/World.h"

using namespace std::chrono_literals;

// Cities move by an item, or because their people have had enough.
namespace {

bool isFreeGround(const Request& request, const Tile& tile)
{
    return kingdom::isOpenLand(request, tile) && !world::find(request, tile);
}

std::optional<Tile> anywhere(const Request& request, int kingdom, int ring)
{
    // Random draws, not a search: in a nearly full ring nothing may be found although a tile is
    // free.
    constexpr int tries = 1000;
    for (int i = 0; i < tries; ++i) {
        const int x = chance::between(WholeDefine::MapMinX, WholeDefine::MapMaxX);
        const int y = chance::between(WholeDefine::MapMinY, WholeDefine::MapMaxY);
        if (const Tile tile{kingdom, x, y}; MarchLogic::ringOf(tile) == ring && isFreeGround(request, tile))
            return tile;
    }
    return std::nullopt;
}

void move(Request& request, const Tile& target)
{
    // Read before the ground is cleared, because the old place is needed afterwards to find its
    // watchers.
    const Tile out = world::cityOf(request);
    world::clear(request, out);
    world::put(request, {.tile = target, .cate = MapBlockCate::Block_City, .player = request.player});
    // Whoever looks at either place must know where the city stands, or he draws it at the old one.
    for (const Tile& tile : {out, target})
        for (const PlayerId watcher : world::watchersOf(request, tile)) {
            Request other = request.about(watcher);
            players::introduce(other, request.player);
        }
    marches::tellPoints(request);
}

void moveCity(Request& request, const tutorial::MoveCityPB& wish)
{
    tutorial::MoveCityPB answer;
    const Tile out = world::cityOf(request);
    answer.set_randmove(wish.randmove());
    setObjectId(answer.mutable_cityid(), cityID);
    *answer.mutable_out() = out.point();
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    Tile target{wish.target()};
    // Whatever kingdom the wish names, the city moves only within its own.
    target.kingdom = out.kingdom;
    if (wish.randmove()) {
        const auto found = anywhere(request, out.kingdom, MarchLogic::ringOf(out));
        if (!found)
            refuse(ErrDefine::Err_Block_Not_Idle);
        target = *found;
    }
    // Also refuses the tile where the city stands now, since the city itself is found there.
    if (!isFreeGround(request, target))
        refuse(ErrDefine::Err_Block_Not_Idle);
    if (!marches::armiesOf(request).empty())
        refuse(ErrDefine::Err_Armies_Out);
    // The other checks come before payment, so that a move refused by them uses up no item. For a
    // chosen target the second item is only touched if the first can't be paid.
    Goods goods{request};
    const bool isPaid = wish.randmove() ? goods.pay(SpecialItem::RANDOM_PORTIAL, 1)
                                        : goods.pay(SpecialItem::TIME_SENIOR_PORTIAL, 1) || goods.pay(SpecialItem::SENIOR_PORTIAL, 1);
    if (!isPaid)
        refuse(ErrDefine::Err_Not_Enough);
    move(request, target);
    *answer.mutable_target() = target.point();
    request.reply(answer);
}

constexpr HostTime peaceOfExiles = 7 * 24h;  // less, and a stronger neighbour would drive him away every other day
constexpr HostTime peaceOfHabit = 24h;       // again within a month: or a friend's fires would give peace without end
constexpr HostTime month = 30 * 24h;

HostTime peaceAfter(const Request& request)
{
    auto row = request.db().query("SELECT time FROM exile WHERE player = ?", request.player);
    // Exiled again after 20 days he gets 24 hours, after 40 days or for the first time seven days.
    const bool isHabit = row.step() && request.now - row.get<HostTime>(0) < month;
    return isHabit ? peaceOfHabit : peaceOfExiles;
}

// His people leave the ruins for the edge of the land, where nobody may attack them until they have built anew. Who is away
// hears of it when he comes back.
void exile(Request& request)
{
    if (people::isMadeUp(request.player))
        return;
    const Tile out = world::cityOf(request);
    const auto target = anywhere(request, out.kingdom, 1);
    // With no tile found the city stays where it is, and no peace is given.
    if (!target)
        return;
    move(request, *target);
    // peaceAfter has to read the exile table before the row below overwrites it: afterwards the
    // last exile would be now, and the peace would last only a day.
    buffs::add(request, buffType::BT_Personal, {{PropertyAdditionID::WarFreeBuff, 1}}, peaceAfter(request));
    request.db().run("INSERT OR REPLACE INTO exile (player, time) VALUES (?, ?)", request.player, request.now.count());
    city::tellRecord(request);
    if (request.host().isOnline(request.player))
        return request.push(CMD_GAME_INIT, STC_SEND_CITYCHANGE, tutorial::MoveCityPB{});
    // The row waits for tellExiled, and as the player is the key, two exiles while he is away make
    // one notice.
    request.db().run("INSERT OR REPLACE INTO exiled (player) VALUES (?)", request.player);
}
const CityRuined ruined{exile};

void tellExiled(Request& request)
{
    if (!request.db().query("SELECT 1 FROM exiled WHERE player = ?", request.player).step())
        return;
    request.db().run("DELETE FROM exiled WHERE player = ?", request.player);
    request.push(CMD_GAME_INIT, STC_SEND_CITYCHANGE, tutorial::MoveCityPB{});
}
const EntryNotice exiled{tellExiled};

// The first field that a player gathers from lies beside his city, and is small enough to see its end.
void createFirstField(Request& request, const tutorial::CreateCityPB&)
{
    constexpr int farm = 30306;
    constexpr double harvest = 4000;
    tutorial::CreateCityPB answer;
    setObjectId(answer.mutable_city(), cityID);
    auto row = request.db().query("SELECT kingdom, x, y FROM first_field WHERE player = ?", request.player);
    // Asked again, the answer repeats the stored place and lays no second field, whether or not
    // the first is still there.
    if (row.step()) {
        *answer.mutable_point() = Tile{row.get<int>(0), row.get<int>(1), row.get<int>(2)}.point();
        return request.reply(answer);
    }
    const auto place = world::freeNear(request, world::cityOf(request), 0);
    if (!place)
        request.refuse(answer, ErrDefine::Err_Block_Not_Idle);
    // Being local, it comes again near this spot when world::takeAway has removed it, but then
    // with the amount from the tables instead of these 4000.
    world::put(request, {.tile = *place, .cate = MapBlockCate::Block_Resources, .block = farm, .amount = harvest, .isLocal = true});
    request.db().run("INSERT INTO first_field (player, kingdom, x, y) VALUES (?, ?, ?, ?)", request.player, place->kingdom, place->x, place->y);
    *answer.mutable_point() = place->point();
    request.reply(answer);
}

const Feature moving{
    R"(
    CREATE TABLE IF NOT EXISTS exile (player INTEGER PRIMARY KEY, time INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS exiled (player INTEGER PRIMARY KEY);
    CREATE TABLE IF NOT EXISTS first_field (
        player INTEGER PRIMARY KEY,
        kingdom INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL);
)",
    {{{CMD_CITY_MODULE, CTS_MOVE_CITY}, handle(moveCity)}, {{CMD_WORLD_MAP_MODULE, CTS_CREATE_NEWBIE_RESOURCE}, handle(createFirstField)}}};

} // namespace

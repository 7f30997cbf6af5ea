#include "host/march/Marches.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/logic/march/MarchLogic.h"
#include "app/logic/world/Terrain.h"
#include "host/alliance/Alliances.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/march/Gathering.h"
#include "host/shop/Shops.h"
#include "host/task/Deeds.h"
#include "host/throne/Throne.h"
#include "host/world/World.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr auto columns = "SELECT march.id, cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, march.player, march.timeID, "
                         "begin, end FROM march JOIN due ON due.timeID = march.timeID ";

March read(const engine::Statement& row)
{
    const int kingdom = row.get<int>(2);
    return {.id = row.get<std::int64_t>(0),
            .cate = row.get<int>(1),
            .out = {kingdom, row.get<int>(3), row.get<int>(4)},
            .target = {kingdom, row.get<int>(5), row.get<int>(6)},
            .aim = row.get<int>(7),
            .purpose = row.get<std::int64_t>(8),
            .army = row.get<std::int64_t>(9),
            .player = row.get<PlayerId>(10),
            .timeID = row.get<std::int64_t>(11),
            .begin = HostTime{row.get<std::int64_t>(12)},
            .end = HostTime{row.get<std::int64_t>(13)}};
}

std::vector<March> readAll(engine::Statement row)
{
    std::vector<March> found;
    while (row.step())
        found.push_back(read(row));
    return found;
}

bool isWayHome(int cate)
{
    return cate == BattleQueue_Cate::BattleQueue_BackCity || cate == BattleQueue_Cate::BattleQueue_HelpBack;
}

int kindAt(const Request& request, const Tile& tile)
{
    const auto ground = world::find(request, tile);
    return ground ? ground->cate : MapBlockCate::Block_Ldle;
}

tutorial::BattleQueuePB record(const Request& request, const March& march)
{
    tutorial::BattleQueuePB record;
    record.set_queueid(march.id);
    record.set_cate(march.cate);
    record.mutable_armyinfo()->set_armyid(march.army);
    record.mutable_armyinfo()->set_playerid(march.player);
    setObjectId(record.mutable_armyinfo()->mutable_cityid(), cityID);
    *record.mutable_out() = march.out.point();
    *record.mutable_target() = march.target.point();
    *record.mutable_timeinfo() = due::info(request.now, march.begin, march.end, march.timeID, QueueType::MarchQue);
    if (march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle)
        record.set_declareid(march.purpose);
    return record;
}

void fillTiles(const Request& request, const Area& area, TilePart::Blocks& blocks)
{
    const auto within = [&](const char* x, const char* y) {
        return readAll(request.db().query(std::string{columns} + "WHERE kingdom = ? AND " + x + " BETWEEN ? AND ? AND " + y + " BETWEEN ? AND ?",
                                          area.from.kingdom, area.from.x, area.to.x, area.from.y, area.to.y));
    };
    for (const March& march : within("outX", "outY"))
        *blocks.at(march.out).add_battlelist() = record(request, march);
    for (const March& march : within("targetX", "targetY"))
        *blocks.at(march.target).add_atklist() = record(request, march);

    // Whoever stands on open ground holds it.
    auto row = request.db().query("SELECT id, player, kingdom, x, y FROM army WHERE kingdom = ? AND x BETWEEN ? AND ? AND y BETWEEN ? AND ? AND "
                                  "stand = ? ORDER BY id",
                                  area.from.kingdom, area.from.x, area.to.x, area.from.y, area.to.y, int(Stand::Ground));
    while (row.step()) {
        auto& block = blocks.at({row.get<int>(2), row.get<int>(3), row.get<int>(4)});
        if (block.has_thronedata() || block.armyinfo().armyid() != 0)
            continue;
        auto& holder = *block.mutable_armyinfo();
        holder.set_armyid(row.get<std::int64_t>(0));
        holder.set_playerid(row.get<PlayerId>(1));
        setObjectId(holder.mutable_cityid(), cityID);
        block.set_playerid(holder.playerid());
    }
}
const TilePart tiles{fillTiles};

// Where the player has something: the client keeps these tiles, however far he looks away.
struct PointNews {
    void tell(Request& request);
};

std::vector<Tile> pointsOf(const Request& request)
{
    std::vector<Tile> points{world::cityOf(request)};
    for (const Army& army : marches::armiesOf(request))
        if (army.stand == Stand::Ground)
            points.push_back(army.tile);
    return points;
}

tutorial::PlayerPointPB message(const std::vector<Tile>& points)
{
    tutorial::PlayerPointPB message;
    for (const Tile& tile : points)
        *message.add_pointlist() = tile.point();
    return message;
}

void PointNews::tell(Request& request)
{
    const std::vector<Tile> points = pointsOf(request);
    request.push(CMD_WORLD_MAP_MODULE, STC_REQUEST_PLAYER_POINT_BACK, message(points));
    world::show(request, points);
}

void answerPoints(Request& request)
{
    const std::vector<Tile> points = pointsOf(request);
    request.reply(STC_REQUEST_PLAYER_POINT_BACK, message(points));
    world::show(request, points);
}

// At home

void tellOfLoad(Request& owner, const Army& army, const Tile& from)
{
    double sum = 0;
    for (const auto& [object, count] : army.load)
        sum += static_cast<double>(count);
    if (sum == 0 || army.field == 0)
        return;
    tutorial::Mail letter;
    auto& gathered = *letter.mutable_gatherdata();
    gathered.set_blockid(army.field);
    *gathered.mutable_pos() = from.point();
    for (const auto& [object, count] : army.load) {
        auto* const entry = gathered.add_resource();
        entry->set_key(object);
        entry->set_value(count);
    }
    mail::send(owner, owner.player, MessageType::MAIL_GATHER, letter);
}

void enterCity(Request& request, const Army& army, const Tile& from)
{
    Request owner = request.as(army.player);
    Goods goods{owner};
    for (const auto& [object, count] : army.load) {
        goods.change(object, static_cast<double>(count));
        if (army.hasPlundered)
            deeds::count(owner, TaskClass::GRAB_RES, static_cast<double>(count), object);
    }
    tellOfLoad(owner, army, from);
    troops::comeHome(owner, army.id);
    for (const Leader& leader : army.leaders)
        if (auto hero = heroes::find(owner, leader.hero); hero && hero->state() == HeroState::InMarch) {
            hero->base().set_state(HeroState::Idle);
            heroes::update(owner, *hero);
        }
    for (const char* table : {"DELETE FROM army WHERE id = ?", "DELETE FROM army_leader WHERE army = ?", "DELETE FROM army_load WHERE army = ?"})
        owner.db().run(table, army.id);
    tutorial::ArmyInfoPB gone;
    gone.set_armyid(army.id);
    owner.push(CMD_ARMY_MODULE, STC_BACK_CITY_ARMY, gone);
}

void comeHome(Request& request, Band& band, const March& march)
{
    for (const Army& army : band)
        enterCity(request, army, march.out);
}
const MarchKind home{BattleQueue_Cate::BattleQueue_BackCity, comeHome};
const MarchKind helpersHome{BattleQueue_Cate::BattleQueue_HelpBack, comeHome};

// On the way

void forget(Request& request, const March& march)
{
    for (const MarchEnds* listener : MarchEnds::all())
        listener->tell(request, march);
    request.db().run("DELETE FROM march WHERE id = ?", march.id);
    due::drop(request, march.timeID);
    world::changed(request, march.out);
    world::changed(request, march.target);
}

void sendHome(Request& request, Army army, std::optional<HostTime> way = {})
{
    const Request owner = request.about(army.player);
    const Tile city = world::cityOf(owner);
    if (army.tile == city)
        return enterCity(request, army, city);
    const bool hasHelped = army.stand == Stand::City || army.stand == Stand::Rally;
    const Tile from = army.tile;
    army.stand = Stand::Marching;
    marches::send(request, {army}, from, city, hasHelped ? BattleQueue_Cate::BattleQueue_HelpBack : BattleQueue_Cate::BattleQueue_BackCity,
                  way.value_or(marches::way(request, {army}, from, city)));
    marches::tell(request, army);
}

// Its time is up, so the list of what is due doesn't have it any more.
std::optional<March> marchOf(const Request& request, const Due& due)
{
    auto found = readAll(request.db().query("SELECT id, cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, player, timeID, ?, ? "
                                            "FROM march WHERE id = ?",
                                            due.begin.count(), due.end.count(), due.subject));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

void arrive(Request& request, const Due& due)
{
    const auto march = marchOf(request, due);
    if (!march)
        return;
    Band band = marches::standingWith(request, Stand::Marching, march->id);
    std::ranges::stable_sort(band, {}, [&](const Army& army) { return army.id != march->army; });
    for (Army& army : band)
        army.tile = march->target;
    forget(request, *march);
    const auto kind = std::ranges::find(MarchKind::all(), march->cate, [](const MarchKind* each) { return each->cate; });
    if (kind != MarchKind::all().end())
        (*kind)->arrived(request, band, *march);
    for (const Army& army : marches::standingWith(request, Stand::Marching, march->id)) {
        Army idle = army;
        idle.tile = march->target;
        sendHome(request, idle);
    }
}

// What went wrong where they arrived must not keep them there.
void bringHome(Request& request, const Due& due)
{
    for (const Army& army : marches::standingWith(request, Stand::Marching, due.subject))
        enterCity(request, army, army.tile);
    if (const auto march = marchOf(request, due))
        forget(request, *march);
}
const DueKind arrival{QueueType::MarchQue, arrive, nullptr, nullptr, bringHome};

// Attacks

const MarchKind attackers{BattleQueue_Cate::BattleQueue_Battle, marches::attack};

bool isTarget(const Request& request, const Tile& tile)
{
    const int kind = kindAt(request, tile);
    const bool isOpenLand = Terrain::isOpen(tile.x, tile.y) && WorldMapLT::isPosCanBuild(tile.x, tile.y);
    return tile.isOnMap() && tile != world::cityOf(request) && (kind != MapBlockCate::Block_Ldle || isOpenLand) &&
           std::ranges::any_of(TileKind::all(), [&](const TileKind* each) { return each->cate == kind; });
}

int checkAttack(Request& request, const tutorial::ArmyPB&, const Tile& target, HostTime way, std::int64_t&)
{
    if (!isTarget(request, target))
        return ErrDefine::Err_March_Target;
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime})
        return ErrDefine::Err_March_Distance;
    return marches::mayAttack(request, target);
}
const MarchOrder attackOrder{BattleQueue_Cate::BattleQueue_Battle, checkAttack};

// Orders of the player

void expedition(Request& request, const tutorial::ArmyPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(STC_REQUEST_ARMY_EXPEDITION_BACK, tutorial::ArmyPB{}, err); };
    const Tile city = world::cityOf(request);
    Tile target{wish.targetpos()};
    target.kingdom = city.kingdom;
    const auto order = std::ranges::find(MarchOrder::all(), wish.cate(), [](const MarchOrder* each) { return each->cate; });
    if (order == MarchOrder::all().end())
        refuse(ErrDefine::Err_March_Target);
    std::int64_t purpose = 0;
    if (const int err = (*order)->check(request, wish, target, marches::way(request, {{.player = request.player}}, city, target), purpose))
        refuse(err);
    if (marches::armiesOf(request).size() >= MarchLogic::mostArmies)
        refuse(ErrDefine::Err_March_Count);
    Army army;
    if (const int err = marches::raise(request, wish.trooplist(), army))
        refuse(err);
    marches::tell(request, army);
    marches::send(request, {army}, city, target, wish.cate(), marches::way(request, {army}, city, target), purpose);
    request.reply(STC_REQUEST_ARMY_EXPEDITION_BACK, tutorial::ArmyPB{});
}

std::optional<Army> ownArmy(const Request& request, std::int64_t id)
{
    const auto army = marches::find(request, id);
    return army && army->player == request.player ? army : std::nullopt;
}

// Where it is on its way now.
Tile placeOf(const March& march, HostTime now)
{
    const double share = std::clamp(std::chrono::duration<double>{now - march.begin} / std::chrono::duration<double>{march.end - march.begin}, 0.0, 1.0);
    const auto between = [share](int from, int to) { return static_cast<int>(std::lround(std::lerp(from, to, share))); };
    return {march.out.kingdom, between(march.out.x, march.target.x), between(march.out.y, march.target.y)};
}

void recall(Request& request, const tutorial::BackCityArmyPB& wish)
{
    tutorial::BackCityArmyPB answer;
    answer.set_armyid(wish.armyid());
    answer.set_queueid(0);
    auto army = ownArmy(request, wish.armyid());
    if (!army)
        request.refuse(STC_BACK_BATTLEQUEUE_BACK, answer, ErrDefine::Err_March_Gone);
    if (army->stand != Stand::Marching) {
        marches::leave(request, army->id);
        return request.reply(STC_BACK_BATTLEQUEUE_BACK, answer);
    }
    const auto march = marches::findMarch(request, army->host);
    if (!march || isWayHome(march->cate) || march->cate == BattleQueue_Cate::BattleQueue_AllianceBattle)
        request.refuse(STC_BACK_BATTLEQUEUE_BACK, answer, ErrDefine::Err_March_Gone);
    if (!Goods{request}.pay(SpecialItem::TOWN_PORTIAL, 1))
        request.refuse(STC_BACK_BATTLEQUEUE_BACK, answer, ErrDefine::Err_Not_Enough);
    answer.set_queueid(march->id);
    marches::leave(request, army->id);
    request.reply(STC_BACK_BATTLEQUEUE_BACK, answer);
}

void speedUp(Request& request, const tutorial::SpeedUpBattleQueuePB& wish)
{
    tutorial::SpeedUpBattleQueuePB answer;
    answer.set_armyid(wish.armyid());
    const auto refuse = [&](int err) { request.refuse(STC_SPEED_UP_BATTLEQUEUE_BACK, answer, err); };
    const auto army = ownArmy(request, wish.armyid());
    const auto march = army && army->stand == Stand::Marching ? marches::findMarch(request, army->host) : std::nullopt;
    if (!march || march->army != army->id)
        refuse(ErrDefine::Err_March_Gone);
    // Who buys may leave open which item that is.
    double share = 0;
    int err = ErrDefine::Err_Not_Enough;
    for (const Pair& item : L_SpeedUpBattleQueue())
        if (share == 0 && (wish.itemid() == 0 || wish.itemid() == item.key))
            if (err = shops::useUp(request, item.key, wish.buy() ? wish.shopid() : 0); err == ErrDefine::Err_None)
                share = item.value;
    if (share == 0)
        refuse(err);
    const auto left = std::chrono::duration<double, std::milli>{march->end - request.now} * (1 - share);
    const HostTime end = request.now + std::max<HostTime>(1s, std::chrono::ceil<HostTime>(left));
    due::moveEnd(request, *due::find(request, march->timeID), end);
    world::changed(request, march->out);
    world::changed(request, march->target);
    answer.set_queueid(march->id);
    *answer.mutable_armydata() = record(request, *marches::findMarch(request, march->id));
    request.reply(STC_SPEED_UP_BATTLEQUEUE_BACK, answer);
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS march (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        cate INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        outX INTEGER NOT NULL,
        outY INTEGER NOT NULL,
        targetX INTEGER NOT NULL,
        targetY INTEGER NOT NULL,
        aim INTEGER NOT NULL,
        purpose INTEGER NOT NULL,
        army INTEGER NOT NULL,
        player INTEGER NOT NULL,
        timeID INTEGER NOT NULL DEFAULT 0);
    CREATE INDEX IF NOT EXISTS march_out ON march(kingdom, outX, outY);
    CREATE INDEX IF NOT EXISTS march_target ON march(kingdom, targetX, targetY);
    CREATE INDEX IF NOT EXISTS march_purpose ON march(cate, purpose);
)",
                      {{{CMD_WORLD_MAP_MODULE, CTS_REQUEST_PLAYER_POINT}, handle(answerPoints)},
                       {{CMD_ARMY_MODULE, CTS_REQUEST_ARMY_EXPEDITION}, handle(expedition, STC_REQUEST_ARMY_EXPEDITION_BACK)},
                       {{CMD_ARMY_MODULE, CTS_BACK_BATTLEQUEUE}, handle(recall, STC_BACK_BATTLEQUEUE_BACK)},
                       {{CMD_ARMY_MODULE, CTS_SPEED_UP_BATTLEQUEUE}, handle(speedUp, STC_SPEED_UP_BATTLEQUEUE_BACK)}}};

} // namespace

namespace marches {

std::int64_t send(Request& request, const Band& band, const Tile& out, const Tile& target, int cate, HostTime way, std::int64_t purpose)
{
    const Army& leader = band.front();
    std::int64_t id = 0;
    {
        auto row = request.db().query("INSERT INTO march (cate, kingdom, outX, outY, targetX, targetY, aim, purpose, army, player) "
                                      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id",
                                      cate, out.kingdom, out.x, out.y, target.x, target.y, kindAt(request, target), purpose, leader.id,
                                      leader.player);
        row.step();
        id = row.get<std::int64_t>(0);
        row.step();
    }
    const std::int64_t timeID = due::begin(request.about(leader.player), QueueType::MarchQue, std::max<HostTime>(1s, way), id);
    request.db().run("UPDATE march SET timeID = ? WHERE id = ?", timeID, id);
    for (Army army : band) {
        army.tile = out;
        army.stand = Stand::Marching;
        army.host = id;
        keep(request, army);
    }
    world::changed(request, out);
    world::changed(request, target);
    const March march = *findMarch(request, id);
    for (const MarchBegun* listener : MarchBegun::all())
        listener->tell(request, march);
    return id;
}

void stay(Request& request, Army& army, const Tile& tile, Stand stand, std::int64_t host)
{
    army.tile = tile;
    army.stand = stand;
    army.host = host;
    keep(request, army);
    // A camp is a thing like any other: nothing else comes up there.
    if (stand == Stand::Ground && !world::find(request, tile))
        world::put(request, {.tile = tile, .cate = MapBlockCate::Block_BeStationed});
    world::changed(request, tile);
    tellPoints(request.about(army.player));
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, army);
}

void leave(Request& request, std::int64_t id)
{
    auto army = find(request, id);
    if (!army)
        return;
    if (army->stand == Stand::Marching) {
        const auto march = findMarch(request, army->host);
        if (!march || isWayHome(march->cate))
            return;
        const Tile place = placeOf(*march, request.now);
        const Band band = standingWith(request, Stand::Marching, march->id);
        forget(request, *march);
        for (Army each : band) {  // nobody goes on alone
            each.tile = place;
            sendHome(request, each, each.player == march->player ? std::optional{request.now - march->begin} : std::nullopt);
        }
        return;
    }
    if (army->stand == Stand::Ground) {
        gathering::stop(request, *army);
        if (kindAt(request, army->tile) == MapBlockCate::Block_BeStationed && standingOn(request, army->tile).size() == 1)
            world::clear(request, army->tile);
    }
    const Army stood = *army;
    sendHome(request, *army);
    world::changed(request, stood.tile);
    tellPoints(request.about(stood.player));
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, stood);
}

void moveOn(Request& request, const Army& army, const Tile& target, int cate)
{
    send(request, {army}, army.tile, target, cate, way(request, {army}, army.tile, target));
    tellPoints(request.about(army.player));
    for (const StandChanged* listener : StandChanged::all())
        listener->tell(request, army);
}

void tellPoints(const Request& request)
{
    request.part<PointNews>();
}

void dismiss(Request& request, Stand stand, std::int64_t host)
{
    for (const Army& army : standingWith(request, stand, host))
        leave(request, army.id);
}

std::optional<March> findMarch(const Request& request, std::int64_t march)
{
    auto found = readAll(request.db().query(std::string{columns} + "WHERE march.id = ?", march));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::vector<March> comingTo(const Request& request, int cate, std::int64_t purpose)
{
    return readAll(request.db().query(std::string{columns} + "WHERE cate = ? AND purpose = ? ORDER BY march.id", cate, purpose));
}

void attack(Request& request, Band& band, const March& march)
{
    if (kindAt(request, march.target) != march.aim)
        return;
    std::erase_if(band, [&](const Army& army) { return mayAttack(request.about(army.player), march.target) != ErrDefine::Err_None; });
    const auto kind = std::ranges::find(TileKind::all(), march.aim, [](const TileKind* each) { return each->cate; });
    if (!band.empty() && kind != TileKind::all().end())
        (*kind)->arrived(request, band, march);
}
int mayAttack(const Request& request, const Tile& tile)
{
    const auto ground = world::find(request, tile);
    const int kind = ground ? ground->cate : MapBlockCate::Block_Ldle;
    const bool isThrone = throne::isSite(kind) || kind == MapBlockCate::Block_Throne_NPC;
    if (isThrone)
        return throne::mayMarch(request, *ground);
    const auto holders = standingOn(request, tile);
    const PlayerId lord = ground && ground->player ? ground->player : holders.empty() ? 0 : holders.front().player;
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (lord == request.player || (lord != 0 && alliance != 0 && alliances::of(request.db(), lord) == alliance))
        return ErrDefine::Err_March_Friend;
    if (kind == MapBlockCate::Block_City && buffs::has(request.about(lord), PropertyAdditionID::WarFreeBuff))
        return ErrDefine::Err_March_Protected;
    const bool keepsPeace = kind == MapBlockCate::Block_Monster || (kind == MapBlockCate::Block_Resources && lord == 0);
    if (!keepsPeace && buffs::has(request, PropertyAdditionID::WarFreeBuff))
        return ErrDefine::Err_March_Own_Peace;
    return ErrDefine::Err_None;
}

}

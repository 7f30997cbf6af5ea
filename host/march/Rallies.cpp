#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/march/MarchLogic.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/mail/PostOffice.h"
#include "host/march/Lords.h"
#include "host/march/Marches.h"
#include "host/world/World.h"
#include "proto/AllianceHelp.pb.h"
#include "proto/AllianceLogic.pb.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

// One lord calls, his friends come with their men, and at the end of the countdown they set out together.
namespace {

constexpr std::array waits{300, 600, 900, 1800, 2700, 3600};  // seconds
constexpr int slotItem = 102020;
constexpr int moreRoom = 49224;  // the alliance's research
constexpr int placesForALevel = 500;

struct Rally {
    std::int64_t id = 0;
    PlayerId leader = 0;
    Tile home;
    Tile target;
    int aim = 0;
    int slots = 0;
    Due setsOut;
    bool isOut = false;  // on the way: nobody joins, nobody turns back
};

std::vector<Rally> readAll(const Request& request, engine::Statement row)
{
    std::vector<Rally> rallies;
    while (row.step()) {
        const int kingdom = row.get<int>(2);
        rallies.push_back({.id = row.get<std::int64_t>(0),
                           .leader = row.get<PlayerId>(1),
                           .home = {kingdom, row.get<int>(3), row.get<int>(4)},
                           .target = {kingdom, row.get<int>(5), row.get<int>(6)},
                           .aim = row.get<int>(7),
                           .slots = row.get<int>(8),
                           .setsOut = {.timeID = row.get<std::int64_t>(9)}});
    }
    for (Rally& rally : rallies) {
        const auto due = due::find(request.about(rally.leader), rally.setsOut.timeID);
        rally.isOut = !due;
        if (due)
            rally.setsOut = *due;
    }
    return rallies;
}

constexpr auto columns = "SELECT id, player, kingdom, homeX, homeY, targetX, targetY, aim, slots, timeID FROM rally ";

std::optional<Rally> find(const Request& request, std::int64_t id)
{
    auto found = readAll(request, request.db().query(std::string{columns} + "WHERE id = ?", id));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::optional<Rally> rallyOf(const Request& request)
{
    auto found = readAll(request, request.db().query(std::string{columns} + "WHERE player = ?", request.player));
    return found.empty() ? std::nullopt : std::optional{found.front()};
}

std::int64_t allianceOf(const Request& request, PlayerId player)
{
    return alliances::of(request.db(), player);
}

std::int64_t capacityOf(const Request& leader)
{
    const int lv = BuildingLogic::GetBuildingLevel(HostCity{leader}, Build_Cate::Build_WarHalls);
    const std::int64_t own = lv == 0 ? 0 : BuildLT::GetCapacity(Build_Cate::Build_WarHalls, lv);
    return own == 0 ? 0 : own + placesForALevel * alliances::research(leader.db(), allianceOf(leader, leader.player), moreRoom);
}

int slotsOf(const Request& leader)
{
    auto row = leader.db().query("SELECT count FROM rally_slot WHERE player = ?", leader.player);
    return row.step() ? row.get<int>(0) : WholeDefine::BaseHelpSlot;
}

// Everybody who is there or on his way, the leader first.
struct Member {
    Army army;
    std::optional<March> march;
};
std::vector<Member> membersOf(const Request& request, const Rally& rally)
{
    std::vector<Member> members;
    for (const Army& army : marches::standingWith(request, Stand::Rally, rally.id))
        members.push_back({army, std::nullopt});
    std::ranges::stable_sort(members, {}, [&](const Member& member) { return member.army.player != rally.leader; });
    for (const int cate : {BattleQueue_Cate::BattleQueue_AllianceHelp, BattleQueue_Cate::BattleQueue_AllianceBattle})
        for (const March& march : marches::comingTo(request, cate, rally.id))
            for (const Army& army : marches::standingWith(request, Stand::Marching, march.id))
                members.push_back({army, march});
    return members;
}

std::int64_t peopleIn(const Request& request, const Rally& rally)
{
    std::int64_t sum = 0;
    for (const Member& member : membersOf(request, rally))
        sum += marches::people(request, member.army);
    return sum;
}

// The list of wars, for both alliances.

tutorial::DeclareBattleDataPB record(const Request& request, const Rally& rally)
{
    tutorial::DeclareBattleDataPB record;
    record.set_declareid(rally.id);
    if (!rally.isOut)
        *record.mutable_timeinfo() = rally.setsOut.info(request.now);
    record.mutable_atkdata()->set_playerid(rally.leader);
    setObjectId(record.mutable_atkdata()->mutable_city(), cityID);
    *record.mutable_atkdata()->mutable_point() = rally.home.point();
    auto& target = *record.mutable_defdata();
    *target.mutable_point() = rally.target.point();
    target.set_blockcate(rally.aim);
    if (const auto ground = world::find(request, rally.target)) {
        target.set_blockid(ground->block);
        target.set_playerid(ground->player);
        if (ground->player)
            setObjectId(target.mutable_city(), cityID);
    }
    record.set_maxcapacity(capacityOf(request.about(rally.leader)));
    record.set_maxarmycount(rally.slots);
    for (const Member& member : membersOf(request, rally)) {
        auto* const army = record.add_armylist();
        army->set_playerid(member.army.player);
        army->set_troopcount(marches::people(request, member.army));
        if (member.march && member.march->cate == BattleQueue_Cate::BattleQueue_AllianceHelp)
            *army->mutable_timeinfo() = due::info(request.now, member.march->begin, member.march->end, member.march->timeID);
    }
    return record;
}

tutorial::DeclareBattleListDB wars(const Request& request, std::int64_t alliance)
{
    tutorial::DeclareBattleListDB list;
    list.set_aid(alliance);
    if (alliance == 0)
        return list;
    for (const Rally& rally : readAll(request, request.db().query(std::string{columns} + "ORDER BY id"))) {
        const auto lord = world::lordOf(request, rally.target);
        if (allianceOf(request, rally.leader) == alliance)
            *list.add_declarelist() = record(request, rally);
        else if (lord && allianceOf(request, *lord) == alliance)
            *list.add_bedeclarelist() = record(request, rally);
    }
    return list;
}

struct WarNews {
    std::set<std::int64_t> alliances;

    void tell(Request& request)
    {
        for (const std::int64_t alliance : alliances)
            alliances::tellAll(request, alliance, CMD_ALLIANCE_MODULE, STC_ALLIANCE_DECLARE_BATTLE_DATA_BACK, wars(request, alliance));
    }
};

void changed(const Request& request, const Rally& rally)
{
    auto& news = request.about(0).part<WarNews>().alliances;
    const auto lord = world::lordOf(request, rally.target);
    for (const std::int64_t alliance : {allianceOf(request, rally.leader), lord ? allianceOf(request, *lord) : 0})
        if (alliance != 0)
            news.insert(alliance);
    world::changed(request, rally.home);
    world::changed(request, rally.target);
    for (const Member& member : membersOf(request, rally))
        world::changed(request, world::cityOf(request.about(member.army.player)));
}

void write(Request& request, const Rally& rally, int kind)
{
    const auto lord = world::lordOf(request, rally.target);
    if (!lord)
        return;
    tutorial::Mail letter;
    auto& war = *letter.mutable_alliancedec();
    war.set_atkplayerid(rally.leader);
    war.set_defplayerid(*lord);
    *war.mutable_atkpos() = rally.home.point();
    *war.mutable_defpos() = rally.target.point();
    mail::send(request, *lord, kind, letter);
}

// Whatever ends it before it has set out: everybody goes home, also those who are still on their way.
void end(Request& request, const Rally& rally)
{
    changed(request, rally);
    request.db().run("DELETE FROM rally WHERE id = ?", rally.id);
    due::drop(request, rally.setsOut.timeID);
    marches::dismiss(request, Stand::Rally, rally.id);
    for (const March& march : marches::comingTo(request, BattleQueue_Cate::BattleQueue_AllianceHelp, rally.id))
        marches::leave(request, march.army);
}

// Calling one

int refusal(Request& request, const Tile& target, const tutorial::DeclareBattlePB& wish)
{
    constexpr std::array aims{MapBlockCate::Block_City, MapBlockCate::Block_Monster, MapBlockCate::Block_Throne, MapBlockCate::Block_ThroneBarracks,
                              MapBlockCate::Block_Throne_NPC};
    const auto ground = world::find(request, target);
    if (!ground || std::ranges::count(aims, ground->cate) == 0 || std::ranges::count(waits, wish.time()) == 0)
        return ErrDefine::Err_March_Target;
    if (allianceOf(request, request.player) == 0)
        return ErrDefine::Err_No_Alliance;
    if (marches::way(request, {{.player = request.player}}, world::cityOf(request), target) > std::chrono::seconds{WholeDefine::MaxMoveTime})
        return ErrDefine::Err_March_Distance;
    if (const int err = marches::mayAttack(request, target))
        return err;
    if (capacityOf(request) == 0)
        return ErrDefine::Err_No_War_Hall;
    if (rallyOf(request) || marches::armiesOf(request).size() >= MarchLogic::mostArmies)
        return ErrDefine::Err_March_Count;
    return marches::people(wish.trooplist()) > capacityOf(request) ? ErrDefine::Err_March_OverSize : ErrDefine::Err_None;
}

void declare(Request& request, const tutorial::DeclareBattlePB& wish)
{
    const auto refuse = [&](int err) { request.refuse(STC_ALLIANCE_DECLARD_BATTLE_BACK, tutorial::DeclareBattlePB{}, err); };
    const Tile home = world::cityOf(request);
    Tile target{wish.defpos()};
    target.kingdom = home.kingdom;
    if (const int err = refusal(request, target, wish))
        refuse(err);
    Army army;
    if (const int err = marches::raise(request, wish.trooplist(), army))
        refuse(err);
    std::int64_t id = 0;
    {
        auto row = request.db().query("INSERT INTO rally (player, kingdom, homeX, homeY, targetX, targetY, aim, slots, timeID) "
                                      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, 0) RETURNING id",
                                      request.player, home.kingdom, home.x, home.y, target.x, target.y, world::find(request, target)->cate,
                                      slotsOf(request));
        row.step();
        id = row.get<std::int64_t>(0);
        row.step();
    }
    const std::int64_t timeID = due::begin(request, HostDueKind::RallySetsOut, std::chrono::seconds{wish.time()}, id);
    request.db().run("UPDATE rally SET timeID = ? WHERE id = ?", timeID, id);
    marches::stay(request, army, home, Stand::Rally, id);
    marches::tell(request, army);
    const Rally rally = *find(request, id);
    changed(request, rally);
    write(request, rally, MessageType::MAIL_ALLIANCE_DECLARE);
    lords::joinRally(request, id);
    request.reply(STC_ALLIANCE_DECLARD_BATTLE_BACK, tutorial::DeclareBattlePB{});
}

void cancel(Request& request, const tutorial::QuestBattlePB& wish)
{
    const auto rally = find(request, wish.declarebattleid());
    std::vector<Army> own = marches::armiesOf(request);
    std::erase_if(own, [&](const Army& army) { return army.stand != Stand::Rally || !rally || army.host != rally->id; });
    if (!rally || rally->isOut || own.empty())
        request.refuse(STC_CANCEL_ALLIANCE_DECLARE_BATTLE_BACK, wish, ErrDefine::Err_March_Gone);
    if (rally->leader == request.player) {
        write(request, *rally, MessageType::MAIL_CANCEL_ALLIANCE_DECLARE);
        end(request, *rally);
    } else {
        marches::leave(request, own.front().id);  // a companion calls off only his own part
    }
    request.reply(STC_CANCEL_ALLIANCE_DECLARE_BATTLE_BACK, wish);
}

// Each further place costs five times as many seals as the one before.
void openSlot(Request& request)
{
    tutorial::OpenAllianceHelpPB answer;
    const int slots = slotsOf(request);
    if (slots >= WholeDefine::MaxHelpSlot || !Goods{request}.pay(slotItem, std::pow(5, slots - WholeDefine::BaseHelpSlot)))
        request.refuse(STC_OPEN_ALLIANCE_HELP_BACK, answer, ErrDefine::Err_Not_Enough);
    request.db().run("INSERT OR REPLACE INTO rally_slot (player, count) VALUES (?, ?)", request.player, slots + 1);
    request.db().run("UPDATE rally SET slots = ? WHERE player = ?", slots + 1, request.player);
    if (const auto rally = rallyOf(request))
        changed(request, *rally);
    request.reply(STC_OPEN_ALLIANCE_HELP_BACK, answer);
}

// Joining

int mayJoin(Request& request, const tutorial::ArmyPB& wish, const Tile& target, HostTime way, std::int64_t& purpose)
{
    const auto rally = find(request, wish.declareid());
    if (!rally || rally->isOut || rally->leader == request.player || rally->home != target)
        return ErrDefine::Err_March_Gone;
    if (allianceOf(request, request.player) == 0 || allianceOf(request, request.player) != allianceOf(request, rally->leader))
        return ErrDefine::Err_March_Target;
    // Who would come too late is refused; what hurries him may fail.
    if (way > std::chrono::seconds{WholeDefine::MaxMoveTime} || request.now + way >= rally->setsOut.end)
        return ErrDefine::Err_March_Distance;
    if (const int err = marches::mayAttack(request, rally->target))
        return err;
    const auto members = membersOf(request, *rally);
    const bool isIn = std::ranges::any_of(members, [&](const Member& member) { return member.army.player == request.player; });
    if (isIn || std::ssize(members) >= rally->slots ||
        peopleIn(request, *rally) + marches::people(wish.trooplist()) > capacityOf(request.about(rally->leader)))
        return ErrDefine::Err_March_OverSize;
    purpose = rally->id;
    return ErrDefine::Err_None;
}
const MarchOrder joining{BattleQueue_Cate::BattleQueue_AllianceHelp, mayJoin};

void arrive(Request& request, Band& band, const March& march)
{
    const auto rally = find(request, march.purpose);
    if (!rally || rally->isOut || allianceOf(request, band.front().player) != allianceOf(request, rally->leader))
        return;
    marches::stay(request, band.front(), march.target, Stand::Rally, rally->id);
    changed(request, *rally);
}
const MarchKind companions{BattleQueue_Cate::BattleQueue_AllianceHelp, arrive};

void tellOfCompanion(Request& request, const March& march)
{
    if (march.cate == BattleQueue_Cate::BattleQueue_AllianceHelp)
        if (const auto rally = find(request, march.purpose))
            changed(request, *rally);
}
const MarchBegun joined{tellOfCompanion};
const MarchEnds arrived{tellOfCompanion};

// When the one who called goes home, so does everybody.
const StandChanged left{[](Request& request, const Army& army) {
    const auto rally = army.stand == Stand::Rally ? find(request, army.host) : std::nullopt;
    if (!rally)
        return;
    changed(request, *rally);
    const auto now = marches::find(request, army.id);
    const bool isStillThere = now && now->stand == Stand::Rally;
    if (!isStillThere && !rally->isOut && army.player == rally->leader)
        end(request, *rally);
}};

// Setting out

void setOut(Request& request, const Due& due)
{
    const auto rally = find(request, due.subject);
    if (!rally)
        return;
    const auto mayGo = [&](const Army& army) {
        return allianceOf(request, army.player) == allianceOf(request, rally->leader) &&
               marches::mayAttack(request.about(army.player), rally->target) == ErrDefine::Err_None;
    };
    Band band;
    for (const Member& member : membersOf(request, *rally))
        if (!member.march && mayGo(member.army))
            band.push_back(member.army);
    const auto ground = world::find(request, rally->target);
    if (band.empty() || band.front().player != rally->leader || !ground || ground->cate != rally->aim)
        return end(request, *rally);
    for (const Member& member : membersOf(request, *rally))
        if (std::ranges::count(band, member.army.id, &Army::id) == 0)
            marches::leave(request, member.army.id);
    marches::send(request, band, rally->home, rally->target, BattleQueue_Cate::BattleQueue_AllianceBattle,
                  marches::way(request, band, rally->home, rally->target), rally->id);
    changed(request, *rally);
}
const DueKind settingOut{HostDueKind::RallySetsOut, setOut, nullptr, nullptr, [](Request& request, const Due& due) {
                             if (const auto rally = find(request, due.subject))
                                 end(request, *rally);
                         }};

// However its march ends, the rally is over.
const MarchEnds over{[](Request& request, const March& march) {
    const auto rally = march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle ? find(request, march.purpose) : std::nullopt;
    if (!rally)
        return;
    changed(request, *rally);
    request.db().run("DELETE FROM rally WHERE id = ?", rally->id);
}};

// Who has left the alliance meanwhile doesn't fight. If that is the leader, nobody does.
void attack(Request& request, Band& band, const March& march)
{
    const std::int64_t alliance = allianceOf(request, march.player);
    std::erase_if(band, [&](const Army& army) { return alliance == 0 || allianceOf(request, army.player) != alliance; });
    if (!band.empty() && band.front().player == march.player)
        marches::attack(request, band, march);
}
const MarchKind together{BattleQueue_Cate::BattleQueue_AllianceBattle, attack};

const AllianceLeft parted{[](Request& request, PlayerId player, std::int64_t) {
    const Request leaver = request.about(player);
    if (const auto rally = rallyOf(leaver); rally && !rally->isOut)
        end(request, *rally);
    for (const Army& army : marches::armiesOf(leaver))
        if (army.stand == Stand::Rally)
            marches::leave(request, army.id);
}};

const CityRuined homeless{[](Request& request) {
    if (const auto rally = rallyOf(request); rally && !rally->isOut)
        end(request, *rally);
}};

// On the tiles: a countdown at each participant's city, and at the target.
void fillTiles(const Request& request, const Area& area, TilePart::Blocks& blocks)
{
    for (const Rally& rally : readAll(request, request.db().query(std::string{columns} + "WHERE kingdom = ?", area.from.kingdom))) {
        const auto entryOf = [&](const Army& army) {
            tutorial::BattleQueuePB entry;
            entry.set_cate(BattleQueue_Cate::BattleQueue_AllianceBattle);
            entry.set_declareid(rally.id);
            entry.mutable_declarddata()->set_beginbattle(rally.isOut);
            entry.mutable_armyinfo()->set_armyid(army.id);
            entry.mutable_armyinfo()->set_playerid(army.player);
            setObjectId(entry.mutable_armyinfo()->mutable_cityid(), cityID);
            *entry.mutable_out() = rally.home.point();
            *entry.mutable_target() = rally.target.point();
            if (!rally.isOut)
                *entry.mutable_timeinfo() = rally.setsOut.info(request.now);
            return entry;
        };
        for (const Member& member : membersOf(request, rally)) {
            const bool isComing = member.march && member.march->cate == BattleQueue_Cate::BattleQueue_AllianceHelp;
            const Tile city = world::cityOf(request.about(member.army.player));
            if (!isComing && area.contains(city))
                *blocks.at(city).add_declarelist() = entryOf(member.army);
            if (member.army.player == rally.leader && area.contains(rally.target))
                *blocks.at(rally.target).add_bedeclarelist() = entryOf(member.army);
        }
    }
}
const TilePart tiles{fillTiles};

void tellWars(Request& request, const tutorial::DeclareBattleListDB&)
{
    const std::int64_t alliance = allianceOf(request, request.player);
    tutorial::DeclareBattleListDB list = wars(request, alliance);
    if (alliance != 0 && list.declarelist().empty() && capacityOf(request) > 0) {
        lords::callRally(request);
        list = wars(request, alliance);
    }
    request.reply(STC_ALLIANCE_DECLARE_BATTLE_DATA_BACK, list);
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS rally (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        homeX INTEGER NOT NULL,
        homeY INTEGER NOT NULL,
        targetX INTEGER NOT NULL,
        targetY INTEGER NOT NULL,
        aim INTEGER NOT NULL,
        slots INTEGER NOT NULL,
        timeID INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS rally_player ON rally(player);
    CREATE TABLE IF NOT EXISTS rally_slot (player INTEGER PRIMARY KEY, count INTEGER NOT NULL);
)",
                      {{{CMD_ARMY_MODULE, CTS_ALLIANCE_DECLARE_BATTLE}, handle(declare, STC_ALLIANCE_DECLARD_BATTLE_BACK)},
                       {{CMD_WORLD_MAP_MODULE, CTS_CANCEL_ALLIANCE_DECLARE_BATTLE}, handle(cancel, STC_CANCEL_ALLIANCE_DECLARE_BATTLE_BACK)},
                       {{CMD_ALLIANCE_MODULE, CTS_ALLIANCE_DECLARE_BATTLE_DATA}, handle(tellWars)},
                       {{CMD_ALLIANCE_MEMBER_MODULE, CTS_OPEN_ALLIANCE_HELP}, handle<tutorial::OpenAllianceHelpPB>(openSlot, STC_OPEN_ALLIANCE_HELP_BACK)}}};

} // namespace

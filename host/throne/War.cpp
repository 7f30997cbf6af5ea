#include "host/throne/Throne.h"

#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/march/OpenLand.h"
#include "host/march/Scouts.h"
#include "host/rank/Rankings.h"
#include "host/world/World.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr RoundBattle::Field openField{.losesHeart = 0.5};
constexpr double guardShare = 0.4;  // of the table's soldiers stand at a site when the war begins
constexpr int guardLevel = 5;
constexpr std::size_t garrison = 10;  // armies
constexpr HostTime honourTime = 30s;  // in which a site brings half of what the table has for a minute
constexpr std::array medals{60, 40, 20};  // for the members of the first alliances; the others get half of the last

struct Site {
    Tile tile;
    int id = 0;
    std::int64_t occupant = 0;  // an alliance
    HostTime since{};
};

const ThroneSite& rowOf(int id)
{
    return *std::ranges::find(L_Throne(), id, &ThroneSite::BlockID);
}

int honourOf(int id)
{
    return rowOf(id).Exploit / 2;
}

std::optional<Occasion> war(HostTime now)
{
    return calendar::current(Season::Throne, now);
}

Site find(const Request& request, int kingdom, int id)
{
    Site site{.tile = {kingdom, rowOf(id).x, rowOf(id).y}, .id = id};
    auto row = request.db().query("SELECT occupant, since FROM throne_site WHERE kingdom = ? AND site = ?", kingdom, id);
    if (row.step()) {
        site.occupant = row.get<std::int64_t>(0);
        site.since = HostTime{row.get<std::int64_t>(1)};
    }
    return site;
}

std::int64_t earned(const Site& site, HostTime now)
{
    return site.occupant == 0 || now < site.since ? 0 : (now - site.since) / honourTime * honourOf(site.id);
}

// What an alliance has earned in this war so far, also at the sites that it still holds.
std::int64_t honour(const Request& request, int kingdom, std::int64_t aid)
{
    std::int64_t sum = 0;
    auto row = request.db().query("SELECT honour FROM throne_alliance WHERE kingdom = ? AND aid = ?", kingdom, aid);
    if (row.step())
        sum = row.get<std::int64_t>(0);
    for (const ThroneSite& each : L_Throne())
        if (const Site site = find(request, kingdom, each.BlockID); site.occupant == aid)
            sum += earned(site, request.now);
    return sum;
}

void credit(const Request& request, int kingdom, std::int64_t aid, std::int64_t honour, int wins)
{
    request.db().run("INSERT INTO throne_alliance (kingdom, aid, honour, wins) VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET "
                     "honour = honour + excluded.honour, wins = wins + excluded.wins",
                     kingdom, aid, honour, wins);
}

void occupy(Request& request, Site site, std::int64_t aid)
{
    if (site.occupant != 0)
        credit(request, site.tile.kingdom, site.occupant, earned(site, request.now), 0);
    request.db().run("INSERT OR REPLACE INTO throne_site (kingdom, site, occupant, since) VALUES (?, ?, ?, ?)", site.tile.kingdom, site.id, aid,
                     request.now.count());
    world::changed(request, site.tile);
}

// Guards

std::optional<Ground> guardianOf(const Request& request, const Site& site)
{
    std::optional<Ground> best;
    for (const GuardianRow& row : L_Guardian())
        if (const auto ground = world::find(request, {site.tile.kingdom, row.x, row.y});
            ground && (!best || distance(ground->tile, site.tile) < distance(best->tile, site.tile)))
            best = ground;
    return best;
}

// While the guardian before a barracks is beaten, only half of its guards stand.
double guardsStanding(const Request& request, const Site& site)
{
    const auto guardian = site.id == Thorne::Throne ? std::nullopt : guardianOf(request, site);
    return guardian && guardian->until > request.now ? 0.5 : 1;
}

std::vector<RoundBattle::Troops> guardsOf(const Request& request, const Site& site)
{
    std::vector<RoundBattle::Troops> guards;
    const double share = guardsStanding(request, site);
    auto row = request.db().query("SELECT troop, count FROM throne_guard WHERE kingdom = ? AND site = ? AND count > 0 ORDER BY troop",
                                  site.tile.kingdom, site.id);
    while (row.step())
        guards.push_back({row.get<int>(0), guardLevel, static_cast<std::int64_t>(std::ceil(static_cast<double>(row.get<std::int64_t>(1)) * share))});
    return guards;
}

std::int64_t sum(const Soldiers& soldiers)
{
    std::int64_t all = 0;
    for (const auto& [troop, count] : soldiers)
        all += count;
    return all;
}

// Who has beaten how many, for the rankings by which the king chooses.
void praise(Request& request, const Band& band, const Battle& battle)
{
    std::int64_t beaten = 0;
    for (const troops::Fate& fate : battle.defenders)
        beaten += sum(fate.dead) + sum(fate.wounded);
    for (const Army& army : band) {
        request.db().run("INSERT INTO throne_warrior (player, kills, wins) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET "
                         "kills = kills + excluded.kills, wins = wins + excluded.wins",
                         army.player, beaten / std::ssize(band), int{battle.attackersWin});
        auto row = request.db().query("SELECT kills, wins FROM throne_warrior WHERE player = ?", army.player);
        row.step();
        rankings::set(request.about(army.player), RankingListType::RL_THRONE_WAR_KILLS_PID, row.get<double>(0));
        rankings::set(request.about(army.player), RankingListType::RL_THRONE_WAR_WIN_PID, row.get<double>(1));
    }
}

void report(Request& request, int kind, Battle& battle, const Ground& ground)
{
    *battle.result.mutable_pos() = ground.tile.point();
    battle.result.mutable_definfo()->set_id(battle.result.definfo().id() != 0 ? battle.result.definfo().id() : ground.block);
    mail::reportBattle(request, kind, battle.result);
}

bool beatGuards(Request& request, Band& band, const Site& site, const Ground& ground)
{
    const Party guards{.monsters = guardsOf(request, site)};
    if (guards.monsters.empty())
        return true;
    Battle battle = battles::fight(request, openLand::partiesOf(band), {&guards, 1}, openField);
    openLand::countLeaders(request, band);
    for (const auto& [troop, count] : battle.defenders.front().dead)
        request.db().run("UPDATE throne_guard SET count = max(0, count - ?) WHERE kingdom = ? AND site = ? AND troop = ?", count,
                         site.tile.kingdom, site.id, troop);
    if (battle.attackersWin)  // those who still live have fled for good
        request.db().run("DELETE FROM throne_guard WHERE kingdom = ? AND site = ?", site.tile.kingdom, site.id);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_MONSTER, battle, ground);
    return battle.attackersWin;
}

// The whole garrison fights at once.
bool beatGarrison(Request& request, Band& band, const Ground& ground)
{
    Band holders = marches::standingOn(request, ground.tile);
    if (holders.empty())
        return true;
    Battle battle = battles::fight(request, openLand::partiesOf(band), openLand::partiesOf(holders), openField);
    openLand::countLeaders(request, band);
    openLand::countLeaders(request, holders);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_RESULT, battle, ground);
    if (battle.attackersWin)
        for (const Army& army : holders)
            marches::leave(request, army.id);
    return battle.attackersWin;
}

void reachSite(Request& request, Band& band, const March& march)
{
    const Ground ground = *world::find(request, march.target);
    const std::int64_t alliance = alliances::of(request.db(), band.front().player);
    const Site site = find(request, march.target.kingdom, ground.block);
    if (site.occupant != alliance) {
        if (!beatGuards(request, band, site, ground) || !beatGarrison(request, band, ground))
            return;
        credit(request, site.tile.kingdom, alliance, 0, 1);
        occupy(request, find(request, site.tile.kingdom, site.id), alliance);
    }
    std::size_t there = marches::standingOn(request, march.target).size();
    for (Army& army : band)
        if (there < garrison) {
            marches::stay(request, army, march.target, Stand::Ground);
            ++there;
        }
}
const TileKind thrones{MapBlockCate::Block_Throne, reachSite};
const TileKind barracks{MapBlockCate::Block_ThroneBarracks, reachSite};

// A place that nobody holds any more is free.
const StandChanged left{[](Request& request, const Army& army) {
    const auto ground = army.stand == Stand::Ground ? world::find(request, army.tile) : std::nullopt;
    if (ground && throne::isSite(ground->cate) && marches::standingOn(request, army.tile).empty())
        occupy(request, find(request, army.tile.kingdom, ground->block), 0);
}};

const AllianceLeft parted{[](Request& request, PlayerId player, std::int64_t) {
    for (const Army& army : marches::armiesOf(request.about(player)))
        if (const auto ground = army.stand == Stand::Ground ? world::find(request, army.tile) : std::nullopt; ground && throne::isSite(ground->cate))
            marches::leave(request, army.id);
}};

// Guardians

void sayOfGuardian(Request& request, int kind, int kingdom, int guardian, HostTime time)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(kind);
    line.set_content(std::to_string(guardian) + "," + std::to_string(std::chrono::ceil<std::chrono::seconds>(time).count()));
    chat::say(request, line, kingdom);
}

void reachGuardian(Request& request, Band& band, const March& march)
{
    Ground ground = *world::find(request, march.target);
    if (ground.until > request.now)
        return;
    const GuardianRow& row = *std::ranges::find(L_Guardian(), ground.block, &GuardianRow::BlockID);
    Party men;
    std::int64_t full = 0;
    std::int64_t standing = 0;
    for (const Pair& troop : row.NPCTroop) {
        men.monsters.push_back({troop.key, guardLevel, static_cast<std::int64_t>(std::ceil(troop.value * ground.progress))});
        full += static_cast<std::int64_t>(troop.value);
        standing += men.monsters.back().count;
    }
    Battle battle = battles::fight(request, openLand::partiesOf(band), {&men, 1}, openField);
    openLand::countLeaders(request, band);
    praise(request, band, battle);
    report(request, MessageType::MAIL_BATTLE_MONSTER, battle, ground);
    ground.progress = std::max(0.01, static_cast<double>(standing - sum(battle.defenders.front().dead)) / static_cast<double>(full));
    if (battle.attackersWin) {
        const std::chrono::seconds rest{row.RefreshTime};
        ground.progress = 1;
        ground.until = request.now + rest;
        due::begin(request.about(0), HostDueKind::GuardianRises, rest, std::int64_t{ground.tile.kingdom} * 100'000 + ground.block);
        Request winner = request.about(band.front().player);
        tutorial::ChatDataPB line;
        line.set_chattype(ChatType::MARQUEE_CHAT);
        line.set_messageid(ChatCate::Chat_Throne_Win_NPC);
        line.set_content(std::to_string(ground.block));
        chat::say(winner, line);
        sayOfGuardian(request, ChatCate::Chat_Throne_NPC_Begin_Refresh, ground.tile.kingdom, ground.block, rest);
    }
    world::put(request, ground);
}
const TileKind guardians{MapBlockCate::Block_Throne_NPC, reachGuardian};

const DueKind rising{HostDueKind::GuardianRises, [](Request& request, const Due& due) {
                         const int kingdom = static_cast<int>(due.subject / 100'000);
                         const auto row = std::ranges::find(L_Guardian(), static_cast<int>(due.subject % 100'000), &GuardianRow::BlockID);
                         world::changed(request, {kingdom, row->x, row->y});
                     }};

// Beginning and end

void changedAll(Request& request, int kingdom)
{
    for (const ThroneSite& site : L_Throne())
        world::changed(request, {kingdom, site.x, site.y});
    for (const GuardianRow& guardian : L_Guardian())
        world::changed(request, {kingdom, guardian.x, guardian.y});
}

void sayWhenItBegins(const Request& request, int kingdom)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(ChatCate::Chat_Throne_Begin);
    const HostTime until = war(request.now) ? HostTime{0} : calendar::next(Season::Throne, request.now)->begin - request.now;
    line.set_content(std::to_string(std::chrono::ceil<std::chrono::seconds>(until).count()));
    Request nobody = request.about(0);
    chat::say(nobody, line, kingdom);
}

void begin(Request& request, int kingdom)
{
    engine::Database& db = request.db();
    throne::crown(request, kingdom, 0);
    for (const char* table : {"DELETE FROM throne_site WHERE kingdom = ?", "DELETE FROM throne_alliance WHERE kingdom = ?",
                              "DELETE FROM throne_guard WHERE kingdom = ?"})
        db.run(table, kingdom);
    db.run("DELETE FROM throne_warrior WHERE player IN (SELECT id FROM player WHERE zone = ?)", kingdom);
    db.run("DELETE FROM ranking WHERE occasion = 0 AND kind IN (?, ?) AND player IN (SELECT id FROM player WHERE zone = ?)", int{RankingListType::RL_THRONE_WAR_KILLS_PID},
           int{RankingListType::RL_THRONE_WAR_WIN_PID}, kingdom);
    for (const ThroneSite& site : L_Throne())
        for (const Pair& troop : site.NPCTroop)
            db.run("INSERT INTO throne_guard (kingdom, site, troop, count) VALUES (?, ?, ?, ?)", kingdom, site.BlockID, troop.key,
                   std::llround(troop.value * guardShare));
    sayWhenItBegins(request, kingdom);
    changedAll(request, kingdom);
}

struct Place {
    std::int64_t aid;
    std::int64_t honour;
    std::int64_t wins;
};
std::vector<Place> standings(const Request& request, int kingdom)
{
    std::vector<Place> places;
    auto row = request.db().query("SELECT aid, wins FROM throne_alliance WHERE kingdom = ? ORDER BY aid", kingdom);
    while (row.step())
        places.push_back({row.get<std::int64_t>(0), 0, row.get<std::int64_t>(1)});
    for (Place& place : places)
        place.honour = honour(request, kingdom, place.aid);
    std::ranges::stable_sort(places, std::greater{}, &Place::honour);
    return places;
}

void reward(Request& request, PlayerId member, int rank, std::int64_t honour)
{
    tutorial::Mail letter;
    letter.mutable_rankinfo()->set_ranking(rank);
    mail::send(request, member, MessageType::MAIL_THRONE_WAR, letter);
    tutorial::Mail box;
    auto& medal = *box.mutable_thronemedalofhonor();
    medal.set_type("HONOR");
    medal.set_value(honour);
    auto* const count = medal.add_itemlist();
    count->set_key(objectCateID::MEDAL_OF_HONOR);
    count->set_value(rank <= std::ssize(medals) ? medals[std::size_t(rank - 1)] : medals.back() / 2);
    mail::send(request, member, MessageType::MAIL_THRONE_MEDAL_OF_HONOR, box);
}

void finish(Request& request, int kingdom)
{
    const std::int64_t winners = find(request, kingdom, Thorne::Throne).occupant;
    const std::vector<Place> places = standings(request, kingdom);
    const Band inThrone = marches::standingOn(request, find(request, kingdom, Thorne::Throne).tile);
    for (const ThroneSite& site : L_Throne())
        for (const Army& army : marches::standingOn(request, {kingdom, site.x, site.y}))
            marches::leave(request, army.id);
    if (winners != 0) {
        const PlayerId leader = alliances::leaderOf(request.db(), winners);
        const PlayerId king = leader != 0 ? leader : inThrone.front().player;
        throne::crown(request, kingdom, king);
        Request crowned = request.about(king);
        tutorial::ChatDataPB line;
        line.set_chattype(ChatType::MARQUEE_CHAT);
        line.set_messageid(ChatCate::Chat_Throne_Winner);
        chat::say(crowned, line);
    }
    for (std::size_t i = 0; i < places.size(); ++i)
        for (const PlayerId member : alliances::members(request.db(), places[i].aid))
            if (!people::isMadeUp(member))
                reward(request, member, static_cast<int>(i) + 1, places[i].honour);
    changedAll(request, kingdom);
}

// A war begins or ends at the very time that the calendar says, however late the host comes to it. An hour before, everybody
// is called: under the kingdom's number with a minus.
void schedule(const Request& request, int kingdom)
{
    const auto running = war(request.now);
    const HostTime next = running ? running->end : calendar::next(Season::Throne, request.now)->begin;
    due::begin(request.about(0), HostDueKind::ThroneWarTurns, next - request.now, kingdom);
    constexpr std::chrono::hours call{1};
    if (!running && next - call > request.now)
        due::begin(request.about(0), HostDueKind::ThroneWarTurns, next - call - request.now, -kingdom);
}

const DueKind turning{HostDueKind::ThroneWarTurns, [](Request& request, const Due& due) {
                          const int kingdom = static_cast<int>(due.subject);
                          if (kingdom < 0)
                              return sayWhenItBegins(request, -kingdom);
                          schedule(request, kingdom);
                          if (war(request.now))
                              begin(request, kingdom);
                          else
                              finish(request, kingdom);
                      }};

// Kingdoms that are older than their wars.
const Gift clock{"throne.clock", [](Request& request) { throne::startClock(request, accounts::zoneOf(request.db(), request.player)); }};

// What players see

PlayerId holderOf(const Request& request, const Site& site)
{
    const PlayerId leader = alliances::leaderOf(request.db(), site.occupant);
    const Band there = marches::standingOn(request, site.tile);
    return leader != 0 || there.empty() ? leader : there.front().player;
}

tutorial::TimeInfoPB warTime(HostTime now)
{
    if (const auto running = war(now))
        return running->info(now);
    const auto next = calendar::next(Season::Throne, now);
    return due::info(now, now, next->begin);
}

void fillSite(const Request& request, const Site& site, tutorial::BlockDataPB& block)
{
    const bool isWar = war(request.now).has_value();
    auto& state = *block.mutable_thronedata();
    state.set_throneid(site.id);
    state.set_status(isWar ? ThroneState::ThroneState_ActivityStart : ThroneState::ThroneState_ActivityNotStart);
    *state.mutable_wartimeinfo() = warTime(request.now);
    for (const Army& army : marches::standingOn(request, site.tile)) {
        auto* const owner = state.add_thronearmydata();
        owner->set_armyid(army.id);
        owner->set_playerid(army.player);
        setObjectId(owner->mutable_cityid(), cityID);
    }
    if (!isWar) {
        const PlayerId king = site.id == Thorne::Throne ? throne::kingOf(request, site.tile.kingdom) : 0;
        state.set_occupantkingid(king);
        state.set_occupant(king ? alliances::of(request.db(), king) : 0);
        return;
    }
    state.set_occupant(site.occupant);
    if (site.occupant == 0)
        return;
    state.set_occupantkingid(holderOf(request, site));
    state.set_occupanthonor(honour(request, site.tile.kingdom, site.occupant));
    const HostTime step = site.since + ((request.now - site.since) / honourTime + 1) * honourTime;
    *state.mutable_addhonortimeinfo() = due::info(request.now, step - honourTime, step);
}

void fillGuardian(const Request& request, const Ground& ground, tutorial::BlockDataPB& block)
{
    auto& state = *block.mutable_thronedata();
    const auto running = war(request.now);
    const bool rests = ground.until > request.now || !running;
    state.set_status(rests ? ThroneState::RefreshWait : ThroneState::AtkWait);
    *state.mutable_wartimeinfo() = ground.until > request.now ? due::info(request.now, request.now, ground.until) : warTime(request.now);
}

const TilePart tiles{[](const Request& request, const Area& area, TilePart::Blocks& blocks) {
    for (const ThroneSite& each : L_Throne())
        if (const Tile tile{area.from.kingdom, each.x, each.y}; area.contains(tile))
            fillSite(request, find(request, tile.kingdom, each.BlockID), blocks.at(tile));
    for (const GuardianRow& each : L_Guardian())
        if (const Tile tile{area.from.kingdom, each.x, each.y}; area.contains(tile))
            if (const auto ground = world::find(request, tile))
                fillGuardian(request, *ground, blocks.at(tile));
}};

void describe(const Request& request, const Site& site, tutorial::ThroneDataPB& answer)
{
    for (const Army& army : marches::standingOn(request, site.tile)) {
        const Request owner = request.about(army.player);
        auto* const entry = answer.add_thronearmydata();
        entry->set_armyid(army.id);
        entry->set_playerid(army.player);
        for (const auto& [troop, count] : troops::in(owner, troops::away(army.id))) {
            auto* const row = entry->add_trooplist();
            row->set_troopid(troop);
            row->set_lv(std::max(1, troops::level(owner, troop)));
            row->set_count(count);
        }
    }
}

void describe(const std::vector<RoundBattle::Troops>& guards, tutorial::ThroneDataPB& answer)
{
    for (const RoundBattle::Troops& guard : guards) {
        auto* const row = answer.add_npctrooplsit();
        row->set_troopid(guard.troop);
        row->set_lv(guard.lv);
        row->set_count(guard.count);
    }
}

bool isKnown(int site)
{
    return std::ranges::find(L_Throne(), site, &ThroneSite::BlockID) != L_Throne().end();
}

// Only those who hold a site know for nothing who stands there.
void tellGarrison(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (!isKnown(wish.throneid()))
        request.refuse(STC_GET_THRONE_ARMY_INFO_BACK, answer, ErrDefine::Err_March_Target);
    const Site site = find(request, world::cityOf(request).kingdom, wish.throneid());
    if (alliance == 0 || site.occupant != alliance)
        request.refuse(STC_GET_THRONE_ARMY_INFO_BACK, answer, ErrDefine::Err_March_Target);
    describe(request, site, answer);
    request.reply(STC_GET_THRONE_ARMY_INFO_BACK, answer);
}

void scout(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    answer.set_otherthroneid(wish.otherthroneid());
    const int kingdom = world::cityOf(request).kingdom;
    const int aim = wish.throneid() != 0 ? wish.throneid() : wish.otherthroneid();
    const auto guardian = std::ranges::find(L_Guardian(), aim, &GuardianRow::BlockID);
    if (!war(request.now) || (!isKnown(aim) && guardian == L_Guardian().end()))
        request.refuse(STC_GET_THRONE_ARMY_INFO_BACK, answer, ErrDefine::Err_March_Target);
    const Tile tile = isKnown(aim) ? find(request, kingdom, aim).tile : Tile{kingdom, guardian->x, guardian->y};
    if (!Goods{request}.pay(objectCateID::SILVER, static_cast<double>(scouts::priceOf(request, tile))))
        request.refuse(STC_GET_THRONE_ARMY_INFO_BACK, answer, ErrDefine::Err_Silver);
    if (isKnown(aim)) {
        const Site site = find(request, kingdom, aim);
        describe(guardsOf(request, site), answer);
        describe(request, site, answer);
    } else {
        std::vector<RoundBattle::Troops> men;
        for (const Pair& troop : guardian->NPCTroop)
            men.push_back({troop.key, guardLevel, static_cast<std::int64_t>(std::ceil(troop.value * world::find(request, tile)->progress))});
        describe(men, answer);
    }
    request.reply(STC_GET_THRONE_ARMY_INFO_BACK, answer);
}

void moveOn(Request& request, const tutorial::ThroneDataPB& wish)
{
    tutorial::ThroneDataPB answer;
    answer.set_throneid(wish.throneid());
    answer.set_otherthroneid(wish.otherthroneid());
    const auto refuse = [&](int err) { request.refuse(STC_MOVE_TO_OTHER_THRONE_BACK, answer, err); };
    const auto army = wish.thronearmydata_size() == 1 ? marches::find(request, wish.thronearmydata(0).armyid()) : std::nullopt;
    if (!war(request.now) || !isKnown(wish.otherthroneid()) || !isKnown(wish.throneid()) || wish.throneid() == wish.otherthroneid())
        refuse(ErrDefine::Err_March_Target);
    const Tile from = find(request, world::cityOf(request).kingdom, wish.throneid()).tile;
    if (!army || army->player != request.player || army->stand != Stand::Ground || army->tile != from)
        refuse(ErrDefine::Err_March_Gone);
    marches::moveOn(request, *army, find(request, from.kingdom, wish.otherthroneid()).tile, BattleQueue_Cate::BattleQueue_Battle);
    request.reply(STC_MOVE_TO_OTHER_THRONE_BACK, answer);
}

// Rankings of alliances

template <std::int64_t Place::*score>
void rank(Request& request, tutorial::RankingListPB& list)
{
    std::vector<Place> places = standings(request, world::cityOf(request).kingdom);
    std::ranges::stable_sort(places, std::greater{}, score);
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (!alliances::find(request.db(), places[i].aid))
            continue;
        auto& entry = *list.add_rankinglist();
        alliances::describe(request, places[i].aid, entry);
        entry.set_ranking(static_cast<int>(i) + 1);
        entry.set_score(static_cast<double>(places[i].*score));
        if (places[i].aid == alliances::of(request.db(), request.player))
            list.set_myranking(static_cast<int>(i) + 1);
    }
}
const RankingSource byHonour{RankingListType::PL_THRONE_WAR_HONOR, rank<&Place::honour>};
const RankingSource byWins{RankingListType::RL_THRONE_WAR_WIN_AID, rank<&Place::wins>};

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS throne_site (
        kingdom INTEGER NOT NULL,
        site INTEGER NOT NULL,
        occupant INTEGER NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (kingdom, site)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_guard (
        kingdom INTEGER NOT NULL,
        site INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (kingdom, site, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_alliance (
        kingdom INTEGER NOT NULL,
        aid INTEGER NOT NULL,
        honour INTEGER NOT NULL,
        wins INTEGER NOT NULL,
        PRIMARY KEY (kingdom, aid)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS throne_warrior (
        player INTEGER PRIMARY KEY,
        kills INTEGER NOT NULL,
        wins INTEGER NOT NULL);
)",
                      {{{CMD_WORLD_MAP_MODULE, CTS_GET_THRONE_ARMY_INFO}, handle(tellGarrison, STC_GET_THRONE_ARMY_INFO_BACK)},
                       {{CMD_WORLD_MAP_MODULE, CTS_INVESTIGATE_THRONE_ARMY_INFO}, handle(scout, STC_GET_THRONE_ARMY_INFO_BACK)},
                       {{CMD_WORLD_MAP_MODULE, CTS_MOVE_TO_OTHER_THRONE}, handle(moveOn, STC_MOVE_TO_OTHER_THRONE_BACK)}}};

} // namespace

namespace throne {

void startClock(const Request& request, int kingdom)
{
    if (request.db().query("SELECT 1 FROM due WHERE kind = ? AND subject = ?", int{HostDueKind::ThroneWarTurns}, kingdom).step())
        return;
    schedule(request, kingdom);
    Request herald = request.about(0);
    if (war(request.now))
        begin(herald, kingdom);
}

bool isSite(int cate)
{
    return cate == MapBlockCate::Block_Throne || cate == MapBlockCate::Block_ThroneBarracks;
}

int mayMarch(const Request& request, const Ground& ground)
{
    if (alliances::of(request.db(), request.player) == 0)
        return ErrDefine::Err_No_Alliance;
    return war(request.now) && ground.until <= request.now ? ErrDefine::Err_None : ErrDefine::Err_March_Target;
}

}

/*
 * Runs the troop trials: lists chapters and zones, fights a zone's guards, repeats the last sweep
 * and hands out chests. A battle checks the zone and the army, takes the entry price, lets
 * RoundBattle decide, and then sends the report and a fresh chapter list. Progress lives in
 * troop_zone, where a row means that the zone is won and its claimed flag tells of the chest. The
 * army of the latest sweep is kept in troop_sweep.
 */
#include "app/config/Table.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/battle/RoundBattle.h"
#include "host/chest/Chests.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/core/Rows.h"
#include "host/hero/Heroes.h"
#include "host/mail/BattleRecords.h"
#include "host/mail/Reports.h"
#include "host/player/Players.h"
#include "host/task/Deeds.h"
#include "host/trials/Consolation.h"
#include "host/trials/Stamina.h"
#include "host/troop/Troops.h"
#include "proto/MailPB.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

// The trials of the troops are fought here, to the last man. Nobody falls for good: it is practice, however it feels.
namespace {

using tutorial::ArmyPB;

// What lies at the end of a chapter.
struct ChestRow {
    int ZoneID;
    ResultList SpecialReward;

    // A zone without a special reward gives an empty list, which the callers treat as having no
    // chest.
    static ChestRow read(const TableRow& row) { return {row.integer("ZoneID"), row.resultsOrNone("SpecialReward")}; }
};
const ResultList& chestAt(int zone)
{
    // Read once at the first call and kept for the life of the program, so the references handed
    // out stay valid. Unknown zones get the equally lasting empty list.
    static const auto chests = [] {
        std::map<int, ResultList> found;
        for (auto& row : readRows<ChestRow>("L_ZoneChapter"))
            found.emplace(row.ZoneID, std::move(row.SpecialReward));
        return found;
    }();
    static const ResultList none;
    const auto chest = chests.find(zone);
    return chest == chests.end() ? none : chest->second;
}

// Entries exist for won zones alone, which is why isWon below merely asks whether the key is
// there.
struct Zone {
    bool isWon = false;
    bool isClaimed = false;  // its chest
};
using Zones = std::map<int, Zone>;

Zones wonZones(const Request& request)
{
    Zones zones;
    for (const auto& [zone, claimed] : rows<int, bool>(request, "SELECT zone, claimed FROM troop_zone WHERE player = ?", request.player))
        zones[zone] = {true, claimed};
    return zones;
}

bool isWon(const Zones& zones, int zone)
{
    return zones.contains(zone);
}

bool isOpen(const Zones& zones, const ZoneChapterRow& row)
{
    // A zone that names no other zone is open from the start; otherwise the named one must be won.
    return !row.UnlockZone || isWon(zones, *row.UnlockZone);
}

tutorial::ChapterListPB chapters(const Request& request)
{
    const Zones zones = wonZones(request);
    tutorial::ChapterListPB all;
    for (const ZoneChapterRow& row : WorldMapLT::L_ZoneChapter()) {
        // A new chapter begins whenever the ChapterID differs from that of the last one added. The
        // rows must therefore lie together by chapter, or a chapter would appear twice.
        if (all.chapterlist().empty() || all.chapterlist().rbegin()->chapterid() != row.ChapterID) {
            auto& chapter = *all.add_chapterlist();
            chapter.set_chapterid(row.ChapterID);
            // The chapter is as open as its first zone.
            chapter.set_open(isOpen(zones, row));
            // Starts as true and is joined with each zone further down, so a single unwon zone
            // makes the chapter unfinished: won, won, not won gives true, true, false.
            chapter.set_cross(true);
        }
        auto& chapter = *all.mutable_chapterlist()->rbegin();
        auto& zone = *chapter.add_zonelist();
        zone.set_zoneid(row.ZoneID);
        zone.set_monsterid(row.ZoneID);
        zone.set_open(isOpen(zones, row));
        zone.set_cross(isWon(zones, row.ZoneID));
        addPairs(*zone.mutable_rewardlist(), row.BaseReward);
        chapter.set_cross(chapter.cross() && zone.cross());
        if (const ResultList& chest = chestAt(row.ZoneID); !chest.empty()) {
            auto& special = *chapter.add_specialrewardlist();
            special.set_zoneid(row.ZoneID);
            // The test of cross must come first, because at would throw for a zone that is not
            // won.
            special.set_isclaim(zone.cross() && zones.at(row.ZoneID).isClaimed);
            addPairs(*special.mutable_rewardlist(), chest);
        }
    }
    all.set_money(stamina::troopPurchases(request).price);
    all.set_num(stamina::troopPurchases(request).made);
    return all;
}

void tellZones(Request& request)
{
    // Fills the troops' stamina if this is the first call of the day.
    stamina::beginDay(request);
    request.reply(chapters(request));
}

void tellAgain(Request& request)
{
    // Sent under the answer number of the zone request, so the game can take it like an answer it
    // had asked for.
    request.push(CMD_GAME_ZONEBATTLE, answerOf(CTS_REQUEST_ZONEDATA), chapters(request));
}

std::vector<RoundBattle::Troops> guardsOf(const ZoneChapterRow& row)
{
    std::vector<RoundBattle::Troops> guards;
    for (const auto& [troop, lv, count] : row.TroopList)
        guards.push_back({.troop = troop, .lv = int(lv), .count = std::llround(count)});
    return guards;
}

// Writes one side of the report, so it has to run after the fight, when the losses are known. Of
// 100 men with 30 lost, 70 are counted and 30 are wounded. Heroes are matched to troops by the
// troop's number; the guards come with an empty wish and so show none.
void describe(const Request& request, tutorial::MailArmyPB& report, const std::vector<RoundBattle::Troops>& army, const ArmyPB& wish)
{
    for (const RoundBattle::Troops& troops : army) {
        auto& row = *report.add_troopdetaillist();
        row.set_troopid(troops.troop);
        row.set_trooplv(troops.lv);
        row.set_count(troops.count - troops.lost);
        row.set_wounded(troops.lost);
        reports::setStrength(row, troops.more);
        for (const auto& leading : wish.trooplist())
            if (leading.troopid() == troops.troop && leading.has_heroid()) {
                *row.mutable_heroid() = leading.heroid();
                // The hero's level is left unset if he is not found.
                if (const auto hero = heroes::find(request, toObjectId(leading.heroid())))
                    row.set_herolv(hero->lv());
            }
    }
}

// The first win brings everything, later ones what luck will have.
void win(Request& request, const ZoneChapterRow& row, bool isFirst, tutorial::MailBattleResultPB& result)
{
    ResultList found;
    // After the first win each reward is drawn for itself by its own rate, so a repeat may bring
    // all, some or none of them. The drawn list feeds both the report and the goods, which keeps
    // the two in agreement.
    for (const Result& reward : row.BaseReward)
        if (isFirst || chance::happens(reward.rate))
            found.push_back(reward);
    addPairs(*result.mutable_resourcelist(), found);
    Goods goods{request};
    for (const Result& reward : found)
        goods.change(reward.key, reward.value);
    if (isFirst) {
        // A plain INSERT, as the first win is the one time the row is missing. A wrong isFirst
        // would run into the primary key.
        request.db().run("INSERT INTO troop_zone (player, zone, claimed) VALUES (?, ?, 0)", request.player, row.ZoneID);
        city::markPassed(request, row.ZoneID);
    }
    deeds::count(request, CountedDeed::troopTrialWon);
    // Nobody falls here, so who sends too few men has earned nothing by it. Seven zones are a level of the map's monsters.
    chests::afterWin(request, (row.Lv + 6) / 7, 0, chests::Loser::Monsters);
}

// Fights one zone for fight and sweepAgain alike. A sweep is the same battle with one more
// condition, that the zone has been won before. The troops' losses go into the report, but no men
// are taken from the player here.
void battle(Request& request, const ArmyPB& wish)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(wish.zoneid());
    // Read before the fight and not refreshed, so that a win can still be recognised as the first
    // one.
    const Zones zones = wonZones(request);
    if (!row || !isOpen(zones, *row) || (wish.issweep() && !isWon(zones, row->ZoneID)))
        request.refuse(ErrDefine::Err_Zone_Closed);
    if (const int err = troops::check(request, wish))
        request.refuse(err);
    // The morning fill comes before the payment, or the first battle of a day could fail for lack
    // of stamina. Paying is the last check, so a closed zone or a bad army costs nothing.
    stamina::beginDay(request);
    if (!Goods{request}.pay(row->EnterCond))
        request.refuse(ErrDefine::Err_Vitality);
    // The request itself gets an empty answer; the outcome follows as a push.
    request.reply(ArmyPB{});

    auto own = troops::chosen(request, wish);
    auto guards = guardsOf(*row);
    auto outcome = RoundBattle::fight(own, guards);
    tutorial::Mail mail;
    auto& result = *mail.mutable_battleresult();
    result.set_win(outcome.attackersWin);
    result.set_isnpc(true);
    result.mutable_atkinfo()->set_id(request.player);
    result.mutable_atkinfo()->set_name(players::name(request));
    result.mutable_atkinfo()->set_power(std::llround(RoundBattle::powerOf(own)));
    result.mutable_definfo()->set_id(row->ZoneID);
    result.mutable_definfo()->set_power(std::llround(RoundBattle::powerOf(guards)));
    // The first hero found among the chosen troops stands for the whole army in the report.
    for (const auto& leading : wish.trooplist())
        if (leading.has_heroid() && !result.atkinfo().has_heroid())
            *result.mutable_atkinfo()->mutable_heroid() = leading.heroid();
    describe(request, *result.add_atkarmylist(), own, wish);
    describe(request, *result.add_defarmylist(), guards, {});
    tutorial::AllBattleRecordListPB record;
    *record.add_battlerecordlistpb() = std::move(outcome.record);
    result.set_battlerecordid(battleRecords::keep(request, record));
    // The rewards have to be written into result before the mail is pushed below.
    if (outcome.attackersWin)
        win(request, *row, !isWon(zones, row->ZoneID), result);

    request.sendGoods();
    request.push(CMD_GAME_ZONEBATTLE, STC_SEND_ZONEBATTLE_RESULT, mail);
    if (!outcome.attackersWin)
        consolation::offer(request);
    // Reads the zones anew, so a zone just won and those it unlocks show at once.
    tellAgain(request);
}

void fight(Request& request, const ArmyPB& wish)
{
    // One army is kept for each player, and a new sweep replaces it. The whole wish is stored,
    // with its zone and its sweep flag, so repeating it goes through the same conditions again.
    if (wish.issweep())
        request.db().run("INSERT OR REPLACE INTO troop_sweep (player, army) VALUES (?, ?)", request.player, wish.SerializeAsString());
    battle(request, wish);
}

// With the same army as last time, if it is at home.
void sweepAgain(Request& request)
{
    ArmyPB wish;
    auto row = request.db().query("SELECT army FROM troop_sweep WHERE player = ?", request.player);
    if (!row.step())
        request.refuse(wish, ErrDefine::Err_TroopEmpty);
    wish.ParseFromString(row.get<std::string>(0));
    // Calls battle directly, since the stored army need not be stored again. All checks and the
    // entry price apply as before.
    battle(request, wish);
}

void openChest(Request& request, const tutorial::SingleDataPB& wish)
{
    const int zone = int(wish.value());
    const Zones zones = wonZones(request);
    const auto won = zones.find(zone);
    // A zone not won, a chest already taken or no chest at all gives nothing, yet is no error: the
    // wish is still sent back with the current chapters.
    if (won != zones.end() && !won->second.isClaimed && !chestAt(zone).empty()) {
        // The flag is set before the content is given, and the check above reads it, so a second
        // request finds the chest claimed.
        request.db().run("UPDATE troop_zone SET claimed = 1 WHERE player = ? AND zone = ?", request.player, zone);
        PairList content;
        // The rates of the rewards play no part here; the whole content is given.
        for (const Result& reward : chestAt(zone))
            content.add(reward.key, reward.value);
        Goods{request}.gain(content);
    }
    request.reply(wish);
    tellAgain(request);
}

const Feature troopTrials{
    R"(
    CREATE TABLE IF NOT EXISTS troop_zone (
        player INTEGER NOT NULL,
        zone INTEGER NOT NULL,
        claimed INTEGER NOT NULL,
        PRIMARY KEY (player, zone)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS troop_sweep (
        player INTEGER PRIMARY KEY,
        army BLOB NOT NULL);
)",
    {{{CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA}, handle<tutorial::ChapterListPB>(tellZones)},
     {{CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONE_BATTLE}, handle(fight)},
     {{CMD_GAME_ZONEBATTLE, CTS_SWEEP_ZONE_AGAIN}, handle<ArmyPB>(sweepAgain)},
     {{CMD_GAME_ZONEBATTLE, CTS_CLAIM_CHAPTER_REWARD}, handle(openChest)}}};

} // namespace

/*
 * Runs the fights of the hero trials from start to finish, and the sweeps of zones already
 * mastered. begin settles a fight left open, takes the price, fixes the finds and heroes, and
 * stores the fight under a code; end looks it up by that code, replays the report, calls win or
 * lose and stores the answer. A player has one row in hero_fight, and an empty answer marks the
 * fight as still going on. The finds wait in the zone's record until a win pays them, so win
 * relies on begin having put them there.
 */
#include "app/config/Certain.h"
#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/trials/FightArmy.h"
#include "app/logic/trials/TrialsLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Fighters.h"
#include "host/hero/Heroes.h"
#include "host/task/Deeds.h"
#include "host/trials/HeroZones.h"

#include <algorithm>
#include <tuple>
#include <optional>

// A fight of the hero trials happens on the player's machine. He gets a code to fight with, and reports what he cast and how
// it ended; the host fights it again and pays by what comes out.
namespace {

constexpr int mostCasts = 5000;  // more than the longest battle has room for
// A formation has an index from 0 to 2.
constexpr int slots = 3;

using Finds = google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>;

// Adds to the entry that has this key already, or starts a new one at 0. The count loses its
// fraction: 2.7 added to 4 makes 6.
void add(Finds& finds, int object, double count)
{
    const auto known = std::ranges::find(finds, object, &tutorial::KeyValuePB::key);
    tutorial::KeyValuePB& find = known == finds.end() ? *finds.Add() : *known;
    find.set_key(object);
    find.set_value(find.value() + std::int64_t(count));
}

// Each entry has a chance of its own.
void draw(Finds& finds, const ResultList& rewards)
{
    // A rate of 1 or more is certain and needs no draw.
    for (const Result& reward : rewards)
        if (reward.rate >= 1 || chance::happens(reward.rate))
            add(finds, reward.key, reward.value);
}

void pay(Goods& goods, const Finds& finds)
{
    for (const auto& find : finds)
        goods.change(find.key(), double(find.value()));
}

// The one that a player is in, or the last one with its answer. The heroes stay as they were when he began: whoever learns
// something meanwhile still has an honest report.
struct Fight {
    std::int64_t code = 0;
    int zone = 0;
    tutorial::HeroDetailListPB heroes;
    std::string answer;  // empty while he fights
};

std::optional<Fight> findFight(const Request& request)
{
    auto row = request.db().query("SELECT code, zone, heroes, answer FROM hero_fight WHERE player = ?", request.player);
    if (!row.step())
        return std::nullopt;
    Fight fight{.code = row.get<std::int64_t>(0), .zone = row.get<int>(1), .heroes = {}, .answer = row.get<std::string>(3)};
    fight.heroes.ParseFromString(row.get<std::string>(2));
    return fight;
}

void keep(const Request& request, const Fight& fight)
{
    // The player is the primary key, so a new fight replaces the last one together with its
    // answer, and a report with the old code is no longer accepted.
    request.db().run("INSERT OR REPLACE INTO hero_fight (player, code, zone, heroes, answer) VALUES (?, ?, ?, ?, ?)", request.player, fight.code,
                     fight.zone, fight.heroes.SerializeAsString(), fight.answer);
}

// What the way there cost comes back, but for a small part.
void lose(Request& request, int zone)
{
    const PVEZoneRow& row = certain(WorldMapLT::GetPVEZoneInfo(zone));
    // If entering cost 10 and FailCond names 1 for the same key, 9 come back. The floor of 0 stops
    // a larger FailCond from taking more than the entry did.
    for (const Pair& price : row.EnterCond)
        Goods{request}.change(price.key, std::max(0.0, price.value - row.FailCond.value(price.key)));
}

tutorial::HeroFormationsSaveConfigPB formations(const Request& request)
{
    tutorial::HeroFormationsSaveConfigPB all;
    auto row = request.db().query("SELECT formation FROM hero_formation WHERE player = ? ORDER BY slot", request.player);
    while (row.step())
        all.add_formationsdata()->ParseFromString(row.get<std::string>(0));
    return all;
}

// A formation with a bad index or too many heroes is dropped without an error. The callers send
// the stored formations afterwards, so the player sees what was really kept.
void keep(const Request& request, const tutorial::HeroFormationsPB& formation)
{
    if (formation.index() < 0 || formation.index() >= slots || std::size_t(formation.heroid_size()) > TrialsLogic::mostHeroes)
        return;
    request.db().run("INSERT OR REPLACE INTO hero_formation (player, slot, formation) VALUES (?, ?, ?)", request.player, formation.index(),
                     formation.SerializeAsString());
}

void saveFormation(Request& request, const tutorial::HeroFormationsPB& wish)
{
    keep(request, wish);
    request.reply(formations(request));
}

// A zone without AgainAttack can be fought until its first win and not after it.
bool mayFight(const Request& request, const PVEZoneRow& row, const HeroZone& zone)
{
    return heroZones::isOpen(request, row.ZoneID) && (row.AgainAttack || zone.wins == 0);
}

void begin(Request& request, const tutorial::RequestPVEBattlePB& wish)
{
    const int id = wish.pvebattle().zoneid();
    tutorial::RequestPVEBattlePB answer;
    answer.mutable_pvebattle()->set_zoneid(id);
    const auto refuse = [&](int err) { request.refuse(answer, err); };

    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(id);
    // The empty zone only stands in for an unknown id, which the next check refuses.
    HeroZone zone = row ? heroZones::find(request, id) : HeroZone{};
    if (!row || !mayFight(request, *row, zone))
        refuse(ErrDefine::Err_Zone_Closed);
    if (heroZones::triesLeft(id, zone) == 0)
        refuse(ErrDefine::Err_No_Tries);
    int err = ErrDefine::Err_None;
    // fighters reports through err why the chosen heroes cannot go; they are checked before
    // anything is paid or given back.
    const auto heroes = heroes::fighters(request, wish.heroformations().heroid(), err);
    if (err)
        refuse(err);
    // Beginning anew gives up a fight that is still open. Its refund comes before the new price is
    // taken, so it can help to pay it.
    if (const auto open = findFight(request); open && open->answer.empty())
        lose(request, open->zone);
    if (!Goods{request}.pay(row->EnterCond))
        refuse(ErrDefine::Err_Vitality);

    // Whoever gives up and comes back finds the same.
    tutorial::SweepRewardPB finds;
    // Finds are drawn once and kept in the zone until a win clears them, so starting over cannot
    // bring a better draw. SpecialReward belongs to the first win alone.
    if (zone.finds.empty()) {
        draw(*finds.mutable_reward(), row->BaseReward);
        if (zone.wins == 0)
            draw(*finds.mutable_reward(), row->SpecialReward);
        zone.finds = finds.SerializeAsString();
        heroZones::keep(request, id, zone);
    } else {
        finds.ParseFromString(zone.finds);
    }
    // The same code goes to the player's machine and into the replay in starsOf, and the heroes
    // stored here are the ones sent below. Both sides must start from equal data for their results
    // to match.
    const Fight fight{.code = chance::between(1, 2147483647), .zone = id, .heroes = heroes, .answer = {}};
    keep(request, fight);
    // Remembers the team for the next time. If it cannot be kept, the fight goes on all the same.
    keep(request, wish.heroformations());

    // With the heroes as they are now: whatever the player's machine thinks of them, both fight the same battle.
    request.push(CMD_GAME_ZONEBATTLE, answerOf(CTS_OTHER_HEORLIST_DATA), heroes);
    answer.mutable_pvebattle()->set_verificationcode(fight.code);
    *answer.mutable_pvebattle()->mutable_rewardlist() = finds.reward();
    request.reply(answer);
    request.push(CMD_GAME_ZONEBATTLE, answerOf(CTS_GET_HEROFORMATIONS), formations(request));
}

bool isSameCast(const CheckRecord& one, const CheckRecord& other)
{
    return std::tie(one.uid, one.times, one.step, one.cate) == std::tie(other.uid, other.times, other.step, other.cate);
}

// The stars of an honest report, 0 for a lost fight, nothing for a false one.
std::optional<int> starsOf(const Fight& fight, const tutorial::PVEBattlePB& report)
{
    // A defeat without a checksum means the player walked out. There is nothing to replay, and it
    // counts as lost.
    const bool hasLeft = !report.iswin() && report.resultmd5().empty();
    if (hasLeft)
        return 0;
    // Another battle version would replay differently, and the limit on casts is checked before
    // they are copied and fought.
    if (report.battleversion() != HBattleWholeDefine::HBATTLE_VERSION || report.recordstr_size() > mostCasts)
        return std::nullopt;
    std::vector<CheckRecord> casts;
    for (const auto& cast : report.recordstr())
        casts.push_back({.uid = cast.uid(), .times = cast.times(), .step = cast.step(), .cate = cast.cate()});
    // The army is built from the heroes stored at the start, not from those the player has by now.
    auto members = fightArmy({fight.heroes.herolist().begin(), fight.heroes.herolist().end()}, fight.zone);
    HBaseBattlePVE battle{battleTables()};
    const bool endsTheSame = battle.CheckRecordResult(members, fight.code, casts, report.resultmd5());
    // A cast that was told and never took place may change nothing. It is a lie all the same.
    if (!endsTheSame || !std::ranges::equal(battle.GetRecord().GetCheckRecordVec(), casts, isSameCast))
        return std::nullopt;
    // Winner and stars come from the replay; what the report says of them is not used.
    return battle.GetWinArmy() == HBattleWholeDefine::HArmyCate::HAtkArmy ? battle.GetStarNum() : 0;
}

void win(Request& request, const Fight& fight, int stars, tutorial::PVEBattlePB& answer)
{
    const PVEZoneRow& row = certain(WorldMapLT::GetPVEZoneInfo(fight.zone));
    HeroZone zone = heroZones::find(request, fight.zone);
    tutorial::SweepRewardPB finds;
    // The finds are read before they are cleared. Clearing them lets the next begin draw new ones.
    finds.ParseFromString(zone.finds);
    zone.finds.clear();
    ++zone.wins;
    ++zone.used;
    // The best result stays: a win with 2 stars after one with 3 leaves 3, and sweeping stays
    // open.
    zone.stars = std::max(zone.stars, stars);
    heroZones::keep(request, fight.zone, zone);
    // Just the first win marks the zone as passed in the city.
    if (zone.wins == 1)
        city::markPassed(request, fight.zone);
    deeds::count(request, CountedDeed::heroTrialWon);

    Goods goods{request, SystemCate::PVEHeroZoneSys};
    pay(goods, finds.reward());
    // Experience goes to the heroes as they are today, not to the stored copies. One that the
    // player no longer has is passed over.
    for (const auto& hero : fight.heroes.herolist())
        if (const auto grown = heroes::find(request, toObjectId(hero.heroid())))
            heroes::train(request, *grown, row.PVEExp);
    add(*answer.mutable_rewardlist(), objectCateID::PVE_HERO_EXP, row.PVEExp);
    // The finds are appended after the experience entry, which is there to be shown; the heroes
    // got it above.
    answer.mutable_rewardlist()->MergeFrom(finds.reward());
}

void end(Request& request, const tutorial::PVEBattlePB& report)
{
    tutorial::PVEBattlePB answer;
    answer.set_zoneid(report.zoneid());
    auto fight = findFight(request);
    // The code ties the report to the player's latest fight, so a report of an earlier one is
    // refused.
    if (!fight || fight->code != report.verificationcode())
        request.refuse(answer, ErrDefine::Err_Battle_Report);
    // The stored answer is sent once more and win is not reached, so a repeated report pays
    // nothing twice.
    if (!fight->answer.empty()) {  // asked again, since the answer was lost on its way
        answer.ParseFromString(fight->answer);
        return request.reply(answer);
    }
    const auto stars = starsOf(*fight, report);
    // A refused report leaves the stored fight unanswered, so it is still open.
    if (!stars)
        request.refuse(answer, ErrDefine::Err_Battle_Report);
    answer.set_zoneid(fight->zone);
    answer.set_iswin(*stars > 0);
    answer.set_starnum(*stars);
    if (*stars > 0)
        win(request, *fight, *stars, answer);
    else
        lose(request, fight->zone);
    // Storing the answer closes the fight: end will now repeat it, and begin no longer gives
    // anything back for it.
    fight->answer = answer.SerializeAsString();
    keep(request, *fight);
    request.sendGoods();
    heroZones::tell(request);
    request.reply(answer);
}

// Wins without a fight what was won with three stars. Nobody fights, so nobody learns.
void sweep(Request& request, const tutorial::CalimRewardPB& wish)
{
    tutorial::CalimRewardPB answer;
    answer.set_zoneid(wish.zoneid());
    answer.set_chapterid(wish.chapterid());
    answer.set_sweepnum(wish.sweepnum());
    const auto refuse = [&](int err) { request.refuse(answer, err); };

    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(wish.zoneid());
    HeroZone zone = heroZones::find(request, wish.zoneid());
    const int runs = wish.sweepnum();
    // runs is held between 1 and mostSweeps before it is multiplied or looped over.
    if (!row || !row->AgainAttack || zone.stars < 3 || runs < 1 || runs > TrialsLogic::mostSweeps)
        refuse(ErrDefine::Err_Zone_Closed);
    if (runs > heroZones::triesLeft(row->ZoneID, zone))
        refuse(ErrDefine::Err_No_Tries);
    // The price of all runs is taken in one go, so a sweep happens in full or not at all. 3 runs
    // at 10 cost 30.
    PairList price;
    for (const Pair& one : row->EnterCond)
        price.add(one.key, one.value * runs);
    Goods goods{request};
    if (!goods.pay(price))
        refuse(ErrDefine::Err_Vitality);

    // Each run has a BaseReward list of its own, paid at once. SweepReward adds up over all runs
    // in one list, which is paid once after the loop; paying it inside would count earlier runs
    // again.
    for (int run = 0; run < runs; ++run) {
        draw(*answer.add_rewardindexlist()->mutable_reward(), row->BaseReward);
        draw(*answer.mutable_rewardlist(), row->SweepReward);
        pay(goods, answer.rewardindexlist(run).reward());
    }
    pay(goods, answer.rewardlist());
    // The runs use up tries like fights do. The zone is written back with its finds untouched, so
    // those still wait for the next fight that is won.
    zone.wins += runs;
    zone.used += runs;
    heroZones::keep(request, row->ZoneID, zone);
    deeds::count(request, CountedDeed::heroTrialWon, runs);
    request.sendGoods();
    heroZones::tell(request);
    request.reply(answer);
}

// Saving and using a formation share one handler: both store it and reply with the full list.
const Feature heroBattles{
    R"(
    CREATE TABLE IF NOT EXISTS hero_fight (
        player INTEGER PRIMARY KEY,
        code INTEGER NOT NULL,
        zone INTEGER NOT NULL,
        heroes BLOB NOT NULL,
        answer BLOB NOT NULL);
    CREATE TABLE IF NOT EXISTS hero_formation (
        player INTEGER NOT NULL,
        slot INTEGER NOT NULL,
        formation BLOB NOT NULL,
        PRIMARY KEY (player, slot)) WITHOUT ROWID;
)",
    {{{CMD_GAME_ZONEBATTLE, CTS_REQUEST_BATTLERANDCODE_USE_HEROFORMATIONS}, handle(begin)},
     {{CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEZONE_BATTLE_END}, handle(end)},
     {{CMD_GAME_ZONEBATTLE, CTS_REQUEST_CLAIM_SWEEPREWARD}, handle(sweep)},
     {{CMD_GAME_ZONEBATTLE, CTS_GET_HEROFORMATIONS}, handle(formations)},
     {{CMD_GAME_ZONEBATTLE, CTS_SAVE_HEROFORMATIONS}, handle<tutorial::HeroFormationsSaveConfigPB>(saveFormation)},
     {{CMD_GAME_ZONEBATTLE, CTS_USE_HEROFORMATIONS}, handle<tutorial::HeroFormationsSaveConfigPB>(saveFormation)}}};

} // namespace

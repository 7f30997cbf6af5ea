/*
 * Runs an arena fight from the wish to the answer. fight checks the wish against the offers the
 * fighter was given, lets the battle play out in one go and then books the result: team, counters,
 * places, rest and records. Only after the fighter is kept do the kingdom, the player and his
 * opponents hear of it. Ranks count downwards, so a smaller number is the better place.
 */
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/trials/TrialsLogic.h"
#include "host/arena/ArenaRecords.h"
#include "host/arena/ArenaTeams.h"

#include "app/config/Certain.h"
#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/logic/battle/HRecordWire.h"
#include "app/logic/player/People.h"
#include "app/logic/trials/FightArmy.h"
#include "host/chat/Chat.h"
#include "host/chat/Voices.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/hero/Fighters.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"

#include <algorithm>

using arena::Fighter;

namespace {

using HBattleWholeDefine::HArmyCate;

// The streak is in wins, the way up in places gained by one fight.
constexpr int longStreak = 10, longWayUp = 50;  // that people talk about

void tellRank(Request& request, int before, int now)
{
    tutorial::NotityArenaRankData data;
    data.set_prerank(before);
    data.set_rank(now);
    request.push(CMD_GAME_ARENA_MODULE, STC_REQUEST_ARENA_RANK_DATA, data);
}

void describeSide(const Request& request, PlayerId fighter, const arena::Team& team, tutorial::ArenaSideData& side)
{
    side.set_playerid(fighter);
    side.set_playername(arena::nameOf(request, fighter, team));
    for (const auto& hero : team)
        *side.add_pveherodata() = arena::shortOf(hero);
}

// Sets err where the chosen heroes can't fight; the team counts only if it is still zero
// afterwards.
arena::Team attackers(const Request& request, const tutorial::ArenaBattlePB& wish, int& err)
{
    const auto heroes = heroes::fighters(request, wish.heroid(), err);
    arena::Team team{heroes.herolist().begin(), heroes.herolist().end()};
    sortForStage(team);
    return team;
}

// Whoever takes the team that he is offered, his strongest, hasn't chosen anybody: next time it may be another one.
void keepAttackers(const Request& request, Fighter& fighter, const arena::Team& own)
{
    const auto idOf = [](const tutorial::HeroDetailPB& hero) { return hero.heroid().objectid(); };
    tutorial::ArenaBattlePB chosen;
    // Compares hero ids without regard to order, so the strongest team in another arrangement
    // still counts as not chosen. The empty list then stored replaces an earlier choice.
    if (!std::ranges::is_permutation(own, arena::strongest(request), {}, idOf, idOf))
        for (const auto& hero : own)
            *chosen.add_heroid() = hero.heroid();
    arena::setFormation(fighter, arenaTroopType::AtkArmy, chosen.heroid());
}

// The winner takes the better place, a beaten player the winner's old one.
void changePlaces(Request& request, Fighter& winner, PlayerId beaten, int rank)
{
    // With a winner at 40 and a beaten player at 12, the loser is kept at 40 and the winner gets
    // 12. The winner's new place is set only in memory here; the caller must keep him afterwards.
    const int before = winner.rank;
    // Made-up people have no place of their own to be moved, so only the winner changes.
    if (!people::isMadeUp(beaten)) {
        Request theirs = request.as(beaten);
        Fighter loser = certain(arena::find(theirs));
        // The winner's row still holds the place that the loser is about to be stored with, so it
        // has to go first. fight writes it anew.
        request.db().run("DELETE FROM arena_fighter WHERE player = ?", request.player);  // no place belongs to two
        loser.rank = before;
        // Without offers he can't challenge anybody, as refusal accepts only those on this list,
        // until he gets new ones.
        loser.offered.Clear();
        arena::keep(theirs, loser);
        tellRank(theirs, rank, before);
    }
    constexpr int famous = 100;
    // Looks at the best rank so far and must stand before its update. Rising from a best of 140 to
    // 90 is spoken of; coming back to 90 after a best of 80 is not.
    if (rank <= famous && winner.best > famous)
        voices::speak(request, {voices::Occasion::Fame});
    winner.rank = rank;
    winner.best = std::min(winner.best, rank);
}

// What the whole kingdom hears of a fight.
void spread(Request& request, const Fighter& fighter, int before, const std::string& beaten)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_receivername(beaten);
    const auto cry = [&](int kind, int count) {
        line.set_messageid(kind);
        line.set_content(std::to_string(request.player) + "," + std::to_string(count));
        chat::say(request, line);
    };
    // Wins 10, 20, 30 and so on are cried out. Zero is excluded because it divides evenly too.
    if (fighter.streak > 0 && fighter.streak % longStreak == 0)
        cry(ChatCate::Chat_ArenaWinningStreak, fighter.streak);
    // Reaching the top hides the number of places: from 80 to 1 only the change at the top is
    // cried, from 80 to 25 the 55 places are. A streak may be cried besides.
    if (fighter.rank == 1 && before != 1)
        cry(ChatCate::Chat_ArenaChangeTop, 1);
    else if (before - fighter.rank >= longWayUp)
        cry(ChatCate::Chat_ArenaChangeCount, before - fighter.rank);
}

void spreadEnd(const Request& beaten, PlayerId winner, const std::string& name)
{
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::MARQUEE_CHAT);
    line.set_messageid(ChatCate::Chat_FinishArenaWinningStreak);
    line.set_name(name);
    line.set_receivername(players::name(beaten));
    // The winner speaks, but in the zone of the player whose streak has ended.
    Request speaker = beaten.about(winner);
    chat::say(speaker, line, accounts::zoneOf(beaten.db(), beaten.player));
}

// Gives the first reason against the fight, or Err_None. The tests change nothing, so a refused
// wish costs no try.
int refusal(const Request& request, const Fighter& fighter, const tutorial::ArenaBattlePB& wish)
{
    if (HostCity{request}.castleLevel() < CastleLevel::opensArena)
        return ErrDefine::Err_Castle_Low;
    if (arena::fightsLeft(request, fighter) == 0)
        return ErrDefine::Err_No_Tries;
    if (due::findKind(request, HostDueKind::ArenaRest))
        return ErrDefine::Err_Arena_Resting;
    // Both the enemy and his rank must match one offer.
    const bool isOffered = std::ranges::any_of(fighter.offered.curchallengeranklist(), [&](const auto& entry) {
        return entry.playerid() == wish.enemyid() && entry.playerrank() == wish.defrank();
    });
    // The offer may be old: somebody else may have taken the place since, and then the fight is
    // refused as moved.
    return isOffered && arena::holderOf(request, wish.defrank()) == wish.enemyid() ? ErrDefine::Err_None : ErrDefine::Err_Arena_Moved;
}

// The battle, as it can be watched. Whoever runs out of time has lost.
tutorial::PVEBattleRecordPB battle(const Request& request, PlayerId enemy, const arena::Team& own, const arena::Team& theirs)
{
    std::vector<FightMemberRow> members;
    // Attackers go in before defenders, each team in the order it was given.
    for (const auto& hero : own)
        members.push_back(fighterOf(hero, HArmyCate::HAtkArmy));
    for (const auto& hero : theirs)
        members.push_back(fighterOf(hero, HArmyCate::HDefArmy));
    HBaseBattleArena battle{battleTables()};
    // A new random number for each battle, so the same teams needn't end the same way twice.
    const HRecordList& course = battle.AutoBattle(members, chance::between(1, 2147483647));
    tutorial::PVEBattleRecordPB record;
    // 0 stands for a win of the attackers, and every other end is 1. fight reads the result by
    // this rule.
    record.set_resultcate(battle.GetWinArmy() == HArmyCate::HAtkArmy ? 0 : 1);
    describeSide(request, request.player, own, *record.mutable_atkdata());
    describeSide(request, enemy, theirs, *record.mutable_defdata());
    *record.mutable_battlerecord() = HBattleService::ConvertToProtobuf(course);
    return record;
}

void fight(Request& request, const tutorial::ArenaBattlePB& wish)
{
    Fighter fighter = arena::enrolled(request);
    tutorial::ArenaBattlePB answer;
    int err = refusal(request, fighter, wish);
    // Heroes are looked up only for a wish that was not refused, and this may set err as well.
    const arena::Team own = err ? arena::Team{} : attackers(request, wish, err);
    if (err)
        request.refuse(answer, err);
    const arena::Team theirs = arena::teamOf(request, wish.enemyid());
    auto& record = *answer.mutable_battlerecord();
    record = battle(request, wish.enemyid(), own, theirs);
    const bool isWon = record.resultcate() == 0;
    answer.mutable_arenaresult()->set_wincate(record.resultcate());

    // Taken before changePlaces alters the rank; the records and messages below need the
    // difference.
    const int before = fighter.rank;
    keepAttackers(request, fighter, own);
    ++fighter.used;
    fighter.wins += isWon;
    // Adds one to the streak or ends it, and hands back the old length, which is needed to tell of
    // a long streak's end.
    const int streakBefore = std::exchange(fighter.streak, isWon ? fighter.streak + 1 : 0);
    // Beating somebody in a worse place counts as a win but moves nobody.
    if (isWon && wish.defrank() < fighter.rank)
        changePlaces(request, fighter, wish.enemyid(), wish.defrank());
    // Must follow changePlaces, which may have deleted this fighter's row.
    arena::keep(request, fighter);
    due::begin(request, HostDueKind::ArenaRest, arena::rules(request).CoolDownTime);

    arenaRecords::keep(request, record);
    // Places gained are positive: from 40 to 12 the attacker is noted with 28 and the defender
    // with -28. Where nobody moved, both get 0.
    arenaRecords::note(request, record, 0, before - fighter.rank);
    if (!people::isMadeUp(wish.enemyid()))
        arenaRecords::note(request.as(wish.enemyid()), record, 1, fighter.rank - before);
    const std::string enemy = arena::nameOf(request, wish.enemyid(), theirs);
    // The streak itself is already 0 after a defeat, so the earlier length decides whether its end
    // is news.
    if (isWon)
        spread(request, fighter, before, enemy);
    else if (streakBefore >= longStreak)
        spreadEnd(request, wish.enemyid(), enemy);
    tellRank(request, before, fighter.rank);
    request.push(CMD_GAME_ARENA_IN_MAIN_MODULE, answerOf(CTS_ARENA_DATA_REQUEST), arena::baseData(request, fighter));
    request.push(CMD_GAME_ARENA_MODULE, answerOf(CTS_ARENA_CHALLENGEINFO_REQUEST), arena::ladder(request, fighter, true));
    arena::tellOpponents(request, fighter);
    request.reply(answer);
}

const Feature arenaFights{"", {{{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ENTER_ARENA_BATTLE}, handle(fight)}}};

} // namespace

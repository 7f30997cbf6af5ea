/*
 * Computes many generated battles and prints what they add up to: how often heroes win, what
 * skills are worth, who stands idle and which forged reports are accepted. The running number of a
 * battle seeds its line-up, so a study with the same number of battles looks at the same line-ups
 * again. Each study gathers counts first and prints them after the last battle. showIdle leaves
 * the reading of a record to follow, which keeps one Follower for each fighter; showTampering
 * alone lets its findings decide the exit code.
 */
#include "studies.h"

#include <algorithm>
#include <map>
#include <numeric>

#include <fmt/format.h>

#include "app/battleModule/battleDirector/RandomBattle.h"

using namespace HBattleWholeDefine;

// One battle object serves for all runs, so GetWinArmy speaks of the latest one and has to be
// asked before the next begins.
int showTournament(const HBattleTables& tables, int battles)
{
    struct Score {
        int fought = 0;
        int won = 0;
    };
    std::map<int, Score> scores;
    HBaseBattleArena battle{tables};
    for (int i = 0; i < battles; ++i) {
        RandomBattle lineup = RandomBattle::fiveHeroes(tables, static_cast<std::uint64_t>(i));
        lineup.run(battle);
        for (const FightMemberRow& member : lineup.members) {
            // The first look makes a zero Score and the next line raises fought, so the division
            // below never meets a zero. 3 won of 8 fought gives 37.5.
            Score& score = scores[member.HeroID];
            ++score.fought;
            score.won += member.ArmyCate == battle.GetWinArmy();
        }
    }
    std::vector<std::pair<double, int>> ranking;
    for (const auto& [hero, score] : scores)
        ranking.emplace_back(100.0 * score.won / score.fought, hero);
    // Sorting from the back puts the highest share first; among equal shares the larger hero
    // number leads.
    std::sort(ranking.rbegin(), ranking.rend());
    for (const auto& [share, hero] : ranking)
        fmt::print("{:5.1f}%  hero {}\n", share, hero);
    return 0;
}

// The same battles with and without each skill.
int showSkills(const HBattleTables& tables, int battles)
{
    // gained is a balance: a battle that is won only with the skill adds one, a battle that is won
    // only without it takes one away.
    struct Worth {
        int fought = 0;
        int gained = 0;
    };
    std::map<int, Worth> worths;
    HBaseBattleArena battle{tables};
    // Only the winner is asked for here, so the battles needn't keep a record.
    battle.NeedRecord(false);
    for (int i = 0; i < battles; ++i) {
        RandomBattle lineup = RandomBattle::fiveHeroes(tables, static_cast<std::uint64_t>(i));
        lineup.run(battle);
        // Kept as a value, because the runs without a skill use the same battle and change its
        // winner.
        const HArmyCate winner = battle.GetWinArmy();
        for (FightMemberRow& member : lineup.members) {
            if (!member.UnlockSkill)
                continue;
            // A copy, since the list itself is changed for each run and put back from this one, so
            // that no more than one skill is missing at a time.
            const std::vector<int> learned = *member.UnlockSkill;
            // Skills stand in pairs, the skill and then its value, so every second entry is a
            // skill. A last entry without a partner is passed over.
            for (std::size_t skill = 0; skill + 1 < learned.size(); skill += 2) {
                (*member.UnlockSkill)[skill] = 0;  // a place stays empty, or he would strike by another cycle
                lineup.run(battle);
                Worth& worth = worths[learned[skill]];
                ++worth.fought;
                // His side won with the skill and loses without it: 1 - 0 = 1. The other way round
                // it is -1, and 0 if the skill made no difference. 12 gained and 4 lost in 100
                // battles show as +8.0%.
                worth.gained += (winner == member.ArmyCate) - (battle.GetWinArmy() == member.ArmyCate);
                *member.UnlockSkill = learned;
            }
        }
    }
    for (const auto& [skill, worth] : worths)
        fmt::print("{}  {:+5.1f}%\n", skill, 100.0 * worth.gained / worth.fought);
    return 0;
}

namespace {

// Follows one fighter through the record and names what keeps him from doing anything.
struct Follower {
    int oid = 0;
    // The step from which his idle time counts: his last cast, his arrival, the start of a wave,
    // or the last time he was found idle.
    int lastCast = 0;
    int pos = 0;
    bool isUp = true;
    bool isMoving = false;
    bool isChannelling = false;
    // Kept by cell and not by key, so that if two cells put the same key on him, the end of one
    // leaves the other in force.
    std::map<int, int> keys;  // what is on him, by cell

    // The first reason that fits is given, so someone who is held while he walks counts as held.
    std::string reason() const
    {
        for (const auto& [cell, key] : keys)
            if (key >= ResultKey_Sleep && key <= ResultKey_Confusion)
                return fmt::format("is held by {}", key);
        if (isChannelling)
            return "channels";
        if (isMoving)
            return "walks";
        // A position ending in 1 to 5 lies between two places: 23 does, 20 and 27 don't.
        return pos % 10 >= 1 && pos % 10 <= 5 ? "stands between two places" : "has nobody to strike";
    }
};

// Adds to idle one count for each stretch of ten seconds in which a fighter who is up casts
// nothing. Time is seen only where a record stands, so a stretch is noticed at the first record
// after it is full.
void follow(const HRecordList& all, std::map<std::string, int>& idle)
{
    constexpr int tenSeconds = 10 * HBATTLE_STEP_PER_SEC;
    std::map<int, Follower> followers;
    bool isFighting = true;
    int wave = 1;
    for (const HSingleRecord& record : all.GetRecordVec()) {
        // A new wave counts idle time from step 0 again for those who are still there, and ends
        // the pause in counting that HA_SingleBattleEnding began.
        if (record.times != wave) {
            wave = record.times;
            isFighting = true;
            for (auto& [uid, follower] : followers)
                follower.lastCast = 0;
        }
        if (record.cate == HA_SingleBattleEnding)
            isFighting = false;
        // Done before the record itself is taken in. A cast that ends a long pause therefore
        // doesn't hide it, and the reason is the one that held during the pause.
        for (auto& [uid, follower] : followers) {
            if (!isFighting || !follower.isUp || record.step - follower.lastCast < tenSeconds)
                continue;
            ++idle[fmt::format("{} {}", follower.oid, follower.reason())];
            // Starts the count again, so someone who does nothing for 25 seconds can be counted
            // twice, not at every record after the tenth second.
            follower.lastCast = record.step;
        }
        Follower& follower = followers[record.uid];
        switch (record.cate) {
        case HA_FightPerInit: {
            const RecFightPer& per = all.fightPer(record);
            // Replaces the whole Follower, so no key, walk or channelling is carried over from an
            // earlier use of the same uid.
            follower = {.oid = per.oid, .lastCast = record.step, .pos = per.pos};
            break;
        }
        case HA_SkillCasting: follower.lastCast = record.step; break;
        case HA_PersonDie:
        case HA_FightPerLeave: follower.isUp = false; break;
        case HA_ChangeMoveState: follower.isMoving = record.iValue != MSType_Halt; break;
        case HA_MovePos:
        case HA_Displace: follower.pos = static_cast<int>(record.iValue); break;
        case HA_SkillChannelling:
        case HA_FinishChannelling: follower.isChannelling = record.cate == HA_SkillChannelling; break;
        case HA_AddResultKey: follower.keys[record.resultKeyValue.cellUid] = record.resultKeyValue.key; break;
        case HA_DelResultKey: follower.keys.erase(record.resultKeyValue.cellUid); break;
        default: break;
        }
        // The lookup above makes an entry for any uid. The one for 0 goes away again, or it would
        // be counted as a fighter who stands still.
        if (record.uid == 0)
            followers.erase(0);
    }
}

}

int showIdle(const HBattleTables& tables, int battles)
{
    std::map<std::string, int> idle;
    for (int i = 0; i < battles; ++i) {
        // Two line-ups for each number, which is why the last line prints twice the number of
        // battles. Each is a copy, since the elements of the list are constant and run needs one
        // that it can change.
        for (RandomBattle lineup :
             {RandomBattle::any(tables, static_cast<std::uint64_t>(i)), RandomBattle::fiveHeroes(tables, static_cast<std::uint64_t>(i))}) {
            const auto battle = newBattle(lineup.type, tables);
            follow(lineup.run(*battle), idle);
        }
    }
    std::vector<std::pair<int, std::string>> ranking;
    for (const auto& [who, times] : idle)
        ranking.emplace_back(times, who);
    std::sort(ranking.rbegin(), ranking.rend());
    for (const auto& [times, who] : ranking)
        fmt::print("{:6}  {}\n", times, who);
    fmt::print("{} times in {} battles\n",
               ranking.empty() ? 0 : std::accumulate(ranking.begin(), ranking.end(), 0, [](int sum, const auto& one) { return sum + one.first; }),
               2 * battles);
    return 0;
}

// Plays each battle honestly, then alters its result, its casts, or both so that they agree, and
// counts what the check lets through. Returns 0 only if no forgery passed.
int showTampering(const HBattleTables& tables, int battles)
{
    int forgedResults = 0;
    int passedResults = 0;
    int forgedCasts = 0;
    int changedCourse = 0;
    int passedCasts = 0;
    int heldBack = 0;
    int passedHeldBack = 0;
    for (int i = 0; i < battles; ++i) {
        RandomBattle lineup = RandomBattle::any(tables, static_cast<std::uint64_t>(i));
        lineup.casts.clear();  // an honest battle: monsters cast as soon as they can
        const auto battle = newBattle(lineup.type, tables);
        lineup.run(*battle);
        const std::string result = battle->GetResultMd5();
        const auto casts = battle->GetRecord().GetCheckRecordVec();
        const auto passes = [&](const std::vector<CheckRecord>& reported, const std::string& text) {
            // A new battle for each check, so that no check sees anything left over from another.
            return newBattle(lineup.type, tables)->CheckRecordResult(lineup.members, lineup.seed, reported, text);
        };
        // The honest report comes first: if it is refused, the refusals of the forged ones that
        // follow say little about this battle.
        if (!passes(casts, result))
            fmt::print("the honest report of battle {} is refused\n", i);

        // Another winner, more stars, one more hit point, less text.
        for (std::string forged : {result, result, result, result.substr(1)}) {
            // The running count also tells which forgery is due. That works because the list has
            // exactly four entries; the fourth is already shortened and isn't changed further.
            const int way = forgedResults++ % 4;
            if (way < 3) {
                char& digit = way == 0 ? forged[0] : way == 1 ? forged[1] : forged.back();
                // A 4 becomes a 5 and a 9 becomes a 0, so a digit stays a digit and the text keeps
                // its length.
                digit = digit == '9' ? '0' : static_cast<char>(digit + 1);
            }
            passedResults += passes(casts, forged);
        }
        // A cast less, one later, one by somebody else.
        for (int way = 0; way < 3 && !casts.empty(); ++way) {
            auto forged = casts;
            // The number of the battle picks the cast, so different places get their turn: battle
            // 7 with 5 casts alters the one at index 2. The loop doesn't run without casts, so the
            // remainder is never taken by zero.
            CheckRecord& chosen = forged[static_cast<std::size_t>(i) % forged.size()];
            if (way == 0)
                forged.erase(forged.begin() + i % static_cast<int>(forged.size()));
            else
                (way == 1 ? chosen.step : chosen.uid) += 1;
            const auto again = newBattle(lineup.type, tables);
            again->RepeatBattle(lineup.members, lineup.seed, forged);
            // Some altered casts lead to the same end. Only those that change it are put to the
            // check against the honest result, as the others claim nothing false about the
            // outcome.
            const bool isOther = again->GetResultMd5() != result;
            ++forgedCasts;
            changedCourse += isOther;
            passedCasts += isOther && passes(forged, result);
        }
        // Monsters that never cast, with the result that follows from it.
        if (lineup.type != BattleType_HeroCopy && lineup.type != BattleType_TroopCopy)
            continue;
        // Unlike above, the result reported here really follows from the shortened casts.
        // Comparing results can't expose it; the check has to notice that monsters' casts are
        // missing.
        auto forged = casts;
        std::erase_if(forged, [&](const CheckRecord& cast) {
            // The battle that was played still knows its fighters by uid. A cast whose uid it
            // doesn't find stays in the list.
            const HFightPer* caster = battle->GetUidObject(cast.uid);
            return caster && !caster->isAttacker();
        });
        // No monster cast anything, so the report would be the honest one and not a forgery.
        if (forged.size() == casts.size())
            continue;
        const auto again = newBattle(lineup.type, tables);
        again->RepeatBattle(lineup.members, lineup.seed, forged);
        ++heldBack;
        passedHeldBack += passes(forged, again->GetResultMd5());
    }
    fmt::print("{} of {} forged results pass\n", passedResults, forgedResults);
    fmt::print("{} of {} forged cast lists change the result, and {} of those pass\n", changedCourse, forgedCasts, passedCasts);
    fmt::print("{} of {} reports that hold monsters back pass\n", passedHeldBack, heldBack);
    return passedResults + passedCasts + passedHeldBack == 0 ? 0 : 1;
}

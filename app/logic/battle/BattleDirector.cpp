/*
 * Turns the stored record of a troop battle into a timed script: the armies with the figures to
 * draw for them, the winner, and for each round one list of actions per army. A first pass over
 * the steps gathers armies and winner, a second builds a round from each of the other steps.
 * Armies are looked up by kind and side, and their index, counted from 1, is also their place in a
 * round's lists. In a round, records become actions, missing blows are filled in, End is appended
 * and durations are matched, in this order, since later stages build on earlier ones.
 */
#include "app/logic/battle/BattleDirector.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineMail.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace {

using BattleDirector::Action;
using BattleDirector::Actions;
using BattleDirector::Creature;
using BattleDirector::Effect;
using BattleDirector::Round;
using tutorial::BattleRecordActionPB;

constexpr double MAXNUM = 60;    // figures of the larger side
constexpr double LESSSCALE = 2;  // how many times more it may have than the other
constexpr double MAXLINE = 20;   // figures of one speed
// Shared by the armies of both sides: those of speed 1 get about this many together, and so do
// those of speed 0.
constexpr double figuresOfTraps = 10;
constexpr std::size_t SHOW_HEAD = 100;  // armies of a side that show how many they are
// Seconds. An army walks its speed in lines within the first; a blow takes the second, until
// caculateActionTime stretches the last one.
constexpr double BATTLE_ROUND_TIME = 7, BATTLE_ATK_TIME = 2;

enum Camp { Attackers = 0, Defenders = 1 };

// Switches off the heads of all but the largest armies, for each side by itself. The sort moves
// pointers only, so the creatures keep the order on which their indices rest.
void ifShowHead(std::vector<Creature>& creatures)
{
    for (const bool isDefence : {false, true}) {
        std::vector<Creature*> side;
        for (Creature& creature : creatures)
            if ((creature.camp == Defenders) == isDefence)
                side.push_back(&creature);
        // Stable, so that of equally large armies the one that entered first keeps its head.
        std::ranges::stable_sort(side, std::greater{}, &Creature::hp);
        for (std::size_t i = SHOW_HEAD; i < side.size(); ++i)
            side[i]->showHead = false;
    }
}

// Turns soldiers into figures in three steps, each working on the result of the one before: scale
// both sides, give slow armies a fixed share, then shrink everything if one group is too wide.
void caculationNum(std::vector<Creature>& creatures)
{
    double attackers = 0, defenders = 0;
    for (const Creature& creature : creatures)
        (creature.camp == Attackers ? attackers : defenders) += double(creature.hp);
    const bool attackersAreMore = defenders < attackers;
    const double more = attackersAreMore ? attackers : defenders, less = attackersAreMore ? defenders : attackers;
    // The larger side gets 60 figures and the smaller one its true share, but not less than half
    // of that. 3000 against 2000 gives 60 and 40; 3000 against 1000 gives 60 and 30 instead of 20.
    // If a side is empty the division yields infinity, which no creature then uses.
    const double scaleOfMore = MAXNUM / more, scaleOfLess = MAXNUM / std::min(more / less, LESSSCALE) / less;
    for (Creature& creature : creatures)
        creature.showNum = int(std::ceil(double(creature.hp) * ((creature.camp == Attackers) == attackersAreMore ? scaleOfMore : scaleOfLess)));

    // The sum is complete before a figure changes, so all are measured by the same total. Figures
    // of 15 and 5 become 7 and 2; a tiny army still keeps one. Small sums are scaled up as well.
    for (const int speed : {1, 0}) {
        double sum = 0;
        for (const Creature& creature : creatures)
            sum += creature.speed == speed ? creature.showNum : 0;
        for (Creature& creature : creatures)
            if (creature.speed == speed && sum > 0)
                creature.showNum = std::max(1, int(std::floor(creature.showNum * figuresOfTraps / sum)));
    }

    // Armies of one side and one speed form a group. The widest group sets the scale for all
    // armies, so that their proportions stay: if it has 40 figures, everything is halved, and 5
    // become 3 by rounding up.
    std::map<std::pair<int, int>, double> groups;
    for (const Creature& creature : creatures)
        groups[{creature.camp, creature.speed}] += creature.showNum;
    double largest = 0;
    for (const auto& [group, sum] : groups)
        largest = std::max(largest, sum);
    if (largest > MAXLINE)
        for (Creature& creature : creatures)
            creature.showNum = int(std::ceil(creature.showNum * MAXLINE / largest));
}

// Lists the armies that enter the battle. Empty ones are skipped before the index is given, so
// index - 1 is always the place in this vector; take() relies on that.
std::vector<Creature> constructCreature(const tutorial::BattleRecordStepPB& begin)
{
    std::vector<Creature> creatures;
    for (const auto& army : begin.armydatalist()) {
        if (army.count() <= 0)
            continue;
        const int range = TroopLT::GetRange(army.troopid(), army.trooplv()).value_or(0);
        const int speed = TroopLT::GetBattleSpeed(army.troopid(), army.trooplv()).value_or(0);
        // A shooter that the table gives no speed counts as speed 1 here, which matters for the
        // number of its figures. constructMoveAction asks the table again and still sees 0.
        creatures.push_back(
            {.index = int(creatures.size()) + 1,
             .id = army.troopid(),
             .troopLv = army.trooplv(),
             .camp = army.armycate(),
             .hp = army.count(),
             .speed = speed == 0 && range > 0 ? 1 : speed,
             .range = range,
             .troopType = TroopLT::GetTroopType(army.troopid()),
             .line = army.line(),
             .showNum = 0,
             .showHead = true});
    }
    ifShowHead(creatures);
    caculationNum(creatures);
    return creatures;
}

// Two armies of one kind and side have one entry: the later one acts for both.
class IndexList {
public:
    explicit IndexList(const std::vector<Creature>& creatures)
    {
        for (const Creature& creature : creatures)
            entries_[{creature.id, creature.camp}] = creature.index;
    }
    int find(int troop, int camp) const  // 0 for an army that never entered
    {
        return engine::lookUp(entries_, {troop, camp}, 0);
    }

private:
    // Kind and side to index. Levels are not part of the key.
    std::map<std::pair<int, int>, int> entries_;
};

Action begin(Action::Type type, int index, const BattleRecordActionPB& record)
{
    return {.type = type, .index = index, .id = record.troopid(), .camp = record.armycate(), .line = record.line()};
}

// A walk for who can walk, a wait for who can't. Walks of attackers count upwards and those of
// defenders downwards, so that line + value is where they arrive.
Action constructMoveAction(int index, const BattleRecordActionPB& record, const Round& round)
{
    const int speed = TroopLT::GetBattleSpeed(record.troopid(), record.trooplv()).value_or(0);
    if (speed == 0) {
        // Waits as long as the longest walk of the enemy that is already in the round. Records
        // taken later don't count, and without such a walk the time is 0.
        Action idle = begin(Action::Idle, index, record);
        for (const Actions& actions : round)
            for (const Action& other : actions)
                if (other.type == Action::Walk && other.camp != record.armycate())
                    idle.time = std::max(idle.time, other.time);
        return idle;
    }
    Action walk = begin(Action::Walk, index, record);
    walk.value = int(record.armycate() == Attackers ? record.value() : -record.value());
    // Cut to hundredths of a second: one line at speed 3 takes 7 / 3, which becomes 2.33.
    walk.time = std::floor(double(record.value()) / speed * BATTLE_ROUND_TIME * 100) / 100;
    return walk;
}

// What an army does to another is read over the other's head.
bool isShownOnTarget(int buff)
{
    using enum Battle_Buff;
    return buff == P_Critcal || buff == P_ArmourPiercing || buff == P_DoubleAtk || buff == P_Counter || buff == P_Bloodsucking;
}

// One blow at one target. Effects of the striker and of the target are placed by the same rule
// with the two roles exchanged, and each carries the full value of the record.
Action constructAtkAction(int index, int target, const BattleRecordActionPB& record)
{
    Action attack = begin(Action::Attack, index, record);
    attack.targetLine = record.targetline();
    attack.cate = record.actioncate();
    attack.time = BATTLE_ATK_TIME;
    attack.targets.emplace_back(target, record.value());
    for (const int buff : record.buff())
        attack.result.push_back({buff, isShownOnTarget(buff) ? target : index, record.value()});
    for (const int buff : record.targetbuff())
        attack.result.push_back({buff, isShownOnTarget(buff) ? index : target, record.value()});
    return attack;
}

// A blow without a target entry: nobody loses anything by it in the script, and its effects all
// appear over the striker.
Action constructAtkBackAction(int index, const BattleRecordActionPB& record)
{
    Action attack = begin(Action::Attack, index, record);
    attack.targetLine = record.targetline();
    attack.cate = record.actioncate();
    attack.time = BATTLE_ATK_TIME;
    for (const int buff : record.buff())
        attack.result.push_back({buff, index, record.value()});
    return attack;
}

void take(const BattleRecordActionPB& record, const IndexList& indices, Round& round)
{
    using enum ActionCate;
    // Index 0 must be caught here, as the lists are reached by index - 1.
    const int index = indices.find(record.troopid(), record.armycate());
    if (index == 0)
        return;
    Actions& own = round[std::size_t(index) - 1];
    switch (record.actioncate()) {
    case A_Move: own.push_back(constructMoveAction(index, record, round)); return;
    case A_HitBack: own.push_back(constructAtkBackAction(index, record)); return;
    case A_Atk:
    case A_Explosion:
    case A_Miss:
    case A_Parry:
    case A_Rebound:
    case A_ExtraAtk:
    case A_SkillMiss:
    case A_AddHP:
    case A_Border:
    case A_Ranged:
    case A_Siege:
        // The target is sought on the other side, whatever the action is. A blow at an army that
        // never entered is dropped.
        if (const int target = indices.find(record.targettroopid(), record.armycate() == Attackers ? Defenders : Attackers))
            own.push_back(constructAtkAction(index, target, record));
        return;
    default: return;
    }
}

// Has no targets and no effects, so it only shows movement; it lasts as long as a real blow.
Action constructEmptyAtkCreature(const Action& like, int line, int targetLine)
{
    return {.type = Action::Attack,
            .index = like.index,
            .id = like.id,
            .camp = like.camp,
            .line = line,
            .targetLine = targetLine,
            .time = BATTLE_ATK_TIME};
}

// The lines that matter to a side in this round: where its walks begin and end, and where its
// blows land. A set, so that no line is filled twice.
std::set<int> getTargetLine(const Round& round, int camp)
{
    std::set<int> lines;
    for (const Actions& actions : round)
        for (const Action& action : actions) {
            if (action.camp != camp)
                continue;
            if (action.type == Action::Walk)
                lines.insert({action.line, action.line + action.value});
            else if (action.type == Action::Attack)
                lines.insert(action.targetLine);
        }
    return lines;
}

// Blows without damage, for those who would stand idle among others who strike.
void fill(Actions& actions, int line, std::ptrdiff_t missing, bool strikesThere)
{
    if (strikesThere) {
        // Found for certain, because the caller counted at least one blow on this line.
        const auto last = std::find_if(actions.rbegin(), actions.rend(), [line](const Action& action) {
            return action.type == Action::Attack && action.line == line;
        });
        // Built before the insertion, which may move the list's storage. base() of the reverse
        // iterator points just behind the last blow, so the new ones follow it.
        const Action blow = constructEmptyAtkCreature(*last, last->line, last->targetLine);
        actions.insert(last.base(), std::size_t(missing), blow);
        return;
    }
    for (auto walk = actions.begin(); walk != actions.end(); ++walk) {
        if (walk->type != Action::Walk)
            continue;
        const bool leaves = walk->line == line && walk != actions.begin(), arrives = walk->line + walk->value == line;
        if (!leaves && !arrives)
            continue;
        const Action blow = constructEmptyAtkCreature(*walk, line, line);
        actions.insert(leaves ? walk : std::next(walk), std::size_t(missing), blow);
        // The insertion has made the loop's iterator invalid, so the search must end here.
        return;
    }
}

// For each line, finds the army with the most blows on the spot and brings the others of the side
// up to that number where they have a blow or a walk there. With 3 as the most, an army with 1
// gets 2 more.
void reconstructRounData(Round& round)
{
    // Counting is done in this copy, or blows filled in for one line or army would raise the
    // numbers for the next.
    const Round before = round;
    const auto blows = [](const Actions& actions, int line) {
        return std::ranges::count_if(actions, [line](const Action& action) { return action.isBlowOnTheSpot(line); });
    };
    for (const int camp : {Attackers, Defenders})
        for (const int line : getTargetLine(before, camp)) {
            std::ptrdiff_t quota = 0;
            for (const Actions& actions : before)
                quota = std::max(quota, blows(actions, line));
            for (std::size_t i = 0; i < round.size(); ++i) {
                // Tells armies without actions by their empty lists, so End must not be appended
                // yet.
                if (before[i].empty() || before[i].front().camp != camp)
                    continue;
                const std::ptrdiff_t own = blows(before[i], line);
                if (quota > own)
                    fill(round[i], line, quota - own, own > 0);
            }
        }
}

// Who walks to the same line arrives at the same time.
void adjustMoveTime(Round& round)
{
    // Only walks that lead straight into a blow are grouped, by side and line of arrival. The
    // slower ones are hurried: 3.5 and 2.33 seconds both become 2.33. The pointers hold as long as
    // nothing is inserted into the lists.
    std::map<std::pair<int, int>, std::vector<Action*>> groups;
    for (Actions& actions : round)
        for (std::size_t i = 0; i + 1 < actions.size(); ++i)
            if (Action& walk = actions[i]; walk.type == Action::Walk && walk.value != 0 && actions[i + 1].type == Action::Attack)
                groups[{walk.camp, walk.line + walk.value}].push_back(&walk);
    for (const auto& [group, walks] : groups) {
        const double shortest = (*std::ranges::min_element(walks, {}, &Action::time))->time;
        for (Action* const walk : walks)
            walk->time = shortest;
    }
}

// Who walks towards a fight is there when it begins.
void adjustMoveTimeEx(Round& round)
{
    // front() needs a list that isn't empty, which the appended End guarantees. An army with
    // nothing but End belongs to no side here.
    const auto campOf = [](const Actions& actions) { return actions.front().type == Action::End ? -1 : actions.front().camp; };
    for (const int camp : {Attackers, Defenders})
        for (Actions& actions : round) {
            Action& walk = actions.front();
            if (campOf(actions) != camp || walk.type != Action::Walk)
                continue;
            for (const Actions& others : round) {
                if (campOf(others) == -1 || campOf(others) == camp)
                    continue;
                const auto blow = std::ranges::find_if(others, [end = walk.line + walk.value](const Action& action) {
                    return action.type == Action::Attack && action.line == end;
                });
                if (blow == others.end())
                    continue;
                // The time that passes for the enemy before its first blow from the line where
                // this walk ends. A walk is only ever shortened to it; 0 means that the enemy
                // strikes at once, and the walk keeps its time.
                double until = 0;
                for (auto action = others.begin(); action != blow; ++action)
                    until += action->time;
                if (until > 0 && until < walk.time)
                    walk.time = until;
                // The first enemy army that strikes from there decides, even if the walk was not
                // changed.
                break;
            }
        }
}

// All lists last as long as the longest.
void caculateActionTime(Round& round)
{
    const auto total = [](const Actions& actions) {
        double sum = 0;
        for (const Action& action : actions)
            sum += action.time;
        return sum;
    };
    double longest = 0;
    for (const Actions& actions : round)
        longest = std::max(longest, total(actions));
    for (Actions& actions : round) {
        const auto isOf = [](Action::Type type) { return [type](const Action& action) { return action.type == type; }; };
        const double missing = longest - total(actions);
        // The last blow takes up the rest: with 7 seconds as the longest and 5 of its own, a blow
        // of 2 lasts 4.
        if (const auto last = std::find_if(actions.rbegin(), actions.rend(), isOf(Action::Attack)); last != actions.rend()) {
            last->time += missing;
            continue;
        }
        const auto walks = std::ranges::count_if(actions, isOf(Action::Walk));
        if (walks == 1) {
            std::ranges::find_if(actions, isOf(Action::Walk))->time = longest;
        } else if (walks > 1) {
            // Several walks keep their times, and the wait goes in behind the first action. It is
            // a copy, because the insertion may move the walk it is taken from.
            Action idle = *std::find_if(actions.rbegin(), actions.rend(), isOf(Action::Walk));
            idle.type = Action::Idle;
            idle.time = missing;
            actions.insert(actions.begin() + 1, idle);
        }
    }
}

Round constructRound(const tutorial::BattleRecordStepPB& step, const IndexList& indices, std::size_t armies)
{
    // One list for each army, also for those that do nothing, so that index - 1 fits in every
    // round.
    Round round(armies);
    for (const auto& phase : step.rounddata())
        for (const BattleRecordActionPB& record : phase.recordlist())
            take(record, indices, round);
    reconstructRounData(round);
    for (Actions& actions : round)
        actions.push_back({.type = Action::End});
    adjustMoveTime(round);
    adjustMoveTimeEx(round);
    // Must come last, since the steps before it still change the times that are summed up here.
    caculateActionTime(round);
    return round;
}

} // namespace

// The armies have to be complete before indices are made of them, hence two passes. Without an end
// step winArmy stays empty; a further begin step would replace the armies.
BattleDirector::Script BattleDirector::playByData(const tutorial::BattleRecordPB& record)
{
    Script script;
    for (const auto& step : record.battlerecordlist()) {
        if (step.battlecate() == Battle_Rule::BattleRule_BattleBegin)
            script.creatures = constructCreature(step);
        else if (step.battlecate() == Battle_Rule::BattleRule_BattleEnd)
            script.winArmy = step.winarmy();
    }
    const IndexList indices{script.creatures};
    for (const auto& step : record.battlerecordlist())
        if (step.battlecate() != Battle_Rule::BattleRule_BattleBegin && step.battlecate() != Battle_Rule::BattleRule_BattleEnd)
            script.rounds.push_back(constructRound(step, indices, script.creatures.size()));
    return script;
}

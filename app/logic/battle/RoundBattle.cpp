/*
 * Fights a battle in rounds and records it on the way. fight has enter put both sides on their
 * first lines; then in each round advance moves the armies and strike exchanges blows, until a
 * side no longer stands or the rounds run out. Armies point into the caller's Troops, where the
 * losses are written at the end. They keep the caller's order, attackers first, and that order
 * settles ties.
 */
#include "app/logic/battle/RoundBattle.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineMail.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

using RoundBattle::Troops;

constexpr int fieldLength = 200;
constexpr int mostRounds = 50;      // whoever has not won by then goes home
constexpr double bluntness = 0.25;  // of a blow, so that a fight lasts some rounds
constexpr int patience = 12;        // rounds; who then still fights to the last man strikes harder and harder
constexpr double fury = 0.5;

enum Side { Attacker = 0, Defender = 1 };

struct Army {
    Troops* troops;
    const TroopRow* row;
    Side side;
    int line;
    std::int64_t left;
    std::int64_t striking = 0;  // how many there were when this round's blows began
    std::int64_t falling = 0;   // in this round, so far

    // A Range of 0 still reaches the neighbouring line.
    int reach() const { return std::max(1, row->Range); }
    bool shoots() const { return row->Range > 0; }
    // A row without power counts as 1, since a side whose sum is 0 is taken for beaten.
    double power() const { return static_cast<double>(left) * std::max(1, row->Power); }
};
using Armies = std::vector<Army>;

double powerOf(const Armies& armies, Side side)
{
    double sum = 0;
    for (const Army& army : armies)
        if (army.side == side)
            sum += army.power();
    return sum;
}

// The front line of a side. Nobody ever passes the enemy's.
int frontOf(const Armies& armies, Side side)
{
    // With nobody left the front is -1 or 201, just off the field, and any living army's line
    // replaces it.
    int front = side == Attacker ? -1 : fieldLength + 1;
    for (const Army& army : armies)
        if (army.side == side && army.left > 0)
            front = side == Attacker ? std::max(front, army.line) : std::min(front, army.line);
    return front;
}

tutorial::BattleRecordActionPB& act(tutorial::BattleRecordRoundPB& phase, const Army& army, int action, std::int64_t value)
{
    auto& record = *phase.add_recordlist();
    record.set_troopid(army.troops->troop);
    record.set_trooplv(army.troops->lv);
    record.set_armycate(army.side);
    record.set_troopcount(army.left);
    record.set_actioncate(action);
    record.set_value(value);
    record.set_line(army.line);
    return record;
}

// Everybody takes his steps at the same time, so armies that walk towards each other meet halfway.
void advance(Armies& armies, bool behindWall, tutorial::BattleRecordRoundPB& phase)
{
    std::vector<int> from;
    for (const Army& army : armies)
        from.push_back(army.line);
    bool walks = true;
    for (int step = 1; walks; ++step) {
        walks = false;
        // Both fronts are measured before anybody takes this step, so the order of armies gives no
        // side a lead. With reach 1, fronts at 99 and 101 both step to 100; at 99 and 100 both
        // stay.
        const int fronts[] = {frontOf(armies, Attacker), frontOf(armies, Defender)};
        for (Army& army : armies) {
            const bool stays = behindWall && army.side == Defender;
            if (army.left <= 0 || stays || step > army.row->BattleSpeed ||
                std::abs(fronts[army.side == Attacker ? Defender : Attacker] - army.line) <= army.reach())
                continue;
            army.line += army.side == Attacker ? 1 : -1;
            walks = true;
        }
    }
    for (std::size_t i = 0; i < armies.size(); ++i)
        if (const int to = armies[i].line; to != from[i]) {
            // act writes army.line, so the line is set back for a moment: the entry holds where
            // the move began, its value how far it went.
            armies[i].line = from[i];
            act(phase, armies[i], ActionCate::A_Move, std::abs(to - from[i]));
            armies[i].line = to;
        }
}

// Of the blows of many soldiers just as many are critical as their chance says.
double criticals(const TroopRow& row)
{
    // The expected gain, without dice: a value of 0.5 at a rate of 0.2 gives 1.1.
    double more = 1;
    for (const Result& property : row.ExProperty)
        if (property.key == RoundBattle::criticalHit)
            more += property.value * property.rate;
    return more;
}

std::int64_t blow(const Army& army, const Army& enemy, double force)
{
    const int enemyType = TroopLT::GetTroopType(enemy.troops->troop);
    const int ownType = TroopLT::GetTroopType(army.troops->troop);
    const double strength =
        std::max(army.row->Attack, army.row->RangeAttack) * army.row->Inhibit.value(enemyType, 1) * (1 - enemy.row->Resistance.value(ownType));
    // At least a tenth of the strength gets through: 100 against a defence of 95 leaves 10, not 5.
    const double through = std::max(strength - enemy.row->Defence, strength / 10) * (1 + army.troops->more.attack) * criticals(*army.row) * force;
    const double life = enemy.row->HP * (1 + enemy.troops->more.health) * (1 + enemy.troops->more.defence);
    // Rounded up, so any blow above 0 fells at least one. 100 soldiers with 20 getting through
    // against a life of 50 fell 100 x 20 x 0.25 / 50 = 10.
    return static_cast<std::int64_t>(std::ceil(static_cast<double>(army.striking) * through * bluntness / life));
}

// Whoever reaches several enemies strikes where the smallest share is falling already.
Army* enemyOf(Armies& armies, const Army& army)
{
    Army* chosen = nullptr;
    // Shares are compared crosswise, in whole numbers: 15 falling of 300 is preferred to 10 of
    // 100, as 15 x 100 is less than 10 x 300. An army that is falling entirely is passed over, and
    // on a tie the earlier one stays chosen.
    for (Army& other : armies)
        if (other.side != army.side && other.left > other.falling && std::abs(other.line - army.line) <= army.reach() &&
            (!chosen || other.falling * chosen->left < chosen->falling * other.left))
            chosen = &other;
    return chosen;
}

void strike(Armies& armies, double force, tutorial::BattleRecordRoundPB& phase)
{
    for (Army& army : armies) {
        army.striking = army.left;
        army.falling = 0;
    }
    struct Blow {
        Army* army;
        Army* enemy;
        std::int64_t loss;
    };
    // Blows are gathered first and land afterwards, so an army that falls in this round still
    // strikes with its full number.
    std::vector<Blow> blows;
    for (Army& army : armies)
        if (Army* const enemy = army.left > 0 ? enemyOf(armies, army) : nullptr) {
            // Capped at those not yet falling, so left can't drop below 0 when several strike the
            // same army.
            const std::int64_t loss = std::min(enemy->left - enemy->falling, blow(army, *enemy, force));
            enemy->falling += loss;
            if (loss > 0)
                blows.push_back({&army, enemy, loss});
        }
    for (const auto& [army, enemy, loss] : blows) {
        enemy->left -= loss;
        auto& record = act(phase, *army, army->shoots() ? ActionCate::A_Ranged : ActionCate::A_Atk, loss);
        // act wrote army->left, which earlier blows in this list may have lowered; those who
        // struck are counted from the start of the round.
        record.set_troopcount(army->striking);
        record.set_targetline(enemy->line);
        record.set_targettroopid(enemy->troops->troop);
        record.set_targettrooplv(enemy->troops->lv);
        record.set_targettroopcount(enemy->left + loss);  // whom the blow met
    }
}

void enter(Armies& armies, std::vector<Troops>& troops, Side side, tutorial::BattleRecordStepPB& begin)
{
    for (Troops& each : troops) {
        const TroopRow* const row = TroopLT::find(each.troop, each.lv);
        // Such rows take no part, and their lost stays as the caller set it.
        if (!row || each.count <= 0)
            continue;
        armies.push_back({&each, row, side, side == Attacker ? 0 : fieldLength, each.count});
        auto* army = begin.add_armydatalist();
        army->set_troopid(each.troop);
        army->set_trooplv(each.lv);
        army->set_armycate(side);
        army->set_count(each.count);
        army->set_line(armies.back().line);
    }
}

} // namespace

RoundBattle::Outcome RoundBattle::fight(std::vector<Troops>& attackers, std::vector<Troops>& defenders, const Field& field)
{
    Outcome outcome;
    auto* begin = outcome.record.add_battlerecordlist();
    begin->set_battlecate(Battle_Rule::BattleRule_BattleBegin);
    Armies armies;
    enter(armies, attackers, Attacker, *begin);
    enter(armies, defenders, Defender, *begin);

    // Without the :: the name would mean RoundBattle::powerOf, which takes Troops.
    const double power[] = {::powerOf(armies, Attacker), ::powerOf(armies, Defender)};
    const auto stands = [&](Side side) {
        // With losesHeart 0.25 and 1000 power at the start, a side gives up at 750; with 1 it
        // stands to the last man. A side that entered nobody never stands.
        const double left = ::powerOf(armies, side);
        return left > 0 && left > power[side] * (1 - field.losesHeart);
    };
    for (int round = 1; round <= mostRounds && stands(Attacker) && stands(Defender); ++round) {
        auto* step = outcome.record.add_battlerecordlist();
        step->set_round(round);
        auto* phase = step->add_rounddata();
        phase->set_battlecate(Battle_Rule::BattleRule_ArmyMove);
        advance(armies, field.behindWall, *phase);
        phase = step->add_rounddata();
        phase->set_battlecate(Battle_Rule::BattleRule_RoundBattle);
        const bool toTheLastMan = field.losesHeart >= 1;
        // The force is 1.5 in round 13, 2 in round 14 and 20 in round 50.
        strike(armies, toTheLastMan ? 1 + fury * std::max(0, round - patience) : 1, *phase);
    }

    // If both sides still stand after the last round, or neither does, the defenders win.
    outcome.attackersWin = stands(Attacker) && !stands(Defender);
    auto* end = outcome.record.add_battlerecordlist();
    end->set_battlecate(Battle_Rule::BattleRule_BattleEnd);
    end->set_winarmy(outcome.attackersWin ? Attacker : Defender);
    for (const Army& army : armies)
        army.troops->lost = army.troops->count - army.left;
    return outcome;
}

double RoundBattle::powerOf(const std::vector<Troops>& army)
{
    double sum = 0;
    for (const Troops& each : army)
        sum += static_cast<double>(each.count) * TroopLT::GetPower(each.troop, each.lv).value_or(0);
    return sum;
}

double RoundBattle::lostShare(const std::vector<Troops>& army)
{
    // The fallen are weighed as an army of their own, so strong troops count for more than as many
    // weak ones.
    std::vector<Troops> fallen = army;
    for (Troops& row : fallen)
        row.count = row.lost;
    const double power = powerOf(army);
    return power > 0 ? powerOf(fallen) / power : 0;
}

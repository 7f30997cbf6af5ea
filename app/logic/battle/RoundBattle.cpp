#include "app/logic/battle/RoundBattle.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineMail.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {

using RoundBattle::Troops;

constexpr int fieldLength = 200;
constexpr int mostRounds = 50;     // whoever has not won by then goes home
constexpr double bluntness = 0.25; // of a blow, so that a fight lasts some rounds

enum Side { Attacker = 0, Defender = 1 };

struct Army {
    Troops* troops;
    const TroopRow* row;
    Side side;
    int line;
    std::int64_t left;
    std::int64_t striking = 0;  // how many there were when this round's blows began

    int reach() const { return row->Range; }
};

bool stands(const std::vector<Army>& field, Side side)
{
    return std::any_of(field.begin(), field.end(), [side](const Army& army) { return army.side == side && army.left > 0; });
}

Army* nearestEnemy(std::vector<Army>& field, const Army& army)
{
    Army* nearest = nullptr;
    for (Army& other : field)
        if (other.side != army.side && other.left > 0 &&
            (!nearest || std::abs(other.line - army.line) < std::abs(nearest->line - army.line)))
            nearest = &other;
    return nearest;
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

void advance(std::vector<Army>& field, tutorial::BattleRecordRoundPB& phase)
{
    for (Army& army : field) {
        const Army* const enemy = army.left > 0 ? nearestEnemy(field, army) : nullptr;
        const int way = enemy ? std::min(army.row->BattleSpeed, std::abs(enemy->line - army.line) - army.reach()) : 0;
        if (way <= 0)
            continue;
        act(phase, army, ActionCate::A_Move, way);
        army.line += army.side == Attacker ? way : -way;
    }
}

std::int64_t blow(const Army& army, const Army& enemy)
{
    const int enemyType = TroopLT::GetTroopType(enemy.troops->troop);
    const int ownType = TroopLT::GetTroopType(army.troops->troop);
    const double strength = std::max(army.row->Attack, army.row->RangeAttack) * army.row->Inhibit.value(enemyType, 1) *
                            (1 - enemy.row->Resistance.value(ownType));
    const double through = std::max(strength - enemy.row->Defence, strength / 10);
    return static_cast<std::int64_t>(std::ceil(static_cast<double>(army.striking) * through * bluntness / enemy.row->HP));
}

void strike(std::vector<Army>& field, tutorial::BattleRecordRoundPB& phase)
{
    struct Blow {
        Army* army;
        Army* enemy;
    };
    std::vector<Blow> blows;
    for (Army& army : field) {
        army.striking = army.left;
        Army* const enemy = army.left > 0 ? nearestEnemy(field, army) : nullptr;
        if (enemy && std::abs(enemy->line - army.line) <= army.reach())
            blows.push_back({&army, enemy});
    }
    for (const auto& [army, enemy] : blows) {
        const std::int64_t loss = std::min(enemy->left, blow(*army, *enemy));
        enemy->left -= loss;
        auto& record = act(phase, *army, army->reach() > 0 ? ActionCate::A_Ranged : ActionCate::A_Atk, loss);
        record.set_targetline(enemy->line);
        record.set_targettroopid(enemy->troops->troop);
        record.set_targettrooplv(enemy->troops->lv);
        record.set_targettroopcount(enemy->left);
    }
}

void enter(std::vector<Army>& field, std::vector<Troops>& troops, Side side, tutorial::BattleRecordStepPB& begin)
{
    for (Troops& each : troops) {
        const TroopRow* const row = TroopLT::find(each.troop, each.lv);
        if (!row || each.count <= 0)
            continue;
        field.push_back({&each, row, side, side == Attacker ? 0 : fieldLength, each.count});
        auto* army = begin.add_armydatalist();
        army->set_troopid(each.troop);
        army->set_trooplv(each.lv);
        army->set_armycate(side);
        army->set_count(each.count);
        army->set_line(field.back().line);
    }
}

} // namespace

RoundBattle::Outcome RoundBattle::fight(std::vector<Troops>& attackers, std::vector<Troops>& defenders)
{
    Outcome outcome;
    auto* begin = outcome.record.add_battlerecordlist();
    begin->set_battlecate(Battle_Rule::BattleRule_BattleBegin);
    std::vector<Army> field;
    enter(field, attackers, Attacker, *begin);
    enter(field, defenders, Defender, *begin);

    for (int round = 1; round <= mostRounds && stands(field, Attacker) && stands(field, Defender); ++round) {
        auto* step = outcome.record.add_battlerecordlist();
        step->set_round(round);
        auto* phase = step->add_rounddata();
        phase->set_battlecate(Battle_Rule::BattleRule_ArmyMove);
        advance(field, *phase);
        phase = step->add_rounddata();
        phase->set_battlecate(Battle_Rule::BattleRule_RoundBattle);
        strike(field, *phase);
    }

    outcome.attackersWin = stands(field, Attacker) && !stands(field, Defender);
    auto* end = outcome.record.add_battlerecordlist();
    end->set_battlecate(Battle_Rule::BattleRule_BattleEnd);
    end->set_winarmy(outcome.attackersWin ? Attacker : Defender);
    for (const Army& army : field)
        army.troops->lost = army.troops->count - army.left;
    return outcome;
}

/*
 * Builds a fighter from a row of battle data and keeps the figures the battle asks it for.
 * CreateFightPer copies a table's properties into base_, adds growth and extras, and lists the
 * skills as pairs of id and level. Init must come after it: it turns those pairs into HFightSkill
 * objects and sets hit points and morale. Effects of cells stay out of base_: endCell only raises
 * a flag, and the next GetFinalProperty or JudgeKey has refreshCells rebuild the cached sums.
 * TakeRest and clearAllCells tidy up between waves, and reset brings the object back to its
 * defaults.
 */
#include "app/battleModule/battleDirector/HFightPer.h"

#include <algorithm>
#include <cmath>

#include "app/battleModule/battleDirector/HBaseBattle.h"

using namespace HBattleWholeDefine;

namespace {

// Far above any honest value and far below what whole numbers and sums can't hold: members come from outside.
constexpr double highest = 1e12;

// NaN and the infinities become 0, since clamping can't bring a NaN into range; other values are
// cut to between -1e12 and 1e12.
double withinReason(double value)
{
    return std::isfinite(value) ? std::clamp(value, -highest, highest) : 0;
}

// The one entry is slot 0, where SetFeather puts the normal attack. Fighters keep a pointer to
// this list, so it has to outlive them.
const std::vector<int> normalAttackOnly{0};

// The sequence for a number of unlocked skills, counted from 1.
const std::vector<int>* cycle(const SkillCycles& cycles, std::size_t unlocked)
{
    // With three cycles, 2 unlocked skills give cycles[1], while 0 or 4 skills, or an empty cycle,
    // give the normal attack alone. The result points into the table row, so the tables must live
    // as long as the fighter.
    return unlocked >= 1 && unlocked <= cycles.size() && !cycles[unlocked - 1].empty() ? &cycles[unlocked - 1] : &normalAttackOnly;
}

}

void HFightPer::reset()
{
    // A new object supplies the defaults, so a member added to the class later is reset without a
    // line here.
    HFightPer fresh;
    // Hands the emptied vector to the new object, and the move below brings it back. Its memory is
    // thus used again instead of being allocated for each battle.
    const auto keep = [](auto& from, auto& to) {
        from.clear();
        to.swap(from);
    };
    keep(skillItemVec_, fresh.skillItemVec_);
    keep(skills_, fresh.skills_);
    keep(skillCellVec_, fresh.skillCellVec_);
    *this = std::move(fresh);
}

// The first id that isn't 0 decides, tried as troop, hero, monster, summon. The troop must come
// first because its HeroID names only the leader. After a false return the object is partly filled
// and must not go on to Init.
bool HFightPer::CreateFightPer(HBaseBattle& battle, const FightMemberRow& member)
{
    battle_ = &battle;
    armyCate_ = member.ArmyCate;
    times_ = member.Times;
    const HBattleDataLT& tables = battle.tables().heroData();
    if (member.TroopID)
        return createTroop(member);
    if (member.HeroID) {
        const HBattleHeroRow* hero = tables.GetBattleHero(member.HeroID);
        if (!hero)
            return false;
        oid_ = member.HeroID;
        personCate_ = PerCate_Hero;
        base_ = hero->property;
        // Order and star rows are optional: without one the hero simply keeps the properties it
        // has.
        if (const auto* order = tables.GetBattleHeroOrder(member.HeroID, member.OrderLv))
            AddProp(order->up, 1);
        // Star growth counts the levels above the first: a hero of level 10 gets 9 times ArmorUp.
        if (const auto* star = tables.GetBattleHeroStar(member.HeroID, member.StarLv))
            addPrimary({star->ArmorUp, star->FireUp, star->TechUp}, member.HeroLv - 1.0);
        // Has to precede TransPrimaryProp, so that extra armor, fire and tech also raise the
        // properties derived from them.
        AddExtraProp(member.ExtraProperty);
        TransPrimaryProp(hero->PropType, member.HeroLv);
        // Sets lv_ and skillIDs_ and lists the normal attack, which unlockAll and unlocked() below
        // rely on.
        SetFeather(*hero, member.HeroLv);
        if (battle.switches().IS_UNLOCK_ALLSKILL)
            unlockAll(*hero);
        else if (member.UnlockSkill)
            unlock(*member.UnlockSkill);
        // A missing list selects the first cycle, but an empty one counts 0 skills and leaves the
        // normal attack alone.
        chooseCycles(*hero, member.UnlockSkill || battle.switches().IS_UNLOCK_ALLSKILL ? unlocked() : 1);
        return true;
    }
    if (member.MonsterID) {
        const HBattleMonsterRow* monster = tables.GetBattleMonster(member.MonsterID);
        if (!monster)
            return false;
        oid_ = member.MonsterID;
        personCate_ = member.RoleType == 1 ? PerCate_MonsterBoss : PerCate_MonsterNormal;
        base_ = monster->property;
        AddProp(monster->up, member.MonsterLv - 1.0);
        SetFeather(*monster, member.MonsterLv);
        unlockAll(*monster);
        // Monsters follow their first cycle however many skills were listed above; the same holds
        // for summoned creatures.
        chooseCycles(*monster, 1);
        return true;
    }
    // With all four ids 0 this is null as well, so an empty row is refused like an unknown id.
    const HBattleSummonRow* summon = member.SummonID ? tables.GetBattleSummon(member.SummonID) : nullptr;
    if (!summon)
        return false;
    oid_ = member.SummonID;
    personCate_ = PerCate_Summon;
    base_ = summon->property;
    AddProp(summon->up, member.SummonLv - 1.0);
    SetFeather(*summon, 1);  // only the properties grow with the summoning cell's level
    unlockAll(*summon);
    chooseCycles(*summon, 1);
    return true;
}

// A troop is one fighter for all its soldiers: properties are those of one of them, hit points those of all.
bool HFightPer::createTroop(const FightMemberRow& member)
{
    const HBattleTables& tables = battle_->tables();
    const HBattleTroopRow* troop = tables.troopData().GetBattleTroop(member.TroopID, member.OrderLv);
    if (!troop)
        return false;
    oid_ = member.TroopID;
    personCate_ = PerCate_Troop;
    count_ = std::max(member.Count, 0);
    base_ = troop->property;
    // Here the order level drives star growth, counted from NewColor_White, at which nothing is
    // added.
    if (const auto* star = tables.troopData().GetTroopStar(member.TroopID, member.StarLv))
        addPrimary({star->ArmorUp, star->FireUp, star->TechUp}, member.OrderLv - double{NewColor_White});
    AddExtraProp(member.ExtraProperty);
    TransPrimaryProp(troop->PropType, member.OrderLv);
    SetFeather(*troop, member.OrderLv);
    // Replaces the sum of properties that SetFeather has just stored: Power 20 with 50 soldiers
    // gives 1000.
    fight_ = troop->Power * static_cast<double>(count_);
    // The leader's skill takes slot 1. This must follow SetFeather, which fills the slots from the
    // troop's row, and precede the unlocking below. An unknown leader leaves the row's own skill
    // there.
    if (const auto* leader = tables.heroData().GetBattleHero(member.HeroID))
        skillIDs_[1] = leader->TroopSkillID1;
    // Starts at slot 1 because SetFeather has already listed the normal attack; a second entry
    // would also raise the count of unlocked().
    if (battle_->switches().IS_UNLOCK_ALLSKILL)
        for (std::size_t slot = 1; slot < skillIDs_.size(); ++slot)
            insertItem(skillIDs_[slot], 1);
    else if (member.UnlockSkill)
        unlock(*member.UnlockSkill);
    chooseCycles(*troop, unlocked());
    return true;
}

// Only columns present on both sides grow: base 100 with 5 per level and a scale of 9 becomes 145.
void HFightPer::AddProp(const FightProperties& up, double scale)
{
    for (std::size_t i = 0; i < propertyColumns.size(); ++i)
        if (base_.has(i) && up.has(i))
            base_.value[i] += up.value[i] * scale;
}

// The three values belong to the first three columns, armor, fire and tech, the order in which
// TransPrimaryProp reads them.
void HFightPer::addPrimary(const std::array<double, 3>& up, double scale)
{
    for (std::size_t i = 0; i < up.size(); ++i)
        if (base_.has(i))
            base_.value[i] += up[i] * scale;
}

// Pairs of property and value: first all plain ones, then the percentages of what came out.
void HFightPer::AddExtraProp(const std::vector<double>& extra)
{
    // An odd length means some value lacks its partner, so the whole list is ignored.
    if (extra.size() % 2 != 0)
        return;
    // Two passes make the result independent of the list's order: base 100 with a plain 20 and a
    // percentage of 0.5 gives (100 + 20) * 1.5 = 180.
    for (const bool isPercent : {false, true}) {
        for (std::size_t i = 0; i < extra.size(); i += 2) {
            // A percentage carries the id of its property plus 1000.
            const double cate = withinReason(extra[i]) - (isPercent ? 1000 : 0);
            // Ids arrive as doubles. Fractions and huge numbers are turned away before the cast,
            // which is undefined for a value that int can't hold.
            const int index = cate == std::floor(cate) && std::abs(cate) < 1e6 ? propertyIndex(static_cast<int>(cate)) : -1;
            if (index < 0 || !base_.has(static_cast<std::size_t>(index)))
                continue;
            double& value = base_.value[static_cast<std::size_t>(index)];
            value = isPercent ? value * (1 + extra[i + 1]) : value + extra[i + 1];
        }
    }
}

// Turns armor, fire and tech into fighting properties, for the known property types only. It adds
// to base_, so a second call would count everything twice.
void HFightPer::TransPrimaryProp(int propType, double lv)
{
    if (propType < PropType_Armor || propType > PropType_Tech)
        return;
    const double armor = base_.value[0];
    const double fire = base_.value[1];
    const double tech = base_.value[2];
    const auto add = [this](HPropertyCate cate, double amount) {
        const auto index = static_cast<std::size_t>(propertyIndex(cate));
        if (base_.has(index))
            base_.value[index] += amount;
    };
    add(P_MaxHP, armor * ADD_MAXHP_PER_ARMOR);
    add(P_PhyAtk, fire * ADD_PHYATK_PER_FIRE + lv / 3);
    add(P_EnergyAtk, tech * ADD_ENERGYATK_PER_TECH + lv / 2);
    // Fire types use their own factor and a third of the level, others the whole level: at level
    // 30 that is 10 against 30.
    add(P_PhyDef, propType == PropType_Fire ? fire * ADD_PHYDEF_PER_FIRE2 + lv / 3 : fire * ADD_PHYDEF_PER_FIRE1 + lv);
    add(P_EnergyDef, tech * ADD_ENERGYDEF_PER_TECH);
    add(P_PhyCrit, fire * ADD_PHYCRIT_PER_FIRE);
    add(P_EnergyCrit, tech * ADD_ENERGYCRIT_PER_TECH);
}

// Call it once the properties are final, because it limits them and sums them into fight_.
void HFightPer::SetFeather(const FighterRow& row, int lv)
{
    careerType_ = row.CareerType;
    atkType_ = static_cast<AtkType>(row.AtkType);
    propType_ = row.PropType;
    posType_ = row.PosType;
    hate_ = row.Hate;
    lv_ = lv;
    // Slot 0 is the normal attack and 1 to 4 are the row's skills; skillVec_ uses the same places.
    skillIDs_ = {row.NormalSkillID, row.SkillID[0], row.SkillID[1], row.SkillID[2], row.SkillID[3]};
    insertItem(row.NormalSkillID, 1);
    fight_ = 0;
    for (double& value : base_.value) {
        // Extras were added unchecked, so this is where an infinite or NaN result is caught,
        // before it can spoil the sum.
        value = withinReason(value);
        fight_ += value;
    }
}

// An id of 0 marks an empty slot and is not listed, which keeps it out of the count of unlocked().
void HFightPer::insertItem(int skillID, int skillLv)
{
    if (skillID)
        skillItemVec_.emplace_back(skillID, skillLv);
}

void HFightPer::unlockAll(const FighterRow& row)
{
    using namespace SkillSlotMaxLv;
    constexpr int highestLv[] = {SkillID1, SkillID2, SkillID3, SkillID4};
    // A skill has the fighter's level up to the cap of its slot: level 40 under a cap of 30 gives
    // 30.
    for (std::size_t i = 0; i < row.SkillID.size(); ++i)
        insertItem(row.SkillID[i], std::min(lv_, highestLv[i]));
}

void HFightPer::unlock(const std::vector<int>& skills)
{
    if (skills.size() % 2 != 0)
        return;
    for (std::size_t i = 0; i < skills.size(); i += 2)
        skillItemVec_.emplace_back(skills[i], skills[i + 1]);
}

void HFightPer::chooseCycles(const FighterRow& row, std::size_t unlockNum)
{
    initSkillVec_ = cycle(row.InitCycle, unlockNum);
    combatSkillVec_ = cycle(row.CombatCycle, unlockNum);
}

// Uid and place must be set by now if the battle is recorded, since recordInit writes them down.
void HFightPer::Init()
{
    survivalCount_ = count_;
    curHP_ = fullHP();
    curMorale_ = GetFinalProperty(P_Morale);

    skills_.reserve(skillItemVec_.size());  // others point at them
    // Each item adds at most one skill, so the reserved room suffices and the addresses kept by
    // insertSkill stay valid.
    for (const auto& [skillID, skillLv] : skillItemVec_)
        insertSkill(skillID, skillLv);
    // Slots without a usable skill fall back to the normal attack, so a cycle may name a skill
    // that isn't unlocked. They stay null if there is no normal attack either.
    for (const HFightSkill*& slot : skillVec_)
        if (!slot)
            slot = normalSkill_;
    // Collects the events answered by passive skills, one bit each: a fireKey of 3 sets the value
    // 8. A negative key answers none, and shifting by it would be undefined.
    for (const HFightSkill* skill : skillVec_)
        if (skill && skill->GetSkillType() == SkillType_Passive && skill->data->fireKey >= 0)
            fireEvents_ |= 1u << skill->data->fireKey;
    if (battle_->isRecord())
        recordInit();
}

void HFightPer::insertSkill(int skillID, int skillLv)
{
    const SkillRow* row = battle_->tables().GetBattleSkill(skillID, skillLv);
    // A skill or level that the tables don't know is dropped without failing the fighter.
    if (!row)
        return;
    HFightSkill& skill = skills_.emplace_back();
    skill.data = row;
    skill.entries = &row->entries[static_cast<std::size_t>(battle_->sideOf(*this))];
    skill.father = this;
    skill.skillLv = skillLv;
    skill.castStep = row->castStep;
    // These skills take effect without the row's preparation steps.
    if (row->fireKey == FireEvent_BeginBattle || (row->fireKey == FireEvent_Active && battle_->castsAtOnce(*this)))
        skill.castStep = 0;
    // The chance of the first cell decides whether an answer comes at all; the cell itself then always takes effect.
    if (skill.answersHits() && !skill.entries->empty())
        skill.triggerRate = skill.entries->front().cell->TriggerRate;

    // The first skill of each type wins; later ones of that type can still be reached through
    // their slot.
    if (!normalSkill_ && skill.GetSkillType() == SkillType_Attack)
        normalSkill_ = &skill;
    else if (!activeSkill_ && skill.GetSkillType() == SkillType_Active)
        activeSkill_ = &skill;
    // Only ids named by the row, or by a troop's leader, get a slot. Another skill stays in
    // skills_ and may still be the active one.
    const auto slot = std::find(skillIDs_.begin(), skillIDs_.end(), skillID);
    if (slot != skillIDs_.end())
        skillVec_[static_cast<std::size_t>(slot - skillIDs_.begin())] = &skill;
}

void HFightPer::recordInit()
{
    std::array<KeyValue, propertyColumns.size()> properties;
    std::size_t count = 0;
    // Packs the columns this fighter has to the front; only the first count entries are passed on.
    for (std::size_t i = 0; i < propertyColumns.size(); ++i)
        if (base_.has(i))
            properties[count++] = {propertyCate(static_cast<int>(i)), base_.value[i]};
    const std::uint32_t index = battle_->record().addFightPer(
        {.uid = uid_,
         .armyCate = armyCate_,
         .times = times_,
         .oid = oid_,
         .personCate = personCate_,
         .curHP = curHP_,
         .curMorale = curMorale_,
         .pos = pos_,
         .activeSkillId = activeSkill_ ? activeSkill_->GetSkillID() : 0,
         .isTroop = isTroop(),
         .survivalCount = isTroop() ? survivalCount_ : 0,
         .count = isTroop() ? count_ : 0},
        {properties.data(), count});
    // The action holds just the index of the entry, which contains the details.
    AddRecord(HA_FightPerInit).perValue = {index};
}

// Gives id and value in turn, separated by commas: two properties read like "1,100,2,50".
std::string HFightPer::GetBasePropertyStr() const
{
    std::string text;
    for (std::size_t i = 0; i < propertyColumns.size(); ++i) {
        if (!base_.has(i))
            continue;
        if (!text.empty())
            text += ',';
        Utils::appendNumber(text, propertyCate(static_cast<int>(i)));
        text += ',';
        Utils::appendNumber(text, base_.value[i]);
    }
    return text;
}

double HFightPer::GetBaseProperty(HPropertyCate cate) const
{
    // These four come from the current state and have no column, which is why GetFinalProperty
    // ends up here for them. An unknown property gives 0.
    switch (cate) {
    case P_CurHP: return static_cast<double>(curHP_);
    case P_CurHPPer: return GetCurHPPer();
    case P_CurMorale: return curMorale_;
    // Full morale reads as -1 here, so a search for the highest value passes over such a fighter.
    case P_CurMorale2: return curMorale_ == HBATTLE_MAX_MORALE ? -1 : curMorale_;
    default: const int index = propertyIndex(cate); return index >= 0 ? base_.value[static_cast<std::size_t>(index)] : 0;
    }
}

// Works out what the living cells add up to: after a change, once, when somebody asks.
void HFightPer::refreshCells() const
{
    isCellsChanged_ = false;
    hasBuffs_ = false;
    keys_ = 0;
    limits_ = {};
    bool isAnyFree = false;  // a cell that forbids nothing by itself
    for (const HFightSkillCell* cell : skillCellVec_) {
        if (!cell->alive || cell->data->isInstant())  // gone before anybody asks again
            continue;
        keys_ |= cell->data->keys;
        // Only a buff that changes some property counts. Otherwise GetFinalProperty reads base_
        // directly and final_ isn't rebuilt.
        hasBuffs_ = hasBuffs_ || (cell->isBuff() && (cell->data->flatProperties | cell->data->perProperties));
        // Control of this kind forbids attack, passive and active skills alike, while the next
        // group leaves the attack.
        if (cell->carries(keySet(ResultKey_Sleep, ResultKey_Confuse, ResultKey_Freeze, ResultKey_Coma, ResultKey_Repulse)))
            limits_ = {false, false, false};
        else if (cell->carries(keySet(ResultKey_Silent, ResultKey_Confusion)))
            limits_.passive = limits_.active = false;
        else
            isAnyFree = true;
    }
    // A cell with Disarm and none of the keys above is itself a free one, so it is enough alone.
    // Disarm joined with a silencing key in one cell needs another free cell to stop the attack.
    if (isAnyFree && (keys_ & keySet(ResultKey_Disarm)))
        limits_.attack = false;
    if (hasBuffs_)
        addUpBuffs();
}

void HFightPer::addUpBuffs() const
{
    std::array<double, propertyColumns.size()> flat{};
    std::array<double, propertyColumns.size()> per{};
    for (const HFightSkillCell* cell : skillCellVec_) {
        if (!cell->alive || !cell->isBuff())
            continue;
        // Visits the set bits from the lowest up, clearing each in turn: a mask of binary 101 adds
        // to columns 0 and 2.
        for (std::uint32_t left = cell->data->flatProperties; left; left &= left - 1)
            flat[static_cast<std::size_t>(std::countr_zero(left))] += cell->GetBuffInf();
        for (std::uint32_t left = cell->data->perProperties; left; left &= left - 1)
            per[static_cast<std::size_t>(std::countr_zero(left))] += cell->GetBuffInf();
    }
    final_ = base_.value;
    // Buffs on armor, fire and tech raise the derived properties by the factors of
    // TransPrimaryProp. The share of the level is left out because base_ already contains it.
    if (propType_ >= PropType_Armor && propType_ <= PropType_Tech) {
        const double armor = flat[0] + per[0];
        const double fire = flat[1] + per[1];
        const double tech = flat[2] + per[2];
        const auto add = [this](HPropertyCate cate, double bonus) { final_[static_cast<std::size_t>(propertyIndex(cate))] += bonus; };
        add(P_MaxHP, armor * ADD_MAXHP_PER_ARMOR);
        add(P_PhyAtk, fire * ADD_PHYATK_PER_FIRE);
        add(P_EnergyAtk, tech * ADD_ENERGYATK_PER_TECH);
        add(P_PhyDef, fire * (propType_ == PropType_Fire ? ADD_PHYDEF_PER_FIRE2 : ADD_PHYDEF_PER_FIRE1));
        add(P_EnergyDef, tech * ADD_ENERGYDEF_PER_TECH);
        add(P_PhyCrit, fire * ADD_PHYCRIT_PER_FIRE);
        add(P_EnergyCrit, tech * ADD_ENERGYCRIT_PER_TECH);
    }
    // Both sums are added as amounts: base 100 with 10 flat and 5 from the other gives 115.
    for (std::size_t i = 0; i < final_.size(); ++i)
        final_[i] += flat[i] + per[i];
}

// What the survivors of a won wave get back before the next one.
void HFightPer::TakeRest()
{
    // Read before the cells are cleared, so buffs on restoring still count. For a troop the amount
    // is scaled by its survivors.
    HPInfluence restored{.value = GetFinalProperty(P_HPRestore)};
    ScaleHPInf(restored);
    ChangeHP(restored);
    ChangeMorale(GetFinalProperty(P_MoraleRestore), ChMorType_Normal);
    clearAllCells(true);
    dropCast();
    curChannellingSkill_ = nullptr;
    hitTimes_ = 0;
}

void HFightPer::Leave()
{
    AddRecord(HA_FightPerLeave).iValue = uid_;
}

HSingleRecord& HFightPer::AddRecord(HActionCate cate)
{
    return battle_->AddRecord(uid_, cate);
}

// The cell stays in the list, only marked as ended. The flag makes the sums leave it out, and
// waking the fighter gives it a turn to react.
void HFightPer::endCell(HFightSkillCell& cell)
{
    cell.alive = false;
    isCellsChanged_ = true;
    wake();
}

// Without isImmdly the cells are only marked and remain listed; with it they are also undone and
// given back to the battle at once.
void HFightPer::clearAllCells(bool isImmdly)
{
    // DelAction must not add to this list, since growing it would invalidate the loop. No cell is
    // given back until the others have been undone.
    for (HFightSkillCell* cell : skillCellVec_) {
        if (!cell->alive)
            continue;
        endCell(*cell);
        if (isImmdly)
            cell->DelAction(*this);
    }
    if (!isImmdly)
        return;
    // Includes cells that had ended earlier and were still listed.
    for (HFightSkillCell* cell : skillCellVec_)
        battle_->cells.give(*cell);
    // The pointers must go now, as the cells no longer belong to this fighter.
    skillCellVec_.clear();
}

/*
 * Turns the records of a battle into lines of readable text, one record per call.
 * ParseSingleRecord writes wave and step, answers records of the battle itself directly, and sends
 * those of a fighter through describe. persons_ carries army and position of the fighters from one
 * call to the next, so records have to be parsed in the order in which they were written,
 * entrances first. The label functions turn numbers into words and have an answer for numbers they
 * do not know.
 */
#include "app/battleModule/battleDirector/HBattleRecordParser.h"

#include <fmt/format.h>

#include "app/battleModule/battleDirector/HBattleTables.h"
#include "app/battleModule/battleDirector/Utils.h"

using namespace HBattleWholeDefine;

namespace {

// Any value outside the list, negative ones included, gives "unknown", so numbers from a record
// can be passed in unchecked.
std::string_view label(std::span<const std::string_view> labels, int value)
{
    return value >= 0 && value < static_cast<int>(labels.size()) ? labels[static_cast<std::size_t>(value)] : "unknown";
}

// The place in the list is the number of the army: 1 gives "defender", 3 gives "unknown".
std::string_view armyLabel(std::int64_t army)
{
    constexpr std::string_view labels[] = {"attacker", "defender", "nobody"};
    return label(labels, static_cast<int>(army));
}

std::string_view battleLabel(std::int64_t type)
{
    switch (type) {
    case BattleType_TroopCity: return "troops at a city";
    case BattleType_TroopField: return "troops in the field";
    case BattleType_TroopCopy: return "troop trial";
    case BattleType_HeroCopy: return "hero trial";
    case BattleType_HeroArena: return "arena";
    default: return "battle";
    }
}

// A percent property lies 1000 above its plain one, so 1000 is taken off to find the shared column
// name, and " in percent" is added. A number without a column comes back as its digits.
std::string propertyLabel(int cate)
{
    const bool isPercent = cate >= P_Armor_Per && cate <= P_Range_Per;
    const int index = propertyIndex(isPercent ? cate - 1000 : cate);
    if (index < 0)
        return std::to_string(cate);
    return std::string(propertyColumns[static_cast<std::size_t>(index)]).append(isPercent ? " in percent" : "");
}

// Result keys and properties come in the same field. The table is asked first, then propertyLabel,
// which falls back to digits, so the text is never empty.
std::string keyLabel(int key)
{
    constexpr std::pair<int, std::string_view> labels[] = {
        {ResultKey_PhyDamage, "physical damage"},
        {ResultKey_EnergyDamage, "energy damage"},
        {ResultKey_AtkDamage, "damage"},
        {ResultKey_Poison, "poison"},
        {ResultKey_Bleed, "bleeding"},
        {ResultKey_Burn, "burning"},
        {ResultKey_Poison_Per, "poison in percent"},
        {ResultKey_Bleed_Per, "bleeding in percent"},
        {ResultKey_Burn_Per, "burning in percent"},
        {ResultKey_ReduceMorale, "morale loss"},
        {ResultKey_ReduceMorale_Per, "morale loss in percent"},
        {ResultKey_RegHP, "healing"},
        {ResultKey_RegHP_Per, "healing in percent"},
        {ResultKey_RegMorale, "morale gain"},
        {ResultKey_RegMorale_Per, "morale gain in percent"},
        {ResultKey_Sleep, "sleep"},
        {ResultKey_Confuse, "daze"},
        {ResultKey_Freeze, "frost"},
        {ResultKey_Coma, "stun"},
        {ResultKey_Silent, "silence"},
        {ResultKey_Disarm, "disarming"},
        {ResultKey_Repulse, "knock-back"},
        {ResultKey_Confusion, "confusion"},
        {ResultKey_IgnoreDef, "ignores defence"},
        {ResultKey_IgnorePhyDef, "ignores physical defence"},
        {ResultKey_IgnoreEnergyDef, "ignores energy defence"},
        {ResultKey_ImmuneCtrl, "immune to control"},
        {ResultKey_ImmuneAtk, "immune to attacks"},
        {ResultKey_ImmunePhyAtk, "immune to physical attacks"},
        {ResultKey_ImmuneEnergyAtk, "immune to energy attacks"},
        {ResultKey_ImmuneBuff, "immune to buffs"},
        {ResultKey_ImmuneDebuff, "immune to debuffs"},
        {ResultKey_ImmunePoison, "immune to poison"},
        {ResultKey_ImmuneBleed, "immune to bleeding"},
        {ResultKey_ImmuneBurn, "immune to burning"},
        {ResultKey_Shield, "shield"},
        {ResultKey_PhyShield, "physical shield"},
        {ResultKey_EnergyShield, "energy shield"},
        {ResultKey_PhyDamageReduce, "buff: less physical damage"},
        {ResultKey_PhyDamageReduce_Per, "buff: less physical damage in percent"},
        {ResultKey_EnergyDamageReduce, "buff: less energy damage"},
        {ResultKey_EnergyDamageReduce_Per, "buff: less energy damage in percent"},
        {ResultKey_DamageReduce, "buff: less damage"},
        {ResultKey_DamageReduce_Per, "buff: less damage in percent"},
        {ResultKey_PhyDamageRaise, "debuff: more physical damage"},
        {ResultKey_PhyDamageRaise_Per, "debuff: more physical damage in percent"},
        {ResultKey_EnergyDamageRaise, "debuff: more energy damage"},
        {ResultKey_EnergyDamageRaise_Per, "debuff: more energy damage in percent"},
        {ResultKey_DamageRaise, "debuff: more damage"},
        {ResultKey_DamageRaise_Per, "debuff: more damage in percent"},
        {ResultKey_Protected, "protection"},
        {ResultKey_PoisonMark, "poison marks"},
        {ResultKey_DeadProtected, "protection from death"}};
    for (const auto& [known, text] : labels)
        if (known == key)
            return std::string(text);
    return propertyLabel(key);
}

// The view may be returned although the table is local, because the texts are literals and outlive
// the call.
std::string_view targetLabel(int cate)
{
    constexpr std::pair<int, std::string_view> labels[] = {
        {CTC_NONE, "own choice"},
        {CTC_SingleSelf, "self"},
        {CTC_SelfRound3, "around self"},
        {CTC_SelfRound5, "far around self"},
        {CTC_SingleNormal, "one in front"},
        {CTC_SingleMiddle, "one in the middle"},
        {CTC_SingleBack, "one at the back"},
        {CTC_SinglePropLowest, "the lowest"},
        {CTC_SinglePropHighest, "the highest"},
        {CTC_SingleNormalRound3, "around one in front"},
        {CTC_RowFront, "front row"},
        {CTC_RowMiddle, "middle row"},
        {CTC_RowBack, "back row"},
        {CTC_RowFrontMiddle, "front and middle rows"},
        {CTC_RowMiddleBack, "middle and back rows"},
        {CTC_RowPropLowest, "row of the lowest"},
        {CTC_RowPropHighest, "row of the highest"},
        {CTC_Line, "line"},
        {CTC_LinePropLowest, "line of the lowest"},
        {CTC_LinePropHighest, "line of the highest"},
        {CTC_FrontAll, "all ahead"},
        {CTC_PartyAll, "all in their half"},
        {CTC_All, "all"},
        {CTC_FrontRandomOne, "one at random ahead"},
        {CTC_FrontRandomTwo, "two at random ahead"},
        {CTC_FrontRandomThree, "three at random ahead"},
        {CTC_FrontRandomRow, "a random row ahead"},
        {CTC_FrontRandomLine, "a random line ahead"},
        {CTC_FrontRandomFrontMiddle, "one at random in front or middle"},
        {CTC_FrontRandomMiddleBack, "one at random in middle or back"},
        {CTC_FrontRandomRound3, "around one at random ahead"},
        {CTC_FrontRandomRound5, "far around one at random ahead"},
        {CTC_RandomOne, "one at random"},
        {CTC_RandomTwo, "two at random"},
        {CTC_RandomThree, "three at random"},
        {CTC_RandomRow, "a random row"},
        {CTC_RandomLine, "a random line"}};
    for (const auto& [known, text] : labels)
        if (known == cate)
            return text;
    return "unknown";
}

// In these four lists the position is the number in the record, so an entry put in the middle
// would rename all behind it. Skill type 1 gives "active skill" and morale type 4 gives "kill".
constexpr std::string_view skillLabels[] = {"attack", "active skill", "passive skill"};
constexpr std::string_view moraleLabels[] = {"effect", "active skill", "hit", "was hit", "kill", "skill hit"};
constexpr std::string_view moveLabels[] = {"stands", "moves right", "moves left"};
// Ten entries, 0 to 9: dodge type 2 gives "control failed", 7 gives "absorbed" and 10 "unknown".
constexpr std::string_view dodgeLabels[] = {"physical miss", "energy miss",      "control failed", "dodged",          "dodged energy",
                                            "immune",        "immune to energy", "absorbed",       "energy absorbed", "effect failed"};

std::string numbers(std::span<const int> list)
{
    return fmt::format("{}", fmt::join(list, ","));
}

}

// Gives uid, army and last known position, such as "7 attacker@12". The position is the one in
// persons_, so the text for the same fighter changes as moves are parsed.
std::string HBattleRecordParser::person(int uid) const
{
    const auto found = persons_.find(uid);
    if (found == persons_.end())
        return "somebody unknown";
    return fmt::format("{} {}@{}", uid, armyLabel(found->second.armyCate), found->second.pos);
}

// Writes the cell, its way of choosing and the fighters hit, then the range in round brackets if
// there is one, as in "(1,3,2,2)".
std::string HBattleRecordParser::castTarget(const HRecordList& all, const RecCastTarget& target) const
{
    std::string text = fmt::format("{}({})->[", Utils::numberText(target.skillCellID), targetLabel(target.cellTargetCate));
    // Starts empty and becomes a comma only after a fighter has been written, so uids that are
    // skipped leave no stray comma. With 7 and 8 known and 99 not, the list 99, 7, 8 shows two
    // names and one comma.
    std::string_view separator;
    for (const int uid : all.targetUidVec(target)) {
        if (!persons_.contains(uid))
            continue;
        text.append(separator).append(person(uid));
        separator = ",";
    }
    text += ']';
    if (const auto range = all.rangeVec(target); !range.empty())
        text += fmt::format("({})", numbers(range));
    return text;
}

// Only the maker is looked up in persons_; if he is not there, the cell is still written, with
// "somebody unknown" in his place.
std::string HBattleRecordParser::cell(const HSingleRecord::SkillCellTri& cell) const
{
    return fmt::format("(cell {} of {}, {}, skill {})", cell.cellUid, person(cell.fromUid), Utils::numberText(cell.skillCellID), cell.skillID);
}

// Updates persons_ before it writes, so each record should be parsed once and in order. Returns an
// empty string for a fighter who has not entered, which callers have to expect.
std::string HBattleRecordParser::ParseSingleRecord(const HRecordList& all, const HSingleRecord& record)
{
    // The step is padded to four places so that lines stand in columns: wave 1, step 37 gives "(1)
    // 37 ".
    const std::string when = fmt::format("({}) {:4} ", record.times, record.step);
    switch (record.cate) {
    // This case and the four below return before the look-up of the fighter, so they are written
    // even when record.uid is not in persons_.
    case HA_BattleType: return when + std::string(battleLabel(record.iValue));
    case HA_BattleEnd: return fmt::format("{}the battle is over, won by {}", when, armyLabel(record.iValue));
    case HA_SingleBattleEnd: return fmt::format("{}wave {} is over, won by {}", when, record.times, armyLabel(record.iValue));
    case HA_SingleBattleEnding: return fmt::format("{}wave {} is decided for {}", when, record.times, armyLabel(record.iValue));
    case HA_Log: return when + all.text(record);
    case HA_FightPerInit: {
        const RecFightPer& per = all.fightPer(record);
        // Done before the check below, as otherwise the entrance itself would be dropped. A uid
        // already known keeps its entry.
        persons_.try_emplace(per.uid, PersonInfo{per.armyCate, per.pos});
        break;
    }
    case HA_MovePos:
    case HA_Displace:
        // The new position is stored first, so the line shows it on both sides: a fighter 7 who
        // goes to 12 reads "7 attacker@12: moves to 12". An unknown fighter is not added here.
        if (const auto moved = persons_.find(record.uid); moved != persons_.end())
            moved->second.pos = static_cast<int>(record.iValue);
        break;
    default: break;
    }
    if (!persons_.contains(record.uid))
        return "";
    return fmt::format("{}{}: {}", when, person(record.uid), describe(all, record));
}

// Every property is followed by a comma, the last one too, so a list of two ends in ",]". Without
// properties the brackets are empty.
static std::string entrance(const HRecordList& all, const RecFightPer& per)
{
    std::string text =
        fmt::format("enters as {}, kind {}, {} HP, {} morale, [", per.oid, per.personCate, per.curHP, Utils::numberText(per.curMorale));
    for (const auto& [key, value] : all.propertyVec(per))
        text += fmt::format("{}={},", propertyLabel(key), Utils::numberText(value));
    text += ']';
    // The soldiers and the leader hold only for a troop; for others these fields keep their
    // defaults.
    if (per.isTroop)
        text += fmt::format(", {} of {} soldiers, led by {}", per.survivalCount, per.count, per.heroID);
    return text;
}

// One entry for each target of the cast, in the order of its range. A cast without targets ends in
// "[]", and a skill type outside the labels reads "unknown".
std::string HBattleRecordParser::casting(const HRecordList& all, const HSingleRecord& record) const
{
    std::string text = fmt::format("{} {} [", label(skillLabels, record.skillCastValue.skillType), record.skillCastValue.skillID);
    std::string_view separator;
    for (const RecCastTarget& target : all.recCastTargetVec(record)) {
        text.append(separator).append(castTarget(all, target));
        separator = ",";
    }
    return text + ']';
}

// Gives the part of the line after the fighter's name. Each case has to read the union member that
// recordField names for its category; reading another would print meaningless numbers. The record
// is not changed, and positions are those ParseSingleRecord has just stored.
std::string HBattleRecordParser::describe(const HRecordList& all, const HSingleRecord& record) const
{
    switch (record.cate) {
    case HA_FightPerInit: return entrance(all, all.fightPer(record));
    case HA_FightPerLeave: return fmt::format("{} leaves", record.iValue);
    case HA_NearestEnemyChange: return fmt::format("nearest enemy {}", record.iValue);
    case HA_SkillCasting: return casting(all, record);
    case HA_InterruptCasting: return fmt::format("{} interrupted", record.iValue);
    case HA_SkillChannelling: return fmt::format("{} channelled", record.iValue);
    case HA_FinishChannelling: return fmt::format("{} no longer channelled", record.iValue);
    case HA_ActionSkill: return fmt::format("{} takes effect", record.iValue);
    case HA_SkillCellTarget: return fmt::format("{} {}", record.cellTargetValue.skillID, castTarget(all, all.recCastTarget(record)));
    case HA_SkillCellTri:
    case HA_SkillCellNoTri:
        // Without a known target the line has only the category's number and the cell, so this
        // number is all that tells a triggered cell from one that was not.
        if (!persons_.contains(record.cellTriValue.targetUid))
            return fmt::format("{}: {}", int{record.cate}, cell(record.cellTriValue));
        return fmt::format("{} {} on {}", record.cate == HA_SkillCellTri ? "triggers" : "fails to trigger", cell(record.cellTriValue),
                           person(record.cellTriValue.targetUid));
    case HA_Dodge: return fmt::format("{}, cell {}", label(dodgeLabels, record.dodgeValue.dodgeType), record.dodgeValue.cellUid);
    case HA_BeHit: return fmt::format("hit by cell {}", record.iValue);
    case HA_Parry: return fmt::format("parries cell {}", record.iValue);
    case HA_HitBack: return fmt::format("strikes back at cell {}", record.iValue);
    case HA_Displace: return fmt::format("leaps to {}", record.iValue);
    case HA_MovePos: return fmt::format("moves to {}", record.iValue);
    case HA_SummonMonster: return fmt::format("summons at {}", record.iValue);
    case HA_ChangeMoveState: return std::string(label(moveLabels, static_cast<int>(record.iValue)));
    case HA_PersonDie: return fmt::format("dies of cell {}", record.iValue);
    case HA_ModifyProp:
        // The sign is always written, so gain and loss can be told apart: 12.5 gives "+12.50" and
        // -3 gives "-3.00".
        return fmt::format("{} {:+.2f}, cell {}", propertyLabel(record.modifyPropValue.propCate), record.modifyPropValue.propValue,
                           record.modifyPropValue.cellUid);
    case HA_NorDamage:
    case HA_CritDamage:
    case HA_ReboundDamage:
        // The kind of damage brings its own trailing space, so normal damage leaves no gap: "takes
        // 120 damage, cell 41" beside "takes 120 critical damage, cell 41".
        return fmt::format("takes {} {}damage, cell {}", record.damageHPValue.damageHP,
                           record.cate == HA_CritDamage      ? "critical "
                           : record.cate == HA_ReboundDamage ? "rebound "
                                                             : "",
                           record.damageHPValue.cellUid);
    case HA_NorAddHP:
    case HA_BloodAddHP:
        // As with damage, the optional words carry their space: 30 HP by blood from cell 41 reads
        // "healed by blood by 30, cell 41".
        return fmt::format("healed {}by {}, cell {}", record.cate == HA_BloodAddHP ? "by blood " : "", record.addHPValue.addHP,
                           record.addHPValue.cellUid);
    case HA_CurHP: return fmt::format("has {} HP", record.iValue);
    case HA_ModifyMorale:
        // The change type picks the reason: 12.5 of type 4 reads "morale +12.50 (kill)".
        return fmt::format("morale {:+.2f} ({})", record.changeMoraleValue.changeValue, label(moraleLabels, record.changeMoraleValue.changeType));
    case HA_CurMorale: return fmt::format("has {:.2f} morale", record.dValue);
    case HA_ModifySurvival: return fmt::format("{:+} soldiers, cell {}", record.modifySurvValue.survValue, record.modifySurvValue.cellUid);
    case HA_CurSurvival: return fmt::format("has {} soldiers", record.iValue);
    case HA_AddResultKey:
    case HA_DelResultKey:
        // The sign stands for the key being added or taken away, not for an amount.
        return fmt::format("{} {}, cell {}", record.cate == HA_AddResultKey ? "+" : "-", keyLabel(record.resultKeyValue.key),
                           record.resultKeyValue.cellUid);
    // Categories without words of their own show number and value. Only dValue and iValue are told
    // apart here, so a category that uses a struct or an index needs its own case above.
    // HA_FirstHitDelay, for one, comes here and is written as a double.
    default:
        return recordField(record.cate) == RecordField::dValue
                   ? fmt::format("{}: {}", int{record.cate}, record.dValue)
                   : fmt::format("{}: {}", int{record.cate}, record.iValue);
    }
}

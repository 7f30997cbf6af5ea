/*
 * Plays battles of heroes, monsters and troops, and checks reported ones by having them calculated
 * again. Members of each kind are turned into common rows, a battle made for the wanted type works
 * on these rows, and its winner, stars, digest and record go into the outcome; for troops the dead
 * are also written back to the members by position. Besides, members are built from zone tables,
 * given their base properties and places before a battle, and finished records are turned into
 * text.
 */
#include "app/logic/battle/HBattleService.h"

#include <charconv>
#include <chrono>
#include <ctime>

#include <fmt/format.h>

#include "app/battleModule/battleDirector/HBattleRecordParser.h"
#include "app/battleModule/battleDirector/HBattleRecordText.h"
#include "app/config/world/WorldMapLT.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

using namespace HBattleWholeDefine;

namespace HBattleService {

namespace {

// Keeps the order of the members, because the troop functions write dead counts back by position.
template <class Member>
std::vector<FightMemberRow> rowsOf(const std::vector<Member>& members)
{
    std::vector<FightMemberRow> rows;
    for (const Member& member : members)
        rows.push_back(GetBattleMember(member));
    return rows;
}

// Casts name fighters by their number in this list: heroes first, then monsters.
std::vector<FightMemberRow> rowsOf(const HeroPVEBattleParam& param)
{
    // With three heroes the first monster is the fourth row. Playing and checking both use this
    // function, so a cast means the same fighter in both.
    auto rows = rowsOf(param.heroMemberVec);
    for (const HBattleMonsterMember& monster : param.monsterMemberVec)
        rows.push_back(GetBattleMember(monster));
    return rows;
}

// The fighters end with their battle, so their dead are counted before.
void readOutcome(const HBaseBattle& battle, std::vector<FightMemberRow>& members, BattleOutcome& outcome)
{
    // A row without a fighter keeps the count it had. 100 soldiers of whom 35 survive give 65
    // dead.
    for (FightMemberRow& member : members)
        if (const HFightPer* const fightPer = member.fightPer)
            member.DeadCount = static_cast<int>(fightPer->GetCount() - fightPer->GetSurvivalCount());
    outcome.battleVersion = HBATTLE_VERSION;
    outcome.winArmy = battle.GetWinArmy();
    outcome.starNum = battle.GetStarNum();
    outcome.resultMd5 = battle.GetResultMd5();
}

// What all kinds of members have in common: their side and their wave.
FightMemberRow commonRow(const HBattleMember& member)
{
    FightMemberRow row;
    row.ArmyCate = member.ArmyCate;
    row.Times = member.Times;
    return row;
}

// Time that the processor spent on this program, not time on the clock, so only the difference of
// two calls says something.
double processorTime()
{
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

// Both texts are numbers with commas between them. UnlockSkill is set even if its text is empty:
// an empty list then, unlike the rows of monsters, for which this isn't called.
void readLists(const std::string& extraProperty, const std::string& unlockSkill, FightMemberRow& row)
{
    row.ExtraProperty = readNumbers(extraProperty);
    const auto skills = readNumbers(unlockSkill);
    row.UnlockSkill.emplace();
    // A double beyond the range of int has no defined conversion, so it is cut first: 5e9 becomes
    // 2000000000. Fractions are dropped.
    for (const double number : skills)
        row.UnlockSkill->push_back(static_cast<int>(std::clamp(number, -2e9, 2e9)));
}

}

// Pieces that are not wholly a number are left out, not read as 0, so the numbers behind them move
// up: "1,,x2,3.5" gives 1 and 3.5. A blank before a number spoils it too, since from_chars skips
// none.
std::vector<double> readNumbers(std::string_view text)
{
    std::vector<double> numbers;
    while (!text.empty()) {
        const auto piece = text.substr(0, text.find(','));
        double number;
        const auto [end, error] = std::from_chars(piece.data(), piece.data() + piece.size(), number);
        // from_chars is content with the beginning of a piece; the second condition rejects one
        // such as "12a".
        if (error == std::errc{} && end == piece.data() + piece.size())
            numbers.push_back(number);
        // Takes the comma along. The last piece has none, and removing more than is left would be
        // undefined.
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
    }
    return numbers;
}

FightMemberRow GetBattleMember(const HBattleHeroMember& member)
{
    FightMemberRow row = commonRow(member);
    row.HeroID = member.HeroID;
    row.HeroLv = member.HeroLv;
    row.OrderLv = member.OrderLv;
    row.StarLv = member.StarLv;
    readLists(member.ExtraPropertyStr, member.UnlockSkillStr, row);
    return row;
}

// Monsters carry neither extra properties nor unlocked skills, so these fields stay as the row has
// them from the start.
FightMemberRow GetBattleMember(const HBattleMonsterMember& member)
{
    FightMemberRow row = commonRow(member);
    row.MonsterID = member.MonsterID;
    row.MonsterLv = member.MonsterLv;
    row.RoleType = member.RoleType;
    return row;
}

// Has a troop and a hero at once; printDead knows troops by their TroopID, which the other two
// kinds don't fill in.
FightMemberRow GetBattleMember(const HBattleTroopMember& member)
{
    FightMemberRow row = commonRow(member);
    row.TroopID = member.TroopID;
    row.OrderLv = member.OrderLv;
    row.StarLv = member.StarLv;
    row.Count = member.Count;
    row.HeroID = member.HeroID;
    readLists(member.ExtraPropertyStr, member.UnlockSkillStr, row);
    return row;
}

// The defenders of a zone in up to three waves; an unknown zone gives an empty list.
std::vector<HBattleMonsterMember> GetPVEZoneMembers(int zoneID)
{
    std::vector<HBattleMonsterMember> members;
    const PVEZoneRow* zone = WorldMapLT::GetPVEZoneInfo(zoneID);
    if (!zone)
        return members;
    int wave = 0;
    for (const ResultList* monsters : {&zone->MonsterI, &zone->MonsterII, &zone->MonsterIII}) {
        // Counted for an empty list as well: if the second has no monsters, those of the third
        // still come in wave 3.
        ++wave;
        for (const auto& [id, level, role] : *monsters) {
            HBattleMonsterMember& member = members.emplace_back();
            member.ArmyCate = HArmyCate::HDefArmy;
            member.Times = wave;
            member.MonsterID = id;
            member.MonsterLv = static_cast<int>(level);
            member.RoleType = static_cast<int>(role);
        }
    }
    return members;
}

std::vector<HBattleTroopMember> GetZoneMembers(int zoneID)
{
    std::vector<HBattleTroopMember> members;
    const HBattleZoneRow* zone = HTroopDataLT::shared().GetZone(zoneID);
    // The choice between the two makes a temporary vector, a copy of the zone's list or an empty
    // one for an unknown zone, and the loop keeps it alive until its end.
    for (const HBattleZoneRow::Troop& troop : zone ? zone->TroopList : std::vector<HBattleZoneRow::Troop>{}) {
        HBattleTroopMember& member = members.emplace_back();
        member.ArmyCate = HArmyCate::HDefArmy;
        member.TroopID = troop.TroopID;
        member.HeroID = troop.HeroID;
        member.StarLv = troop.StarLv;
        member.OrderLv = troop.OrderLv;
        member.Count = troop.Count;
    }
    return members;
}

// Version 0 passes without changing the one that is set. An unknown version is refused and changes
// nothing either.
bool Service::CheckBattleVersion(int version)
{
    if (version == 0)
        return true;
    if (!HBattleServiceSelector::BATTLE_VERSIONS.contains(version))
        return false;
    battleVersion_ = version;
    return true;
}

// Lines go to the host's function if there is one, else to the debug log. There the line is an
// argument and not the format, so braces in it do no harm.
void Service::print(const std::string& line) const
{
    if (host_print_)
        host_print_(line);
    else
        engine::logDebug("{}", line);
}

// Comes after readOutcome, which works out the DeadCount that is printed here.
void Service::printDead(const std::vector<FightMemberRow>& members) const
{
    for (const FightMemberRow& member : members)
        if (member.TroopID && member.fightPer)
            print(fmt::format("ArmyCate:{},Times:{},TroopID:{},Count:{},DeadCount:{}", int{member.ArmyCate}, member.Times, member.TroopID,
                              member.Count, member.DeadCount));
}

// Plays a battle from its seed and fills the outcome. The battle is local and its fighters go with
// it, so everything wanted of them must be read before the end; afterwards callers may use
// DeadCount in the rows, but no longer fightPer.
void Service::run(BattleType type, std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs,
                  BattleOutcome& outcome) const
{
    const double begin = processorTime();
    print(fmt::format("battle-begin:{:.4f}", begin));
    const auto battle = newBattle(type, tables_);
    print(fmt::format("Utils.uRandomseed = {}", seed));
    // The rows are handed over for change: rowsOf sets no fighters in them, and readOutcome counts
    // the dead only where it finds one.
    outcome.recordPB = ConvertToProtobuf(battle->AutoBattle(members, seed, configs));
    readOutcome(*battle, members, outcome);
    printDead(members);
    const double end = processorTime();
    print(fmt::format("battle-end:{:.4f}", end));
    print(fmt::format("cost:{:.4f}", end - begin));
}

// Takes no configurations, and dead counts are not written back to heroes.
void Service::HeroArena_AutoBattle(HeroArenaBattleParam& param) const
{
    auto members = rowsOf(param.heroMemberVec);
    run(BattleType_HeroArena, members, param.seed, {}, param.outcome);
}

void Service::HeroPVE_AutoBattle(HeroPVEBattleParam& param) const
{
    auto members = rowsOf(param);
    run(BattleType_HeroCopy, members, param.seed, param.configVec, param.outcome);
}

// Common to the three kinds of troop battle. Only TroopCopy uses the configurations; for the
// others they are ignored even if param has some.
void Service::runTroops(BattleType type, TroopBattleParam& param) const
{
    auto members = rowsOf(param.troopMemberVec);
    run(type, members, param.seed, type == BattleType_TroopCopy ? param.configVec : std::vector<BattleConfig>{}, param.outcome);
    // Row i must still belong to member i here, so the rows may be neither sorted nor shortened on
    // the way.
    for (std::size_t i = 0; i < members.size(); ++i)
        param.troopMemberVec[i].DeadCount = members[i].DeadCount;
}

void Service::TroopCity_AutoBattle(TroopBattleParam& param) const
{
    runTroops(BattleType_TroopCity, param);
}
void Service::TroopField_AutoBattle(TroopBattleParam& param) const
{
    runTroops(BattleType_TroopField, param);
}
void Service::TroopPVE_AutoBattle(TroopBattleParam& param) const
{
    runTroops(BattleType_TroopCopy, param);
}

// Hands the reported casts and digest to a fresh battle and returns its verdict. The outcome holds
// what was calculated here, also after a failure; failureType is written only then.
bool Service::check(BattleType type, std::vector<FightMemberRow>& members, std::int64_t seed, const std::vector<BattleConfig>& configs,
                    BattleReport& report, BattleOutcome& outcome) const
{
    print(fmt::format("seed:{},resultMd5:{}", seed, report.resultMd5));
    const double begin = processorTime();
    print(fmt::format("check-begin:{:.4f}", begin));
    const auto battle = newBattle(type, tables_);
    const bool isTrue = battle->CheckRecordResult(members, seed, report.checkRecordVec, report.resultMd5, configs);
    readOutcome(*battle, members, outcome);
    printDead(members);
    const double end = processorTime();
    print(fmt::format("check-end:{:.4f}", end));
    print(fmt::format("check-result:{}", isTrue));
    print(fmt::format("cost:{:.4f}", end - begin));
    if (isTrue)
        return true;
    // Tells a wrong result from a wrong course. A report of 3 stars where 2 were calculated fails
    // by its outcome; if winner and stars agree, the fault lies in the details.
    const bool isOutcomeRight = report.winArmy == outcome.winArmy && report.starNum == outcome.starNum;
    report.failureType = isOutcomeRight ? CheckFailure::CheckFailure_Details : CheckFailure::CheckFailure_Outcome;
    // A record is delivered only for a failed check whose battle reached its end.
    // TroopPVE_CheckRecordResult looks at this record to decide whether there is something to
    // write down.
    if (battle->IsBattleEnd())
        outcome.recordPB = ConvertToProtobuf(battle->GetRecord().list());
    return false;
}

bool Service::HeroPVE_CheckRecordResult(HeroPVECheckParam& param) const
{
    auto members = rowsOf(param);
    return check(BattleType_HeroCopy, members, param.seed, param.configVec, param.report, param.outcome);
}

// The dead are written back whether the check succeeds or not, and they are those calculated here.
bool Service::TroopPVE_CheckRecordResult(TroopPVECheckParam& param) const
{
    auto members = rowsOf(param.troopMemberVec);
    const bool isTrue = check(BattleType_TroopCopy, members, param.seed, param.configVec, param.report, param.outcome);
    for (std::size_t i = 0; i < members.size(); ++i)
        param.troopMemberVec[i].DeadCount = members[i].DeadCount;
    // Needs a failed check, a directory for diagnostics and a record with something in it. The
    // time is taken once, so both files of a failure bear the same number.
    if (!isTrue && !diagnostics_.empty() && param.outcome.recordPB.singlerecordvec_size() > 0) {
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(now).count();
        engine::writeFile(diagnostics_ / fmt::format("TroopPVE_CheckRecordResult{}.txt", seconds), GetHRecordSerialString(param.outcome.recordPB));
        // The input side repeats what was reported, the output side what was calculated, so that
        // the two digests can be compared in one place.
        engine::writeFile(
            diagnostics_ / fmt::format("TroopPVE_CheckParam{}.txt", seconds),
            fmt::format("input=seed:{},resultMd5:{},checkRecordVec:{},output=resultMd5:{},winArmy:{},starNum:{}", param.seed, param.report.resultMd5,
                        castsText(param.report.checkRecordVec), param.outcome.resultMd5, int{param.outcome.winArmy}, param.outcome.starNum));
    }
    return isTrue;
}

// Nothing is fought: the battle serves only to make the fighter whose base properties are wanted.
// If none can be made, the member stays as it was.
template <class Member>
void Service::InitMember(Member& member) const
{
    HBaseBattle battle{tables_};
    if (const HFightPer* fightPer = battle.makeFightPer(GetBattleMember(member)))
        member.BasePropertyStr = fightPer->GetBasePropertyStr();
}

// Fills in base properties and places for a whole army. Places are given wave by wave, so members
// of different waves don't compete for them.
template <class Member>
void Service::InitArmy(HArmyCate armyCate, std::vector<Member>& members) const
{
    constexpr int waves = 3;
    HBaseBattle battle{tables_};
    HFightPerPosRule places;
    std::vector<HFightPer*> fightPers;
    for (Member& member : members) {
        // A fighter that couldn't be made is entered as null too, so that fightPers[i] goes with
        // members[i] in the last loop.
        fightPers.push_back(battle.makeFightPer(GetBattleMember(member)));
        if (fightPers.back())
            member.BasePropertyStr = fightPers.back()->GetBasePropertyStr();
    }
    for (int wave = 1; wave <= waves; ++wave) {
        std::vector<HFightPer*> army;
        // Fighters with a wave outside 1 to 3 are handed to no call below; their member still
        // receives the place that the fighter has by itself.
        for (HFightPer* fightPer : fightPers)
            if (fightPer && fightPer->GetTimes() == wave)
                army.push_back(fightPer);
        places.AssignArmyFightPerPos(armyCate, army);
    }
    for (std::size_t i = 0; i < members.size(); ++i)
        if (fightPers[i])
            members[i].Pos = fightPers[i]->GetPos();
}

// The bodies of these templates are in this source only, so other sources can link just the kinds
// named here. A new kind of member needs its own two lines.
template void Service::InitMember(HBattleHeroMember&) const;
template void Service::InitMember(HBattleMonsterMember&) const;
template void Service::InitMember(HBattleTroopMember&) const;
template void Service::InitArmy(HArmyCate, std::vector<HBattleHeroMember>&) const;
template void Service::InitArmy(HArmyCate, std::vector<HBattleMonsterMember>&) const;
template void Service::InitArmy(HArmyCate, std::vector<HBattleTroopMember>&) const;

std::string GetHRecordSerialString(const tutorial::HRecordPB& message)
{
    return recordText(ConvertToTable(message));
}

// One line for each single record that the parser has words for; the rest leave no blank line.
// Every line ends with a line break, the last one too.
std::string ParseRecord(const tutorial::HRecordPB& message)
{
    const HRecordList record = ConvertToTable(message);
    HBattleRecordParser parser;
    std::string lines;
    for (const HSingleRecord& single : record.GetRecordVec())
        if (const std::string line = parser.ParseSingleRecord(record, single); !line.empty())
            lines += line + '\n';
    return lines;
}

}

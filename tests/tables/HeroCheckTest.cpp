/*
 * Follows ids from one table into the next and checks that each arrives somewhere: fighters to
 * skills and cells, heroes to pieces and layers, zones to monsters, tasks to what they count.
 * checkFighter passes each skill on to checkSkill, faultOf judges a single target, and checkChains
 * walks predecessors. The battle tables are shared by the tests and only read.
 */
#include <doctest/doctest.h>

#include <set>

#include "app/config/DescriptionLT.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/config/task/TaskLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineTask.h"

// Whether what heroes, shops and tasks name fits together.

namespace {

// Built when first asked for and then kept, so that all tests read the same tables without loading
// them again.
const HBattleDataLT& battleData()
{
    static const HBattleDataLT data;
    return data;
}

void checkSkill(int skill, bool isShown)
{
    CAPTURE(skill);
    const HBattleSkillRow* row = battleData().GetBattleSkillItem(skill);
    // REQUIRE ends the test here, because the row is dereferenced right below.
    REQUIRE(row);
    if (isShown)
        CHECK(DescriptionLT::hasTexts(skill));
    // A cast has to last a whole number of thirtieths: 0.5 gives 15 and passes, 0.51 gives 15.3
    // and fails. The tolerance takes up the rounding of floating point.
    const double steps = row->CastTime * 30;
    CHECK(std::abs(steps - std::round(steps)) < 1e-6);
    for (const CellTarget& entry : row->CellTargets) {
        CAPTURE(entry.cellID);
        // The cell may stand in either of two tables. The inner brackets are needed, as doctest
        // can't take a bare || apart.
        CHECK((battleData().GetBattleNormalSkillItem(entry.cellID) || battleData().GetBattleCustomSkillItem(entry.cellID)));
    }
}

// The normal skill is never asked for a name, the others only if isShown is set. A 0 in SkillID is
// an empty slot and is passed over.
void checkFighter(const FighterRow& fighter, bool isShown)
{
    checkSkill(fighter.NormalSkillID, false);
    for (const int skill : fighter.SkillID)
        if (skill)
            checkSkill(skill, isShown);
    // The first skill waits for morale and a tap; a cycle never casts it.
    for (const SkillCycles* cycles : {&fighter.InitCycle, &fighter.CombatCycle})
        for (const auto& group : *cycles)
            CHECK(std::count(group.begin(), group.end(), 1) == 0);
}

} // namespace

TEST_CASE("whoever fights has skills that exist")
{
    for (const HBattleHeroRow& hero : battleData().heroes()) {
        CAPTURE(hero.HeroID);
        checkFighter(hero, true);
        // The set folds repeated ids, so four different ones have to be left.
        CHECK(std::set<int>(hero.SkillID.begin(), hero.SkillID.end()).size() == 4);
    }
    for (const HBattleMonsterRow& monster : battleData().monsters()) {
        CAPTURE(monster.MonsterID);
        checkFighter(monster, true);
        CHECK(DescriptionLT::hasTexts(monster.MonsterID));
    }
    // Summoned creatures need working skills, but no names for them or for themselves.
    for (const HBattleSummonRow& summon : battleData().summons())
        checkFighter(summon, false);
}

TEST_CASE("every hero can be won, and grows through all grades and stars")
{
    std::set<int> drawn;
    for (const HeroTarvenDrawRow& draw : HeroLT::TarvenDraws())
        drawn.insert(draw.Object);
    for (const auto& entry : HeroLT::GetHeroList()) {
        const int hero = entry.first;
        CAPTURE(hero);
        CHECK(DescriptionLT::hasTexts(hero));
        CHECK(HeroLT::GetPveHeroPropertyBase(hero));
        // A hero is won through its pieces, so the piece has to be among the draws. A hero without
        // one is looked up as 0.
        CHECK(drawn.contains(HeroLT::GetHeroPieceIDbyObjectID(hero).value_or(0)));
        CHECK(HeroLT::GetPveHeroPieceByObjectID(hero));
        CHECK(HeroLT::GetSkillData(*HeroLT::GetHeroAdventureSkill(hero), 1));
        std::set<int> learnt;
        // 310 is the layer a hero starts from and must cost nothing, while each one up to 322 must
        // cost something. The skills unlocked on the way are gathered first, since the loop below
        // expects every skill of the hero among them.
        for (int layer = 310; layer <= 322; ++layer) {
            const auto& skills = HeroLT::GetPveUpgradeLayerUnlockSkill(hero, layer);
            learnt.insert(skills.begin(), skills.end());
            CHECK(HeroLT::GetPveLayerCond(hero, layer).empty() == (layer == 310));
        }
        for (const auto& skill : HeroLT::GetPveHeroSkillList(hero))
            CHECK(learnt.contains(skill.first));
        for (int star = 1; star <= 5; ++star)
            CHECK_FALSE(HeroLT::GetPveStarCond(hero, star).empty());
        for (int slot = 1; slot <= 6; ++slot)
            CHECK(HeroLT::GetHeroOriEquipId(hero, slot));
    }
    // Type 0 has the slots 1 to 3, type 1 only slot 1.
    for (const int type : {0, 1})
        for (int slot = 1; slot <= (type ? 1 : 3); ++slot)
            for (const SkillRandomRow& draw : HeroLT::GetHeroSkillRandomListByIndex(slot, type)) {
                CAPTURE(draw.SkillID);
                CHECK(HeroLT::GetSkillData(draw.SkillID, 1));
                CHECK(DescriptionLT::hasTexts(draw.SkillID));
            }
}

TEST_CASE("zones of the hero trials follow each other, and hold creatures that exist")
{
    // Two series of zones, each walked from its first id to the first one without a row, so the
    // ids have to follow each other without a gap.
    for (const int first : {340000, 345000})
        for (int zone = first; const PVEZoneRow* row = WorldMapLT::GetPVEZoneInfo(zone); ++zone) {
            CAPTURE(zone);
            CHECK(DescriptionLT::hasTexts(row->ChapterID));
            for (const ResultList* wave : {&row->MonsterI, &row->MonsterII, &row->MonsterIII})
                for (const Result& monster : *wave)
                    CHECK(battleData().GetBattleMonster(monster.key));
            // Key 1 names another zone, and a value of 0 names none. In the series from 340000 it
            // must be an earlier one, so that no zone waits for a later: 340005 may ask for
            // 340004, not for 340006. The series from 345000 may ask for any zone that exists.
            for (const Pair& cond : row->UnlockCond)
                if (cond.key == 1 && cond.value != 0) {
                    REQUIRE(WorldMapLT::GetPVEZoneInfo(static_cast<int>(cond.value)));
                    CHECK((cond.value < zone || first == 345000));
                }
        }
}

TEST_CASE("recipes, suits and gems name things that exist")
{
    for (const MergeEquipRow& recipe : EquipGemLT::MergeEquip())
        for (const Pair& made : recipe.MergeResult)
            CHECK(EquipGemLT::GetEquipLV(static_cast<int>(made.value)));
    // Checks the way back: each piece a suit lists has to answer with that same suit.
    for (const EquipmentSuitRow* suit : EquipGemLT::SuitIDList())
        for (const int piece : suit->EquipID)
            CHECK(EquipGemLT::GetSuitId(piece) == std::pair{suit->SuitID, true});
}

TEST_CASE("all that shops sell has a name and a price")
{
    for (const ShopID shop : ShopLT::ShopManager())
        for (const ShopRow& good : ShopLT::ShopList(shop)) {
            CAPTURE(good.Index);
            CHECK(DescriptionLT::hasTexts(good.Index));
            CHECK_FALSE(good.Result.empty());
            CHECK_FALSE(good.Cond.empty());
        }
}

namespace {

// What is wrong with a target, or nothing.
std::string faultOf(const TaskTarget& target)
{
    // An empty answer means that nothing is wrong. The callers compare with "" so that a failure
    // shows the words.
    if (target.targetNum < 1)
        return "asks for nothing";
    // Goods below 300 aren't looked up, as they need no name.
    if (target.goods >= 300 && !DescriptionLT::hasTexts(target.goods))
        return "counts goods without a name";
    const int object = target.object;
    switch (target.targetClass) {
    // Ids below 50000 are taken for buildings, the others for technologies. Where the top level is
    // 30, a target of 30 passes and 31 doesn't.
    case TaskClass::EVENT_LEVEL: {
        const int top = object < 50000 ? BuildLT::GetBuildingMaxLevel(object) : TechnologyLT::GetTechnologyMaxLevel(object);
        return target.targetNum <= top ? "" : "asks for a level that doesn't exist";
    }
    case TaskClass::EVENT_UNLOCK: return WorldMapLT::GetPVEZoneInfo(object) || WorldMapLT::GetChapterInfoByZoneID(object) ? "" : "names no zone";
    case TaskClass::PRODUCE_ARMY:
    // Below 1000 the object is no particular troop and passes without a look at the table.
    case TaskClass::PRODUCE_TRAP: return object < 1000 || TroopLT::GetTroopTopLevel(object) ? "" : "names no troop";
    // 0 stands for no particular monster.
    case TaskClass::KILL_MONSTER: return object == 0 || BuildLT::GetCityMonsterData().contains(object) ? "" : "names no monster";
    case TaskClass::FINISH_COUNT: return target.goods >= 101 && target.goods <= 109 ? "" : "counts something unknown";
    default: return "";
    }
}

// Everybody's predecessor, followed to the beginning.
template <class Rows, class Id, class Before>
void checkChains(const Rows& rows, Id id, Before before, int none)
{
    // Ids and their predecessors come through member pointers, so tasks and achievements can share
    // the walk. none is the predecessor that marks a beginning.
    std::map<int, int> predecessors;
    for (const auto& row : rows)
        predecessors[row.*id] = row.*before;
    for (const auto& entry : predecessors) {
        CAPTURE(entry.first);
        std::size_t steps = 0;
        // A chain without a circle can't have more steps than there are rows. If two rows name
        // each other, the loop stops at 3 steps, more than the 2 rows, and the check below fails.
        // A predecessor without a row ends the test at once.
        for (int at = entry.second; at != none && steps <= predecessors.size(); ++steps) {
            REQUIRE(predecessors.contains(at));
            at = predecessors.at(at);
        }
        CHECK(steps <= predecessors.size());
    }
}

} // namespace

TEST_CASE("tasks and achievements can be done, one after the other")
{
    for (const TaskRow& task : TaskLT::Task()) {
        CAPTURE(task.TaskID);
        CHECK(DescriptionLT::hasTexts(task.TaskID));
        for (const TaskTarget& target : task.Target)
            CHECK(faultOf(target) == "");
    }
    for (const AchievementRow& achievement : TaskLT::Achievement()) {
        CAPTURE(achievement.achievementID);
        CHECK(DescriptionLT::hasTexts(achievement.achievementID));
        for (const TaskTarget& target : achievement.Target)
            CHECK(faultOf(target) == "");
    }
    for (const QuestRow& quest : TaskLT::Quests())
        CHECK(DescriptionLT::hasTexts(quest.Index));
    for (const AllianceActivenessTaskRow& task : AllianceLT::ActivenessTasks())
        CHECK(DescriptionLT::hasTexts(task.TaskID));
    checkChains(TaskLT::Task(), &TaskRow::TaskID, &TaskRow::PTID, 0);
    // Achievements mark their beginning with 1, tasks with 0.
    checkChains(TaskLT::Achievement(), &AchievementRow::achievementID, &AchievementRow::PTID, 1);
    for (const auto* order : {&TaskLT::TaskIndex(), &TaskLT::BattleTask()})
        for (const TaskIndexRow& advice : *order)
            CHECK(TaskLT::GetTaskByTaskID(advice.TaskID));
}

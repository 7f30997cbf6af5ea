/*
 * Says which facts are told about each kind of building, and how to get their numbers. A table
 * leads from a plain kind to a list of facts; each one names a function that takes the Subject and
 * an id and returns its Numbers. Some functions read the config for a kind and level, others ask
 * the living city or the barracks. Empty Numbers mean that there is nothing to tell, which is
 * different from 0. factsOf() hands out a view of the table, which is built once and stays.
 */
#include "app/views/city/BuildingFactTable.h"

#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "engine/base/LookUp.h"

#include <map>

namespace BuildingFacts {

namespace {

using namespace Build_Cate;
using namespace PropertyAdditionID;
using objectCateID::FAIRY_WOOD, objectCateID::FOOD, objectCateID::GOLD, objectCateID::HERO_EXP, objectCateID::ORE, objectCateID::SILVER,
    objectCateID::STONE, objectCateID::WOOD;

// A missing list and a missing id both give empty Numbers, not a 0. The facts marked WhenAny rest
// on this difference.
Numbers entry(const PairList* list, int id)
{
    return list && list->contains(id) ? Numbers{list->value(id)} : Numbers{};
}

// clang-format off
Numbers heroLevel(const Subject& s, int) { return {double(HeroLT::GetPveHeroMaxLevelByBuildLv(s.lv).value_or(0))}; }
// These functions share one signature so that they fit into the table; the id has no name where it
// isn't needed. Braces don't turn a whole number into a double by themselves, hence the casts.
Numbers marchSize(const Subject& s, int) { return {double(BuildLT::GetMarchSize(s.kind, s.lv))}; }
Numbers capacity(const Subject& s, int) { return {double(BuildLT::GetCapacity(s.kind, s.lv))}; }
// The id picks the property, so this one function serves many rows: TroopAttack for the war halls,
// ResearchSpeed for the institute.
Numbers benefit(const Subject& s, int id) { return entry(BuildLT::GetBenefits(s.kind, s.lv), id); }
Numbers product(const Subject& s, int id) { return entry(BuildLT::GetProductReward(s.kind, s.lv), id); }
// The config gives a reference here and not a pointer, so only a missing id can leave this empty.
// safeAmount works the same way.
Numbers blessing(const Subject& s, int id) { return entry(&BuildLT::GetExecuteBuff(s.kind, s.lv), id); }
Numbers safeAmount(const Subject& s, int id) { return entry(&BuildLT::GetResourceAmount(s.kind, s.lv), id); }
Numbers inheritExp(const Subject& s, int) { return {BuildLT::GetInheritExp(s.kind, s.lv)}; }
Numbers tax(const Subject& s, int) { return {BuildLT::GetTax(s.kind, s.lv)}; }
Numbers helpCapacity(const Subject& s, int) { return {double(BuildLT::GetHelpCapacity(s.kind, s.lv))}; }
Numbers cells(const Subject& s, int) { return {double(BuildLT::GetCapturedCount(s.kind, s.lv))}; }
Numbers earlierSentence(const Subject& s, int) { return {double(BuildLT::GetExecutedReduction(s.kind, s.lv))}; }
Numbers protectCost(const Subject& s, int) { return {double(BuildLT::GetBunkerProtectCost(s.kind, s.lv))}; }
Numbers explorers(const Subject& s, int) { return {double(BuildLT::GetPubExploreHeroNum(s.kind, s.lv))}; }
Numbers journey(const Subject& s, int) { return {double(BuildLT::GetPubExploreHeroTime(s.kind, s.lv))}; }
// Troops and traps of the wall stand in one record of the config; this function and the next take
// one half each.
Numbers wallTroops(const Subject& s, int) { return {double(BuildLT::GetCityWallArmsTroops(s.kind, s.lv).troops)}; }
Numbers wallTraps(const Subject& s, int) { return {double(BuildLT::GetCityWallArmsTroops(s.kind, s.lv).traps)}; }
// Asks by level alone. The kind plays no part, so it belongs only in the list of the building that
// yields this wood.
Numbers fairyWood(const Subject& s, int id) { return entry(BuildLT::GetFairyReward(s.lv), id); }
// From here on some functions follow `s.city` without a check, so a Subject for them must have a
// city. Those above need just kind and level and can also tell of a level not reached yet.
Numbers output(const Subject& s, int) { return {double(BuildingLogic::GetFarmInfo(*s.city, s.building).OutPut)}; }
Numbers totalOutput(const Subject& s, int) { return {double(BuildingLogic::GetFarmInfo(*s.city, s.building).TotalOutPut)}; }
// The upkeep of the whole city, the same whichever building is asked.
Numbers upKeep(const Subject& s, int) { return {functionCommon::round(s.city->troopUpKeep())}; }
// Here the id is a resource, and the room is that of the whole city, unlike capacity(), which
// tells of one building.
Numbers cityRoom(const Subject& s, int resource) { return {double(BuildingLogic::GetResourceInfo(*s.city, resource).TotalCapacity)}; }
Numbers allTroops(const Subject&, int) { return {double(barracksMgr().GetIdleTroopTotalCount())}; }
// What the city has in all for a property, while benefit() tells what this building's level gives.
Numbers wholeAddition(const Subject& s, int id) { return {s.city->additionPercentage(id)}; }
// The addition is a fraction: 1000 troops and 0.2 make 1000 * (1 + 0.2) = 1200. front() is sound
// because wallTroops() gives exactly one number, whatever the level.
Numbers strongWallTroops(const Subject& s, int id) { return {wallTroops(s, 0).front() * (1 + s.city->additionPercentage(id))}; }
Numbers strongWallTraps(const Subject& s, int id) { return {wallTraps(s, 0).front() * (1 + s.city->additionPercentage(id))}; }
// clang-format on

Numbers wellKeptAmount(const Subject& s, int id)  // heroes who see to the stores hide more
{
    // With 5000 hidden and heroes who add 0.1 this gives 5500. Unlike safeAmount() it doesn't ask
    // whether the id is in the list, so the table uses it only with the four resources that the
    // storehouse lists.
    return {BuildLT::GetResourceAmount(s.kind, s.lv).value(id) *
            (1 + functionCommon::getHeroAddtionByposition({City_Position::Aediles}, RobProtection))};
}
Numbers goldInMine(const Subject& s, int)
{
    // Two numbers for one fact: what lies in the mine now, and its limit. PrivateID tells this
    // mine from others of its kind.
    const auto mine = BuildingLogic::GetGoldOreData(*s.city, s.building.PrivateID);
    return {mine.curGold, double(mine.limit)};
}
// Only elves know how to get it.
template <class Field>
Numbers ofFairyCity(const Subject& s, Field field)
{
    // For another people the result is empty and `field` isn't called, so the three functions
    // below needn't ask about the race themselves.
    if (BuildingLogic::GetRace(*s.city) != Race::Fairy)
        return {};
    return field(BuildingLogic::GetFieldWoodData(*s.city, s.building.PrivateID));
}
using WoodData = BuildingLogic::FieldWoodData;
Numbers fairyOutput(const Subject& s, int)
{
    return ofFairyCity(s, [](const WoodData& data) { return Numbers{double(data.outPut)}; });
}
Numbers fairyTotal(const Subject& s, int)
{
    return ofFairyCity(s, [](const WoodData& data) { return Numbers{double(data.totalOutput)}; });
}
Numbers fairyStore(const Subject& s, int)
{
    // A pair like that of goldInMine(): what is there, then how much there is room for.
    return ofFairyCity(s, [](const WoodData& data) { return Numbers{data.curWood, double(data.fairyCapacity)}; });
}

const std::map<int, std::vector<Fact>>& allFacts()
{
    // Texts that several buildings share. `room` serves both as a fact's name and as the heading
    // of its column.
    constexpr std::string_view hourly = "res_home_lab_hourlyincome_title";
    constexpr std::string_view room = "text_moreinfo_marchsize";
    // The four kinds of fields tell the same six things and differ only in resource and wording.
    // Upkeep is a matter of food: for wood, stone and ore its row stays in the list with flags of
    // 0, which name no place to show it. Own yield and total yield carry Yield, while room and
    // upkeep don't.
    const auto field = [&](int resource, std::string_view own, std::string_view cityRoomName, std::string_view all) {
        return std::vector<Fact>{
            {hourly, product, resource, Form::Grouped, Upgrade | Table, "text_moreinfo_hour", resource},
            {room, capacity, 0, Form::Grouped, Upgrade | Table, room, resource},
            {own, output, 0, Form::Grouped, Now | Yield},
            {"lab_totalhourlyupkeep_title", upKeep, 0, Form::Grouped, resource == FOOD ? Now | UpKeep : 0U},
            {cityRoomName, cityRoom, resource, Form::Grouped, Now},
            {all, totalOutput, 0, Form::Grouped, Now | Yield},
        };
    };
    // Built at the first call and kept, so views of it stay good. A row gives name, function, id
    // for the function, form and the places where it is shown, then a heading and a resource for
    // tables; what is left out takes the defaults of Fact. The order of rows is the order in the
    // list. One thing may need several rows: the storehouse has its four resources once with a
    // name, once for the table and once with what heroes add, because each place wants another
    // function or wording.
    static const std::map<int, std::vector<Fact>> all = [&] {
        std::map<int, std::vector<Fact>> facts{
            {Build_Castle,
             {{"text_moreinfo_castle_armycount", marchSize},
              {"text_pve_lv_max", heroLevel, 0, Form::Plain, Upgrade},
              {"", benefit, TroopAttackBuff, Form::Percent, UpgradeWhenAny}}},
            {Build_Wall,
             {{"text_moreinfo_citywall_marchsize", marchSize, 0, Form::Grouped, Level, "citywall_moreinfo_marchsize"},
              {"wall_troop_max", strongWallTroops, DefendArmsBuff, Form::Grouped, Details},
              {"wall_trap_max", strongWallTraps, DefendTroopsBuff, Form::Grouped, Details},
              {"citywall_defend_troop", wallTroops, 0, Form::Grouped, Table},
              {"citywall_defend_trap", wallTraps, 0, Form::Grouped, Table},
              {"", benefit, TrapAttack, Form::Percent, UpgradeWhenAny | Details}}},
            {Build_Barrack,
             {{"text_moreinfo_barrack_marchsize", marchSize},
              {"building_troops_at_home", allTroops, 0, Form::Grouped, Details},
              {"build_barrack_buff", benefit, TroopAndTrapDefense, Form::Percent, LevelWhenAny},
              {"", benefit, OrcTroopDefense, Form::Percent, LevelWhenAny},  // those of other peoples help their own
              {"", benefit, FairyTroopDefense, Form::Percent, LevelWhenAny},
              {"", benefit, AcademyTroopDefense, Form::Percent, LevelWhenAny}}},
            {Build_Hospital, {{"text_moreinfo_hospital_marchsize", marchSize}, {"", benefit, TroopAndTrapHealth, Form::Percent, LevelWhenAny}}},
            {Build_Embassy, {{"text_moreinfo_embassy_marchsize", marchSize}, {"", benefit, EmbassyDefense, Form::Percent, LevelWhenAny}}},
            {Build_WarHalls, {{"text_moreinfo_embassy_marchsize", capacity}, {"", benefit, TroopAttack, Form::Percent, LevelWhenAny}}},
            {Build_Prison, {{"text_moreinfo_prison_executedreduction", earlierSentence, 0, Form::Hours}, {"prison_captured_count", cells}}},
            {Build_Villa,
             {{hourly, product, SILVER, Form::Grouped, Level, "text_moreinfo_hour", SILVER},
              {room, capacity, 0, Form::Grouped, Upgrade | Table, room, SILVER},
              {hourly, output, 0, Form::Grouped, Home | Yield},
              {"res_lab_city_silver_capacity_title", cityRoom, SILVER, Form::Grouped, Now},
              {"res_silver_lab_overallhourlyincome_title", totalOutput, 0, Form::Grouped, Home | Yield},
              {"", benefit, TrainSpeed, Form::Percent, Level, "text_moreinfo_villa_productspeed"},
              {"", benefit, TroopAttack, Form::Percent, LevelWhenAny}}},
            {Build_Smithy, {{"", benefit, MergeEquipSpeed, Form::Percent}}},
            {Build_Institute, {{"", benefit, ResearchSpeed, Form::Percent, Level, "text_moreinfo_institute_researchspeed"}}},
            {Build_Storehouse,
             {{"storehouse_safe", safeAmount, FOOD, Form::Short, Upgrade | Details},
              {"storehouse_safe", safeAmount, WOOD, Form::Short, Upgrade | Details},
              {"storehouse_safe", safeAmount, STONE, Form::Short, Upgrade | Details},
              {"storehouse_safe", safeAmount, ORE, Form::Short, Upgrade | Details},
              {"", safeAmount, FOOD, Form::Short, Table},
              {"", safeAmount, WOOD, Form::Short, Table},
              {"", safeAmount, STONE, Form::Short, Table},
              {"", safeAmount, ORE, Form::Short, Table},
              {"", wellKeptAmount, FOOD, Form::Short, Home},
              {"", wellKeptAmount, WOOD, Form::Short, Home},
              {"", wellKeptAmount, STONE, Form::Short, Home},
              {"", wellKeptAmount, ORE, Form::Short, Home}}},
            {Build_Watchtower,
             {{"watchtower_upgrade_description", [](const Subject&, int) { return Numbers{}; }, 0, Form::Words, Details},
              {"", benefit, TrapDefense, Form::Percent, UpgradeWhenAny | Details}}},
            {Build_HeroExpAltar,
             {{"hero_altar_title_add", benefit, HeroExpAdd, Form::Percent, Upgrade | Table, "text_moreinfo_heroexpaltar_exp"},
              {"hero_altar_title_add", wholeAddition, HeroExpAdd, Form::Percent, Details},
              {"hero_altar_title_obj", inheritExp, 0, Form::Percent, Level, "text_moreinfo_heroexpaltar_inherit"},
              {"hero_altar_title_get", product, HERO_EXP, Form::Grouped, Upgrade | Details}}},
            {Build_Altar,
             {{"", blessing, TroopAttack, Form::Percent, Upgrade | DetailsWhenAny | Table, "text_moreinfo_altar_atk"},
              {"", blessing, TroopAndTrapDefense, Form::Percent, Upgrade | DetailsWhenAny | Table, "text_moreinfo_altar_def"},
              {"", blessing, TroopAndTrapHealth, Form::Percent, Upgrade | DetailsWhenAny | Table, "text_moreinfo_altar_health"},
              {"", blessing, MarchSpeed, Form::Percent, Upgrade | DetailsWhenAny | Table, "text_moreinfo_altar_speed"}}},
            {Build_Market,
             {{"text_moreinfo_market_helpcapacity", helpCapacity},
              {"text_moreinfo_market_tax", tax, 0, Form::Plain},
              {"", benefit, TradeMarchSpeed, Form::Percent, LevelWhenAny}}},
            {Build_Bunker, {{"text_moreinfo_bunker_marchsize", marchSize}, {"text_moreinfo_bunker_protectcost", protectCost}}},
            {Build_Pub, {{"pub_adventures_at_once", explorers}, {"pub_adventure_time", journey, 0, Form::Hours}}},
            {Build_Gold,
             {{hourly, product, GOLD, Form::Grouped, Level | Home, "text_moreinfo_hour"},
              {room, capacity, 0, Form::Grouped, Upgrade | Table},
              {"lab_gold_upkeep", goldInMine, 0, Form::Grouped, Now}}},
            {Build_Farm, field(FOOD, "lab_hourlyincome_title", "res_lab_city_food_capacity_title", "lab_overallhourlyincome_title")},
            {Build_Quarry, field(STONE, hourly, "res_lab_city_stone_capacity_title", "res_stone_lab_overallhourlyincome_title")},
            {Build_Ore, field(ORE, hourly, "res_lab_city_ore_capacity_title", "res_home_lab_overallhourlyincome_title")},
            {Build_Loggingfield, field(WOOD, hourly, "res_lab_city_wood_capacity_title", "res_wood_lab_overallhourlyincome_title")},
        };
        // The list was entered just above, so this finds the six rows of field() and the four
        // below are added behind them, ten in all. The other fields have no such wood.
        auto& wood = facts[Build_Loggingfield];
        // The empty braces leave out the heading, so that FAIRY_WOOD lands in the last place, as
        // the resource.
        wood.push_back({"text_moreinfo_hour", fairyWood, FAIRY_WOOD, Form::Grouped, FairyTable, {}, FAIRY_WOOD});
        // In a city of another people the function gives nothing, and NowWhenAny then leaves the
        // row out. The next two rely on the same.
        wood.push_back({"hourly_fairy_wood_income", fairyOutput, 0, Form::Grouped, NowWhenAny});
        wood.push_back({"whole_fairy_wood_income", fairyTotal, 0, Form::Grouped, NowWhenAny});
        wood.push_back({"single_build_fairy_wood", fairyStore, 0, Form::Grouped, NowWhenAny});
        return facts;
    }();
    return all;
}

}  // namespace

// The view points into the table and copies nothing. A kind without facts gets an empty one, so
// callers can loop over it without asking first.
std::span<const Fact> factsOf(int kind)
{
    // A building of another people finds the list of its plain kind. The functions still get the
    // Subject's own kind, so its numbers can differ although the rows are the same.
    const auto* const facts = engine::lookUp(allFacts(), plainKind(kind));
    return facts ? *facts : std::span<const Fact>{};
}

}

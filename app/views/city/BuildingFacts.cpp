#include "app/views/city/BuildingFacts.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/shop/ShopLT.h"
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

#include <algorithm>
#include <cmath>
#include <map>
#include <span>

namespace BuildingFacts {

namespace {

using namespace Build_Cate;
using namespace PropertyAdditionID;

// What is asked about: one level of a kind, or with `city` a building that stands there.
struct Subject {
    int kind;
    int lv;
    const CityItem* city = nullptr;
    ObjectId building{};
};

// None: the level doesn't have it. Two: so many of so many.
using Numbers = std::vector<double>;
using Figure = Numbers (*)(const Subject&, int id);

Numbers entry(const PairList* list, int id)
{
    return list && list->contains(id) ? Numbers{list->value(id)} : Numbers{};
}

// --- of a level
// clang-format off
Numbers heroLevel(const Subject& s, int) { return {double(HeroLT::GetPveHeroMaxLevelByBuildLv(s.lv).value_or(0))}; }
Numbers marchSize(const Subject& s, int) { return {double(BuildLT::GetMarchSize(s.kind, s.lv))}; }
Numbers capacity(const Subject& s, int) { return {double(BuildLT::GetCapacity(s.kind, s.lv))}; }
Numbers benefit(const Subject& s, int id) { return entry(BuildLT::GetBenefits(s.kind, s.lv), id); }
Numbers product(const Subject& s, int id) { return entry(BuildLT::GetProductReward(s.kind, s.lv), id); }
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
Numbers wallTroops(const Subject& s, int) { return {double(BuildLT::GetCityWallArmsTroops(s.kind, s.lv).troops)}; }
Numbers wallTraps(const Subject& s, int) { return {double(BuildLT::GetCityWallArmsTroops(s.kind, s.lv).traps)}; }
Numbers fairyWood(const Subject& s, int id) { return entry(BuildLT::GetFairyReward(s.lv), id); }
// clang-format on

// --- of a building at this moment
// clang-format off
Numbers output(const Subject& s, int) { return {double(BuildingLogic::GetFarmInfo(*s.city, s.building).OutPut)}; }
Numbers totalOutput(const Subject& s, int) { return {double(BuildingLogic::GetFarmInfo(*s.city, s.building).TotalOutPut)}; }
Numbers upKeep(const Subject& s, int) { return {functionCommon::round(s.city->troopUpKeep())}; }
Numbers cityRoom(const Subject& s, int resource) { return {double(BuildingLogic::GetResourceInfo(*s.city, resource).TotalCapacity)}; }
Numbers allTroops(const Subject&, int) { return {double(barracksMgr().GetIdleTroopTotalCount())}; }
Numbers wholeAddition(const Subject& s, int id) { return {s.city->additionPercentage(id)}; }
Numbers strongWallTroops(const Subject& s, int id) { return {wallTroops(s, 0).front() * (1 + s.city->additionPercentage(id))}; }
Numbers strongWallTraps(const Subject& s, int id) { return {wallTraps(s, 0).front() * (1 + s.city->additionPercentage(id))}; }
// clang-format on
Numbers wellKeptAmount(const Subject& s, int id)  // heroes who see to the stores hide more
{
    return {BuildLT::GetResourceAmount(s.kind, s.lv).value(id) *
            (1 + functionCommon::getHeroAddtionByposition({City_Position::Aediles}, RobProtection))};
}
Numbers goldInMine(const Subject& s, int)
{
    const auto mine = BuildingLogic::GetGoldOreData(*s.city, s.building.PrivateID);
    return {mine.curGold, double(mine.limit)};
}
// Only elves know how to get it.
template <class Field>
Numbers ofFairyCity(const Subject& s, Field field)
{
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
    return ofFairyCity(s, [](const WoodData& data) { return Numbers{data.curWood, double(data.fairyCapacity)}; });
}

enum class Form { Grouped, Short, Plain, Percent, Hours, Words };

// Where a fact is shown. With WhenAny it is left out there while the level has nothing of it.
enum Place : unsigned {
    Upgrade = 1,
    Details = 2,
    Table = 4,
    UpgradeWhenAny = 8,
    DetailsWhenAny = 16,
    Home = 32,        // the screens of fields and stores
    HomeWhenAny = 64,
    FairyTable = 128,  // in a city of elves
    UpKeep = 256,
    Yield = 512,
    Now = Details | Home,
    NowWhenAny = DetailsWhenAny | HomeWhenAny,
    Level = Upgrade | Details | Table,
    LevelWhenAny = UpgradeWhenAny | DetailsWhenAny,
};

struct Fact {
    std::string_view name;  // a text; empty: the name of the object `id`
    Figure figure;
    int id = 0;
    Form form = Form::Grouped;
    unsigned places = Level;
    std::string_view head{};  // what tables call it, if they do it otherwise
    int icon = 0;             // beside that, the picture of a resource
};

using objectCateID::FAIRY_WOOD, objectCateID::FOOD, objectCateID::GOLD, objectCateID::HERO_EXP, objectCateID::ORE, objectCateID::SILVER,
    objectCateID::STONE, objectCateID::WOOD;

const std::map<int, std::vector<Fact>>& allFacts()
{
    constexpr std::string_view hourly = "res_home_lab_hourlyincome_title";
    constexpr std::string_view room = "text_moreinfo_marchsize";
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
        auto& wood = facts[Build_Loggingfield];
        wood.push_back({"text_moreinfo_hour", fairyWood, FAIRY_WOOD, Form::Grouped, FairyTable, {}, FAIRY_WOOD});
        wood.push_back({"hourly_fairy_wood_income", fairyOutput, 0, Form::Grouped, NowWhenAny});
        wood.push_back({"whole_fairy_wood_income", fairyTotal, 0, Form::Grouped, NowWhenAny});
        wood.push_back({"single_build_fairy_wood", fairyStore, 0, Form::Grouped, NowWhenAny});
        return facts;
    }();
    return all;
}

std::span<const Fact> factsOf(int kind)
{
    const auto* const facts = engine::lookUp(allFacts(), plainKind(kind));
    return facts ? *facts : std::span<const Fact>{};
}

std::string textOfNumber(double number, Form form)
{
    switch (form) {
    case Form::Grouped: return functionCommon::convertkDecimalStyle(number);
    case Form::Short: return functionCommon::convertNumberWithUnit(number);
    case Form::Percent: return functionCommon::convertPercent(number);
    case Form::Hours: return textOf("more_info_hour", {{"num", functionCommon::numberText(functionCommon::round(number / 3600, 1))}});
    default: return functionCommon::numberText(number);
    }
}

std::string textOfNumbers(const Numbers& numbers, Form form)
{
    if (form == Form::Words)
        return {};
    if (numbers.empty())
        return form == Form::Percent ? "0%" : "0";
    std::string text;
    for (const double number : numbers)
        text += (text.empty() ? "" : "/") + textOfNumber(number, form);
    return text;
}

std::string nameOf(const Fact& fact, std::string_view text)
{
    if (text.empty())
        return DescriptionLT::GetName(fact.id);
    return textOf(text, {{"name", fact.id ? DescriptionLT::GetName(fact.id) : ""}});
}

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

std::vector<Fact> tableFacts(int kind)
{
    const bool isFairyCity = city() && BuildingLogic::GetRace(*city()) == Race::Fairy;
    std::vector<Fact> facts;
    for (const Fact& fact : factsOf(kind))
        if (fact.places & (isFairyCity ? Table | FairyTable : Table))
            facts.push_back(fact);
    return facts;
}

} // namespace

std::vector<Line> upgradeLines(ObjectId building)
{
    if (!city())
        return {};
    const int kind = building.ObjectID;
    const auto info = BuildingLogic::GetBuildingInfo(*city(), building);
    std::vector<Line> lines;
    for (const Fact& fact : factsOf(kind)) {
        if (!(fact.places & (Upgrade | UpgradeWhenAny)))
            continue;
        const Numbers next = fact.figure({kind, info.next_level}, fact.id);
        if ((fact.places & UpgradeWhenAny) && next.empty())
            continue;
        const Numbers now = fact.figure({kind, info.level}, fact.id);
        lines.push_back({nameOf(fact, fact.name), textOfNumbers(now, fact.form), textOfNumbers(next, fact.form)});
    }
    return lines;
}

static std::vector<Line> linesNow(ObjectId building, unsigned place, unsigned whenAny)
{
    if (!city())
        return {};
    const Subject subject{building.ObjectID, BuildingLogic::GetBuildingInfo(*city(), building).level, city(), building};
    std::vector<Line> lines;
    for (const Fact& fact : factsOf(subject.kind)) {
        if (!(fact.places & (place | whenAny)))
            continue;
        const Numbers now = fact.figure(subject, fact.id);
        if ((fact.places & whenAny) && now.empty())
            continue;
        lines.push_back({.name = nameOf(fact, fact.name),
                         .now = textOfNumbers(now, fact.form),
                         .isUpKeep = (fact.places & UpKeep) != 0,
                         .isYield = (fact.places & Yield) != 0});
    }
    return lines;
}

std::vector<Line> detailLines(ObjectId building)
{
    return linesNow(building, Details, DetailsWhenAny);
}

std::vector<Line> homeLines(ObjectId building)
{
    return linesNow(building, Home, HomeWhenAny);
}

static int defenceFrom(int barracks)
{
    switch (barracks) {
    case Build_Orca_Barrack: return OrcTroopDefense;
    case Build_Fairy_Barrack: return FairyTroopDefense;
    case Build_Academy_Barrack: return AcademyTroopDefense;
    default: return TroopAndTrapDefense;
    }
}

// Fields yield less or nothing. Barracks and hospitals are missing from the sum of all. The altars lose what they give.
std::vector<Line> damageLines(ObjectId building)
{
    const BuildingItem* const item = city() ? city()->GetBuilding(building) : nullptr;
    if (!item)
        return {};
    const int kind = building.ObjectID;
    const auto line = [](std::string name, double now, double whole, Form form = Form::Grouped) {
        return Line{.name = std::move(name), .now = textOfNumber(now, form), .next = textOfNumber(whole, form)};
    };
    const auto named = [&](std::string_view text) { return textOf(text, {{"name", DescriptionLT::GetName(kind)}}); };
    std::vector<Line> lines;
    switch (plainKind(kind)) {
    case Build_Farm:
    case Build_Loggingfield:
    case Build_Quarry:
    case Build_Ore:
    case Build_Villa: {
        const auto farm = BuildingLogic::GetFarmInfo(*city(), building);
        lines = {line(named("build_hours_produce"), item->isParalysed() ? 0 : double(farm.slowOutPut), double(farm.OutPut)),
                 line(named("build_total_produce"), double(farm.TotalOutPut), double(farm.OldtotalOutput))};
        if (kind == Build_Loggingfield && BuildingLogic::GetRace(*city()) == Race::Fairy) {
            const auto wood = BuildingLogic::GetFieldWoodData(*city(), building.PrivateID);
            lines.push_back(line(textOf("hourly_fairy_wood_income"), item->isParalysed() ? 0 : double(wood.slowOutPut), double(wood.outPut)));
            lines.push_back(line(textOf("whole_fairy_wood_income"), double(wood.totalOutput), double(wood.oldtotalOutput)));
        }
        if (item->isParalysed())
            break;
        for (const Line& fact : homeLines(building))  // what the spell leaves alone
            if (!fact.isYield && std::ranges::find(lines, fact.name, &Line::name) == lines.end())
                lines.push_back(fact);
        break;
    }
    case Build_Castle:  // it loads the carts of those who gather
        lines = {line(textOf("march_load"), 1 - item->view().deBuff, 1, Form::Percent)};
        break;
    case Build_Barrack:
    case Build_Hospital: {
        const bool isBarrack = plainKind(kind) == Build_Barrack;
        const int addition = isBarrack ? defenceFrom(kind) : TroopAndTrapHealth;
        lines = {line(textOf(isBarrack ? "build_barrack_one" : "build_hospital_one"), 0, city()->GetMarchSizeSingle(building)),
                 line(textOf(isBarrack ? "build_barrack_all" : "build_hospital_all"), city()->GetMarchSize(kind),
                      city()->GetMarchSizeWithoutParalysis(kind))};
        const double now = city()->GetPercentageNew(addition);
        const double whole = city()->GetPercentage(addition);
        if (whole != 0 && now != whole)
            lines.push_back(line(textOf(isBarrack ? "build_barrack_buff" : "build_hospital_buff"), now, whole, Form::Percent));
        break;
    }
    case Build_Altar:
        for (const int addition : {TroopAttack, TroopAndTrapDefense, TroopAndTrapHealth, MarchSpeed})
            lines.push_back(line(DescriptionLT::GetName(addition), 0, BuildLT::GetExecuteBuff(kind, item->lv()).value(addition), Form::Percent));
        break;
    case Build_HeroExpAltar: {
        const double kept = BuildLT::GetParalysisReduce(kind, item->lv());
        const auto add = [&](const std::string& of, double now, double whole, Form form) {
            lines.push_back(line(textOf("hero_altar_title_" + of), now, whole, form));
            lines.back().explanation = textOf("hero_altar_tips_" + of);
        };
        const double more = city()->additionPercentage(HeroExpAdd);
        const double lost = city()->GetPercentage(HeroExpAdd) - city()->GetPercentageNew(HeroExpAdd);
        const PairList* const reward = BuildLT::GetProductReward(kind, item->lv());
        const double inherited = BuildLT::GetInheritExp(kind, item->lv());
        const double made = reward ? reward->value(HERO_EXP) : 0;
        add("add", more, more + lost, Form::Percent);
        add("obj", kept * inherited, inherited, Form::Percent);
        add("get", std::floor(kept * made), made, Form::Grouped);
        break;
    }
    default: break;
    }
    return lines;
}

std::vector<Column> tableColumns(int kind)
{
    std::vector<Column> columns;
    for (const Fact& fact : tableFacts(kind))
        columns.push_back({nameOf(fact, fact.head.empty() ? fact.name : fact.head), fact.icon});
    return columns;
}

std::vector<std::string> tableRow(int kind, int lv)
{
    std::vector<std::string> cells;
    for (const Fact& fact : tableFacts(kind))
        cells.push_back(textOfNumbers(fact.figure({kind, lv}, fact.id), fact.form));
    return cells;
}

std::string benefitText(double share)
{
    return textOfNumber(share, Form::Percent);
}

std::vector<Unlock> unlocksAt(int kind, int lv)
{
    static const std::map<int, std::vector<int>> buildings{
        {3, {Build_Embassy}}, {4, {Build_WarHalls}}, {7, {Build_Prison}}, {15, {Build_HeroCemetery, Build_Altar}}};
    static const std::map<int, std::string_view> places{{CastleLevel::opensWorldMap, "main_world"}, {CastleLevel::opensArena, "arena_title"}};
    if (kind == Build_Prison && lv == 15)
        return {{textOf("open_slot_btn_text", {{"name", DescriptionLT::GetName(Build_Altar)}}), BuildLT::GetModelID(Build_Altar, 1)}};
    std::vector<Unlock> unlocks;
    if (!isCastle(kind))
        return unlocks;
    const auto add = [&unlocks](const std::string& name, std::string picture = {}) {
        unlocks.push_back({textOf("text_moreinfo_technology_unlock", {{"name", name}}), std::move(picture)});
    };
    if (const auto* const opened = engine::lookUp(buildings, lv))
        for (const int building : *opened)
            add(DescriptionLT::GetName(building), BuildLT::GetModelID(building, 1));
    if (const auto* const place = engine::lookUp(places, lv))
        add(textOf(*place));
    return unlocks;
}

// They stand on the shelf of the castle's shop in the order of its levels.
const ShopRow* giftOf(int castleLevel)
{
    const ShopID shop{objectCateID::CITY_LV_REWARD_SHOP_ITEM};
    int place = 0;
    for (const GoodID good : ShopLT::GetShopIDList(shop))
        if (ShopLT::GetDetailTab(shop, good) == 0 && ++place == castleLevel)
            return ShopLT::GetGood(shop, good);
    return nullptr;
}

}

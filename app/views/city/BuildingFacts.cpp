/*
 * Turns the fact list of a building kind into finished text. Each fact's figure function gives
 * numbers for a Subject, the fact's form makes text of them, and its place bits decide which lists
 * it enters. Upgrade lines and tables ask with a kind and level alone, while lines about a
 * standing building also pass the city and the building. Damage lines are reckoned mainly from the
 * city's state and the altars' level data instead. The city is fetched anew at each use, and the
 * helpers for losses dereference it unchecked, so they may run only after damageLines has found
 * the building.
 */
#include "app/views/city/BuildingFacts.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingFactTable.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace BuildingFacts {

namespace {

using namespace Build_Cate;
using namespace PropertyAdditionID;

// Hours takes seconds: 5400 is divided by 3600 and shown as 1.5. Plain falls to the default.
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
    // Such a fact is told by its name alone, so its values stay empty. Its figure still counts, as
    // the WhenAny places look at whether it gave numbers.
    if (form == Form::Words)
        return {};
    // Only facts without a WhenAny bit for the place, and table cells, get here with nothing; they
    // show a zero instead of a gap.
    if (numbers.empty())
        return form == Form::Percent ? "0%" : "0";
    // Two numbers, 3 and 5, become "3/5": the slash is set only once there is text before it.
    std::string text;
    for (const double number : numbers)
        text += (text.empty() ? "" : "/") + textOfNumber(number, form);
    return text;
}

std::string nameOf(const Fact& fact, std::string_view text)
{
    // Without a text the id must name an object. With one, the id only fills the "name" slot, and
    // 0 leaves that slot empty.
    if (text.empty())
        return DescriptionLT::GetName(fact.id);
    return textOf(text, {{"name", fact.id ? DescriptionLT::GetName(fact.id) : ""}});
}

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

// Columns and rows both pass through this filter, in the order of factsOf, which keeps each cell
// under its own heading. Without a city the ordinary table is shown.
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
        // The next level is asked first because it alone decides whether a WhenAny fact is left
        // out: one that begins with the upgrade is shown, with a zero for now.
        const Numbers next = fact.figure({kind, info.next_level}, fact.id);
        if ((fact.places & UpgradeWhenAny) && next.empty())
            continue;
        const Numbers now = fact.figure({kind, info.level}, fact.id);
        lines.push_back({nameOf(fact, fact.name), textOfNumbers(now, fact.form), textOfNumbers(next, fact.form)});
    }
    return lines;
}

// Shared by details and home, which differ only in their place bits. Here the subject carries city
// and building, so a figure can answer for this very building and not just for its level.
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

// The lowered value goes where upgrade lines have the present one, the full value where they have
// the next.
static Line lossLine(std::string name, double now, double whole, Form form = Form::Grouped)
{
    return {.name = std::move(name), .now = textOfNumber(now, form), .next = textOfNumber(whole, form)};
}

static std::vector<Line> fieldLosses(const BuildingItem& field)
{
    const ObjectId id = field.id();
    const auto named = [&](std::string_view text) { return textOf(text, {{"name", DescriptionLT::GetName(id.ObjectID)}}); };
    const auto farm = BuildingLogic::GetFarmInfo(*city(), id);
    // Paralysis sets only the hourly output to 0; the totals are shown as the farm info gives
    // them.
    std::vector<Line> lines{lossLine(named("build_hours_produce"), field.isParalysed() ? 0 : double(farm.slowOutPut), double(farm.OutPut)),
                            lossLine(named("build_total_produce"), double(farm.TotalOutPut), double(farm.OldtotalOutput))};
    if (id.ObjectID == Build_Loggingfield && BuildingLogic::GetRace(*city()) == Race::Fairy) {
        const auto wood = BuildingLogic::GetFieldWoodData(*city(), id.PrivateID);
        lines.push_back(lossLine(textOf("hourly_fairy_wood_income"), field.isParalysed() ? 0 : double(wood.slowOutPut), double(wood.outPut)));
        lines.push_back(lossLine(textOf("whole_fairy_wood_income"), double(wood.totalOutput), double(wood.oldtotalOutput)));
    }
    if (field.isParalysed())
        return lines;
    // Facts already told above are recognised by their finished name, so a changed text can make
    // one appear twice. These lines have no second value.
    for (const Line& fact : homeLines(id))  // what the spell leaves alone
        if (!fact.isYield && std::ranges::find(lines, fact.name, &Line::name) == lines.end())
            lines.push_back(fact);
    return lines;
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

// Barracks and hospitals are missing from the sum of all.
static std::vector<Line> roomLosses(ObjectId building)
{
    const int kind = building.ObjectID;
    const bool isBarrack = plainKind(kind) == Build_Barrack;
    const int addition = isBarrack ? defenceFrom(kind) : TroopAndTrapHealth;
    // The building's own room is shown as 0 now, whatever the city says; the second line compares
    // the city's sums with and without paralysis.
    std::vector<Line> lines{lossLine(textOf(isBarrack ? "build_barrack_one" : "build_hospital_one"), 0, city()->GetMarchSizeSingle(building)),
                            lossLine(textOf(isBarrack ? "build_barrack_all" : "build_hospital_all"), city()->GetMarchSize(kind),
                                     city()->GetMarchSizeWithoutParalysis(kind))};
    const double now = city()->GetPercentageNew(addition);
    const double whole = city()->GetPercentage(addition);
    // The bonus is worth a line only if there is one and it has changed.
    if (whole != 0 && now != whole)
        lines.push_back(lossLine(textOf(isBarrack ? "build_barrack_buff" : "build_hospital_buff"), now, whole, Form::Percent));
    return lines;
}

static std::vector<Line> blessingLosses(const BuildingItem& altar)
{
    std::vector<Line> lines;
    // The present value is a fixed 0; the full one comes from the altar's level, not from the
    // city's sums.
    for (const int addition : {TroopAttack, TroopAndTrapDefense, TroopAndTrapHealth, MarchSpeed})
        lines.push_back(
            lossLine(DescriptionLT::GetName(addition), 0, BuildLT::GetExecuteBuff(altar.id().ObjectID, altar.lv()).value(addition), Form::Percent));
    return lines;
}

static std::vector<Line> experienceLosses(const BuildingItem& altar)
{
    const int kind = altar.id().ObjectID;
    const double kept = BuildLT::GetParalysisReduce(kind, altar.lv());
    const double more = city()->additionPercentage(HeroExpAdd);
    // What is lost is added to the present bonus to get the full one. With 0.2 now, and 0.15
    // against 0.05 in the two sums, 0.1 is lost and the line goes from 20% to 30%.
    const double lost = city()->GetPercentage(HeroExpAdd) - city()->GetPercentageNew(HeroExpAdd);
    const PairList* const reward = BuildLT::GetProductReward(kind, altar.lv());
    const double inherited = BuildLT::GetInheritExp(kind, altar.lv());
    const double made = reward ? reward->value(objectCateID::HERO_EXP) : 0;
    std::vector<Line> lines;
    // The suffix picks both title and explanation, so a new line needs both texts.
    const auto add = [&](const std::string& of, double now, double whole, Form form) {
        lines.push_back(lossLine(textOf("hero_altar_title_" + of), now, whole, form));
        lines.back().explanation = textOf("hero_altar_tips_" + of);
    };
    add("add", more, more + lost, Form::Percent);
    add("obj", kept * inherited, inherited, Form::Percent);
    // Rounded down to whole points: half of 101 is 50. A level without a reward gives 0 for both.
    add("get", std::floor(kept * made), made, Form::Grouped);
    return lines;
}

std::vector<Line> damageLines(ObjectId building)
{
    const BuildingItem* const item = city() ? city()->GetBuilding(building) : nullptr;
    if (!item)
        return {};
    // Choosing by plain kind lets variants of a kind share a case. Whether the building is damaged
    // isn't asked here; other kinds get no lines.
    switch (plainKind(building.ObjectID)) {
    case Build_Farm:
    case Build_Loggingfield:
    case Build_Quarry:
    case Build_Ore:
    case Build_Villa: return fieldLosses(*item);
    case Build_Castle: return {lossLine(textOf("march_load"), 1 - item->view().deBuff, 1, Form::Percent)};  // it loads the carts of those who gather
    case Build_Barrack:
    case Build_Hospital: return roomLosses(building);
    case Build_Altar: return blessingLosses(*item);
    case Build_HeroExpAltar: return experienceLosses(*item);
    default: return {};
    }
}

std::vector<Column> tableColumns(int kind)
{
    std::vector<Column> columns;
    for (const Fact& fact : tableFacts(kind))
        columns.push_back({nameOf(fact, fact.head.empty() ? fact.name : fact.head), fact.icon});
    return columns;
}

// The city decides which columns there are, but the figures get only kind and level, so the cells
// don't depend on a standing building.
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
    // Must come before the test for a castle, which would return nothing for this kind.
    if (kind == Build_Prison && lv == 15)
        return {{textOf("open_slot_btn_text", {{"name", DescriptionLT::GetName(Build_Altar)}}), BuildLT::GetModelID(Build_Altar, 1)}};
    std::vector<Unlock> unlocks;
    if (!isCastle(kind))
        return unlocks;
    const auto add = [&unlocks](const std::string& name, std::string picture = {}) {
        unlocks.push_back({textOf("text_moreinfo_technology_unlock", {{"name", name}}), std::move(picture)});
    };
    // One level may open several buildings, each with its own entry and picture: castle level 15
    // gives two. Places follow without a picture.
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
    // Only goods on tab 0 are counted, as the test stops before the increment for others. Level 3
    // gets the third of them; a level of 0 or beyond their number gets nullptr.
    for (const GoodID good : ShopLT::GetShopIDList(shop))
        if (ShopLT::GetDetailTab(shop, good) == 0 && ++place == castleLevel)
            return ShopLT::GetGood(shop, good);
    return nullptr;
}

}

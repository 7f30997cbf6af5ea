/*
 * Builds the information tables that don't belong to a building: what a technology gives, the
 * summed bonuses of the economy and the army, the chests, and the level limits of heroes. Each
 * function reads config tables and the player's present state and returns finished sections of
 * text, keeping nothing. The army tables share gainsOfArmy(), which differs by the list of bonuses
 * it is given and by whether there is a hero.
 */
#include "app/views/city/MoreInfoTables.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/chest/ChestsLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"

#include <algorithm>

#include <fmt/format.h>

namespace MoreInfoLogic {

namespace {

using Section = MoreInformation::Section;
using functionCommon::numberText;

constexpr int firstTechnology = 50000;  // scouting, whose levels are told in words

// 0.1234 is "12.34%"; without zeros at the end.
std::string shareText(double share)
{
    return numberText(functionCommon::round(share, 4) * 100) + "%";
}

// Levels 3 to 5 are written "3~5", while a range from 4 to 4 is just "4".
std::string rangeText(const LevelRange& range)
{
    const std::string low = std::to_string(range.low);
    return textOf("need_lv", {{"lv", range.low == range.high ? low : low + "~" + std::to_string(range.high)}});
}

// With an empty list of heroes this is the bonus without any hero, the base that gainsOfArmy()
// subtracts.
double total(int addition, std::span<const ObjectId> heroes = {})
{
    return buffMgr().GetAdditionPercentage(addition, heroes);
}

// One row for each bonus. A hero adds a third column with his own part of it, so the heads fill
// the full width of 1 only then; without him they take 0.75.
std::vector<Section> gainsOfArmy(std::span<const int> additions, ObjectId hero)
{
    Section section{.subTitle = textOf("text_moreinfo_army_gain_subtitle"),
                    .tbHead = {{textOf("text_moreinfo_gain_name"), 0.5f}, {textOf("text_moreinfo_gain_value"), 0.25f}}};
    if (hero)
        section.tbHead.push_back({textOf("text_moreinfo_gain_hero_name"), 0.25f});
    for (const int addition : additions) {
        const double all = total(addition);
        // Filled in step with tbData, so that entry n names the bonus of row n.
        section.things.push_back(addition);
        auto& line = section.tbData.emplace_back(std::vector{DescriptionLT::GetName(addition), shareText(all)});
        // The hero's part is the total with him less the total without him. If the city has 0.30
        // and both together 0.35, the row reads "30%" and "+5%".
        if (hero)
            line.push_back("+" + shareText(total(addition, std::span{&hero, 1}) - all));
    }
    return {section};
}

} // namespace

std::vector<Section> GetTechnologyMoreInfo(int technology)
{
    const std::string name = DescriptionLT::GetName(technology);
    Section section{.subTitle = textOf("text_moreinfo_subtitle", {{"name", name}}),
                    .tbHead = {{textOf("level"), 0.2f}, {textOf("text_moreinfo_technology_ability", {{"name", name}}), 0.8f}},
                    .currLv = researchInstituteMgr().GetTechnologyLevel(technology)};
    // This technology's rows come ready-made from the descriptions, so it returns before the
    // result table is read.
    if (technology == firstTechnology) {
        for (const MoreInfoDesc& line : MoreInfoDescLT::GetMoreInfoList(technology))
            section.tbData.push_back({std::to_string(line.Lv), line.Desc});
        return {section};
    }
    // A technology that unlocks a troop has no numbers to show; each of its levels repeats the
    // name instead.
    const bool opensTroop = SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(technology);
    for (int lv = 1; lv <= TechnologyLT::GetTechnologyMaxLevel(technology); ++lv) {
        if (opensTroop) {
            section.tbData.push_back({std::to_string(lv), name});
            continue;
        }
        const auto* const result = TechnologyLT::GetResult(TechnologyLogic::GetTechnologyCate(technology), technology, lv);
        // The results lie flat in groups of four, and the first value of a group is the id of the
        // bonus. Eight values give two rows with the same level. getTechResultStr() is given the
        // position counted from 1, so 1 for the first group and 5 for the second. A level without
        // a result adds no row.
        for (std::size_t i = 0; result && i < result->size(); i += 4) {
            const std::string gain = functionCommon::getTechResultStr(technology, lv, static_cast<int>(i) + 1);
            section.tbData.push_back({std::to_string(lv), valueText(DescriptionLT::GetName(static_cast<int>((*result)[i])), gain)});
        }
    }
    return {section};
}

std::vector<Section> GetPlayerEconomyGainInfo()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    Section section{.subTitle = textOf("text_moreinfo_economy_gain_subtitle"),
                    .tbHead = {{textOf("text_moreinfo_gain_name"), 0.6f}, {textOf("text_moreinfo_gain_value"), 0.4f}}};
    for (const int addition : EconomyAdditionID) {
        // Without a city all bonuses are listed as 0 and the table keeps its rows.
        const double share = city ? city->additionPercentage(addition) : 0;
        // An army can't eat less than nothing, and the second builder is a number of builders.
        const double shown = addition == PropertyAdditionID::ReduceUpKeep ? std::min(share, 1.0) : share;
        // An upkeep bonus of 1.2 is therefore shown as "100.00%". Shares here keep two decimals
        // even when they are zeros, unlike in shareText().
        section.things.push_back(addition);
        section.tbData.push_back({DescriptionLT::GetName(addition),
                                  addition == PropertyAdditionID::ExConstructQue ? numberText(share) : fmt::format("{:.2f}%", shown * 100)});
    }
    return {section};
}

// gainsOfArmy() could do without a hero too, so the check here is what leaves this table empty for
// none.
std::vector<Section> GetPlayerArmyGainInfo(ObjectId hero)
{
    return hero ? gainsOfArmy(ArmyAdditionID, hero) : std::vector<Section>{};
}

std::vector<Section> GetTroopAdditionInfo(int troop, ObjectId hero)
{
    return gainsOfArmy(GetTroopAdditionList(troop), hero);
}

// The span only views a list that lives elsewhere. A troop of another type gets an empty one, and
// with it a table without rows.
std::span<const int> GetTroopAdditionList(int troop)
{
    switch (TroopLT::GetTroopType(troop)) {
    case TroopType::Infantry: return InfantryAdditionID;
    case TroopType::Cavalry: return CavalryAdditionID;
    case TroopType::Ranged: return RangedAdditionID;
    case TroopType::Siege: return SiegeAdditionID;
    case TroopType::Trap: return TrapAdditionID;
    case TroopType::Flight: return FlightAdditionID;
    default: return {};
    }
}

std::vector<Section> GetChestsMoreInfo()
{
    // A castle level below 1 counts as 1, so that there is a grade to look up.
    const int grade = ChestLogic::gradeOfCastle(std::max(cityMgr().GetBuildCastleLv(), 1));  // other chests differ
    Section times{.desc = textOf("moreinfo_box_open_tip"),
                  .subTitle = textOf("box_open_time_title") + ": " + textOf("box_lv_", {{"lv", grade}}),
                  .tbHead = {{textOf("chests_title_quity"), 0.3f}, {textOf("open_time"), 0.7f}}};
    // The names have to stay in the order of the qualities, since the counter runs along with
    // them: white is 1, green 2, blue 3, purple 4.
    for (int quality = 1; const std::string_view name : {"white_chests", "green_chests", "blue_chests", "purple_chests"}) {
        const int chest = ChestLogic::chestOf(grade, quality++);
        // The conversion to hours in double keeps fractions: 90 minutes become 1.5.
        const std::chrono::duration<double, std::ratio<3600>> hours = ChestsLT::GetChest(chest)->UnlockTime;
        times.tbData.push_back({textOf(name), textOf("more_info_hour", {{"num", numberText(hours.count())}})});
    }

    Section drops{.desc = textOf("moreinfo_box_drop_tip"),
                  .subTitle = textOf("chests_drop_title"),
                  .tbHead = {{textOf("box_point_title"), 0.3f}, {textOf("rival_city_lv"), 0.3f}, {textOf("monster_lv"), 0.4f}}};
    for (int rank = 1; rank <= ChestsLT::GetChestsAllRankLen(); ++rank) {
        std::vector<std::string> row{textOf("box_lv_", {{"lv", rank}})};
        for (const auto& range : {ChestsLT::GetPVPLV(rank), ChestsLT::GetPVELV(rank)})
            if (range)
                row.push_back(rangeText(*range));
        drops.tbData.push_back(std::move(row));
    }

    constexpr int pointLines = 10;
    Section points{.desc = textOf("moreinfo_box_point_tip"),
                   .subTitle = textOf("box_point_tip"),
                   .tbHead = {{textOf("hero_tower_lv_title"), 0.3f}, {textOf("need_integral_title"), 0.7f}}};
    // A line without an entry becomes an empty row, so this table has ten rows whatever the config
    // holds.
    for (int line = 1; line <= pointLines; ++line) {
        const auto entry = ChestsLT::GetLvAndIntegral(line);
        points.tbData.push_back(entry ? std::vector{rangeText(entry->first), functionCommon::convertkDecimalStyle(std::int64_t{entry->second})}
                                      : std::vector<std::string>{});
    }
    return {times, drops, points};
}

std::vector<Section> GetPVEHeroExpMoreInfo(int maxLv, int currLv)
{
    Section section{.desc = textOf("tip_pve_hero_lv_limited"),
                    .subTitle = textOf("text_moreinfo_pve_hero_subtitle"),
                    .tbHead = {{textOf("text_castle_lv"), 0.5f}, {textOf("text_pve_lv_max"), 0.5f}},
                    .currLv = currLv};
    // One row for each castle level up to maxLv. A level for which the config has no limit shows
    // 0.
    for (int lv = 1; lv <= maxLv; ++lv)
        section.tbData.push_back({std::to_string(lv), std::to_string(HeroLT::GetPveHeroMaxLevelByBuildLv(lv).value_or(0))});
    return {section};
}

}

/*
 * Builds the sections of a building's information window: plain data of heads and rows that the
 * window draws. GetMoreInfo() picks sections by the kind of building and joins them in the order
 * in which they are read. The helpers take their columns and cells from the config tables, and the
 * present level, the army and the bonuses from the current city. Nothing is kept between calls, so
 * a window shows the state at the moment of asking.
 */
#include "app/views/city/MoreInfoLogic.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/BuildingFacts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

namespace MoreInfoLogic {

namespace {

using namespace Build_Cate;
using Section = MoreInformation::Section;
using functionCommon::convertkDecimalStyle;

// Compared with the result of plainKind(), not with the raw id of the building.
constexpr std::array withPrivileges{
    Build_Castle, Build_Wall, Build_Barrack, Build_Hospital, Build_Embassy, Build_WarHalls, Build_Villa, Build_Storehouse, Build_Market};

const CityItem* city()
{
    return cityMgr().GetCurrentCityItem();
}

// -1 without a city or when the building isn't found in it, as for a kind that isn't built yet.
// Level rows start at 1, so -1 points at none of them.
int levelOf(ObjectId building)
{
    const BuildingItem* const item = city() ? city()->GetBuilding(building) : nullptr;
    return item ? item->lv() : -1;
}

// The level's own column is narrow; the others share the rest.
std::vector<MoreInformation::Column> headsOf(int kind)
{
    // With four columns each gets 0.8 / 4 = 0.2, so the whole row always adds up to 1.
    constexpr float levelShare = 0.2f;
    const auto columns = BuildingFacts::tableColumns(kind);
    std::vector<MoreInformation::Column> heads{{.text = textOf("level"), .scale = levelShare}};
    for (const auto& column : columns)
        heads.push_back({.text = column.name,
                         .scale = (1 - levelShare) / float(columns.size()),
                         .img = column.resource ? DescriptionLT::GetIcon(column.resource) : ""});
    return heads;
}

Section levelSection(int kind, int currLv)
{
    Section section{.desc = DescriptionLT::GetMoreInfo(kind),
                    .subTitle = textOf("text_moreinfo_subtitle", {{"name", DescriptionLT::GetName(kind)}}),
                    .tbHead = headsOf(kind),
                    .currLv = currLv};
    // tableRow() has no cell for the level itself. It is put in front here to match the first head
    // from headsOf().
    for (int lv = 1; lv <= BuildLT::GetBuildingMaxLevel(kind); ++lv) {
        std::vector<std::string> row = BuildingFacts::tableRow(kind, lv);
        row.insert(row.begin(), std::to_string(lv));
        section.tbData.push_back(std::move(row));
    }
    return section;
}

Section privilegeSection(int kind)
{
    // For the villa the training speed is left out of the list of privileges. The other kinds
    // compare with 0.
    const int inTable = kind == Build_Villa ? PropertyAdditionID::TrainSpeed : 0;
    Section section{.subTitle = textOf("text_moreinfo_privilege_subtitle"),
                    .tbHead = {{textOf("level"), 0.2f}, {textOf("text_moreinfo_privilege"), 0.8f}}};
    for (int lv = 1; lv <= BuildLT::GetBuildingMaxLevel(kind); ++lv) {
        std::string lines;
        // A level without benefits gives no lines and so no row, which means that a row's index
        // here doesn't tell its level.
        if (const PairList* const benefits = BuildLT::GetBenefits(kind, lv))
            for (const auto& [addition, share] : *benefits)
                if (addition != inTable)
                    lines += (lines.empty() ? "" : "\n") + valueText(DescriptionLT::GetName(addition), BuildingFacts::benefitText(share));
        if (!lines.empty())
            section.tbData.push_back({std::to_string(lv), lines});
    }
    return section;
}

// The watchtower's levels are told in words. The present one is the last that has been reached.
Section tierSection(int kind, int lv)
{
    // Taken over for its description and subtitle; heads and rows are replaced below. The -1 stays
    // if no tier has been reached.
    Section section = levelSection(kind, -1);
    section.tbHead = {{textOf("level"), 0.2f}, {textOf("text_moreinfo_watchtower_skill"), 0.8f}};
    section.tbData.clear();
    for (const MoreInfoDesc& tier : MoreInfoDescLT::GetMoreInfoList(kind)) {
        section.tbData.push_back({std::to_string(tier.Lv), tier.Desc});
        // Relies on tiers in rising order, as each one reached overwrites the one before. With
        // tiers 1, 5 and 10 and a tower of level 7, currLv becomes 1, then 5, and stays there.
        if (tier.Lv <= lv)
            section.currLv = tier.Lv;
    }
    return section;
}

// The two sections that open a barrack's window: the army's size and upkeep in sentences, then a
// table by troop. Without a city the upkeep is 0 and the table has heads but no rows.
std::vector<Section> armySections()
{
    const auto& barracks = barracksMgr();
    const double upKeep = city() ? city()->troopUpKeep() : 0;
    Section cost{.desc = textOf("text_moreinfo_barrack_armycost_desc"),
                 .subTitle = textOf("text_moreinfo_barrack_armycost_subtitle"),
                 .tbData = {{textOf("text_moreinfo_barrack_armycost_army", {{"count", convertkDecimalStyle(barracks.GetIdleTroopTotalCount())}})},
                            {textOf("text_moreinfo_barrack_armycost_cost", {{"cost", convertkDecimalStyle(functionCommon::round(upKeep))}})}}};
    Section army{.subTitle = textOf("text_moreinfo_barrack_myarmy_subtitle"),
                 .tbHead = {{textOf("text_moreinfo_barrack_myarmy_type"), 0.6f}, {textOf("text_moreinfo_barrack_myarmy_cost"), 0.4f}}};
    if (city())
        for (const auto& [troop, count, eaten] : BarracksLogic::GetTroopTotalCountAndUpkeep(*city(), barracks))
            if (count > 0)
                army.tbData.push_back({DescriptionLT::GetCount(troop, count), convertkDecimalStyle(functionCommon::round(eaten))});
    return {cost, army};
}

Section trainingSection(int kind)
{
    const double speed = city() ? city()->additionPercentage(PropertyAdditionID::TrainSpeed) : 0;
    // Cut down to four decimals, not rounded, so the bonus isn't shown higher than it is: 0.12348
    // becomes 0.1234.
    const double cut = std::floor(speed * 10000) / 10000;
    // More speed isn't the same share of time saved. At a speed of +0.5 a job takes 1 / 1.5 of its
    // time, so 33.3 percent is saved and 33 is shown.
    const double saved = std::floor(100 * (1 - 1 / (1 + cut)));
    return {.subTitle = textOf("text_moreinfo_barrack_reward_subtitle"),
            .tbData = {{textOf("text_moreinfo_barrack_reward_product_speed", {{"value", BuildingFacts::benefitText(cut)}})},
                       {textOf("text_moreinfo_barrack_reward_product_time", {{"value", functionCommon::numberText(saved) + "%"}})},
                       {textOf("text_moreinfo_barrack_reward_marchsize",
                               {{"marchsize", convertkDecimalStyle(std::int64_t{city() ? city()->GetMarchSize(kind) : 0})}})}}};
}

} // namespace

std::vector<Section> GetMoreInfo(ObjectId building)
{
    const int kind = building.ObjectID;
    // The plain kind decides which sections there are; the tables are read with the kind itself.
    const int plain = plainKind(kind);
    const int lv = levelOf(building);
    if (plain == Build_Watchtower)
        return {tierSection(kind, lv)};
    // Asked after the watchtower, whose tiers don't depend on table columns.
    if (BuildingFacts::tableColumns(kind).empty())
        return {{.desc = DescriptionLT::GetMoreInfo(kind)}};

    std::vector<Section> sections;
    if (plain == Build_Barrack)
        sections = armySections();
    // The order of these calls is the order in the window: army, levels, training, privileges.
    sections.push_back(levelSection(kind, lv));
    if (plain == Build_Barrack)
        sections.push_back(trainingSection(kind));
    if (std::ranges::find(withPrivileges, plain) != withPrivileges.end())
        sections.push_back(privilegeSection(kind));
    return sections;
}

// Takes the wall's id for both the kind, which selects the table, and the present level. An
// unbuilt wall still lists all its levels, with currLv at -1.
std::vector<Section> GetBoomMoreInfo(ObjectId wall)
{
    const int kind = wall.ObjectID;
    Section section{.desc = textOf("cityWall_boom_ceiling_des"),
                    .subTitle = textOf("cityWall_boom_ceiling_title"),
                    .tbHead = {{textOf("cityWall_boom_ceiling_lv"), 0.2f}, {textOf("cityWall_boom_ceiling"), 0.8f}},
                    .currLv = levelOf(wall)};
    for (int lv = 1; lv <= BuildLT::GetBuildingMaxLevel(kind); ++lv)
        section.tbData.push_back({std::to_string(lv), std::to_string(BuildLT::GetBoomSize(kind, lv))});
    return {section};
}

}

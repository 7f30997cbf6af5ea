/*
 * Lists all the player's troops by where they are: at home, traps, in the bunker, on the march,
 * and wounded. sections() gathers them from barracksMgr(), embassyMgr() and the current city into
 * rows with a name, title, total and color. refresh() adds up those same rows for the totals and
 * the divided bar, measures how high the list wants to be, and hands the rows to it. The names of
 * the sections therefore serve two ends: they identify rows in the list and tell refresh() where
 * to count them.
 */
#include "app/controllers/troop/TroopDetailViewController.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/troop/ArmyListController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/troop/Ranks.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <algorithm>

namespace {

// Puts the screen on the list by name when the program starts.
const ListedScreens troopDetail{[](ScreenList& list) { list.add<TroopDetailViewController>("TroopDetailViewController"); }};

const Color colorAtHome = Color::hex(0x4FB286);
const Color marching = Color::hex(0x5AA3E8);
const Color hidden = Color::hex(0xC9A659);
const Color wounded = Color::hex(0xE0574A);

std::int64_t sum(const Soldiers& soldiers)
{
    std::int64_t all = 0;
    for (const auto& [troop, count] : soldiers)
        all += count;
    return all;
}

// The map is taken by value, so the erasing works on a copy and the caller's soldiers stay whole.
Soldiers only(int cate, Soldiers soldiers)
{
    std::erase_if(soldiers, [cate](const auto& kind) { return ItemLibClassify::GetCateIDOID(kind.first) != cate; });
    return soldiers;
}

std::string soldiersText(const Soldiers& soldiers)
{
    return textOf("throne_intvestigate_troop_num", {{"num", functionCommon::convertkDecimalStyle(sum(soldiers))}});
}

constexpr float gapOfSections = 8;

// A started row of six tiles counts in full: 1 to 6 kinds give 180, 7 give 302, and an empty
// section is just its head of 58. The cell and refresh() both use this, so the room asked for and
// the room taken agree.
float heightOf(const TroopSection& section)
{
    constexpr std::size_t columns = 6;
    constexpr float tileHeight = 122, head = 58;
    return head + tileHeight * float((section.soldiers.size() + columns - 1) / columns);
}

class TroopDetailViewCell final : public engine::Row {
public:
    TroopDetailViewCell() : Row("troop_section")
    {
        get<Button>("btn_orders").onTap([] { gNavigationController->pushNew<ArmyListController>(); });
    }

    // The name is the row's identity in the list, so sections need different names.
    static std::string rowId(const TroopSection& section) { return section.name; }
    void setData(const TroopSection& section)
    {
        get("img_color").setTint(section.color);
        get<Label>("lab_title").setText(section.title);
        get<Label>("lab_total").setText(section.total);
        get("btn_orders").setVisible(section.takesOrders);
        Node& grid = get("panel_troops");
        // setData() can run again on the same row, and without this the old tiles would stay
        // beside the new ones.
        grid.removeChildren();
        // The kinds are copied out to be sorted, because the map's own order says nothing about
        // which troop is better.
        std::vector<int> kinds;
        for (const auto& [troop, count] : section.soldiers)
            kinds.push_back(troop);
        std::ranges::sort(kinds, DefenceLogic::isBetter);
        for (const int troop : kinds) {
            Node& tile = grid.addChild(loadLayout("troop_tile"));
            tile.get<ItemIcon>("icon").setIconByOid(troop);
            tile.get<Label>("lab_lv").setText(textOf("recharge_lv", {{"lv", barracksMgr().getTroopLv(troop)}}));
            // at() can't fail here, since the kinds were taken from this same map.
            tile.get<Label>("lab_count").setText(functionCommon::convertkDecimalStyle(section.soldiers.at(troop)));
        }
        get("panel").setHeight(heightOf(section));
    }
};

}

TroopDetailViewController::TroopDetailViewController()
{
    speaker = WhoSpeaks::officer;
    title = textOf("title_troop_detail");
    addChild(loadLayout("troop_detail"));
    bindNodes(*this, {{"place", place}, {"list", list}});
    // The scene shows barracks number 1, whichever building the player came from.
    place->show(ObjectId{Build_Cate::Build_Barrack, 1});
}

void TroopDetailViewController::viewDidLoad()
{
    // Sections draw on several managers, so a change in one of these three redraws the page.
    redrawOn(barracksMgr());
    redrawOn(embassyMgr());
    redrawOn(otherMgr());  // names of friends come late
    refresh();
}

std::vector<TroopSection> TroopDetailViewController::sections() const
{
    // Idle troops hold soldiers and traps together; the category tells them apart, so home feeds
    // two sections.
    const Soldiers home = barracksMgr().troopsIn(TroopState::Troop_Idle);
    // The home section is there even with no soldiers, unlike the bunker and the wounded, which
    // are left out when empty.
    std::vector<TroopSection> sections{
        {"home", textOf("troop_detail_title_1"), soldiersText(only(objectCateID::ARMY, home)), colorAtHome, only(objectCateID::ARMY, home)}};
    if (const CityItem* const city = cityMgr().GetCurrentCityItem()) {
        // The built number comes from its own count and not from summing the section, and is set
        // against the places that the wall gives.
        const std::string built = functionCommon::convertkDecimalStyle(barracksMgr().GetIdleTroopPopulCount(objectCateID::TRAP_ARMY));
        const std::int64_t places = BuildingLogic::GetMarchSize(*city, Build_Cate::Build_Wall);
        sections.push_back({"traps", textOf("troop_detail_title_3"),
                            textOf("troop_detail_title_5", {{"curNum", built}, {"allCount", functionCommon::convertkDecimalStyle(places)}}),
                            colorAtHome, only(objectCateID::TRAP_ARMY, home)});
    }
    // The last value gives the section its button for orders, which leads to the list of armies.
    if (const Soldiers inBunker = barracksMgr().troopsIn(TroopState::Troop_Protect); !inBunker.empty())
        sections.push_back({"hidden", textOf("troop_detail_title_2"), soldiersText(inBunker), hidden, inBunker, true});
    // The player's own armies are numbered from 1, and that number goes into both the row's name
    // and its title.
    for (int index = 1; const Soldiers& army : barracksMgr().armies()) {
        sections.push_back(
            {"march_" + std::to_string(index), textOf("troop_detail_title_4", {{"index", index}}), soldiersText(army), marching, army, true});
        ++index;
    }
    for (const auto& guests : embassyMgr().GetHelpdefenseData()) {
        const std::string lord = otherMgr().GetPlayerData(guests.targetPlayerID).player->playername();
        Soldiers army;
        // Entries for the same troop are added together, so one kind gets one tile: 100 and 50
        // become 150.
        for (const auto& troop : guests.troopDataList)
            army[troop.troopid()] += troop.count();
        sections.push_back({"march_" + std::to_string(guests.targetPlayerID), textOf("troop_detail_title_6", {{"name", lord}}), soldiersText(army),
                            marching, army, true});
    }
    // Those waiting and those in care form one section: 30 injured and 20 in care of the same kind
    // show as 50.
    Soldiers patients = barracksMgr().troopsIn(TroopState::Troop_Injured);
    for (const auto& [troop, count] : barracksMgr().troopsIn(TroopState::Troop_Cure))
        patients[troop] += count;
    if (!patients.empty())
        sections.push_back({"wounded", textOf("mail_injury"), soldiersText(patients), wounded, patients});
    return sections;
}

void TroopDetailViewController::refresh()
{
    const auto all = sections();
    std::int64_t home = 0, away = 0, inBunker = 0, patients = 0;
    // Traps match none of these names, so they stay out of the totals. Every name that starts with
    // "march" counts as away, the player's own armies and those that help friends alike.
    for (const TroopSection& section : all) {
        if (section.name == "home")
            home = sum(section.soldiers);
        else if (section.name == "hidden")
            inBunker = sum(section.soldiers);
        else if (section.name == "wounded")
            patients = sum(section.soldiers);
        else if (section.name.starts_with("march"))
            away += sum(section.soldiers);
    }
    // This total is the sum of the four parts below, so the number and the bar agree.
    get<Label>("lab_soldiers").setText(functionCommon::convertkDecimalStyle(home + away + inBunker + patients));
    get<Label>("lab_food")
        .setText(textOf("army_food_hour", {{"num", functionCommon::convertkDecimalStyle(std::int64_t(barracksMgr().GetTroopUpKeep()))}}));
    const std::pair<std::string_view, std::int64_t> parts[]{{"home", home}, {"march", away}, {"hidden", inBunker}, {"wounded", patients}};
    // Each name is the ending of a part_ and a lab_ node. The count is used as the part's share of
    // the width, so 300 at home and 100 away divide the bar three to one; a part with nobody is
    // hidden.
    for (const auto& [name, count] : parts) {
        get("part_" + std::string(name)).setPlacement({.grow = float(count)});
        get("part_" + std::string(name)).setVisible(count > 0);
        get<Label>("lab_" + std::string(name)).setText(functionCommon::convertkDecimalStyle(count));
    }
    if (const CityItem* const city = cityMgr().GetCurrentCityItem()) {
        // The beds in use are the injured and those being healed, as on the hospital's own page.
        const auto hospital = HospitalLogic::GetHospitalInfo(*city, barracksMgr());
        get<Label>("lab_beds")
            .setText(textOf("lab_troop_detail_cure_des", {{"count", functionCommon::convertkDecimalStyle(hospital.InjuredCount + hospital.CureCount)},
                                                          {"allCount", functionCommon::convertkDecimalStyle(hospital.MarchSize)}}));
    }
    // Starting one gap below zero leaves gaps only between sections: heights of 180 and 302 give
    // 490, with a single gap of 8.
    float wanted = -gapOfSections;
    for (const TroopSection& section : all)
        wanted += heightOf(section) + gapOfSections;
    showGarrison(*place);
    // The list's wish is passed on with the list itself, so that the scene and the list can divide
    // the height between them.
    place->shareRoom(*list, wanted);
    list->show<TroopDetailViewCell>(all);
}

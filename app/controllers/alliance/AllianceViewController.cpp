/*
 * Shows the player's alliance: a header with its facts, a menu of buttons, a drawn place above
 * them and badges with counts. The constructor wires the layout and the fixed buttons, viewDidLoad
 * subscribes to the models and sends the requests, and later changes lead back to refreshViewdata,
 * which redraws from what the models hold at that moment. The rank in shownFor_ ties the steps
 * together: showMenu stores it and showCounts relies on it to know which cells exist, so the menu
 * has to be made before the badges.
 */
#include "app/controllers/alliance/AllianceViewController.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/alliance/AllianceCreateController.h"
#include "app/controllers/alliance/AllianceEnd.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AlliancePayMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/alliance/AllianceShield.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <cmath>

namespace {

const ListedScreens alliance{[](ScreenList& list) { list.add<AllianceViewController>("AllianceViewController"); }};

std::unique_ptr<UIViewController> ownOrNew(ObjectId /*building*/)
{
    // An id of 0 stands for no alliance, so the same building then leads to founding or finding
    // one.
    if (allianceBaseMgr().GetAllianceID() != 0)
        return std::make_unique<AllianceViewController>();
    return std::make_unique<AllianceCreateController>();
}

const BuildingScreen house{Build_Cate::Build_Pray, ownOrNew, noDoor};

constexpr float heightOfTile = 130, gap = 8;
constexpr float leastForHouse = 440;  // in a lower scene it would stand behind the alliance's name,
constexpr float leastForPeople = 320;  // and so would they

// Two have small buttons beside the name.
std::string smallButton(const AllianceEntry::Button& entry)
{
    // An empty result means that the entry gets a cell in the menu instead. Both showMenu and
    // showCounts decide by this, so an entry appears in one of the two places but not in both.
    return entry.place == 0 ? "btn_get_gift" : entry.place == 140 ? "btn_manage" : "";
}

}

AllianceViewController::AllianceViewController()
{
    speaker = WhoSpeaks::knight;
    title = textOf("alliance_title");
    addChild(loadLayout("alliance_page"));
    bindNodes(*this, {{"place", place}, {"menu", menu}});
    place->show({Build_Cate::Build_Pray, 1});
    place->setGround("place_alliance");
    // These buttons come with the layout and stay, so one binding is enough. The cells of the menu
    // are bound in showMenu each time they are made.
    for (const AllianceEntry::Button& entry : AllianceEntry::all())
        if (const std::string button = smallButton(entry); !button.empty())
            get<Button>(button).onTap(entry.open);
}

void AllianceViewController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    // The leader's name in the header is read from here, so a change in it must redraw too.
    redrawOn(otherMgr());
    keep(mainNews().changed.connect([this](int part) {
        if (part == MainPart::Alliance)
            redrawLater();
    }));
    keep(tellsOfAlliancesEnd());
    keep(screen().resized().connect([this] { redrawLater(); }));
    allianceBaseMgr().ReqOwnAlliance();
    alliancePayMgr().ReqWelfareList();  // another day brings other chests
    refreshViewdata();
}

void AllianceViewController::refreshViewdata()
{
    showHeader();
    const bool isMember = allianceBaseMgr().GetAllianceID() != 0;  // or he was sent away while it was open
    get("page").setVisible(isMember);
    get("lab_none").setVisible(!isMember);
    // Cells are made anew only when the rank differs from the one they were made for. Other
    // redraws keep the existing nodes and just update heights and badges.
    if (allianceBaseMgr().GetPlayerPos() != shownFor_)
        showMenu();
    // Counts the cells to find the number of rows, so it has to run after showMenu.
    showPlace();
    showCounts();
}

void AllianceViewController::showHeader()
{
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    get("header").setVisible(own != nullptr);
    if (!own)
        return;
    const tutorial::AllianceInfoPB& info = own->info;
    get<Label>("lab_name").setText(nameWithTag(info.sign(), info.name()));
    get<Label>("lab_leader_value").setText(otherMgr().GetPlayerData(info.presidentid()).player->playername());
    get<Label>("lab_introduction").setText(AllianceBaseMgr::introduction(info));
    get<Label>("lab_power_value").setText(functionCommon::convertkDecimalStyle(std::int64_t{info.power()}));
    get<Label>("lab_members_value").setText(std::to_string(info.headcount()));
    get<Label>("lab_language_value").setText(AllianceLogic::languageName(info.language()));
    get<Label>("lab_giftlevel_value").setText(std::to_string(info.giftlevel()));
}

void AllianceViewController::showMenu()
{
    shownFor_ = allianceBaseMgr().GetPlayerPos();
    menu->removeChildren();
    for (const AllianceEntry::Button& entry : AllianceEntry::all()) {
        // Leaves out what has a fixed button and what needs a higher rank: an entry with lowest 3
        // gets no cell at rank 2.
        if (!smallButton(entry).empty() || shownFor_ < entry.lowest)
            continue;
        Node& cell = menu->addChild(loadLayout("alliance_menu_cell"));
        // showCounts finds the icon again by this name, as the path name + "/icon".
        cell.setName(entry.name);
        cell.get<ItemIcon>("icon").setIconName(entry.picture);
        cell.get<Label>("lab_title").setText(textOf(entry.title));
        cell.get<Button>("btn_open").onTap(entry.open);
    }
}

void AllianceViewController::showPlace()
{
    // Tiles are lower where so many rows would leave nobody room above them.
    Node& scroll = get("scroll");
    // Four cells make a row, and a started row counts in full: 10 cells give ceil(2.5) = 3 rows.
    // Dividing whole numbers would lose the last row.
    const float rows = std::ceil(float(menu->children().size()) / 4), room = place->height() + scroll.height() - leastForPeople;
    // With a room of 580, 3 rows would allow 193 - 8 = 185, which is cut to 130, while 6 rows give
    // 96 - 8 = 88. The max keeps an empty menu from dividing by zero.
    const float tile = std::min(std::floor(room / std::max(rows, 1.0f)) - gap, heightOfTile);
    for (const auto& cell : menu->children())
        cell->setHeight(tile);
    place->shareRoom(scroll, rows * (tile + gap));
    for (const char* const part : {"img_building", "img_light"})
        place->get(part).setVisible(place->height() > leastForHouse);
    if (const auto* const own = allianceBaseMgr().GetAllianceInfo()) {
        constexpr Size shield{84, 105};
        constexpr Vec2 atAltar{320, 906};
        leanShield(*place, own->info.topurl(), shield, atAltar);
    }
}

void AllianceViewController::showCounts()
{
    for (const AllianceEntry::Button& entry : AllianceEntry::all()) {
        if (!entry.count)
            continue;
        // Fixed buttons get their badge at any rank. A cell is looked up only under the same rank
        // test that showMenu used, since it was not made otherwise.
        if (const std::string button = smallButton(entry); !button.empty())
            BadgeLayer::show(get(button), entry.count());
        else if (shownFor_ >= entry.lowest)
            BadgeLayer::show(menu->get(entry.name + "/icon"), entry.count());
    }
}

/*
 * Shows one building that yields resources or stores them, and lets its owner act on it. A table
 * ties the kind of building to its resource and to the text of its button, and the rest of the
 * code looks its row up there. The constructor settles what depends on the kind alone; viewDidLoad
 * then subscribes to the city, to bonuses and to the player's stock, and draws the first state.
 * Later changes come back through refreshResource for the facts and the collect button, and
 * through showStore for the hint about a full store.
 */
#include "app/controllers/city/ResourceHomeController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/city/BuildingFactRow.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

using namespace Build_Cate;

namespace {

// An empty button hides btn_conform and also keeps viewDidLoad from watching the store. The
// storehouse can have resource 0 because its empty button keeps that value from being used.
struct Home {
    int kind;
    int resource;
    std::string_view button;  // that gets more of it
};
// The order matters: the screen names further down are matched to these rows by position.
constexpr std::array homes{
    Home{Build_Farm, objectCateID::FOOD, "btn_title_getfood"},
    Home{Build_Loggingfield, objectCateID::WOOD, "wood_home_btn_getresources"},
    Home{Build_Quarry, objectCateID::STONE, "stone_home_btn_getresources"},
    Home{Build_Ore, objectCateID::ORE, "mine_home_btn_getresources"},
    Home{Build_Villa, objectCateID::SILVER, "silver_home_btn_getresources"},
    Home{Build_Gold, objectCateID::GOLD, {}},
    Home{Build_Storehouse, 0, {}},
};

const Home& homeOf(int kind)
{
    // A missing row is not checked for, so the kind must be one from the table. A new kind of
    // building needs its row before this page can be opened for it.
    return *std::ranges::find(homes, kind, &Home::kind);
}

// Runs during static initialisation. It can rely on homes there because that table is constexpr.
const auto openers = [] {
    std::vector<BuildingScreen> all;
    for (const Home& home : homes)
        all.emplace_back(home.kind, building<ResourceHomeController>, noDoor);
    return all;
}();

const ListedScreens resourceHome{[](ScreenList& list) {
    // The size comes from homes, so a row added there without a name here still compiles and
    // leaves an empty name at the end.
    static constexpr std::array<std::string_view, homes.size()> names{
        "FarmViewController",       "WoodHomeViewController", "StoneHomeViewController", "MineHomeViewController",
        "SilverHomeViewController", "GoldOreViewController",  "StoreHouseViewController"};
    for (std::size_t i = 0; i < homes.size(); ++i)
        list.add<ResourceHomeController>(std::string(names[i]), [kind = homes[i].kind] {
            return std::make_unique<ResourceHomeController>(ObjectId{kind, 1});
        });
}};

} // namespace

ResourceHomeController::ResourceHomeController(ObjectId building) : building_(building)
{
    const int kind = building.ObjectID;
    const Home& home = homeOf(kind);
    title = DescriptionLT::GetName(kind);
    bindNodes(*this, {{"list_facts", listview}, {"btn_collect", btn_collect}, {"btn_conform", btn_conform}});
    usePanels("panel_bottom_home", "list_facts");
    showDescription(DescriptionLT::GetDes(kind));
    get<Label>("img_frame/lab_title").setText(textOf(kind == Build_Storehouse ? "store_house_lab_res_protected" : "resource_production_situation"));

    // For gold, lab_rule holds this fixed rule. showStore writes to the same label, but it runs
    // just for homes with a button, and gold has none.
    if (kind == Build_Gold)
        get<Label>("lab_rule").setText(textOf("lab_gold_limit", {{"goldCount", WholeDefine::GetGoldCount}}));
    if (kind == Build_Storehouse) {  // nothing to do there, so the list has its room
        get("panel_bottom_home").setVisible(false);
        Placement place = *get("column").placement();
        place.bottom = 12;
        get("column").setPlacement(place);
    }
    btn_conform->setVisible(!home.button.empty());
    if (!home.button.empty())
        btn_conform->setTitle(textOf(home.button));
    btn_conform->onTap([this] { getResource(); });
    btn_collect->onTap([this] { collect(); });
}

// All fields of a kind share their store, so a change of another one shows here too.
void ResourceHomeController::viewDidLoad()
{
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) {
        if (event.building.ObjectID == building_.ObjectID)
            refreshResource();
    }));
    // What raises its yield.
    redrawOn(buffMgr());
    redrawOn(researchInstituteMgr());
    keep(playerMgr().addObjectIDEventListener(objectCateID::VIP_LV, 0, [this] { redrawLater(); }));
    refreshResource();
    if (const Home& home = homeOf(building_.ObjectID); !home.button.empty()) {
        keep(playerMgr().addObjectIDEventListener(home.resource, 0, [this] { showStore(); }));
        showStore();
    }
}

void ResourceHomeController::refreshResource()
{
    // If the building is not found in the player's city, what was drawn last stays on the page.
    const BuildingItem* const item = ownCity().GetBuilding(building_);
    if (!item)
        return;
    const int kind = building_.ObjectID;
    showBuilding(kind, item->lv());
    auto lines = BuildingFacts::homeLines(building_);
    // The count has to be read before the lines are moved into the list.
    shareRoom(*listview, lines.size());
    listview->show<BuildingFactRow>(std::move(lines));

    // Gold can be collected from GetGoldCount upwards, fairy wood as soon as there is any. Other
    // homes leave btn_collect as the layout has it.
    if (kind == Build_Gold) {
        btn_collect->setVisible(true);
        btn_collect->setTitle(textOf("btn_getgold_title"));
        btn_collect->setEnabled(BuildingLogic::GetGoldOreData(ownCity(), building_.PrivateID).curGold >= WholeDefine::GetGoldCount);
    } else if (kind == Build_Loggingfield && BuildingLogic::GetRace(ownCity()) == Race::Fairy) {
        btn_collect->setVisible(true);
        btn_collect->setTitle(textOf("get"));
        btn_collect->setEnabled(BuildingLogic::GetFieldWoodData(ownCity(), building_.PrivateID).curWood != 0);
    }
}

// Fields that stand still look like all others.
void ResourceHomeController::showStore()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    const auto store = BuildingLogic::GetResourceInfo(*city, homeOf(building_.ObjectID).resource);
    // A store exactly at its capacity counts as full: 5000 of 5000 shows the hint, 4999 of 5000
    // clears it.
    const bool isFull = store.TotalOwn >= store.TotalCapacity;
    auto& hint = get<Label>("lab_rule");
    hint.setText(isFull ? textOf("home_store_full") : "");
    applyStyle(hint, isFull ? "label.missing" : "label.secondary");
}

void ResourceHomeController::getResource()
{
    functionCommon::openFor(ResourceWish{homeOf(building_.ObjectID).resource});
}

void ResourceHomeController::collect()
{
    // The waiting view goes up before the request is sent. The else branch can mean fairy wood
    // because refreshResource shows this button for nothing but gold and a fairy's logging field.
    WaitingView::startWaiting(btn_collect);
    if (building_.ObjectID == Build_Gold)
        cityMgr().sendGetBuildingResource(building_);
    else
        cityMgr().sendGetFairyWood(building_);
}

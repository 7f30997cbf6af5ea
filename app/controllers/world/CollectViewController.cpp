/*
 * Lists saved places on one tab and enemy lords on the other, with buttons to go there or to
 * remove the entry. Both tabs share one list and one label for the empty case, and showsEnemies_
 * says which of them refresh fills. Data comes from the models: opening the screen asks for both
 * lists, and their events lead back to refresh. Removing only sends the wish to the model.
 */
#include "app/controllers/world/CollectViewController.h"

#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CollectSiteMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/march/PlaceView.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

namespace {

// The same screen answers to two names.
const ListedScreens collect{[](ScreenList& list) {
    list.add<CollectViewController>("CollectViewController");
    list.add<CollectViewController>("LookoutTowerController");
}};

// Opened from the building, the screen bears the building's name instead of the usual title.
const BuildingScreen watchtower{Build_Cate::Build_Watchtower,
                                [](ObjectId building) { return std::make_unique<CollectViewController>(DescriptionLT::GetName(building.ObjectID)); },
                                {"icon_function_collect", "buiding_function_tower"}};

// Nobody can look into another kingdom.
bool isHere(const tutorial::MapPointPB& point)
{
    // A point with kingdom 0 names none and counts as one's own.
    return point.kingdom() == 0 || point.kingdom() == playerMgr().GetKingdom();
}

void goTo(const tutorial::MapPointPB& point)
{
    gNavigationController->gotoWorldMapPos(point);
}

// A saved place, with whatever is known to stand there.
class CollectSiteCell final : public engine::Row {
public:
    // The taps are set once and read site_ when they happen, so setData alone decides which place
    // they act on.
    CollectSiteCell() : Row("place_row")
    {
        get<Button>("btn_go").onTap([this] { goTo(site_.pos()); });
        get<Button>("btn_remove").onTap([this] {
            WaitingView::startWaiting(&get<Button>("btn_remove"));
            collectSiteMgr().removeCollectSite(site_.pos());
        });
    }

    void setData(const tutorial::SitePB& site)
    {
        // The row keeps a copy, so a later tap doesn't depend on the list that the model may have
        // changed since.
        site_ = site;
        get<Label>("lab_name").setText(site.remark());
        get<Label>("lab_pos").setText(positionText(site.pos()));
        // A place in another kingdom stays listed and can be removed, but not visited.
        get<Button>("btn_go").setEnabled(isHere(site.pos()));
        // Nothing may be known about the tile; then a signpost stands in for it.
        const BlockPtr block = worldMapMgr().GetPointData(site.pos());
        showPlace(get("panel_place"), block ? placeLook(*block) : PlaceLook{.picture = "map_signpost"}, 0.7f);
    }

private:
    tutorial::SitePB site_;
};

}

CollectViewController::CollectViewController(std::string heading)
{
    title = heading.empty() ? textOf("collect_title") : heading;
    setHorizon("idle_places");
    addChild(loadLayout("collect_view"));
    // Bound before the tabs are made, because their callback reaches list through refresh.
    bindNodes(*this, {{"list", list}});
    auto& tabs = add<TabBarTwoBtnLayer>();
    tabs.setTitle({textOf("tower_collect"), textOf("tower_enemy")}, [this](int tag) {
        showsEnemies_ = tag == 2;
        refresh();
    });
}

void CollectViewController::viewDidLoad()
{
    auto& sites = collectSiteMgr();
    // Listening starts before the two requests below, so their answers can't be missed. The
    // refresh at the end shows what is already known until then.
    keep(sites.addModuleEventListener([this](const SiteEvent&) { refresh(); }));
    keep(gViewEvent.addEventListener<event_other_city_data_receive>([this] { refresh(); }));
    sites.getCollectSiteList();
    sites.getEnemySiteList();
    refresh();
}

void CollectViewController::refresh()
{
    if (showsEnemies_)
        showEnemies();
    else
        showPlaces();
}

void CollectViewController::showPlaces()
{
    const auto& places = collectSiteMgr().getCollectList();
    // Written on each draw, as the enemies' tab puts its own text into the same label.
    get<Label>("lab_none").setText(textOf("collect_none"));
    get("lab_none").setVisible(places.empty());
    list->show<CollectSiteCell>(places);
}

void CollectViewController::showEnemies()
{
    const auto& enemies = collectSiteMgr().getEnemyList();
    get<Label>("lab_none").setText(textOf("enemy_none"));
    get("lab_none").setVisible(enemies.empty());
    std::vector<PlayerLine> lines;
    for (const std::int64_t enemy : enemies) {
        // The city may be unknown as yet: the line then has no position and its first button is
        // off, but the lord can still be removed. When the city's data arrives, the event set up
        // in viewDidLoad fills the line in.
        const auto city = otherMgr().getCityPoint(enemy);
        // City and enemy are captured by value, since the taps happen long after this loop has
        // ended.
        const auto go = [city] {
            if (city)
                goTo(city->point);
        };
        lines.push_back({.player = enemy,
                         .about = city ? positionText(city->point) : std::string{},
                         .acts = {{.title = textOf("market_jumpto_title"), .tap = go, .isOn = city && isHere(city->point)},
                                  {.title = textOf("btn_remove"), .tap = [enemy] { collectSiteMgr().removeEnemySite(enemy); }, .waits = true}}});
    }
    list->show<PlayerRow>(std::move(lines));
}

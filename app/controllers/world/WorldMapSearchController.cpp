/*
 * Lists the fields or monsters found around the city, as rows and on a small land above them, and
 * sends out new searches. search() and viewDidLoad() ask NearbyMgr; when event_worldmap_data
 * arrives with push_state set, refresh() reads the found places and hands them to land and list
 * alike. A tap on a row goes through goTo() to the place and then its window, while the row's
 * button turns straight to MarchController. The search button is closed by search() and follows
 * showPause() from then on.
 */
#include "app/controllers/world/WorldMapSearchController.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/march/MarchController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/models/world/NearbyMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/march/PlaceTexts.h"
#include "app/views/march/PlaceView.h"
#include "app/views/world/TileWindow.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <array>

namespace {

const ListedScreens worldMapSearch{[](ScreenList& list) { list.add<WorldMapSearchController>("WorldMapSearchController"); }};

// Together with 0, which stands for all levels, this gives changeLevel() 21 positions to go round.
constexpr int MONSTERLVMAX = 20;
// The buttons for the kinds are created in this order.
constexpr std::array resources{
    objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER, objectCateID::GOLD};

// Whatever isn't a monster counts as a field throughout this page.
bool isMonster(const NearbyMgr::Found& found)
{
    return found.block->cate() == MapBlockCate::Block_Monster;
}

struct SearchEntry {
    NearbyMgr::Found found;
    std::size_t number;  // from 1
    std::function<void(const NearbyMgr::Found&)> tapped;
};

// A monster's camp or a field, and how far it is.
class SearchRow final : public engine::Row {
public:
    // The handlers are set once and read found_ at the moment of the tap, so a row that setData()
    // fills again acts for its new place.
    SearchRow() : Row("search_row")
    {
        get<Button>("btn_go").onTap([this] { MarchController::March({.point = found_.block->point()}); });
        onTap([this] { tapped_(found_); });
    }

    static std::string rowId(const SearchEntry& entry)
    {
        // The place itself identifies the row. The underscore keeps 1, 12 and 11, 2 apart, which
        // would both read 112 without it.
        return std::to_string(entry.found.block->point().x()) + "_" + std::to_string(entry.found.block->point().y());
    }

    void setData(const SearchEntry& entry)
    {
        found_ = entry.found;
        tapped_ = entry.tapped;
        const auto& block = *found_.block;
        const bool hasFoes = isMonster(found_);
        get("panel_number").setVisible(entry.number <= NearbyLand::mostNumbers);
        get<Label>("lab_number").setText(std::to_string(entry.number));
        get<Label>("lab_name").setText(DescriptionLT::GetName(block.blockid()));
        get<Label>("lab_position").setText(positionText(block.point()));
        const auto monster = WorldMapLT::Monster().find(block.blockid());
        // A field has no entry among the monsters and gets 1 here, which is never shown, because
        // the level is used for monsters alone.
        const int level = monster == WorldMapLT::Monster().end() ? 1 : monster->second.Lv;
        auto& lab_des = get<Label>("lab_des");
        lab_des.setText(hasFoes ? DescriptionLT::GetDes(block.blockid()) : holder());
        // The order of the questions matters: a monster has no holder, a field held by player 0 is
        // free, and of the rest one's own counts with those of friends before what remains is an
        // enemy's.
        applyStyle(lab_des, hasFoes ? "label.small" : block.playerid() == 0 ? "label.enough" : isOfFriends() ? "label.own" : "label.enemy");
        // A description higher than one line makes the row 118 high instead of 98, so the text
        // must be set before it is measured.
        constexpr float height = 98, oneLine = 30, moreForTwo = 20;
        get("panel_row").setHeight(lab_des.textSize().height > oneLine ? height + moreForTwo : height);
        get<Label>("lab_about")
            .setText(hasFoes ? textOf("prison_lv", {{"lv", level}}) : functionCommon::convertkDecimalStyle(block.lastresource().value()));
        get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(std::int64_t(found_.time)));
        get("panel_foes").setVisible(hasFoes);
        if (hasFoes)
            showFoes();
        // The picture gets a copy of the block, apart from the found record.
        showPlace(get("panel_place"), placeLook(BlockData{std::make_shared<tutorial::BlockDataPB>(block)}), 0.5f);
        showWay();
    }

private:
    void showFoes()
    {
        const std::int64_t foes = BattleLogic::soldiersOfMonster(found_.block->blockid(), found_.block->progress());
        auto& lab_foes = get<Label>("lab_foes");
        lab_foes.setText(functionCommon::convertkDecimalStyle(foes));
        // As many foes as soldiers at home still pass as enough; the warning style begins with one
        // more.
        applyStyle(lab_foes, foes > BattleLogic::soldiersAtHome() ? "label.missing.small" : "label.count");
    }
    // Decides look and use of the march button. It is a fight against a monster or against a
    // holder who is neither oneself nor a friend; a free field is merely occupied.
    void showWay()
    {
        const std::int64_t player = found_.block->playerid();
        const BlockPtr known = worldMapMgr().GetPointData(found_.block->point());
        const bool isFight = isMonster(found_) || (player != 0 && !isOfFriends());
        auto& go = get<Button>("btn_go");
        applyStyle(go, isFight ? "button.red.small" : "button.green.small");
        go.setTitle(textOf(isFight ? "btn_title_attack" : "btn_title_occupied"));
        // Closed when an army is already on its way, when the field is one's own or a friend's, or
        // when the map knows the place to be empty by now. A place that the map has no data for
        // stays open.
        go.setEnabled(!found_.onTheWay && !(player != 0 && isOfFriends()) && !(known && known->GetBlockID() == 0));
    }
    std::string holder() const
    {
        const std::int64_t player = found_.block->playerid();
        if (player == 0)
            return textOf("worldmap_no_owner");
        const PlayerRecordPtr lord = otherMgr().GetPlayerData(player).player;
        return lord->playername() + "   " + textOf("troop_lab_power", {{"value", functionCommon::convertkDecimalStyle(std::int64_t(lord->power()))}});
    }
    bool isOfFriends() const
    {
        const std::int64_t player = found_.block->playerid();
        // Player 0 is nobody, so no record is looked up for him.
        return player == playerMgr().GetPlayerid() || (player != 0 && isFriend(otherMgr().GetPlayerDataEx(player).get()));
    }

    NearbyMgr::Found found_{};
    std::function<void(const NearbyMgr::Found&)> tapped_;
};

}

WorldMapSearchController::WorldMapSearchController()
{
    title = textOf("world_map_search_title");
    addChild(loadLayout("map_search"));
    // Fills the two pointers from the nodes of the layout, so it has to come after loadLayout()
    // and before btn_search is used below.
    bindNodes(*this, {{"list", list}, {"btn_search", btn_search}});
    land_ = &get("panel_land").add<NearbyLand>([](const Tile& tile) { showTileWindow(tile.point()); });
    land_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // Once for the present size, and again whenever the screen changes.
    spread();
    keep(engine::screen().resized().connect([this] { spread(); }));
    auto& tabs = add<TabBarTwoBtnLayer>();
    tabs.setTitle({textOf("resourse"), textOf("monster")}, [this](int tag) {
        // The second tab, monsters, reports itself as tag 2.
        showsMonsters_ = tag == 2;
        refresh();
    });
    for (const int resource : resources) {
        auto& kind = get("kinds").add<Button>("button_slate_small");
        kind.setName("btn_kind_" + std::to_string(resource));
        kind.setSize({94, 72});
        Image& picture = kind.add<Image>(DescriptionLT::GetIcon(resource));
        picture.setSize({50, 50});
        picture.setPlacement({.bottom = 3, .middleX = true, .middleY = true});
        kind.onTap([this, resource] { choose(resource); });
        // Kept so that choose() can restyle all the buttons when another kind is taken.
        kinds_[resource] = &kind;
    }
    get<Button>("btn_down").onTap([this] { changeLevel(-1); });
    get<Button>("btn_up").onTap([this] { changeLevel(1); });
    btn_search->onTap([this] { search(); });
}

void WorldMapSearchController::viewDidLoad()
{
    keep(gViewEvent.addEventListener<event_find_refresh_search>([this](const event_find_refresh_search& tick) { showPause(tick.refreshBeginTime); }));
    keep(gViewEvent.addEventListener<event_worldmap_data>([this](const event_worldmap_data& news) {
        if (news.push_state)
            refresh();
    }));
    const int pause = nearbyMgr().getRefreshBeginTime();
    // A value of exactly 60 is taken as no pause at all: the button shows as open and a search may
    // go out. Any other value is shown as the seconds to wait.
    const bool mayAsk = pause == 60;
    showPause(mayAsk ? 0 : pause);
    // Without a pause the page asks for both kinds by itself, so that either tab can fill before
    // anybody taps the button.
    if (const auto home = worldMapMgr().GetCurrentCityPoint(); home && mayAsk) {
        nearbyMgr().sendReqAroundResource(*home, NearbyMgr::Asker::Player);
        nearbyMgr().searchAroundMonster(*home, NearbyMgr::Asker::Game);
    }
    // A step of 0 merely writes the label. choose() then takes up the kind that NearbyMgr
    // remembers and ends in refresh(), which fills the page for the first time.
    changeLevel(0);
    choose(nearbyMgr().getSearchType());
}

void WorldMapSearchController::choose(int resource)
{
    // The kind is stored in NearbyMgr and not here; refresh() reads it back from there, so it has
    // to be set first.
    nearbyMgr().setSearchType(resource);
    for (const auto& [kind, button] : kinds_)
        functionCommon::setButtonLook(*button, kind == resource ? "button_green_small" : "button_slate_small");
    refresh();
}

void WorldMapSearchController::changeLevel(int step)
{
    // Goes round in both directions: from 0 one step down gives (0 - 1 + 21) % 21 = 20, and from
    // 20 one step up gives 42 % 21 = 0. The added 21 keeps the remainder from turning negative.
    // The level applies to the next search for monsters; the rows on show stay as they are.
    searchMonsterlv_ = (searchMonsterlv_ + step + MONSTERLVMAX + 1) % (MONSTERLVMAX + 1);
    get<Label>("lab_lv").setText(searchMonsterlv_ == 0 ? textOf("queue_all") : textOf("prison_lv", {{"lv", searchMonsterlv_}}));
}

void WorldMapSearchController::refresh()
{
    get("kinds").setVisible(!showsMonsters_);
    get("panel_lv").setVisible(showsMonsters_);
    const auto found = showsMonsters_ ? nearbyMgr().getMonsterList() : nearbyMgr().getResourceList(nearbyMgr().getSearchType());
    get<Label>("lab_none").setText(textOf(showsMonsters_ ? "no_search_monster" : "no_search_resource"));
    get("lab_none").setVisible(found.empty());
    get<Label>("lab_tip").setText(found.empty() ? "" : textOf(showsMonsters_ ? "world_map_search_monster_tip" : "world_map_search_resource_tip"));
    std::vector<SearchEntry> entries;
    std::vector<BlockPtr> places;
    for (const NearbyMgr::Found& one : found) {
        // The size is read before the entry is added, so the first one gets number 1.
        entries.push_back({one, entries.size() + 1, [this](const NearbyMgr::Found& tapped) { goTo(tapped); }});
        places.push_back(std::make_shared<BlockData>(std::make_shared<tutorial::BlockDataPB>(*one.block)));
    }
    land_->show(places);
    list->show<SearchRow>(std::move(entries));
}

// The list has what the land leaves.
void WorldMapSearchController::spread()
{
    constexpr float belowTabs = 176, lowDisplay = 1050, highDisplay = 1300, foot = 112;
    const float display = engine::screen().size().height;
    // A display 1000 high gives the land 210 and lets the found places begin at 386; one of 1200
    // gives 300 and 476, one of 1400 gives 420 and 596.
    const float height = display < lowDisplay ? 210 : display > highDisplay ? 420 : 300;
    get("panel_land").setHeight(height);
    get("panel_found").setPlacement({.left = 0, .right = 0, .top = belowTabs + height, .bottom = foot});
}

// One sees the place before its window opens.
void WorldMapSearchController::goTo(const NearbyMgr::Found& found)
{
    const BlockPtr block = worldMapMgr().GetPointData(found.block->point());
    // A monster that was beaten after the search leaves a block with id 0. A tip says so instead
    // of a window about nothing. Where the map has no data the way goes on.
    if (isMonster(found) && block && block->GetBlockID() == 0)
        return ErrHandle::PopupTip({.content = textOf("monster_killed")});
    land_->goTo(Tile{found.block->point()});
    // The point is copied, because the found place is just a reference and may be gone when the
    // time is up. The timer is held in opening_, where the next tap puts its own.
    opening_ = engine::scheduler().after(NearbyLand::wayToPlace, [point = found.block->point()] { showTileWindow(point); });
}

void WorldMapSearchController::search()
{
    const auto home = worldMapMgr().GetCurrentCityPoint();
    if (!home)
        return;
    // The chosen level goes along with a search for monsters. The one for fields names no kind, as
    // refresh() picks the kind from the results.
    if (showsMonsters_)
        nearbyMgr().searchAroundMonster(*home, NearbyMgr::Asker::Player, searchMonsterlv_);
    else
        nearbyMgr().sendReqAroundResource(*home, NearbyMgr::Asker::Player);
    // Closed at once, so that a second tap can't ask again before the pause is announced.
    btn_search->setEnabled(false);
}

void WorldMapSearchController::showPause(int seconds)
{
    btn_search->setEnabled(seconds == 0);
    // With 25 seconds left the title gets "(25)" added, with 0 nothing.
    btn_search->setTitle(textOf("world_map_search_btn", {{"time", seconds == 0 ? "" : "(" + std::to_string(seconds) + ")"}}));
}

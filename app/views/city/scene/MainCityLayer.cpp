/*
 * Builds the city's scene and decides what a touch of a block opens. A touch comes to
 * btnGroundCheck, which handles empty blocks itself and passes standing buildings on to
 * openNormalBuilding; that one collects, explains, opens a screen or puts a ring of buttons round
 * the house. Both leave the tag in delayOpenPosTag_, which the delayed steps, the ring and the
 * camera's return read later. Openings that wait share timerKey_, so one at most is pending. The
 * widgets must be made before the buildings, and these before the helpers that work on them.
 */
#include "app/views/city/scene/MainCityLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/UIViewController.h"
#include "app/core/Chance.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Buildings.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/city/scene/CityJumps.h"
#include "app/views/city/scene/CityMonsters.h"
#include "app/views/city/scene/CityProps.h"
#include "app/views/city/scene/CityWallLayer.h"
#include "app/views/city/scene/CityWeather.h"
#include "app/views/city/scene/ReconstructionLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

using namespace std::chrono_literals;

namespace {

constexpr float headerHeight = 150;  // hides the upper part of the view
constexpr int startZoom = -5;        // steps
constexpr int startZoomLow = -16;    // on low displays, so that the gate can be seen
constexpr float lowDisplay = 1050;

constexpr int signsOrder = 10000;
constexpr int ringOrder = 10;  // over the buttons at the side
constexpr float ringMargin = 4;
constexpr int weatherOrder = 1023;

// Their screens open at a tap, without a ring of actions.
bool ifCanUpgrade(int kind)
{
    return kind == Build_Cate::Build_HeroCemetery || kind == Build_Cate::Build_GoblinShop || kind == Build_Cate::Build_Pray;
}

bool isInSpecialState(const BuildingItem& building)
{
    // The castle is left out, so it keeps its ring even while it is paralysed or slowed.
    return !Build_Cate::isCastle(building.GetObjectID()) && (building.isParalysed() || building.isSlowed());
}

// What must be there before the building can be used.
std::string conditionsOf(int kind, int level)
{
    // Without a list, or with an empty one, there is nothing to name and a general text has to do.
    const PairList* const conditions = BuildLT::GetBuildCond(kind, level);
    if (!conditions || conditions->empty())
        return textOf("needs_any_building");
    std::string lines;
    for (const auto& [id, count] : *conditions) {
        // One line for each condition that can be put into words. Trials are named for institutes
        // only; other ids are passed over.
        if (specialID::BuildingID.contains(id))
            lines += textOf("need_building_level", {{"name", DescriptionLT::GetName(id)}, {"level", std::int64_t(count)}}) + "\n";
        else if (specialID::PVEZoneID.contains(id) && functionCommon::getBuildCateIsInstitute(kind))
            lines += textOf("need_cross_trial_PVE",
                            {{"chapter", TrialsLogic::changeZoneIdToChapter(id)}, {"zoneNum", TrialsLogic::changeZoneIdToLvel(id)}}) +
                     "\n";
    }
    // A list that held nothing but ids passed over above leaves no lines, and a heading alone
    // would tell nothing.
    return lines.empty() ? textOf("tip_errdefine_3009") : textOf("conditions_title") + "\n" + lines;
}

void showWhyLocked(const BuildingItem& building)
{
    const int kind = building.GetObjectID();
    openWindow<SimpleTipWindow>({.title = DescriptionLT::GetName(kind), .content = conditionsOf(kind, building.lv())});
}

}

MainCityLayer::MainCityLayer(CityHost& host) : mainLayer_(host)
{
    setName("city");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    initWidget();
    initCity();
    // A display 1000 high is below 1050 and starts at step -16, one 1050 high at step -5.
    camera_->setMapScaleAndPosition(screen().size().height < lowDisplay ? startZoomLow : startZoom);
    if (!host.isMovie()) {
        // In the film these three stay null, so monsters() may be called only outside it. The last
        // two get the whole layer, whose ground, blocks and camera must therefore exist by now.
        props_ = std::make_unique<CityProps>(*ground_, *signs_, host, [this](auto open) { openSoon(std::move(open)); });
        monsters_ = std::make_unique<CityMonsters>(*this);
        jumps_ = std::make_unique<CityJumps>(*this);
        jumps_->showStart();
    }
    listenForEvents();
}

// Defined here, where the parts that the header only declares are complete types; unique_ptr can't
// delete them otherwise.
MainCityLayer::~MainCityLayer() = default;

void MainCityLayer::initWidget()
{
    scroll_ground = &add<ScrollView>();
    scroll_ground->setName("scroll_ground");
    scroll_ground->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_ground->setDirection(ScrollArea::Direction::Both);
    scroll_ground->setBounces(false);
    scroll_ground->setUpright(true);
    ground_ = &scroll_ground->setContent(loadLayout("changjing"));
    signs_ = &ground_->addChild(std::make_unique<Node>(), signsOrder);
    signs_->setName("signboards");
    weather_ = &addChild(std::make_unique<CityWeather>(), weatherOrder);

    // The wall has a callback of its own that goes straight to openNormalBuilding. btnGroundCheck
    // would only hand the wall's tag back to the wall's layer.
    blocks_ = std::make_unique<CityBlocks>(
        *ground_, *signs_, [this](int tag) { btnGroundCheck(tag); },
        [this] {
            gViewEvent.dispatchEvent(event_city_move_to_right_pos{.isWall = true});
            openNormalBuilding(CityBlocks::cityWallTag);
        });
    camera_ = std::make_unique<CityCamera>(*scroll_ground, headerHeight);
    life_ = std::make_unique<CityLife>(*this, *scroll_ground, mainLayer_.isMovie());
}

// Three kinds come a moment later, and only then the city begins to live.
void MainCityLayer::initCity()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    // Ids are kept over the delay, not pointers, and the building is looked up afresh when its
    // turn comes.
    std::vector<ObjectId> late;
    for (const BuildingItem* const building : city->all()) {
        const int kind = building->GetObjectID();
        if (kind == Build_Cate::Build_Pray || kind == Build_Cate::Build_GoblinShop || kind == Build_Cate::Build_Watchtower)
            late.push_back(building->id());
        else
            blocks_->addNewBuilding(building->id(), BuildingsLayer::Shown::Standing);
    }
    lateBuildings_ = scheduler().after(300ms, [this, late] {
        // Emptying the member tells onEnter that the late buildings are there. The local handle
        // lives until this function ends, so the running callback isn't dropped under its own
        // feet.
        const Listener done = std::move(lateBuildings_);
        for (const ObjectId building : late)
            blocks_->addNewBuilding(building, BuildingsLayer::Shown::Standing);
        // After the loop, so that the late buildings lose their status signs as well.
        if (mainLayer_.isMovie())
            blocks_->hideBuildingStatus();
        setCityState();
        weather_->addEffect();
        if (!mainLayer_.isMovie())
            hearLifeIn(5s);
    });
}

// A bird now and then, unless it rains; fires as long as they burn.
void MainCityLayer::hearLifeIn(Duration time)
{
    // Each call schedules the next, whether or not a sound was played, so the chain goes on while
    // the city is hidden and is heard again when it returns.
    nextSound_ = scheduler().after(time, [this] {
        constexpr auto fire = 9s;
        const bool burns = life_->isBurning();
        if (isRunning() && isShown() && (burns || !weather_->isRaining()))
            functionCommon::playSoundDeffectEx(burns ? "fires" : "birds");
        hearLifeIn(burns ? fire : std::chrono::seconds{drawNumber(15, 45)});
    });
}

void MainCityLayer::listenForEvents()
{
    keep(scroll_ground->dragged().connect([this, last = scroll_ground->offset().x]() mutable {
        // The last offset is brought up to date even while sunmove is off, or the rays would jump
        // when it is switched on. From 200 to 160 gives a way of 40.
        const float before = std::exchange(last, scroll_ground->offset().x);
        if (mainLayer_.sunmove)
            weather_->SunLineRotationBy(before - last);
    }));
    // The ring isn't part of the ground, so whatever shifts the ground on the display must place
    // it anew.
    for (Signal<>* const moved : {&scroll_ground->scrolled(), &scroll_ground->zoomed(), &screen().resized()})
        keep(moved->connect([this] { placeRing(); }));
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) { blocks_->updateBuildingData(event); }));
    keep(cityMgr().addObjectIDEventListener(cityMgr().GetObjectID(), cityMgr().GetPrivateID(), [this] { setCityState(); }));
    keep(scheduler().every(1s, [this] {
        if (isShown())
            blocks_->refreshSigns();
    }));
    keep(gViewEvent.addEventListener<event_enter_background>([this] { recordLocation(); }));
    keep(gViewEvent.addEventListener<event_navigation_controller_pop_to_root>([this] {
        if (glow_)
            glow_->remove();
        // The block may be unknown, as before the first touch, when the tag is still 0; then the
        // camera stays where it is.
        if (const CityBlocks::Block* const block = blocks_->find(delayOpenPosTag_))
            camera_->focusOnBack(block->place);
    }));
}

// While the world map is shown, the city is out of the tree.
void MainCityLayer::onEnter()
{
    // While the late buildings are awaited, their callback will start the weather; starting it
    // here would be too early.
    if (!lateBuildings_)
        weather_->addEffect();
}

void MainCityLayer::onExit()
{
    weather_->removeEffect();
    // The ring hangs on the host's node over the city, not on this layer, so it has to be closed
    // by hand.
    ReconstructionLayer::closeLayer();
    recordLocation();
}

void MainCityLayer::recordLocation()
{
    const bool isSeen = scroll_ground->height() > 0;  // a city that was made below a page has no size yet
    if (isSeen && !mainLayer_.isMovie())  // which moves the view by itself
        camera_->recordLocation();
}

void MainCityLayer::setCityState()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    const int state = city->GetCityBlockState();
    if (state == BlockState::MovieFired) {
        blocks_->hideBuildingStatus();
        life_->addSceneFireEx();
    }
    // Said for other states too, which is how the fires go out when the city has recovered.
    life_->setBurning(state == BlockState::MovieFired || state == BlockState::Fired);
}

void MainCityLayer::openSoon(std::function<void()> open)
{
    // A new opening takes the place of one still waiting.
    timerKey_ = scheduler().after(300ms, [this, open = std::move(open)] {
        // The member is emptied before open() runs, since that may well schedule another opening,
        // which must not end this one midway.
        const Listener done = std::move(timerKey_);
        open();
    });
}

void MainCityLayer::btnGroundCheck(int tag)
{
    const CityBlocks::Block& block = blocks_->at(tag);
    delayOpenPosTag_ = tag;
    functionCommon::setCurrentPostition(block.place);
    // A second touch within the 300 ms calls off what the first was about to open.
    timerKey_.end();

    if (!block.layer) {
        // A fixed place without a layer can't take a new building, so there is no list to show.
        if (CityBlocks::isFixed(tag))
            return;
        showGlow(block);
        return openSoon([this] { delayBlockCheck(); });
    }
    if (tag == CityBlocks::cityWallTag)
        return static_cast<CityWallLayer*>(block.layer)->cityWallTouchEvent();
    block.layer->buildingHighLight();
    if (!block.layer->isBuildFree())
        return openNormalBuilding(tag);
    // The waiting sign goes up before the request is sent, so that an answer finds it there.
    WaitingView::startWaiting_widget(block.layer);
    cityMgr().SpeedUpUpgradeByVip(block.layer->building());
}

void MainCityLayer::showGlow(const CityBlocks::Block& block)
{
    if (glow_)
        glow_->remove();
    // It takes the order of the block's button and thus lies among the buildings at the right
    // depth.
    Effect& glow = ground_->addChild(std::make_unique<Effect>("Glow_Map"), block.button->order());
    glow.setPosition(block.place);
    glow.loop();
    glow_ = glow;
}

void MainCityLayer::delayBlockCheck()
{
    WaitingView::starWaitingNoIndicator(300ms);
    camera_->focusOnPoint(functionCommon::getCurrentPostition());
    // The wanted building is taken out and set to 0, so it marks one list only and not the next
    // one opened for some other reason.
    mainLayer_.initNavigationController(MakerOf<NewBuildingWish, UIViewController>::make(
        {.isInner = CityBlocks::isInside(delayOpenPosTag_), .block = delayOpenPosTag_, .wanted = std::exchange(task_buildID_, 0)}));
}

void MainCityLayer::openNormalBuilding(int tag)
{
    const CityBlocks::Block& block = blocks_->at(tag);
    const BuildingItem* const building = block.layer ? ownCity().GetBuilding(block.layer->building()) : nullptr;
    // A building being rebuilt answers no touch, and neither does a block whose building is gone.
    if (!building || building->blockState() == BlockState::Rebuilding)
        return;
    delayOpenPosTag_ = tag;
    functionCommon::setCurrentPostition(block.place);
    const int kind = building->GetObjectID();
    if (building->blockState() == BlockState::BuildingLock)
        return showWhyLocked(*building);
    // Collecting goes before opening. With one piece less than GetGoldCount the touch goes on to
    // the ring, and a paralysed mine gives nothing.
    if (kind == Build_Cate::Build_Gold && !building->isParalysed() && building->GetResource(objectCateID::GOLD) >= WholeDefine::GetGoldCount)
        return cityMgr().sendGetBuildingResource(building->id());
    if (kind == Build_Cate::Build_Loggingfield && !building->isParalysed() && building->GetResource(objectCateID::FAIRY_WOOD) > 0)
        return cityMgr().sendGetFairyWood(building->id());
    // At level 0 even a shop gets the ring, as its screen has nothing to show before it stands.
    if (building->lv() > 0 && (ifCanUpgrade(kind) || isInSpecialState(*building))) {
        // Unlike openSoon alone, a further call doesn't start the wait again.
        if (!timerKey_)
            openSoon([id = building->id()] { functionCommon::openBuildingByOidPid(id); });
        return;
    }
    openRing(*building);
}

void MainCityLayer::openRing(const BuildingItem& building)
{
    Node* const above = mainLayer_.overCity();
    // createLayer gives nothing while another ring is alive; then that one stays as it is.
    auto ring = above ? ReconstructionLayer::createLayer(building.id(), mainLayer_) : nullptr;
    if (!ring)
        return;
    // The tag was set by openNormalBuilding, which has also made sure that this block has a layer.
    CityBlocks::Block& block = blocks_->at(delayOpenPosTag_);
    ringPlace_ = block.place;
    const Image& house = block.layer->picture();
    // The wall counts as having no roof, so its name isn't lifted by the height of its picture.
    roof_ = delayOpenPosTag_ == CityBlocks::cityWallTag ? 0 : house.box().top();
    // The new lamp goes on from the darkness of the old one, so changing from house to house
    // doesn't flash.
    const float darkness = lamp_ ? lamp_->opacity() : 0;  // the last ring may have closed just now
    if (lamp_)
        lamp_->end();
    lamp_ = ground_->addChild(std::make_unique<CityLamp>(*ground_, *blocks_, block), signsOrder + 1);
    lamp_->setOpacity(darkness);
    // The ring holds its own lamp, not the member, which may belong to the next ring by the time
    // this one leaves.
    ring->whenExited([lamp = lamp_] {
        if (lamp)
            lamp->goOut();
    });
    // Into the tree first: the ring can make room among its neighbours only once it has a parent.
    ring_ = above->addChild(std::move(ring), ringOrder);
    placeRing();
    // The zoom handed over is the present one, so the scale stays as the player left it.
    camera_->mapScaleTo(300ms, scroll_ground->zoom(), ringPlace_);
}

// It goes along with its building, as far as the bars leave room.
void MainCityLayer::placeRing()
{
    if (!ring_)
        return;
    const Rect view = worldBox();
    const Vec2 place = ground_->convertToWorld(ringPlace_);
    // The roof is measured as the distance between two converted points, so it follows the zoom:
    // 200 on the ground are 100 at half size. Of a view of 1000 by 1000 the ring may use 992 by
    // 842, without the margins and the header.
    ring_->standOver(place, ground_->convertToWorld(ringPlace_ + Vec2{0, roof_}).y - place.y,
                     {view.x + ringMargin, view.y + ringMargin, view.width - 2 * ringMargin, view.height - headerHeight - 2 * ringMargin});
}

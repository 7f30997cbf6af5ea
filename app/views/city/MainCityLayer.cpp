/*
 * Builds the player's city on a scrolling ground, keeps it in step with the city model and decides
 * what a tap does. initWidget makes one Block for each ground button, stored in buildingData_
 * under the button's tag; buildings, taps, camera jumps, previews and lessons find their place
 * through it. A tap or jump stores its tag in delayOpenPosTag_, which later steps read, and
 * timerKey_ holds an opening that still waits. Model events arrive in updateBuildingData and
 * setCityState, view events in the mapMove methods.
 */
#include "app/views/city/MainCityLayer.h"

#include "app/component/Guide.h"
#include "app/component/events/ArmyEvents.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/city/PlotLists.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/general/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Buildings.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/city/CityMonsters.h"
#include "app/views/city/CityPanels.h"
#include "app/views/city/CityProps.h"
#include "app/views/city/CityWallLayer.h"
#include "app/views/city/CityWeather.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Timeline.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>
#include <string_view>

using namespace std::chrono_literals;

namespace {

constexpr float headerHeight = 150;  // hides the upper part of the view
constexpr int startZoom = -5;        // steps

// signsOrder and ringOrder sort children of the ground, where the ring has to lie above the signs.
// weatherOrder sorts within this layer, beside the scroll view.
constexpr int signsOrder = 10000;
constexpr int ringOrder = 200000;
constexpr int weatherOrder = 1023;

// The camera's way through the first lessons: where each begins, and what it touches there.
struct GuidePlace {
    int guideID;
    int posTag;  // in sight while this guide is the first unfinished one
    int step;    // which points at the target
    int target;  // a block, or a monster
};
// The order counts: addGuide sends the camera to the first entry whose guide is unfinished. A
// target that is no tag in buildingData_ is taken for a monster with a panel on the ground.
constexpr GuidePlace guidePlaces[]{
    {guideID::op_UnlockBeiFeng, 2004, 8, 31000},         {guideID::op_BuildFarm, 2003, 5, 2003},
    {guideID::op_BuildBarrack, 1012, 5, 1012},           {guideID::op_ProductTroop, 1012, 4, 1012},
    {guideID::op_UpgradeCastle, 1014, 7, 1014},          {guideID::op_UnlockCityMonsterII, 1020, 5, 31001},
    {guideID::op_ResearchTechnology, 1011, 6, 1011},
};
constexpr int technologyMoveStep = 4;

CityMgr& cityMgr()
{
    return gModuleMgr.sharedMgr<CityMgr>();
}

// Null both without a city and for a building the model doesn't hold, so one check by the caller
// covers both.
const BuildingItem* itemOf(ObjectId building)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    return city ? city->GetBuilding(building) : nullptr;
}

// Their screens open at a tap, without a ring of actions.
bool ifCanUpgrade(int kind)
{
    return kind == Build_Cate::Build_HeroCemetery || kind == Build_Cate::Build_GoblinShop || kind == Build_Cate::Build_Pray;
}

// The castle is left out: even paralysed or slowed it doesn't skip the ring on this account.
bool isInSpecialState(const BuildingItem& building)
{
    return !Build_Cate::isCastle(building.GetObjectID()) && (building.isParalysed() || building.isSlowed());
}

}

// The order of the steps matters. initWidget makes the scroll view, ground and signs that the
// camera, the life and the props are given; addGuide moves the camera and hands out callbacks to
// monsters_, so it follows both. A movie has no props, monsters or lessons. The events come last,
// when the parts they reach are in place.
MainCityLayer::MainCityLayer(CityHost& host) : mainLayer_(host)
{
    setName("city");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    initWidget();
    camera_ = std::make_unique<CityCamera>(*scroll_ground, headerHeight);
    life_ = std::make_unique<CityLife>(*this, *scroll_ground, host.isMovie());
    initCity();
    camera_->setMapScaleAndPosition(startZoom);
    if (!host.isMovie()) {
        props_ = std::make_unique<CityProps>(*ground_, *signs_, host, [this](auto open) { openSoon(std::move(open)); });
        monsters_ = std::make_unique<CityMonsters>(*this);
        addGuide();
    }
    listenForEvents();
}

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
    weather_ = &addChild(std::make_unique<CityWeather>(), weatherOrder);

    for (int number = 1; number <= blockNum; ++number) {
        // Buttons are named by number, but buildingData_ is keyed by tag; tagOfButton leads from
        // one to the other.
        auto& button = ground_->get<Button>("btn_ground_" + std::to_string(number));
        button.setSwallows(false);
        const int tag = button.tag();
        button.onTap([this, tag] { btnGroundCheck(tag); });
        // One order below its button, so the sign of a free place lies directly beneath it.
        Image& free = ground_->addChild(std::make_unique<Image>("place_free"), button.order() - 1);
        button.setVisible(true);  // or it has no place
        free.setPosition(button.position());
        buildingData_[tag] = {.button = &button, .free = &free, .place = button.position()};
        // The button at prayTag stays hidden until addNewBuilding puts the building there.
        button.setVisible(tag != prayTag);
    }
    // Nothing can be chosen for these three, so they don't show the free sign even while empty;
    // showFree keeps to the same rule.
    for (const int tag : {castleTag, prayTag, cityWallTag})
        buildingData_[tag].free->setVisible(false);
}

// Three kinds come a moment later, and only then the city begins to live.
void MainCityLayer::initCity()
{
    showWalls();
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    // Ids are kept and not pointers: a building may be gone after the delay, and addNewBuilding
    // looks it up again and skips it then.
    std::vector<ObjectId> late;
    for (const BuildingItem* const building : city->all()) {
        const int kind = building->GetObjectID();
        if (kind == Build_Cate::Build_Pray || kind == Build_Cate::Build_GoblinShop || kind == Build_Cate::Build_Watchtower)
            late.push_back(building->id());
        else
            addNewBuilding(building->id(), BuildingsLayer::Shown::Standing);
    }
    lateBuildings_ = scheduler().after(300ms, [this, late] {
        // Moving the handle out empties lateBuildings_, which onEnter takes as the sign that the
        // start is over, while the local keeps the handle until this function ends.
        const Listener done = std::move(lateBuildings_);
        for (const ObjectId building : late)
            addNewBuilding(building, BuildingsLayer::Shown::Standing);
        // Runs after the late buildings are in place, because in the movie state it hides the
        // signs of the layers that stand at that moment.
        setCityState();
        addEffect();
    });
}

void MainCityLayer::listenForEvents()
{
    // `last` lives on in the lambda between calls: a drag from offset 100 to 130 turns the sun
    // line by -30. It is updated even while sunmove is off, so switching that on causes no jump.
    keep(scroll_ground->dragged().connect([this, last = scroll_ground->offset().x]() mutable {
        const float way = last - scroll_ground->offset().x;
        last = scroll_ground->offset().x;
        if (mainLayer_.sunmove)
            weather_->SunLineRotationBy(way);
    }));
    keep(cityMgr().addModuleEventListener([this](const CityEvent& event) { updateBuildingData(event); }));
    keep(cityMgr().addObjectIDEventListener(cityMgr().GetObjectID(), cityMgr().GetPrivateID(), [this] { setCityState(); }));
    keep(scheduler().every(1s, [this] { refreshSigns(); }));

    keep(gViewEvent.addEventListener<event_enter_background>([this] { camera_->recordLocation(); }));
    // On the way back from a screen the camera returns to the block used last. Before any tap or
    // jump the tag may belong to no block, hence the search.
    keep(gViewEvent.addEventListener<event_navigation_controller_pop_to_root>([this] {
        if (const auto block = buildingData_.find(delayOpenPosTag_); block != buildingData_.end())
            camera_->focusOnBack(block->second.place);
    }));
    keep(gViewEvent.addEventListener<event_city_move_to_empty_block>(
        [this](const event_city_move_to_empty_block& event) { mapMoveToEmptyBlock(event.isInside, event.buildID); }));
    keep(gViewEvent.addEventListener<event_city_move_to_buildpos>(
        [this](const event_city_move_to_buildpos& event) { mapMoveToBuildBlock(event); }));
    keep(gViewEvent.addEventListener<event_city_move_to_rebuildpos>(
        [this](const event_city_move_to_rebuildpos& event) { mapMoveToReBuildBlock(event.buildingID); }));
    keep(gViewEvent.addEventListener<event_city_move_to_right_pos>(
        [this](const event_city_move_to_right_pos& event) { mapMoveToRightPos(event.isWall, event.pos); }));
    keep(gViewEvent.addEventListener<event_build_preview>([this](const event_build_preview& event) { previewBuildFun(event); }));
    keep(gViewEvent.addEventListener<event_cancel_preview>([this] { cancelPreviewFun(); }));
    keep(gViewEvent.addEventListener<event_add_point_guide_army>([this] { isNeedGuideArmy_ = true; }));
    keep(gViewEvent.addEventListener<event_guide>([this](const event_guide& event) { guideHasCome(event); }));
}

// While the world map is shown, the city is out of the tree.
void MainCityLayer::onEnter()
{
    // While the late buildings are still awaited their timer will call addEffect itself, so it
    // isn't called here as well.
    if (!lateBuildings_)
        addEffect();
}

void MainCityLayer::onExit()
{
    removeEffect();
    gViewEvent.dispatchEvent(event_kill_scheduler{});
    // The place is stored on leaving, as it is when the app goes to the background.
    camera_->recordLocation();
}

void MainCityLayer::addEffect()
{
    weather_->addEffect();
}

void MainCityLayer::removeEffect()
{
    weather_->removeEffect();
}

// --- what stands where

void MainCityLayer::addNewBuilding(ObjectId building, BuildingsLayer::Shown shown)
{
    const BuildingItem* const item = itemOf(building);
    const auto found = item ? buildingData_.find(item->tag()) : buildingData_.end();
    // Nothing happens for an unknown building, an unknown tag or a block already taken, so a
    // repeated ADD can't put a second layer on the block.
    if (found == buildingData_.end() || found->second.layer)
        return;
    Block& block = found->second;
    std::unique_ptr<BuildingsLayer> layer;
    // btnGroundCheck casts the layer at cityWallTag to CityWallLayer without a check, so no other
    // type may be put on that block.
    if (found->first == cityWallTag)
        layer = std::make_unique<CityWallLayer>(building, *this);
    else
        layer = std::make_unique<BuildingsLayer>(building, shown);
    block.layer = &ground_->addChild(std::move(layer), block.button->order());
    block.layer->setPosition(block.place);
    // The signs leave the layer for a common node above the buildings, or a neighbour in front
    // could cover them. They keep the block's place and order there.
    signs_->addChild(block.layer->takeSigns(), block.button->order()).setPosition(block.place);
    if (found->first == prayTag)
        block.button->setVisible(true);
    showFree(block);
}

// The ground inside and the walls are those of the people who live here. The pieces stand between the buildings.
void MainCityLayer::showWalls()
{
    // The race is the index: 0 loads "changjing_walls_human", 3 "changjing_walls_academy". A race
    // outside 0 to 5 makes `at` throw. Without a city 0 is used.
    static constexpr std::array<std::string_view, 6> peoples{"human", "orc", "elf", "academy", "dwarf", "undead"};
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const int race = city ? BuildingLogic::GetRace(*city) : 0;
    // Any event of the castle leads here, and mostly the people stay the same; then the pieces are
    // left alone.
    if (race == race_)
        return;
    race_ = race;
    for (Image* const piece : walls_)
        piece->remove();
    walls_.clear();
    const NodePtr<> layout = loadLayout("changjing_walls_" + std::string{peoples.at(std::size_t(race))});
    // Each pass detaches the first child, so the list shrinks until it is empty; going through it
    // with an iterator would break as the pieces leave.
    while (!layout->children().empty()) {
        NodePtr<> piece = layout->children().front()->detach();
        // Read before addChild, since the piece is moved away in that call.
        const int order = piece->order();
        // The cast isn't checked: the top nodes of a walls layout must be images, because the wall
        // lights them up by their frames.
        walls_.push_back(static_cast<Image*>(&ground_->addChild(std::move(piece), order)));
    }
}

void MainCityLayer::showFree(Block& block)
{
    const int tag = block.button->tag();
    block.free->setVisible(!block.layer && !block.isHeld && tag != castleTag && tag != prayTag && tag != cityWallTag);
}

// While a block is held its button is hidden, so it can't be tapped, and its free sign goes too.
// Releasing shows the button again and lets showFree decide about the sign.
void MainCityLayer::setHeld(int tag, bool isHeld)
{
    const auto found = buildingData_.find(tag);
    if (found == buildingData_.end())
        return;
    found->second.isHeld = isHeld;
    found->second.button->setVisible(!isHeld);
    showFree(found->second);
}

// Searches the layers of the blocks. A preview isn't entered there, so it can't be mistaken for a
// real building.
MainCityLayer::Block* MainCityLayer::blockOf(ObjectId building)
{
    for (auto& [tag, block] : buildingData_)
        if (block.layer && block.layer->building() == building)
            return &block;
    return nullptr;
}

void MainCityLayer::updateBuildingData(const CityEvent& event)
{
    // Stands before the returns below, because a change of the castle can change the people and
    // with them walls and ground, whatever the type of the event.
    if (Build_Cate::isCastle(event.building.ObjectID))
        showWalls();
    // A new building has no layer yet, so it has to be handled before the search, which would end
    // the method.
    if (event.type == OperateType::ADD)
        return addNewBuilding(event.building, BuildingsLayer::Shown::Added);
    Block* const block = blockOf(event.building);
    if (!block)
        return;
    if (event.type == OperateType::CHANGE) {
        block->layer->changeState();
    } else if (event.type == OperateType::REMOVE) {
        // The block lets go of the layer before its end is played, so it counts as empty at once
        // and can take a new building.
        std::exchange(block->layer, nullptr)->eventDestroy();
        showFree(*block);
    }
}

void MainCityLayer::refreshSigns()
{
    if (!isShown())
        return;
    for (auto& [tag, block] : buildingData_)
        if (block.layer)
            block.layer->refreshSigns();
}

void MainCityLayer::setCityState()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    const int state = city->GetCityBlockState();
    const bool isMovie = state == BlockState::MovieFired;
    // The movie state hides the signs of the buildings and adds its own fires to the scene; both
    // this state and Fired set the city burning, and any other state puts that out.
    if (isMovie) {
        for (auto& [tag, block] : buildingData_)
            if (block.layer)
                block.layer->hideBuildingStatus();
        life_->addSceneFireEx();
    }
    life_->setBurning(isMovie || state == BlockState::Fired);
}

void MainCityLayer::setBuildingFired(int firedType)
{
    using Waves = std::vector<std::vector<int>>;  // of ground buttons
    static const Waves first{{44}, {45, 23}, {29, 30}, {27, 33}};
    static const Waves second{{32}, {37, 38}, {39, 36, 41}, {24}, {11, 12, 13, 14}};
    // Shared out evenly: the four waves of the first list come one a second, the five of the
    // second every 800 ms. One more beat after the last wave ends the timer.
    constexpr Duration whole = 4s;
    const Waves& waves = firedType == 1 ? first : second;
    bFiredHander_ = scheduler().every(whole / int(waves.size()), [this, &waves, next = std::size_t{0}]() mutable {
        if (next == waves.size())
            return bFiredHander_.end();
        // The lists hold button numbers, not tags, and blocks without a building are passed over.
        for (const int number : waves[next++])
            if (BuildingsLayer* const layer = buildingData_.at(tagOfButton(number)).layer)
                layer->eventFire();
    });
}

int MainCityLayer::tagOfButton(int number) const
{
    return ground_->get("btn_ground_" + std::to_string(number)).tag();
}

// --- taps

void MainCityLayer::openSoon(std::function<void()> open)
{
    // One opening waits at a time; a new one takes the place of the old.
    timerKey_ = scheduler().after(300ms, [this, open = std::move(open)] {
        // Emptied before open runs, so that open can start another wait, and so that
        // openNormalBuilding, which tests timerKey_, doesn't see one that is already over.
        const Listener done = std::move(timerKey_);
        open();
    });
}

void MainCityLayer::btnGroundCheck(int tag)
{
    Block& block = buildingData_.at(tag);
    // The tag and position are stored first because the delayed steps read them after this method
    // has returned. Ending the timer drops the opening of an earlier tap. An unknown tag throws in
    // the line above.
    delayOpenPosTag_ = tag;
    functionCommon::setCurrentPostition(block.place);
    timerKey_.end();
    if (guideHand_)
        guideHand_->remove();

    if (!block.layer) {
        if (tag == castleTag || tag == prayTag || tag == cityWallTag)
            return;
        // The glow marks just one block, so the former goes before the new one is made.
        if (glow_)
            glow_->remove();
        Effect& glow = ground_->addChild(std::make_unique<Effect>("Glow_Map"), block.button->order());
        glow.setPosition(block.place);
        glow.loop();
        glow_ = glow;
        return openSoon([this] { delayBlockCheck(); });
    }
    if (tag == cityWallTag)
        return static_cast<CityWallLayer*>(block.layer)->cityWallTouchEvent();
    block.layer->buildingHighLight();
    // In this state the tap is spent on the speed-up: the request is sent, the layer waits, and
    // neither ring nor screen opens.
    if (block.layer->isBuildFree()) {
        WaitingView::startWaiting_widget(block.layer);
        cityMgr().SpeedUpUpgradeByVip(block.layer->building());
        return;
    }
    openNormalBuilding();
}

void MainCityLayer::delayBlockCheck()
{
    if (!CityPanels::showBuildingList)
        return;
    WaitingView::starWaitingNoIndicator(300ms);
    camera_->focusOnPoint(functionCommon::getCurrentPostition());
    // The wanted kind is good for one list: exchange sets it to 0, so a later tap on another block
    // opens the list without it.
    CityPanels::showBuildingList(isInside(delayOpenPosTag_), delayOpenPosTag_, std::exchange(task_buildID_, 0), mainLayer_);
}

void MainCityLayer::openWall()
{
    // The wall opens after a delay in which another block may have been tapped, so the tag is set
    // again.
    delayOpenPosTag_ = cityWallTag;
    openNormalBuilding();
}

void MainCityLayer::openNormalBuilding()
{
    // A layer whose building has left the model, or a block without one, opens nothing.
    const Block& block = buildingData_.at(delayOpenPosTag_);
    const BuildingItem* const building = block.layer ? itemOf(block.layer->building()) : nullptr;
    if (!building)
        return;
    const int kind = building->GetObjectID();
    // The cases go from the strongest down: a locked building explains itself, one being rebuilt
    // does nothing, then resources are collected, and only after that a screen or the ring opens.
    if (building->blockState() == BlockState::BuildingLock)
        return showWhyLocked(*building);
    if (building->blockState() == BlockState::Rebuilding)
        return;
    // A tap collects gold only from GetGoldCount upwards, while fairy wood is collected from any
    // amount above 0. Below that the tap goes on to the cases that follow.
    if (kind == Build_Cate::Build_Gold && building->GetResource(objectCateID::GOLD) >= WholeDefine::GetGoldCount)
        return cityMgr().sendGetBuildingResource(building->id());
    if (kind == Build_Cate::Build_Loggingfield && building->GetResource(objectCateID::FAIRY_WOOD) > 0)
        return cityMgr().sendGetFairyWood(building->id());
    // At level 0 even these kinds get the ring. An opening that already waits isn't started over,
    // and the lambda takes the id, as the pointer may not outlast the delay.
    if (building->lv() > 0 && (ifCanUpgrade(kind) || isInSpecialState(*building))) {
        if (!timerKey_)
            openSoon([id = building->id()] { functionCommon::openBuildingByOidPid(id); });
        return;
    }
    openRing(*building);
}

void MainCityLayer::openRing(const BuildingItem& building)
{
    // Without a maker of rings the building's own screen opens instead.
    if (!CityPanels::makeRing)
        return functionCommon::openBuildingByOidPid(building.id());
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    const int kind = building.GetObjectID();
    NodePtr<> ring = CityPanels::makeRing({.building = building.id(),
                                           .posTag = delayOpenPosTag_,
                                           .targetID = ifCanRebuild(building),
                                           .racetype = BuildingLogic::GetRace(city),
                                           .isMainCity = Build_Cate::isCastle(kind),
                                           .isMaxLevel = building.lv() >= BuildLT::GetBuildingMaxLevel(kind)},
                                          mainLayer_);
    if (!ring)
        return;
    const Vec2 place = buildingData_.at(delayOpenPosTag_).place;
    Node& shown = ground_->addChild(std::move(ring), ringOrder);
    shown.setPosition(place);
    reconstructionLayer_ = shown;
    // The present zoom is passed on, so the camera moves to the building without coming nearer.
    camera_->mapScaleTo(300ms, scroll_ground->zoom(), place);

    const auto& jump = gModuleMgr.sharedMgr<PlayerMgr>().getMoveToBlock();
    // The hand appears only if an event has asked for it, the task leads by the hand and it is
    // about technology; it then points at the ring's "btn_detail_new", if there is one.
    if (isNeedGuideArmy_ && jump.mark == 2 && jump.kind == EmpireTaskKinds::technology)
        if (Node* const train = shown.find("btn_detail_new"))
            guide().pointAt(*train);
}

// What must be there before the building can be used.
void MainCityLayer::showWhyLocked(const BuildingItem& building)
{
    const int kind = building.GetObjectID();
    std::string lines;
    // Required buildings are listed with their level, trial zones only for institutes, and other
    // conditions are passed over. If no line results, a general text is shown instead.
    if (const PairList* const cond = BuildLT::GetBuildCond(kind, building.lv()))
        for (const auto& [id, count] : *cond) {
            if (specialID::BuildingID.contains(id))
                lines += textOf("need_building_level", {{"name", DescriptionLT::GetName(id)}, {"level", std::int64_t(count)}}) + "\n";
            else if (specialID::PVEZoneID.contains(id) && functionCommon::getBuildCateIsInstitute(kind))
                lines += textOf("need_cross_trial_PVE", {{"chapter", TrialsLogic::changeZoneIdToChapter(id)},
                                                         {"zoneNum", TrialsLogic::changeZoneIdToLvel(id)}}) + "\n";
        }
    functionCommon::addWidgetToCurWindow(std::make_unique<SimpleTipWindow>(TipWindow{
        .title = DescriptionLT::GetName(kind),
        .content = lines.empty() ? textOf("tip_errdefine_3009")
                                 : textOf("hero_active_skill_unlock", {{"name", ""}, {"level", ""}}) + "\n" + lines}));
}

int MainCityLayer::ifCanRebuild(const BuildingItem& building) const
{
    const int race = BuildingLogic::GetRace(*cityMgr().GetCurrentCityItem());
    const RebuildRow* const row = BuildLT::GetIsRebuild(building.GetObjectID(), building.lv(), race);
    // The kind it can turn into, or 0 for none. With a row for level 10, a building of level 9
    // gives 0 and one of level 10 gives the row's targetID.
    return row && building.lv() >= row->Lv ? row->targetID : 0;
}

// --- where others want the camera

void MainCityLayer::mapMoveToTag(int tag)
{
    // The tag is stored as well as looked at, so a later openNormalBuilding or the return from a
    // screen refers to this block. An unknown tag leaves both as they were.
    const auto block = buildingData_.find(tag);
    if (block == buildingData_.end())
        return;
    delayOpenPosTag_ = tag;
    camera_->lookAt(block->second.place);
}

int MainCityLayer::emptyBlock(bool isInside, int kind) const
{
    const auto fits = [&](int number) {
        const int tag = tagOfButton(number);
        const Block& block = buildingData_.at(tag);
        return !block.layer && MainCityLayer::isInside(tag) == isInside && tag != castleTag && tag != prayTag &&
               tag != cityWallTag && monsters_->isLockByBlock(tag);
    };
    // If the kind has a list of plots, only these are tried, in their order, and a list without a
    // fitting plot gives 0. Only for an empty list are all buttons tried from 1 upwards.
    const auto& preferred = plotList(kind);
    for (const int number : preferred)
        if (fits(number))
            return tagOfButton(number);
    for (int number = 1; preferred.empty() && number <= blockNum; ++number)
        if (fits(number))
            return tagOfButton(number);
    return 0;
}

void MainCityLayer::mapMoveToEmptyBlock(bool isInside, int kind)
{
    // Stored before the tap below, whose delayed list passes it on as the kind the task wants.
    task_buildID_ = kind;
    const int tag = emptyBlock(isInside, kind);
    if (!tag) {
        const auto hint = monsters_->setStringGoToPanel(isInside);
        const std::string text = textOf(isInside ? "tip_no_empty_block_inside" : "tip_no_empty_block_outside");
        functionCommon::addWidgetToCurWindow(std::make_unique<SimpleTipWindow>(
            TipWindow{.content = hint.text.empty() ? text : text + "\n" + hint.text,
                      .btnTitle = hint.button,
                      .callback = [this, isInside] { monsters_->noBlockToPanel(isInside); }}));
        return;
    }
    btnGroundCheck(tag);
    mapMoveToTag(tag);
    // A task that leads by the hand lets the player touch the place himself.
    if (gModuleMgr.sharedMgr<PlayerMgr>().getMoveToBlock().mark != 2)
        return;
    // The tap above has already set the timer for the building list. It is ended so that the list
    // waits for the player's own tap; task_buildID_ stays set for that.
    timerKey_.end();
    pointAt(*buildingData_.at(tag).button);
}

void MainCityLayer::pointAt(Node& target)
{
    // Removes the former hand first, so that there is one at a time.
    if (guideHand_)
        guideHand_->remove();
    guideHand_ = guide().pointAt(target);
}

void MainCityLayer::mapMoveToBuildBlock(const event_city_move_to_buildpos& event)
{
    Block* const block = blockOf(event.buildingID);
    if (!block)
        return;
    const int tag = block->button->tag();
    // Coming from a resource, the screen opens at once, without the tap and its ring.
    if (event.isFromResource) {
        mapMoveToTag(tag);
        return functionCommon::openBuildingByOidPid(event.buildingID);
    }
    // Sent before the tap or the hand, so that a ring still open elsewhere can close.
    gViewEvent.dispatchEvent(event_close_reconstructionlayer{});
    if (gModuleMgr.sharedMgr<PlayerMgr>().getMoveToBlock().mark == 2) {
        mapMoveToTag(tag);
        return pointAt(*block->button);
    }
    btnGroundCheck(tag);
    isNeedGuideArmy_ = false;
}

void MainCityLayer::mapMoveToReBuildBlock(ObjectId building)
{
    Block* const block = blockOf(building);
    if (!block)
        return;
    mapMoveToTag(block->button->tag());
    // btnGroundCheck is passed by here, with its highlight and speed-up, so the position it would
    // store has to be set by hand; mapMoveToTag stores just the tag.
    functionCommon::setCurrentPostition(block->place);
    openNormalBuilding();
}

void MainCityLayer::mapMoveToRightPos(bool isWall, std::optional<Vec2> point)
{
    // For the wall the point is ignored; elsewhere a missing one means the position stored last.
    if (!isWall)
        return camera_->focusOnPoint(point.value_or(functionCommon::getCurrentPostition()));
    functionCommon::setCurrentPostition(buildingData_.at(cityWallTag).place);
    mapMoveToTag(cityWallTag);
}

// It stands apart from what the block holds, so that whatever the host builds there meanwhile is seen afterwards.
void MainCityLayer::previewBuildFun(const event_build_preview& event)
{
    const auto found = buildingData_.find(event.pos);
    if (found == buildingData_.end())
        return;
    // Ends a former preview and shows again the layer it had hidden. An unknown position has
    // returned before this and leaves the former preview standing.
    cancelPreviewFun();
    const Block& block = found->second;
    BuildingsLayer& preview = ground_->addChild(
        std::make_unique<BuildingsLayer>(ObjectId{event.buildID, 0}, BuildingsLayer::Shown::Preview), block.button->order());
    preview.setPosition(block.place);
    preview_ = preview;
    // Only a rebuilding hides what stands on the block; cancelPreviewFun shows it again.
    if (event.isReconstruction && block.layer) {
        hidden_ = block.layer;
        hidden_->setVisible(false);
    }
}

void MainCityLayer::cancelPreviewFun()
{
    if (preview_)
        preview_->remove();
    // Both references are emptied, so cancelling twice does no harm.
    preview_ = {};
    if (BuildingsLayer* const hidden = std::exchange(hidden_, nullptr))
        hidden->setVisible(true);
}

// --- the tutorial

void MainCityLayer::addGuide()
{
    int first = 0;
    for (const GuidePlace& place : guidePlaces) {
        if (guide().GuideIsFinish(place.guideID))
            continue;
        // Keeps the place of the first unfinished lesson. The loop goes on, because the later
        // lessons need their targets set as well.
        if (!first)
            first = place.posTag;
        // The callback holds a reference to the entry in buildingData_, so entries must not be
        // removed while the guide may still call it.
        if (const auto block = buildingData_.find(place.target); block != buildingData_.end())
            guide().SetGuideWidget(place.guideID, place.step, *block->second.button, [this, &block = *block] {
                camera_->focusOnPoint(block.second.place);
                btnGroundCheck(block.first);
            });
        else
            guide().SetGuideWidget(place.guideID, place.step, ground_->get("panel_" + std::to_string(place.target)),
                                   [this, monster = place.target] { monsters_->btnAttackMonster(monster); });
    }
    if (first)
        mapMoveToTag(first);
    else
        camera_->setLocation(buildingData_[castleTag].place);
}

void MainCityLayer::guideHasCome(const event_guide& event)
{
    // The end of a lesson brings the next place into sight: after op_UpgradeCastle it is 1020,
    // where op_UnlockCityMonsterII begins. op_ResearchTechnology moves the camera at its step 4,
    // ahead of step 6, which points at the target.
    if (event.finish && event.guideID == guideID::op_BuildFarm)
        mapMoveToTag(1012);
    else if (event.finish && event.guideID == guideID::op_ProductTroop)
        mapMoveToTag(castleTag);
    else if (event.finish && event.guideID == guideID::op_UpgradeCastle)
        mapMoveToTag(1020);
    else if (event.move && event.guideID == guideID::op_ResearchTechnology && event.step == technologyMoveStep)
        mapMoveToTag(1011);
}

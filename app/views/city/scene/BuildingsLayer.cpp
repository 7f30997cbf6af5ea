/*
 * Draws one city building and keeps it in step with its record. changeState() compares the record
 * with the level shown, changes the picture if needed, and drives a state machine whose handlers
 * put up scaffolds, lock or remove the building. refreshSigns() separately works out what stands
 * over the roof: first the countdown, then the production bar, then one sign, since the later ones
 * depend on the countdown. Optional nodes are held by NodeRef members, which also serve as flags
 * for whether they are shown. Managers and view events trigger the sign updates through listeners
 * that the constructor registers.
 */
#include "app/views/city/scene/BuildingsLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Buildings.h"
#include "app/util/NodeEffects.h"
#include "app/util/Sounds.h"
#include "app/views/city/ProductScheduleLayer.h"
#include "app/views/city/scene/CityPeople.h"
#include "app/views/city/scene/CitySign.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Figure.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <map>

using namespace std::chrono_literals;

namespace {

// What stands on the roof is measured from the middle of the place. The castle is larger than the others.
constexpr Vec2 levelPlace{27, -44};
constexpr Vec2 castleLevelPlace{0, -64};
// Small and a little faint, or thirty of them would hide the houses.
constexpr float levelSize = 0.8f, levelOpacity = 0.8f;
constexpr float countdownHeight = 62;
constexpr Vec2 signPlace{-20, 18};  // over its own house, clear of the level of the one behind
constexpr float countdownRoom = 58;
constexpr Vec2 snorePlace{46, 26};

// The map lives inside the function, so it is built on first use. A BuildingWaits that is a global
// in another source file can therefore register before this file's own globals are set up.
std::multimap<int, std::function<bool()>>& waitingKinds()
{
    static std::multimap<int, std::function<bool()>> all;
    return all;
}

// One reason that holds is enough, and the rest aren't asked then. A kind with no entry gives an
// empty range and so false.
bool waits(int kind)
{
    const auto [first, last] = waitingKinds().equal_range(kind);
    return std::any_of(first, last, [](const auto& waiting) { return waiting.second(); });
}

CitySign lookOf(BuildingSign sign)
{
    switch (sign) {
    case BuildingSign::Free: return {.text = textOf("btn_title_free")};
    case BuildingSign::Wounded: return {.picture = "icon_hospitall"};
    case BuildingSign::Research: return {.picture = "sign_book_open_page_variant"};
    case BuildingSign::Training: return {.picture = "sign_sword"};
    case BuildingSign::Recruit: return {.picture = "crest"};
    case BuildingSign::FairyWood: return {.picture = "resource_wood"};
    case BuildingSign::Gold: return {.picture = "resource_gold"};
    case BuildingSign::Alliance: return {.picture = "sign_account_multiple", .isQuiet = true};
    case BuildingSign::Gift: return {.picture = "sign_gift"};
    case BuildingSign::None: break;
    }
    return {};
}

// Everybody who works here is of the city's own people.
void dress(Node& crowd)
{
    const std::string people{cityPeople()};
    if (people == "human")
        return;
    for (const NodePtr<>& each : crowd.children())
        if (auto* const figure = dynamic_cast<Figure*>(each.get())) {
            // The action is read before the figure is exchanged, so that the new one can go on
            // with it. A figure whose name starts with "woman" becomes the people's "_mage", any
            // other its "_infantry".
            const std::string action = figure->action();
            figure->setFigure(people + (figure->figure().starts_with("woman") ? "_mage" : "_infantry"));
            figure->play(action);
        }
}

// A layout at the middle of the place, or so far above it.
Node& stand(Node& parent, const std::string& layout, float height = 0)
{
    // The point between parent and layout lets a caller move the whole thing with setPosition()
    // while the layout stays centred on it.
    Node& point = parent.add<Node>();
    point.setPosition({0, height});
    point.addChild(loadLayout(layout)).setPlacement({.middleX = true, .middleY = true});
    if (Node* const crowd = point.find("renwu"))
        dress(*crowd);
    return point;
}

// The factory is called only when nothing is shown, so callers may ask again and again without
// stacking copies.
template <class Make>
void showOnce(NodeRef<>& shown, Make make)
{
    if (!shown)
        shown = NodeRef<>(make());
}

// The reference isn't reset here after remove(): the next call goes by whether it still reads as
// set.
template <class Make>
void showIf(bool isWanted, NodeRef<>& shown, Make make)
{
    if (isWanted)
        showOnce(shown, make);
    else if (shown)
        shown->remove();
}

}

// Needs a picture that already has its frame, so it comes after setPicture(). A frame of 200 by
// 160 with its foot at 100, 120 gets the anchor 0.5, 0.75.
void standOnFoot(Image& picture)
{
    const Frame& frame = *picture.frame();
    picture.setAnchor({frame.foot.x / frame.size.width, frame.foot.y / frame.size.height});
}

// Nothing takes the callback out again, so whatever it captures must last as long as the program.
// The BuildingWaits object itself holds nothing.
BuildingWaits::BuildingWaits(int kind, std::function<bool()> waits)
{
    waitingKinds().emplace(kind, std::move(waits));
}

// The state "isbuilding" can be entered only from "none" or "normal", whereas the other events are
// accepted from any state. Builders' places are kept for later, when work starts.
BuildingsLayer::BuildingsLayer(ObjectId building, Shown shown, std::vector<Vec2> workPlaces)
    : buildID_(building),
      workPlaces_(std::move(workPlaces)),
      fsm_("building " + std::to_string(building.ObjectID), "none",
           {{"reset", {StateMachine::any}, "normal"},
            {"lock", {StateMachine::any}, "islocking"},
            {"build", {"none", "normal"}, "isbuilding"},
            {"demolish", {StateMachine::any}, "demolishing"},
            {"destroy", {StateMachine::any}, "none"}}),
      building_(&add<Image>())
{
    Node& signs = add<Node>();
    signs_ = signs;
    level_ = &signs.add<Image>();
    level_->setPosition(Build_Cate::isCastle(buildID_.ObjectID) ? castleLevelPlace : levelPlace);
    level_->setAnchor({0.5f, 0.5f});
    level_->setScale(levelSize);
    level_->setOpacity(levelOpacity);
    // These three keep their order: initWidget() sets the level and the model name that the other
    // two read.
    initWidget();
    updateLv();
    initLastingEffect();
    if (shown == Shown::Preview)
        return;
    initStateMachine();
    // The level was already read by initWidget(), so this first call sees no rise and plays no
    // effect. That is why a building just added gets its effect separately below.
    changeState();
    if (shown == Shown::Added && buildLv_ > 0)
        addLevelUpEffect();
    keep(timeQueueMgr().addModuleEventListener([this] { refreshSigns(); }));
    if (functionCommon::getBuildCateIsInstitute(buildID_.ObjectID)) {
        keep(researchInstituteMgr().addModuleEventListener([this] { addStatusFrozen(); }));
        addStatusFrozen();
    }
    keep(gViewEvent.addEventListener<event_free>([this] { refreshSigns(); }));
    if (buildID_.ObjectID == Build_Cate::Build_Pub)
        keep(gViewEvent.addEventListener<event_hero_recruit_info>([this] { refreshSigns(); }));
    keep(gViewEvent.addEventListener<event_remove_product_layer>([this] { showProduction(); }));
}

const BuildingItem* BuildingsLayer::record() const
{
    return ownCity().GetBuilding(buildID_);
}

// The level is stored even when the result is false, so a caller who needs the old one must save
// it first. Level 0 uses the model of level 1.
bool BuildingsLayer::initWidget()
{
    if (const BuildingItem* const building = record())
        buildLv_ = building->lv();
    const std::string& model = BuildLT::GetModelID(buildID_.ObjectID, std::max(buildLv_, 1));
    if (model == strJson_)
        return false;
    strJson_ = model;
    building_->setPicture(model);
    standOnFoot(*building_);
    return true;
}

// Between two looks it grows a little with every level.
void BuildingsLayer::updateLv()
{
    constexpr int levelsOfOneLook = 10, lastLook = 20;
    constexpr float growth = 0.01f;
    // Level 7 gives 1.07, level 10 starts again at 1, and level 19 gives 1.09. From 20 on the
    // growth no longer restarts: 25 gives 1.05.
    building_->setScale(1 + growth * float(buildLv_ < lastLook ? buildLv_ % levelsOfOneLook : buildLv_ - lastLook));
    // A locked building shows its lock even at level 0, where an unlocked one shows nothing.
    level_->setVisible(isLocked_ || buildLv_ > 0);
    if (level_->isVisible())
        level_->setPicture(isLocked_ ? "b_lv_lock" : "b_lv" + std::to_string(buildLv_));
}

// What moves round a building stands in a layout of its own, for the model or else for the kind.
void BuildingsLayer::initLastingEffect()
{
    if (life_)
        life_->remove();
    // The model's own layout is tried first and the first that exists wins.
    for (const std::string& name : {"life_" + strJson_, "life_" + std::to_string(buildID_.ObjectID)})
        if (hasLayout(name)) {
            life_ = stand(*this, name);
            // A node called "building" in the layout stands in for the still picture, which is
            // hidden so that the two don't overlap.
            moving_ = life_->find("building") ? NodeRef<>(*life_->find("building")) : NodeRef<>();
            building_->setVisible(!moving_);
            return;
        }
}

void BuildingsLayer::addRenwuNormal()
{
    if (!life_)
        return;
    // The people leave while there are scaffolds or fire. Both references must be up to date
    // before this is called.
    if (Node* const people = life_->find("renwu"))
        people->setVisible(!work_ && !fire_);
}

void BuildingsLayer::initStateMachine()
{
    // The work is ended before the people are looked at, or they would stay hidden behind
    // scaffolds that are gone.
    fsm_.after("reset", [this] {
        endWork();
        setLocked(false);
        addRenwuNormal();
    });
    fsm_.after("lock", [this] { setLocked(true); });
    fsm_.after("build", [this] {
        onBuild_();
        functionCommon::playSoundDeffect(Sound::BUILD);
    });
    fsm_.after("demolish", [this] { onBuild_(); });
    fsm_.after("destroy", [this] { remove(); });
}

// The lock takes the place of the level, and the house waits in the shade.
void BuildingsLayer::setLocked(bool isLocked)
{
    isLocked_ = isLocked;
    building_->setTint(isLocked ? Color{172, 178, 186, 255} : Color{255, 255, 255, 255});
    updateLv();
}

void BuildingsLayer::onBuild_()
{
    // Building and demolishing share these scaffolds. One parent holds those of all work places,
    // so that endWork() can remove them together.
    showOnce(work_, [this]() -> Node& {
        Node& all = add<Node>();
        for (const Vec2 place : workPlaces_)
            stand(all, "building_work").setPosition(place);
        return all;
    });
    addRenwuNormal();
}

void BuildingsLayer::endWork()
{
    if (work_)
        work_->remove();
    // Emptying the reference lets showOnce() put up new scaffolds for the next job.
    work_ = {};
}

void BuildingsLayer::changeState()
{
    const BuildingItem* const building = record();
    if (!building)
        return;
    // initWidget() overwrites buildLv_, so the old level is saved for the comparison after it.
    // From 3 to 4 the effect plays; from 4 to 3 only picture and scale follow.
    const int before = buildLv_;
    switch (building->blockState()) {
    case BlockState::Normal_State:
        if (building->lv() != before) {
            endWork();
            // The surroundings are rebuilt only if the model changed, as their layout is chosen by
            // its name.
            if (initWidget())
                initLastingEffect();
            updateLv();
            if (buildLv_ > before)
                addLevelUpEffect();
        }
        fsm_.fire("reset");
        eventReset();
        break;
    case BlockState::UnderConstruction:
    case BlockState::Rebuilding:
        eventReset();
        // This function runs on every reading of the building, and without the check a job under
        // way would fire "build" again, which isn't allowed from "isbuilding".
        if (!fsm_.is("isbuilding"))
            fsm_.fire("build");
        break;
    case BlockState::Demolishing: fsm_.fire("demolish"); break;
    case BlockState::BuildingLock: fsm_.fire("lock"); break;
    // Fire doesn't touch the state machine: it lies over whatever state the building was in, until
    // eventReset().
    case BlockState::Paralysis: eventFire(); break;
    default: break;
    }
    // Slowness is read from a field of its own, apart from the state handled above, so it can come
    // together with several of those cases.
    const bool isSlow = building->mapBlock().beforeblockstate() == BlockState::Slow;
    showIf(isSlow && !Build_Cate::isCastle(buildID_.ObjectID), slow_, [this]() -> Node& { return stand(*this, "building_slow"); });
    refreshSigns();
}

// Ice lies on the institute while a technology is sealed.
void BuildingsLayer::addStatusFrozen()
{
    showIf(researchInstituteMgr().checkSealTechnology(), frozen_, [this]() -> Node& { return stand(*this, "building_frozen"); });
}

void BuildingsLayer::eventDestroy()
{
    fsm_.fire("destroy");
}

void BuildingsLayer::eventFire()
{
    showOnce(fire_, [this]() -> Node& { return stand(*this, "building_fire"); });
    addRenwuNormal();
}

void BuildingsLayer::eventReset()
{
    if (fire_)
        fire_->remove();
    // Cleared before the people are looked at, because addRenwuNormal() reads this reference.
    fire_ = {};
    addRenwuNormal();
}

void BuildingsLayer::addLevelUpEffect()
{
    playEffect(*this, "Update");
    functionCommon::playSoundDeffect(Sound::BUILDING_UPGRADE);
}

void BuildingsLayer::buildingHighLight()
{
    // Where the layout brings its own moving building the still picture is hidden, so the light
    // must go on the moving one.
    functionCommon::addHighLightSprite(moving_ ? *moving_.get() : *building_, strJson_);
    // Stopping the earlier run keeps two highlights from pulling at the same scale. The new one
    // lasts 3.35 seconds in all and then restores the usual size and opacity.
    level_->stopActions();
    level_->setOpacity(1);
    level_->run(sequence(scaleTo(150ms, 1), delay(3s), scaleTo(200ms, levelSize), call([this] { level_->setOpacity(levelOpacity); })));
}

void BuildingsLayer::hideBuildingStatus()
{
    // Nothing sets this back, so countdown, production and sign stay away for the rest of this
    // object's life.
    isQuiet_ = true;
    level_->setVisible(false);
    refreshSigns();
}

// The order of the checks is the order of precedence. Free comes before the test of the state,
// since it belongs to a building whose job is still running; every other sign needs a finished
// building in its normal state.
BuildingSign BuildingsLayer::signOf(const BuildingItem& building) const
{
    const int kind = buildID_.ObjectID;
    if (isBuildFree_)
        return BuildingSign::Free;
    if (building.lv() == 0 || building.blockState() != BlockState::Normal_State)
        return BuildingSign::None;
    // A true result from CheckQueue() is taken as an idle queue, here and in showProduction(), so
    // the sign marks an institute with nothing to do.
    if (functionCommon::getBuildCateIsInstitute(kind))
        return QueueLogic::CheckQueue(QueueType::TechProQue) ? BuildingSign::Research : BuildingSign::None;
    if (functionCommon::getBuildCateIsBarrack(kind))
        return QueueLogic::CheckQueue(QueueType::ArmyProQue) ? BuildingSign::Training : BuildingSign::None;
    switch (kind) {
    // Wounded alone aren't enough: while the cure queue is busy there is no sign.
    case Build_Cate::Build_Hospital: return QueueLogic::CheckQueue(QueueType::CureProQue) && waits(kind) ? BuildingSign::Wounded : BuildingSign::None;
    case Build_Cate::Build_Pub: return waits(kind) ? BuildingSign::Recruit : BuildingSign::None;
    // This kind is never without a sign in its normal state, as it falls back to the quiet one.
    case Build_Cate::Build_Pray: return waits(kind) ? BuildingSign::Gift : BuildingSign::Alliance;
    case Build_Cate::Build_GoblinShop: return waits(kind) ? BuildingSign::Gift : BuildingSign::None;
    case Build_Cate::Build_Gold:
        return building.GetResource(objectCateID::GOLD) >= WholeDefine::GetGoldCount ? BuildingSign::Gold : BuildingSign::None;
    case Build_Cate::Build_Loggingfield: return building.GetResource(objectCateID::FAIRY_WOOD) > 0 ? BuildingSign::FairyWood : BuildingSign::None;
    default: return BuildingSign::None;
    }
}

void BuildingsLayer::refreshSigns()
{
    const BuildingItem* const building = record();
    // The signs may hang under another parent by now and can be gone before this node is.
    if (!building || !signs_)
        return;
    const auto jobs = QueueLogic::GetBuildingTimeQueue();
    // A tap on a house that is being torn down leads to the way back: only the list of jobs ends that at once.
    isBuildFree_ = building->blockState() != BlockState::Demolishing && std::any_of(jobs.begin(), jobs.end(), [this](const Queue& queue) {
                       return ObjectId{queue.ObjectID, queue.PrivateID} == buildID_ && QueueLogic::CheckQueueIsFree(*queue.timeInfo);
                   });
    // The countdown goes first: showProduction() gives way to it, and showSign() places a new
    // bubble higher when it is there.
    showCountdown(*building);
    showProduction();
    showSign(isQuiet_ ? BuildingSign::None : signOf(*building));
}

void BuildingsLayer::showCountdown(const BuildingItem& building)
{
    const TimeInfoPtr& time = building.timeInfo();
    showIf(::isRunning(time) && !isQuiet_, countdown_, [this]() -> Node& { return stand(*signs_.get(), "building_countdown", countdownHeight); });
    // Past this line a job is known to be running, so the time may be used.
    if (!countdown_)
        return;
    auto& bar = countdown_->get<ProgressBar>("progressbar");
    const auto whole = time->interval();
    // With 50 of 200 seconds left the bar stands at 75. An interval of 0 gives 0 and avoids the
    // division.
    bar.setPercent(whole > 0 ? 100 - 100 * float(time->remaining()) / float(whole) : 0);
    countdown_->get<Label>("lab_countdown").setText(functionCommon::getTimeStringBySeconds(time->remaining()));
}

void BuildingsLayer::showProduction()
{
    const QueueType queue = functionCommon::getProductQueue(buildID_.ObjectID);
    // The bar appears only for a kind that has a production queue, while that queue is in use and
    // no countdown takes the same height.
    const bool isBusy = queue != QueueType::NoDefineQue && !isQuiet_ && !countdown_ && !QueueLogic::CheckQueue(queue);
    // A bar that is already up is only given new data, since this runs with every refresh of the
    // signs.
    if (isBusy && production_)
        return production_->refreshData(queue);
    if (!isBusy && production_) {
        production_->remove();
    } else if (isBusy) {
        production_ = signs_->add<ProductScheduleLayer>(queue);
        production_->setPosition({0, countdownHeight});
    }
}

void BuildingsLayer::showSign(BuildingSign sign)
{
    // Refreshes come often, and an unchanged sign keeps its bubble and the effect playing in it.
    if (sign == shownSign_)
        return;
    shownSign_ = sign;
    if (sign_)
        sign_->remove();
    if (sign == BuildingSign::None)
        return;
    Node& bubble = addCitySign(*signs_.get(), lookOf(sign));
    // The height is 18, or 76 with a countdown below.
    bubble.setPosition({signPlace.x, signPlace.y + (countdown_ ? countdownRoom : 0)});
    sign_ = bubble;
    Node& face = *bubble.children().front();  // the bubble's own node is only a point, which no finger meets
    if (sign == BuildingSign::Free)
        face.setName("tip_free");
    if (sign == BuildingSign::Training) {  // nobody trains: the sergeant dozes
        Effect& sleep = bubble.add<Effect>("UI_Sleep");
        sleep.setPosition(snorePlace);
        sleep.play();
        // The timer is kept by the bubble because its callback refers to the effect, a child of
        // that bubble: both must end together.
        bubble.keep(scheduler().every(6s, [&sleep] {
            if (sleep.isRunning())
                sleep.play();
        }));
    }
    // The handler is looked up at the moment of the tap, so onSign() may be called after the sign
    // was made.
    face.onTap([this] {
        if (signTapped_)
            signTapped_();
    });
}

// After takeSigns() the signs are no longer a child of this node and wouldn't go with it, so they
// are removed by hand.
void BuildingsLayer::onCleanup()
{
    if (signs_)
        signs_->remove();
}

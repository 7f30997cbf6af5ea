/*
 * Shows a half circle of buttons round a building and carries out the one that is tapped. state()
 * gathers the facts, ringEntries turns them into a list, and addButtons lays that list out and
 * measures its extent in reach_. standOver then fits ring and name into the given room, and
 * makeRoom hides the neighbours beneath until the ring leaves. When a queue changes, the same path
 * runs again with the point, roof and room remembered from the last call. One ring at a time is
 * reached through instance, by which the static closeLayer works from anywhere.
 */
#include "app/views/city/scene/ReconstructionLayer.h"

#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/city/PlotLists.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/BuildingWishes.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/Buildings.h"
#include "app/views/city/BuildPlan.h"
#include "app/views/city/BuildingFacts.h"
#include "app/views/city/scene/CityHost.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <utility>

using namespace std::chrono_literals;

namespace {

// Distance of the buttons from the middle; the castle takes the larger one.
constexpr float radius = 132, radiusOfCastle = 176;  // or they would cover its towers
constexpr float spread = 60;      // degrees between two buttons
constexpr Size buttonSize{80, 88};

NodeRef<ReconstructionLayer> instance;

// The queue of what a kind of building does; all buildings of the city share it.
QueueType jobQueueOf(int kind)
{
    if (functionCommon::getBuildCateIsBarrack(kind))
        return QueueType::ArmyProQue;
    if (functionCommon::getBuildCateIsInstitute(kind))
        return QueueType::TechProQue;
    if (kind == Build_Cate::Build_Wall)
        return QueueType::TrapProQue;
    return kind == Build_Cate::Build_Hospital ? QueueType::CureProQue : QueueType::NoDefineQue;
}

// What a building may become: what the city's people build. That of another people becomes a plain one first.
const RebuildRow* rebuildRow(const BuildingItem& building)
{
    const int kind = building.GetObjectID();
    if (Build_Cate::isCastle(kind))
        return BuildLT::GetIsRebuildSearchAll(kind, building.lv());
    const int people = BuildingLogic::GetRace(ownCity());
    // The hundreds above the plain kind tell the builders: an offset of 200 gives 2, and anything
    // below 100 gives 0.
    const int builders = (kind - plainKind(kind)) / 100;
    // Null means there is nothing to become. A plain building goes to the city's people, one of
    // foreign builders back to the plain kind.
    return people == builders ? nullptr : BuildLT::GetIsRebuild(kind, building.lv(), builders == Race::Default ? people : Race::Default);
}

// Rebuilding is offered once the castle for it stands; the plans that it takes are told on its own screen.
bool isRebuildOpen(const BuildingItem& building)
{
    const CityItem& city = ownCity();
    const RebuildRow* const row = rebuildRow(building);
    if (!row)
        return false;
    // Conditions that aren't buildings count as met here, and so does an empty list. For buildings
    // the highest one of its kind in the city decides.
    return std::ranges::all_of(row->RebuildCond, [&](const Pair& need) {
        return !specialID::BuildingID.contains(need.key) || BuildingLogic::GetHighestLevel(city, need.key) >= need.value;
    });
}

// Whoever is told of another people's castle holds the cards for it, and its masons are free.
const GuideCheck otherPeople(guideID::op_RebuildCastle, [] {
    // Asked anew at each check, since levels, cards and the castle's queue change during play.
    const CityItem& city = ownCity();
    const BuildingItem* const castle = city.GetBuilding(BuildingLogic::GetBuildingPrivateID(city, Build_Cate::Build_Castle).id);
    const RebuildRow* const row = castle && !::isRunning(castle->timeInfo()) ? rebuildRow(*castle) : nullptr;
    return row && std::ranges::all_of(row->RebuildCond, [&](const Pair& need) {
               // Stricter than isRebuildOpen: what isn't a building must be owned in the full
               // number.
               return specialID::BuildingID.contains(need.key)
                          ? BuildingLogic::GetHighestLevel(city, need.key) >= need.value
                          : city.ownedCount({need.key, 0}) >= need.value;
           });
});

Rect around(const Rect& one, const Rect& other)
{
    // The smallest box that holds both. Boxes 0 to 10 and 30 to 50 give 0 to 50, the gap included.
    const float x = std::min(one.x, other.x), y = std::min(one.y, other.y);
    return {x, y, std::max(one.right(), other.right()) - x, std::max(one.top(), other.top()) - y};
}

// Some of it: the column of buttons is as high as the display.
bool liesIn(const Node& part, const Rect& place)
{
    if (!part.isVisible())
        return false;
    // Only nodes without children count by their own box. A container may span the whole display
    // while its visible parts lie elsewhere, and it would be hidden for nothing.
    return part.children().empty() ? part.worldBox().meets(place)
                                   : std::ranges::any_of(part.children(), [&](const auto& child) { return liesIn(*child, place); });
}

std::string_view nameOf(RingAction action, int kind)
{
    // There is no default, so a compiler can warn of a new action that has no name yet.
    switch (action) {
    case RingAction::Details: return "btn_details";
    case RingAction::Upgrade: return "btn_upgrade";
    case RingAction::SpeedUp: return "btn_speedup";
    case RingAction::JobSpeedUp: return "btn_job_speedup";
    case RingAction::Screen: return functionCommon::getBuildCateIsBarrack(kind) ? "btn_detail_new" : "btn_screen";
    case RingAction::WallDefence: return "btn_defence";
    case RingAction::WallProsperity: return "btn_prosperity";
    case RingAction::Rebuild: return "btn_rebuild";
    }
    return {};
}

} // namespace

NodePtr<ReconstructionLayer> ReconstructionLayer::createLayer(ObjectId building, CityHost& host)
{
    // A ring that is already on its way out no longer counts as alive and doesn't stand in the way
    // of the next.
    if (instance && instance->isAlive())
        return nullptr;
    auto layer = std::make_unique<ReconstructionLayer>(building, host);
    instance = *layer;
    return layer;
}

void ReconstructionLayer::closeLayer()
{
    // May be called when no ring is open; then it does nothing.
    if (instance)
        instance->remove();
    instance = {};
}

ReconstructionLayer::ReconstructionLayer(ObjectId building, CityHost& host) : building_(building), host_(host)
{
    setName("ring");
    Node& layout = addChild(loadLayout("reconstruction_layer"));
    layout.setPosition({});
    if (const BuildingItem* const item = ownCity().GetBuilding(building))
        layout.setName("plot_" + std::to_string(plotNumber(item->tag())));  // nobody is led to another building's buttons
    // Must come before addButtons, which fills this node.
    bindNodes(layout, {{"dayuan", dayuan}});
    layout.get<Label>("lab_name").setText(DescriptionLT::GetName(building.ObjectID));
    addButtons();

    // A tap anywhere else closes the ring, and reaches what lies there too.
    setTouchedAnywhere(true);
    setSwallows(false);
    onTap([] { closeLayer(); });

    keep(gViewEvent.addEventListener<event_close_reconstructionlayer>([] { closeLayer(); }));
    keep(gViewEvent.addBackSecondEventView([] { closeLayer(); }));
    // Only the queues that can change a button matter: the building's own work and the jobs of the
    // four kinds in jobQueueOf.
    keep(timeQueueMgr().addModuleEventListener([this](const QueueEvent& event) {
        switch (event.queueType) {
        case QueueType::BuildingProQue:
        case QueueType::ArmyProQue:
        case QueueType::TechProQue:
        case QueueType::TrapProQue:
        case QueueType::CureProQue:
            addButtons();
            // A different number of buttons has a different extent, so the place is worked out
            // again from the remembered values.
            standOver(point_, roof_, room_);
            break;
        default: break;
        }
    }));
}

void ReconstructionLayer::standOver(Vec2 point, float roof, const Rect& room)
{
    constexpr float usual = 128, overRoof = 12;
    point_ = point;
    roof_ = roof;
    room_ = room;
    Node& name = get("img_name_bg");
    // The name keeps at least the usual height and rises over tall houses. With a name 40 high, a
    // roof at 200 gives 232, while a roof at 50 gives 82 and so stays at 128.
    name.setPlacement({.bottom = std::max(usual, roof + overRoof + name.height() / 2), .middleX = true, .middleY = true});
    const Rect reach = around(reach_, name.box());
    // If the room is too small, the lower limit lies above the upper one and wins, so the left and
    // lower edges stay in view. std::clamp allows no such limits.
    const auto held = [](float at, float least, float most) { return std::max(least, std::min(at, most)); };
    // The limits are for the middle of the ring. With the room starting at 4 and the ring reaching
    // 154 to the left, a house at 100 gets its ring at 158.
    setPosition({held(point.x, room.x - reach.x, room.right() - reach.right()), held(point.y, room.y - reach.y, room.top() - reach.top())});
    // Last, because it reckons with the position just set.
    makeRoom();
}

void ReconstructionLayer::onEnter()
{
    for (const auto& button : dayuan->children()) {
        // The place given by addButtons is read before the button is put in the middle, from where
        // it flies out. Buttons made later, while the ring is open, appear in their places at
        // once.
        const Vec2 place = button->position();
        button->setPosition({});
        button->run(eased(ease::backOut, moveTo(200ms, place)));
    }
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{false});  // his words would cover the buttons
}

void ReconstructionLayer::onExit()
{
    // The references don't own the parts, so one that was removed meanwhile is passed over.
    for (const NodeRef<>& part : hidden_)
        if (part)
            part->setVisible(true);
    gViewEvent.dispatchEvent(event_limit_challenge_stop_chat{true});
}

// What the ring would lie on leaves meanwhile: nobody shall take it for a part of the ring.
void ReconstructionLayer::makeRoom()
{
    if (!parent())
        return;
    // What the last place had covered is shown again first. Otherwise it would count as invisible
    // below, be left out of the new list and never return.
    for (const NodeRef<>& part : std::exchange(hidden_, {}))
        if (part)
            part->setVisible(true);
    const Rect own = around(reach_, get("img_name_bg").box());
    // In the parent's coordinates, though liesIn compares it with world boxes: the parent's origin
    // and scale must be those of the world.
    const Rect place{position().x + own.x, position().y + own.y, own.width, own.height};
    // Parts that are hidden already aren't noted, so the ring doesn't bring to light what others
    // have hidden.
    for (const auto& other : parent()->children())
        if (other.get() != this && other->isVisible() && liesIn(*other, place)) {
            other->setVisible(false);
            hidden_.emplace_back(*other);
        }
}

RingState ReconstructionLayer::state() const
{
    const BuildingItem* const building = ownCity().GetBuilding(building_);
    // For a building that is gone the highest level is claimed and all else is left unset, so no
    // upgrade is suggested.
    if (!building)
        return {.kind = building_.ObjectID, .isMaxLevel = true};
    const QueueType job = jobQueueOf(building->GetObjectID());
    // Paralysis runs in the building's own time too, but it isn't work and is left out. A kind
    // without a job queue never counts as having a job running.
    return {.kind = building->GetObjectID(),
            .stands = building->lv() > 0,
            .isMaxLevel = building->lv() >= BuildLT::GetBuildingMaxLevel(building->GetObjectID()),
            .isWorkedOn = ::isRunning(building->timeInfo()) && building->timeInfo()->queuecate() != QueueType::ParalysisProQue,
            .isJobRunning = job != QueueType::NoDefineQue && !QueueLogic::CheckQueue(job),
            .canRebuild = isRebuildOpen(*building)};
}

// From the lower left round to the lower right, the same distance apart.
void ReconstructionLayer::addButtons()
{
    const auto entries = ringEntries(state());
    // An unchanged list keeps its buttons, so a queue event neither breaks off their flight nor
    // takes one from under a finger.
    if (entries == entries_)
        return;
    entries_ = entries;
    dayuan->removeChildren();
    // Starts as a point in the middle, so the extent takes in the building's place as well as the
    // buttons.
    reach_ = {};
    const float away = Build_Cate::isCastle(building_.ObjectID) ? radiusOfCastle : radius;
    // The row is centred on 270 degrees, straight down. Three buttons stand at 210, 270 and 330,
    // two at 240 and 300, a single one at 270.
    const float first = 270 - spread * float(entries_.size() - 1) / 2;
    for (std::size_t i = 0; i < entries_.size(); ++i) {
        const RingEntry& entry = entries_[i];
        Node& slot = dayuan->add<Node>();
        slot.setName("xiaoyuan_" + std::to_string(i + 1));
        const float angle = (first + spread * float(i)) * std::numbers::pi_v<float> / 180;
        const Vec2 place{away * std::cos(angle), away * std::sin(angle)};
        slot.setPosition(place);
        // Half a button is added on each side of its middle. At 210 degrees and a distance of 132
        // the middle is near (-114, -66), so the box begins near (-154, -110).
        reach_ = around(reach_, {place.x - buttonSize.width / 2, place.y - buttonSize.height / 2, buttonSize.width, buttonSize.height});

        Node& button = slot.addChild(loadLayout("UI_xuanxiang"));
        button.setName(std::string(nameOf(entry.action, building_.ObjectID)));
        button.get<Image>("img_icon").setPicture(entry.icon);
        button.get<Label>("lab_name").setText(textOf(entry.label));
        // The action is captured by value, because entries_ is replaced when the list changes.
        button.onTap([this, action = entry.action] { act(action); });
    }
}

void ReconstructionLayer::act(RingAction action)
{
    const ObjectId building = building_;
    const auto showBuilding = [] {
        constexpr Vec2 aboveTheScreen{0, 150};
        // The point handed over lies 150 below the building, so the building itself comes to stand
        // higher, clear of the screen that opens: (600, 900) becomes (600, 750).
        gViewEvent.dispatchEvent(event_city_move_to_right_pos{.pos = functionCommon::getCurrentPostition() - aboveTheScreen});
    };
    switch (action) {
    case RingAction::Details:
        showBuilding();
        functionCommon::openFor(BuildingDetailWish{building});
        break;
    case RingAction::Upgrade:
        showBuilding();
        functionCommon::openFor(FastUpgradeWish{building});
        break;
    case RingAction::SpeedUp:
        // If the work has ended since the button was made, nothing opens and the ring stays.
        if (!speedUp())
            return;
        break;
    case RingAction::JobSpeedUp:
        if (!speedUpJob())
            return;
        break;
    case RingAction::Screen: functionCommon::openBuildingByOidPid(building); break;
    case RingAction::WallDefence: functionCommon::openFor(WallDefenceWish{building}); break;
    case RingAction::WallProsperity: functionCommon::openFor(WallProsperityWish{building}); break;
    case RingAction::Rebuild: openRebuilding(); break;
    }
    // Comes last, since it removes this very ring; no member may be used after it.
    closeLayer();
}

bool ReconstructionLayer::speedUp()
{
    const BuildingItem* const building = ownCity().GetBuilding(building_);
    if (!building || !::isRunning(building->timeInfo()))
        return false;
    // The title follows the queue that is running now, so a paralysed building gets the words for
    // that and not those for an upgrade.
    functionCommon::openFor(SpeedUpWish{.timeInfo = building->timeInfo(),
                                        .cateid = objectCateID::SEEP_UP_ITEM,
                                        .title = QueueLogic::speedTitle(QueueType(building->timeInfo()->queuecate())),
                                        .owner = building->id()});
    return true;
}

bool ReconstructionLayer::speedUpJob()
{
    const auto jobs = QueueLogic::GetTimeQueue(jobQueueOf(building_.ObjectID));
    if (jobs.empty())
        return false;
    // The reference points into jobs, which must outlive it. The last entry of the queue is the
    // one to be hastened, and no owner is named, as all buildings of the city share the queue.
    const TimeInfoPtr& timeInfo = jobs.back().timeInfo;
    functionCommon::openFor(
        SpeedUpWish{.timeInfo = timeInfo, .cateid = objectCateID::SEEP_UP_ITEM, .title = QueueLogic::speedTitle(QueueType(timeInfo->queuecate()))});
    return true;
}

// The castle first asks for a people. All else becomes what the city's people build.
void ReconstructionLayer::openRebuilding()
{
    gViewEvent.dispatchEvent(event_city_move_to_right_pos{.pos = functionCommon::getCurrentPostition()});
    const int kind = building_.ObjectID;
    const BuildingItem* const building = ownCity().GetBuilding(building_);
    if (!building)
        return;
    if (Build_Cate::isCastle(kind)) {
        host_.initNavigationController(MakerOf<PeopleWish, UIViewController>::make({building_, building->tag(), host_}));
    } else if (const RebuildRow* const row = rebuildRow(*building)) {
        host_.initNavigationController(
            MakerOf<BuildPlan, UIViewController>::make({.kind = row->targetID, .block = building->tag(), .old = building_}));
    }
}

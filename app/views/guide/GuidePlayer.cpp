#include "app/views/guide/GuidePlayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/DrawingOrder.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Scenes.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/LoadingIndicatorLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/node/Pace.h"
#include "engine/node/Play.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr int overEverything = 1;  // beside the scene

constexpr Duration betweenHints = 500ms;
constexpr Duration lengthOfInvitation = 15s;
constexpr Duration untilForgotten = 20s;

NodeRef<GuidePlayer> instance;

// Whoever has opened a building's ring is busy with it, not with the buttons beside it or with other buildings.
bool isBesideRing(const Node& target)
{
    const Node* const ring = screen().root().find("ring/dayuan");
    const Node* node = ring && ring->isShown() ? &target : nullptr;
    while (node && node != ring && node != screen().scene())
        node = node->parent();
    return node && node != ring;
}

} // namespace

void GuidePlayer::start()
{
    if (!instance)
        instance = screen().root().addChild(std::make_unique<GuidePlayer>(), overEverything);
}

void GuidePlayer::finish()
{
    if (instance)
        instance->remove();
}

GuidePlayer::GuidePlayer() : guideMgr_(guideMgr()), overlay_(add<GuideOverlay>())
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    ticks_ = scheduler().every(Lead::pace, [this] { tick(); });
    taps_ = input().lifted().connect([this](Vec2 point) { takeTap(point); });
    leaves_ = gViewEvent.addEventListener<event_enter_background>([this] { leftAt_ = scheduler().now(); });
    returns_ = gViewEvent.addEventListener<event_enter_foreground>([this] {
        const auto since = std::exchange(leftAt_, std::nullopt);
        hasForgotten_ = hasForgotten_ || (since && scheduler().now() - *since > untilForgotten);
    });
    useGuide(this);
}

GuidePlayer::~GuidePlayer()
{
    useGuide(nullptr);
}

void GuidePlayer::takeTap(Vec2 point)
{
    if (!overlay_.isVisible())
        return;  // he answers what lies over everything, such as the notice of a lost line
    noticeFound(point);
    if (!lead_) {
        if (hint_ && hinted_.contains(point))
            heedHint();
        return;
    }
    if (lead_->target() && lead_->target()->worldBox().contains(point)) {
        answered_.insert(lead_->place());
        hasForgotten_ = false;
        triesInVain_ = std::exchange(triedPlace_, lead_->place()) == lead_->place() ? triesInVain_ + 1 : 0;
    }
    lead_->tapped(point);
    if (!followed_.empty() && lead_->isOver() && lead_->place() + 1 == followed_.size())
        guideMgr_.FinishGuideStep({followed_.back()->guide});
}

bool GuidePlayer::GuideIsFinish(int guideID) const
{
    return guideMgr_.GuideIsFinish(guideID);
}

// A lesson has its own way; then the strip only shows where that goes on.
void GuidePlayer::lead(Way way)
{
    if (guide_) {
        engine::Play play{screen()};
        if (std::ranges::any_of(way, [&](const std::string& name) { return play.reachable(name, &overlay_) != nullptr; }))
            return;
        for (const std::string& name : way)
            if (play.bringIntoView(name))
                return;
        return;
    }
    overlay_.clear();
    lead_.reset();
    hint_ = nullptr;
    followed_ = {};
    if (!way.empty())
        lead_.emplace(std::move(way), overlay_);
}

void GuidePlayer::advised(int task)
{
    if (std::exchange(named_, task) != task)
        namedFor_ = {};
    advised_ = task;
}

bool GuidePlayer::beginLesson(int task)
{
    return task == advised_ && !guide_ && !isInBattle() && beginAdvised();
}

bool GuidePlayer::isInBattle() const
{
    return app::currentScene() != "MainScene";
}

// Somebody waits for an answer, clouds pass, or a window has to be read first. No time counts meanwhile.
bool GuidePlayer::isInterrupted() const
{
    if (WaitingView::isWaiting() || LoadingIndicatorLayer::isShown() || CloudLayer::getCloudLayer() || app::currentScene() == "LoginScene" ||
        app::currentScene() == "EnterForegroundScene" || app::currentScene() == "MovieScene" || GuideMovie::getGuideType() == guideType::movieType)
        return true;
    const auto comesFirst = [](int order) {
        return (order >= SceneOrder::Order_Popup && order < SceneOrder::Order_Guide) || order == SceneOrder::Order_Waiting;  // of the line
    };
    const Node* const scene = screen().scene();
    return !scene || std::ranges::any_of(scene->children(), [&](const NodePtr<>& child) { return child->isVisible() && comesFirst(child->order()); });
}

void GuidePlayer::tick()
{
    const bool isHidden = isInterrupted();
    overlay_.setVisible(!isHidden);
    // With a city that is loaded anew a lesson begins anew, too.
    if (guide_ && (app::currentScene() == "LoginScene" || app::currentScene() == "EnterForegroundScene"))
        leaveLesson();
    if (app::currentScene() == "LoginScene") {
        heeded_.clear();
        pointedOut_.clear();
        invited_ = {};
    }
    if (isHidden)
        return;
    if (guide_)
        teach();
    else if (lead_)
        followTask();
    else
        idle();
    if (!guide_ && !lead_)
        hint();
}

void GuidePlayer::followTask()
{
    lead_->look(followed_.empty() ? Lead::Kind::Task : Lead::Kind::Hint);
    Node* const target = lead_->isOver() ? nullptr : lead_->target();
    const GuideStep* const step = target && !followed_.empty() ? followed_[lead_->place()] : nullptr;
    if (step && !step->text.empty())
        return overlay_.hint(*target, speaker(step->heroid), step->text);
    overlay_.clear();
    if (lead_->isOver())
        lead_.reset();
    else if (target && !isBesideRing(*target))
        overlay_.pointAt(*target);
}

// Alliances are worth a word at each login, until the player is in one.
bool GuidePlayer::isDue(int hint) const
{
    if (GuideIsFinish(hint) || !GuideCheck::canFollow(hint) ||
        guideSteps(hint).front()->day > activityMgr().getEventListValueByType(NewActivityType::NewEvent_Login))
        return false;
    return hint != guideID::op_JoinAlliance || (invited_ < lengthOfInvitation && cityMgr().GetBuildCastleLv() >= CastleLevel::invitesToAlliances &&
                                                allianceBaseMgr().GetAllianceID() == 0);
}

// Nobody speaks from a neighbour's prison: another of the first three does.
int GuidePlayer::speaker(int hero)
{
    const auto isAway = [](int kind) {
        const HeroItem* const item = heroMgr().ofKind(kind);
        return item && (item->state() == HeroState::BeCaptured || item->state() == HeroState::Dead);
    };
    constexpr std::array household{10004, 10000, 10003};
    const auto other = std::ranges::find_if_not(household, isAway);
    return hero != 0 && isAway(hero) && other != household.end() ? *other : hero;
}

void GuidePlayer::hint()
{
    if (hint_ && hint_->guide == guideID::op_JoinAlliance)
        invited_ += Lead::pace;
    // What a day has brought is pointed out for a while at each login, until he has been there.
    if (hint_ && hint_->day > 0 && hint_->step == 1 && (pointedOut_[hint_->guide] += Lead::pace) >= lengthOfInvitation)
        heeded_[hint_->guide] = 1;
    // A page that opens by itself lies over what was pointed at, also while nobody touches anything.
    const int pages = gNavigationController ? gNavigationController->GetLayerLength() : 0;
    if (std::exchange(pages_, pages) != pages && std::exchange(hint_, nullptr))
        overlay_.clear();
    sinceHint_ += Lead::pace;
    if (sinceHint_ < betweenHints || engine::rest() != engine::Rest::None || !GuideIsFinish(guideID::op_Taskbar))
        return;
    sinceHint_ = {};
    findEnds();
    for (const int guide : allHints())
        if (isDue(guide) && pointOut(guide))
            return;
    if (std::exchange(hint_, nullptr))
        overlay_.clear();
}

void GuidePlayer::findEnds()
{
    const engine::Play play{screen()};
    ends_.clear();
    for (const int guide : allHints()) {
        const auto steps = guideSteps(guide);
        const bool isWay = steps.size() > 2 && guide != guideID::op_JoinAlliance;
        if (Node* const end = GuideIsFinish(guide) || !isWay ? nullptr : play.reachable(steps[steps.size() - 2]->target, &overlay_))
            ends_.emplace(guide, buttonOf(*end).worldBox());
    }
}

bool GuidePlayer::pointOut(int guide)
{
    engine::Play play{screen()};
    // Over the buttons of a building only they themselves are worth a word.
    const bool isRingOpen = play.shows("ring/dayuan");
    const auto steps = guideSteps(guide);
    // A step of which nothing is said may look like something else: it counts only on the way that has begun before it.
    const auto isWorthAWord = [&](const GuideStep& step) {
        return !step.target.empty() && (step.step == 1 || !step.text.empty()) && (!isRingOpen || step.target.starts_with("ring/"));
    };
    for (std::size_t i = steps.size(), seen = heeded_[guide]; i-- > seen;)
        if (Node* const target = isWorthAWord(*steps[i]) ? play.reachable(steps[i]->target, &overlay_) : nullptr) {
            Node& button = buttonOf(*target);
            hint_ = steps[i];
            hinted_ = button.worldBox();
            overlay_.hint(button, speaker(hint_->heroid), hint_->text,
                          guide == guideID::op_JoinAlliance ? [this] { acceptInvitation(); } : std::function<void()>{});
            return true;
        }
    // What a day has brought may stand at the city's edge: it comes into view once.
    const bool isNew = steps.front()->day > 0 && heeded_[guide] == 0 && !pointedOut_.contains(guide) && !isRingOpen;
    if (!isNew || !gNavigationController || gNavigationController->GetLayerLength() != 0 || !play.bringIntoView(steps.front()->target))
        return false;
    pointedOut_[guide] = {};
    return true;
}

void GuidePlayer::acceptInvitation()
{
    invited_ = lengthOfInvitation;
    generalUtil::jumpToAlliance();
}

void GuidePlayer::heedHint()
{
    const GuideStep& step = *std::exchange(hint_, nullptr);
    overlay_.clear();
    heeded_[step.guide] = static_cast<std::size_t>(step.step);  // nobody is sent the same way twice
    // The very last step only says that it ends.
    const auto steps = guideSteps(step.guide);
    followed_ = steps.subspan(heeded_[step.guide], steps.size() - 1 - heeded_[step.guide]);
    if (followed_.empty()) {
        if (step.guide == guideID::op_JoinAlliance)
            invited_ = lengthOfInvitation;
        else
            guideMgr_.FinishGuideStep({step.guide});
        return;
    }
    Way way;
    for (const GuideStep* const next : followed_)
        way.push_back(next->target);
    lead_.emplace(std::move(way), overlay_);
}

// Whoever has come to where a hint ends needn't hear it any more, whether he was led there or not.
void GuidePlayer::noticeFound(Vec2 point)
{
    std::vector<int> found;
    for (const auto& [guide, place] : std::exchange(ends_, {}))
        if (place.contains(point) && !GuideIsFinish(guide))
            found.push_back(guide);
    if (!found.empty())
        guideMgr_.FinishGuideStep(found);
}

#include "app/views/guide/GuidePlayer.h"

#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/DrawingOrder.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/LoadingIndicatorLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/TaskWay.h"
#include "engine/node/Play.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// These follow one another, whatever the strip names.
constexpr std::array firstLessons{guideID::op_UnlockBeiFeng, guideID::op_BuildFarm,     guideID::op_BuildBarrack,
                                  guideID::op_ProductTroop,  guideID::op_UpgradeCastle, guideID::op_Taskbar};
constexpr int overEverything = 1;  // beside the scene

constexpr Duration patience = 12s;
constexpr Duration patienceInBattle = 3min;
constexpr Duration untilLeftOut = 20s;  // of a lesson whose task can't be begun

NodeRef<GuidePlayer> instance;

TaskMgr& taskMgr()
{
    return gModuleMgr.sharedMgr<TaskMgr>();
}

int taskOf(int guide)
{
    const auto steps = guideSteps(guide);
    return steps.empty() ? 0 : steps.front()->task;
}

bool isFirstLesson(int guide)
{
    return std::ranges::find(firstLessons, guide) != firstLessons.end();
}

bool canBegin(int guide)
{
    const TaskRow* const task = taskOf(guide) ? TaskLT::GetTaskByTaskID(taskOf(guide)) : nullptr;
    return !task || (!task->Target.empty() && TaskLogic::canBegin(task->Target.front()));
}

} // namespace

void GuidePlayer::start()
{
    if (!instance)
        instance = screen().root().addChild(std::make_unique<GuidePlayer>(), overEverything);
}

GuidePlayer::GuidePlayer() : guideMgr_(gModuleMgr.sharedMgr<GuideMgr>()), overlay_(add<GuideOverlay>())
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    ticks_ = scheduler().every(Lead::pace, [this] { tick(); });
    taps_ = input().lifted().connect([this](Vec2 point) {
        if (lead_)
            lead_->tapped(point);
    });
    useGuide(this);
}

GuidePlayer::~GuidePlayer()
{
    useGuide(nullptr);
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
        if (std::ranges::none_of(way, [&](const std::string& name) { return play.reachable(name, &overlay_) != nullptr; }))
            std::ranges::any_of(way, [&](const std::string& name) { return play.bringIntoView(name); });
        return;
    }
    overlay_.clear();
    lead_.reset();
    if (!way.empty())
        lead_.emplace(std::move(way), overlay_);
}

void GuidePlayer::advised(int task)
{
    advised_ = task;
}

bool GuidePlayer::isInBattle() const
{
    return app::currentScene() != "MainScene";
}

// Somebody waits for an answer, clouds pass, or a window has to be read first. No time counts meanwhile.
bool GuidePlayer::isInterrupted() const
{
    if (WaitingView::isWaiting() || LoadingIndicatorLayer::isShown() || CloudLayer::getCloudLayer() || app::currentScene() == "LoginScene" ||
        app::currentScene() == "MovieScene")
        return true;
    const Node* const scene = screen().scene();
    return !scene || std::ranges::any_of(scene->children(), [](const NodePtr<>& child) {
        return child->isVisible() && child->order() >= SceneOrder::Order_Popup && child->order() < SceneOrder::Order_Guide;
    });
}

void GuidePlayer::tick()
{
    const bool isHidden = isInterrupted();
    overlay_.setVisible(!isHidden);
    if (isHidden)
        return;
    if (guide_)
        teach();
    else if (lead_)
        followTask();
    else
        idle();
}

void GuidePlayer::followTask()
{
    lead_->look(Lead::Kind::Task);
    overlay_.clear();
    if (lead_->isOver())
        lead_.reset();
    else if (const Node* const target = lead_->target())
        overlay_.pointAt(*target);
}

// --- lessons

void GuidePlayer::idle()
{
    if (isInBattle())
        return;
    const auto first = std::ranges::find_if(firstLessons, [this](int guide) { return !GuideIsFinish(guide); });
    if (first != firstLessons.end()) {
        const int task = taskOf(*first);
        waited_ += Lead::pace;
        if ((task && taskMgr().isDone(task)) || waited_ > untilLeftOut)
            guideMgr_.FinishGuideStep({*first});
        else if (canBegin(*first))
            return begin(*first);
        else
            return;
        waited_ = {};
        return;
    }
    for (const int guide : allGuides())
        if (taskOf(guide) && taskOf(guide) == advised_ && !GuideIsFinish(guide) && canBegin(guide)) {
            advised_ = 0;  // the next one waits until the task is named again
            return begin(guide);
        }
}

void GuidePlayer::begin(int guide)
{
    waited_ = {};
    guide_ = guide;
    goTo(0);
    gViewEvent.dispatchEvent(event_guide{});
}

void GuidePlayer::goTo(std::size_t step)
{
    step_ = step;
    inStep_ = {};
    isSpeaking_ = false;
    isFighting_ = false;
    lead_.reset();
    overlay_.clear();
}

void GuidePlayer::end()
{
    const int finished = std::exchange(guide_, 0);
    goTo(0);
    overlay_.showSkip({});
    guideMgr_.FinishGuideStep({finished});
    gViewEvent.dispatchEvent(event_guide{});
}

// At the beginning it ends all lessons, later only this one.
void GuidePlayer::skip()
{
    const bool isAll = isFirstLesson(guide_);
    end();
    if (!isAll)
        return;
    guideMgr_.FinishGuideStep(allGuides());
    gModuleMgr.sharedMgr<DataAnalysisMgr>().FinishGuide();
}

void GuidePlayer::teach()
{
    const auto steps = guideSteps(guide_);
    if (step_ >= steps.size())
        return end();
    const GuideStep& step = *steps[step_];
    const Duration before = std::exchange(inStep_, inStep_ + Lead::pace);
    switch (step.type) {
    case GuideStepType::type_dialogue:
        if (!std::exchange(isSpeaking_, true))
            overlay_.say(step.heroid, step.isRight, step.text, [this] { goTo(step_ + 1); });
        break;
    case GuideStepType::type_delay:
        if (before >= *step.time)
            goTo(step_ + 1);
        break;
    case GuideStepType::type_shade: teachTaps(); break;
    case GuideStepType::type_show_win:
        functionCommon::addWidgetToCurWindow(screenList().make("GuidExitWindow"));
        goTo(step_ + 1);
        break;
    default: return end();
    }
    if (guide_)
        overlay_.showSkip([this] { skip(); });
}

std::size_t GuidePlayer::endOfTaps() const
{
    const auto steps = guideSteps(guide_);
    std::size_t end = step_;
    while (end < steps.size() && steps[end]->type == GuideStepType::type_shade)
        ++end;
    return end;
}

void GuidePlayer::teachTaps()
{
    const auto steps = guideSteps(guide_);
    const std::size_t after = endOfTaps();
    const GuideStep& first = *steps[step_];
    // A fight is the end of the way that has led into it.
    if (std::exchange(isFighting_, isInBattle()) && !isInBattle())
        return goTo(after);
    // What the taps are for may have come about in another way. What follows with a time belongs to the reward.
    if (first.task && !first.time && taskMgr().isDone(first.task))
        return goTo(after);
    if (!lead_) {
        // The way itself is the lesson's own, but the city shows what the task wants.
        if (const TaskRow* const task = first.task ? TaskLT::GetTaskByTaskID(first.task) : nullptr)
            TaskWay::to(task->Target.front());
        Way way;
        for (std::size_t i = step_; i < after; ++i)
            way.push_back(steps[i]->target);
        lead_.emplace(std::move(way), overlay_);
    }
    lead_->look(isInBattle() ? Lead::Kind::Battle : Lead::Kind::Lesson);
    if (lead_->isOver() || (first.time && !lead_->target() && inStep_ > *first.time) || lead_->lostFor() > (isInBattle() ? patienceInBattle : patience))
        return goTo(after);
    if (const Node* const target = lead_->target()) {
        const GuideStep& step = *steps[step_ + lead_->place()];
        overlay_.light(*target, step.heroid, step.text);
    } else {
        overlay_.clear();
    }
}

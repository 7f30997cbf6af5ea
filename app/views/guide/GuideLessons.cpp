#include "app/views/guide/GuidePlayer.h"

#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/task/TaskLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/util/Windows.h"
#include "app/views/bag/RewardWindow.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/task/TaskWay.h"
#include "engine/node/Pace.h"
#include "engine/node/Play.h"
#include "engine/sound/Speaker.h"

#include <algorithm>
#include <array>
#include <compare>

using namespace std::chrono_literals;

namespace {

// These follow one another, whatever the strip names.
constexpr std::array firstLessons{guideID::op_UnlockBeiFeng, guideID::op_BuildFarm,     guideID::op_BuildBarrack,
                                  guideID::op_ProductTroop,  guideID::op_UpgradeCastle, guideID::op_Taskbar};

constexpr Duration patience = 12s;
constexpr Duration patienceInBattle = 3min;
constexpr Duration untilLeftOut = 20s;  // of a lesson whose task can't be begun
constexpr int enoughTries = 4;          // at the same thing
constexpr Duration untilMeant = 3s;       // of a task that the strip names

int taskOf(int guide)
{
    const auto steps = guideSteps(guide);
    return steps.empty() ? 0 : steps.front()->task;
}

bool isFirstLesson(int guide)
{
    return std::ranges::find(firstLessons, guide) != firstLessons.end();
}

bool hasLesson(int task)
{
    return std::ranges::any_of(allGuides(), [task](int each) { return taskOf(each) == task && !guide().GuideIsFinish(each); });
}

bool canBegin(int guide)
{
    const TaskRow* const task = taskOf(guide) ? TaskLT::GetTaskByTaskID(taskOf(guide)) : nullptr;
    return GuideCheck::canFollow(guide) && (!task || (!task->Target.empty() && TaskLogic::canBegin(task->Target.front())));
}

// Of a lesson in a trial: whether he has won it by himself (less), may fight there next, or the road isn't open yet.
std::strong_ordering placeOnRoad(int guide)
{
    const auto isZone = [](const std::string& name) { return name.starts_with("zone_"); };
    const auto steps = guideSteps(guide);
    const auto taught = std::ranges::find_if(steps, [&](const GuideStep* step) { return isZone(step->target); });
    const TaskRow* const task = TaskLT::GetTaskByTaskID(taskOf(guide));
    if (taught == steps.end() || !task || task->Target.empty())
        return std::strong_ordering::equal;
    const Way way = TaskWay::to(task->Target.front());
    const auto next = std::ranges::find_if(way, isZone);
    return next == way.end() ? std::strong_ordering::equal : (*taught)->target.compare(*next) <=> 0;
}

}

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
    // While a builder is busy for some seconds the strip names something else in between.
    namedFor_ += Lead::pace;
    if (namedFor_ < untilMeant || !hasLesson(advised_))
        return;
    // Whoever has opened something is left alone until he is back.
    const engine::Play play{screen()};
    if (play.reachable("recommended_task/img_bk", &overlay_) && !play.shows("ring/dayuan"))
        beginAdvised();
}

// The lesson of the task that the strip names, if there is one.
bool GuidePlayer::beginAdvised()
{
    const std::vector<int>& guides = allGuides();
    const auto isMeant = [this](int guide) { return taskOf(guide) && taskOf(guide) == advised_ && !GuideIsFinish(guide) && canBegin(guide); };
    for (const int guide : guides)
        if (isMeant(guide) && placeOnRoad(guide) < 0)
            guideMgr_.FinishGuideStep({guide});
    const auto due = std::ranges::find_if(guides, [&](int guide) { return isMeant(guide) && placeOnRoad(guide) == 0; });
    if (due == guides.end())
        return false;
    advised_ = 0;  // the next one waits until the task is named again
    begin(*due);
    return true;
}

void GuidePlayer::begin(int guide)
{
    waited_ = {};
    hint_ = nullptr;
    followed_ = {};
    guide_ = guide;
    told_ = 0;
    engine::speaker().setMusicVolume(0.8f);
    goTo(0);
    gViewEvent.dispatchEvent(event_guide{});
}

// Each step once, and none that was skipped.
void GuidePlayer::tellLeft(std::size_t until)
{
    const auto steps = guideSteps(guide_);
    for (; told_ < std::min(until, steps.size()); ++told_)
        if (const GuideStep& left = *steps[told_]; !left.token.empty())
            dataAnalysisMgr().DoGuideStep(left.guide, left.step, left.token);
}

void GuidePlayer::goTo(std::size_t step)
{
    tellLeft(step);
    step_ = step;
    inStep_ = {};
    isSpeaking_ = false;
    hasForgotten_ = false;
    isFighting_ = false;
    answered_.clear();
    triesInVain_ = 0;
    lead_.reset();
    overlay_.clear();
    holdFight(false);
}

// A fight goes on when what is said has been heard, and what is asked for is done.
void GuidePlayer::holdFight(bool isHeld)
{
    if (isHeld && !heldField_ && isInBattle())
        if (Node* const field = screen().scene()->find("panel_field")) {
            engine::setPace(*field, 0);
            heldField_ = *field;
        }
    if (!isHeld && heldField_)
        engine::setPace(*heldField_.get(), 1);
    if (!isHeld)
        heldField_ = {};
}

void GuidePlayer::leaveLesson()
{
    guide_ = 0;
    engine::speaker().setMusicVolume(1);
    goTo(0);
    overlay_.showSkip({});
}

void GuidePlayer::end()
{
    const int finished = guide_;
    leaveLesson();
    guideMgr_.FinishGuideStep({finished});
    if (finished == guideID::op_UpgradePVEHeroSkill) {  // the last of the tutorial
        dataAnalysisMgr().FinishGuide();
        dataAnalysisMgr().NanigansEventByUser("user", "tutorial", "");
    }
    gViewEvent.dispatchEvent(event_guide{});
}

// The "Skip" of the film lay at the same place: whoever taps it twice hasn't seen yet what he would leave.
bool GuidePlayer::hasShownFirstWords() const
{
    const auto steps = guideSteps(guide_);
    const auto words = std::ranges::find(steps, GuideStepType::type_dialogue, &GuideStep::type);
    const auto first = static_cast<std::size_t>(words - steps.begin());
    return step_ > first || (step_ == first && isSpeaking_ && inStep_ >= std::chrono::seconds{1});
}

// At the beginning it ends all lessons, later those of the same task: each goes on from the one before.
void GuidePlayer::skip()
{
    const bool isAll = isFirstLesson(guide_);
    if (isAll && !hasShownFirstWords())
        return;
    std::vector<int> skipped = allGuides();
    if (!isAll)
        std::erase_if(skipped, [task = taskOf(guide_)](int guide) { return taskOf(guide) != task; });
    end();
    guideMgr_.FinishGuideStep(skipped);
    if (isAll)
        dataAnalysisMgr().FinishGuide();
}

void GuidePlayer::teach()
{
    const auto steps = guideSteps(guide_);
    if (step_ >= steps.size())
        return end();
    const GuideStep& step = *steps[step_];
    // What belongs to the city waits until the player is back from a fight.
    const bool isAway = isInBattle() && step.time;
    const Duration before = std::exchange(inStep_, isAway ? inStep_ : inStep_ + Lead::pace);
    switch (step.type) {
    case GuideStepType::type_dialogue: speak(step); break;
    case GuideStepType::type_delay:
        if (before >= *step.time)
            goTo(step_ + 1);
        break;
    case GuideStepType::type_shade: teachTaps(); break;
    case GuideStepType::type_show_win:
        functionCommon::addWidgetToCurWindow(screenList().make("GuidExitWindow"));
        goTo(step_ + 1);
        break;
    case GuideStepType::type_show_item:
        openWindow<RewardWindow>(std::vector<Gain>{{step.objectid, step.count}});
        goTo(step_ + 1);
        break;
    case GuideStepType::type_send_move:
        engine::Play{screen()}.bringIntoView(step.target);
        goTo(step_ + 1);
        break;
    case GuideStepType::type_play_action: playAction(step); break;
    case GuideStepType::type_sendCmd: tellLeft(step_ + 1); return end();
    case GuideStepType::type_doNot:  // until doNextStepGuide()
    case GuideStepType::type_doFuc:
    case GuideStepType::type_show_reward_layer:
    case GuideStepType::type_show_image: break;
    default: playFilm(step); break;
    }
    if (guide_)
        overlay_.showSkip([this] { skip(); });
}

// While a film plays, whatever would end a step of a lesson ends the film's.
void GuidePlayer::doNextStep()
{
    if (GuideMovie* const film = GuideMovie::playing())
        film->playeMovieNext();
    else if (guide_)
        goTo(step_ + 1);
}

void GuidePlayer::doNextStepGuide()
{
    const auto steps = guideSteps(guide_);
    if (step_ < steps.size() && steps[step_]->type == GuideStepType::type_doNot)
        doNextStep();
}

void GuidePlayer::SetGuidePlayerAction(int guideID, int step, std::function<void()> action)
{
    actions_.insert_or_assign({guideID, step}, std::move(action));
}

// Without the screen that knows what to do the lesson is over.
void GuidePlayer::playAction(const GuideStep& step)
{
    const auto action = actions_.find({step.guide, step.step});
    if (action == actions_.end())
        return end();
    goTo(step_ + 1);
    action->second();
}

void GuidePlayer::playFilm(const GuideStep& step)
{
    const Duration time = step.time ? std::chrono::duration_cast<Duration>(*step.time) : Duration{};
    GuideMovie& film = add<GuideMovie>();
    film.playeMovie(
        step.guide,
        {{.type = step.type,
          .time = time,
          .language_packs = step.text,
          .isRight = step.isRight,
          .heroid = step.heroid,
          .forceEndTime = time,
          .target = step.target}},
        [this, &film] {
            film.remove();
            doNextStep();
        });
}

// What belongs to a moment, such as a round of a fight, is said then or never.
void GuidePlayer::speak(const GuideStep& step)
{
    if (isSpeaking_)
        return;
    const engine::Play play{screen()};
    if (!step.target.empty() && !play.shows(step.target)) {
        const bool hasLeft = std::exchange(isFighting_, isInBattle()) && !isInBattle();
        if (hasLeft || play.shows("btn_out") || inStep_ > (isInBattle() ? patienceInBattle : patience))
            goTo(endOfMoment());
        return;
    }
    isSpeaking_ = true;
    if (step.target.empty() && isFirstLesson(guide_))
        functionCommon::popToMain();  // he speaks of the city, and leads on from there
    overlay_.say(speaker(step.heroid), step.isRight, step.text, [this] { doNextStep(); });
    holdFight(true);
}

std::size_t GuidePlayer::endOfMoment() const
{
    const auto steps = guideSteps(guide_);
    std::size_t end = step_;
    while (end < steps.size() && steps[end]->type == GuideStepType::type_dialogue && !steps[end]->target.empty())
        ++end;
    return end;
}

std::size_t GuidePlayer::endOfTaps() const
{
    const auto steps = guideSteps(guide_);
    std::size_t end = step_;
    while (end < steps.size() && steps[end]->type == GuideStepType::type_shade)
        ++end;
    return end;
}

// Whoever was away for a while hears once more what it was all about.
const GuideStep& GuidePlayer::wordsFor(const GuideStep& step) const
{
    const auto steps = guideSteps(guide_);
    if (step.text.empty() && hasForgotten_)
        for (std::size_t i = step_ + lead_->place(); i-- > 0;)
            if (!steps[i]->text.empty())
                return *steps[i];
    return step;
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
        // The way itself is the lesson's own, but the city shows what the task wants, and where.
        const auto isPlot = [](const std::string& name) { return name.starts_with("btn_ground_"); };
        Way toTask;
        if (const TaskRow* const task = first.task ? TaskLT::GetTaskByTaskID(first.task) : nullptr)
            toTask = TaskWay::to(task->Target.front());
        const auto plot = std::ranges::find_if(toTask, isPlot);
        Way way;
        for (std::size_t i = step_; i < after; ++i)
            way.push_back(isPlot(steps[i]->target) && plot != toTask.end() ? *plot : steps[i]->target);
        // Whoever stands on a screen from which the way doesn't go on is brought home.
        const engine::Play play{screen()};
        if (!isInBattle() && std::ranges::none_of(way, [&](const std::string& name) { return play.reachable(name, &overlay_) != nullptr; }))
            functionCommon::popToMain();
        lead_.emplace(std::move(way), overlay_);
    }
    lead_->look(isInBattle() ? Lead::Kind::Battle : Lead::Kind::Lesson);
    tellLeft(step_ + lead_->place());
    // What it teaches is over without its knowledge, such as a trial that was won while the line was down.
    if (triesInVain_ >= enoughTries && !isInBattle())
        return end();
    if (lead_->isOver() || (first.time && !lead_->target() && inStep_ > *first.time) ||
        lead_->lostFor() > (isInBattle() ? patienceInBattle : patience))
        return goTo(after);
    if (Node* const target = lead_->target()) {
        const GuideStep& step = *steps[step_ + lead_->place()];
        const bool isFightOver = engine::Play{screen()}.shows("btn_out");
        const bool isLearnt = answered_.contains(lead_->place());  // the next wave doesn't stop for it again
        const bool waits = !step.text.empty() && !isLearnt && !isFightOver;
        // Nobody darkens a fight that goes on, or a victory.
        if (isInBattle() && !waits)
            overlay_.hint(*target, speaker(step.heroid), isLearnt ? std::string{} : step.text);
        else
            overlay_.light(*target, speaker(wordsFor(step).heroid), wordsFor(step).text);
        holdFight(waits);
    } else {
        overlay_.clear();
        holdFight(false);
    }
}

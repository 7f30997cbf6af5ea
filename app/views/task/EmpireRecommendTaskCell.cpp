#include "app/views/task/EmpireRecommendTaskCell.h"

#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/QueueEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/PressingNeed.h"
#include "app/views/task/TaskLook.h"
#include "app/views/task/TaskPanel.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr auto betweenTaps = 2s;
constexpr auto restBeforeThinking = 700ms;  // else the strip flips under the finger
constexpr auto fingerTime = 10s;
constexpr auto betweenNeeds = 5s;
constexpr auto longEnough = 100s;  // without anything new

const MakerOf<RecommendedTaskWish, RecommendedTaskView> strip{[](const RecommendedTaskWish&) { return std::make_unique<EmpireRecommendTaskCell>(); }};

// With what has been done of it so far: "Train 200 Spearmen. 40/200".
std::string wordsOf(int task)
{
    const std::string& wish = DescriptionLT::GetDes(task);
    const tutorial::TaskPB* const open = taskMgr().mainTask(task);
    const TaskRow* const row = TaskLT::GetTaskByTaskID(task);
    if (!open || open->targetgroup().empty() || !row || row->Target.empty() || row->Target.front().targetClass == TaskClass::EVENT_LEVEL)
        return wish;
    const std::int64_t done = open->targetgroup(0).targetfinishnum(), wanted = open->targetgroup(0).targetnum();
    if (done <= 0 || done >= wanted)
        return wish;
    return wish + ' ' + functionCommon::convertkDecimalStyle(done) + '/' + functionCommon::convertkDecimalStyle(wanted);
}

int castleLevel()
{
    return cityMgr().GetBuildCastleLv();
}

// To something on a page or on the map: he goes on, whatever the strip names by now.
bool isOnHisWay()
{
    return gNavigationController->GetLayerLength() > 0 || playerMgr().getMainCityViewType() == MainCityViewType::kViewMap;
}

// When the gate has opened, what is done is named until it is paid: that brings the first task out on the map.
const TaskRow* nextTask()
{
    const tutorial::TaskPB* const done = castleLevel() == CastleLevel::opensWorldMap ? TaskLogic::GetrEecommendFinishTask() : nullptr;
    return done ? TaskLT::GetTaskByTaskID(done->taskid()) : TaskLogic::GetRecommendTask();
}

} // namespace

EmpireRecommendTaskCell::EmpireRecommendTaskCell()
{
    setName("recommended_task");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    addChild(loadLayout("tui_jian_ren_wu"));
    bindNodes(*this, {{"img_bk", img_bk},
                      {"img_task", img_task},
                      {"lab_desc", lab_desc},
                      {"img_go", img_go},
                      {"img_wait", img_wait},
                      {"img_done", img_done},
                      {"img_box", img_box},
                      {"lab_get", lab_get}});
    img_bk->onTap([this] { btnTaskCallBack(); });
    img_box->onTap([this] { btnFinishCheck(); });
    keep(gViewEvent.addEventListener<event_limit_challenge_stop_fire>([this] {
        questGuide_ = true;
        fingerCheck_.end();
        if (guide().isLeading())
            guide().lead({});
    }));

    keep(taskMgr().addModuleEventListener([this](const TaskEvent& event) {
        if (event.CateID != objectCateID::EMPIRE_TASK)
            return;
        if (isReached())
            endLead();  // or he would do the same once more
        setLayerData();
        if (task_ && !need_)
            lab_desc->setText(wordsOf(task_));
        thinkSoon();
    }));
    keep(cityMgr().addModuleEventListener([this] { thinkSoon(); }));
    keep(timeQueueMgr().addModuleEventListener([this] { thinkSoon(); }));
    keep(heroMgr().addModuleEventListener([this] { thinkSoon(); }));  // they may be strong enough by now
    keep(gViewEvent.addEventListener<event_city_monster_data>([this] { thinkSoon(); }));
    keep(gViewEvent.addEventListener<event_refresh_chapter_list>([this] { thinkSoon(); }));
    keep(gViewEvent.addEventListener<event_refresh_tui_jian_ren_wu>([this] { thinkSoon(); }));
    keep(gViewEvent.addEventListener<event_guide>([this] { thinkSoon(); }));
    keep(gViewEvent.addEventListener<event_show_zhitou>([this] { setFingerPointVisible(); }));
    needCheck_ = scheduler().every(betweenNeeds, [this] { lookForNeeds(); });
    taskUpdate();
    refreshPoint();
}

// The young are busy enough with what they are taught.
void EmpireRecommendTaskCell::lookForNeeds()
{
    if ((isLedByHand() ? nullptr : PressingNeed::first()) != need_)
        taskUpdate();
    else if (need_)
        lab_desc->setText(need_->text());  // there may be fewer by now
}

void EmpireRecommendTaskCell::thinkSoon()
{
    thinking_ = scheduler().after(restBeforeThinking, [this] { taskUpdate(); });
}

// What has been reached stays until its prize is fetched, since that opens what comes next.
bool EmpireRecommendTaskCell::isReached() const
{
    const tutorial::TaskPB* const task = task_ ? taskMgr().mainTask(task_) : nullptr;
    return task && task->status() == EmpireTaskStates::FinishQuest;
}

bool EmpireRecommendTaskCell::isPaid() const
{
    return task_ && !taskMgr().mainTask(task_);
}

void EmpireRecommendTaskCell::taskUpdate()
{
    // What is nearly over is waited for, or the strip would burn twice.
    const auto isNearlyOver = [](const Queue& job) { return job.timeInfo->remaining() <= 3; };
    if (task_ && std::ranges::any_of(QueueLogic::GetAllTimeQueue(), isNearlyOver))
        return thinkSoon();
    const PressingNeed* const neededBefore = std::exchange(need_, isLedByHand() ? nullptr : PressingNeed::first());
    if (isReached() && !need_ && !neededBefore)
        return setLayerData();
    const TaskRow* const task = nextTask();
    const int before = std::exchange(task_, task ? task->TaskID : 0);
    if (ledTo_ && ledTo_ != task_ && !isOnHisWay())
        endLead();
    setLayerData();
    guide().advised(need_ ? 0 : task_);
    if (need_ == neededBefore && (need_ || task_ == before))
        return;
    newSince_ = scheduler().now();
    if (!before || !task)
        return showNext(task);
    // The old one burns away before the next appears.
    playEffect(*img_task, "Burn");
    lab_desc->run(sequence(fadeOut(300ms), call([this, task] { showNext(task); }), fadeIn(700ms)));
}

void EmpireRecommendTaskCell::endLead()
{
    if (std::exchange(ledTo_, 0))
        guide().lead({});
}

void EmpireRecommendTaskCell::showNext(const TaskRow* task)
{
    if (need_) {
        img_task->setIconByOid(need_->object);
        lab_desc->setText(need_->text());
        return;
    }
    if (!task)
        return;
    img_task->setIconByOid(pictureOf(*task));
    lab_desc->setText(wordsOf(task->TaskID));
}

// With nothing left to do the chest stays as long as it holds something.
void EmpireRecommendTaskCell::setLayerData()
{
    // Only the first lesson leads to the chest. Under the shade of the others it wouldn't answer.
    const bool isInShade = guide().isTeaching() && guide().GuideIsFinish(guideID::op_UnlockBeiFeng);
    const bool canClaim = !isInShade && TaskLogic::GetrEecommendFinishTask() != nullptr;
    img_bk->setVisible(task_ != 0 || need_);
    const bool isDone = isReached() && !need_;
    const bool mustWait = task_ && !isDone && !need_ && TaskLogic::mustWait(task_);  // until whoever does it has time
    img_go->setVisible(!isDone && !mustWait);
    img_wait->setVisible(mustWait);
    img_done->setVisible(isDone);
    img_box->setVisible(task_ != 0 || canClaim);
    img_box->setPictures(canClaim ? "item_chest_open" : "item_chest");
    img_box->setEnabled(canClaim);
    lab_get->setVisible(canClaim);
}

void EmpireRecommendTaskCell::btnTaskCallBack()
{
    if (scheduler().now() - lastTap_ < betweenTaps)
        return;
    lastTap_ = scheduler().now();
    refreshPoint();
    if (questGuide_)
        dataAnalysisMgr().sendGuideQuest();
    // Whoever has just collected is quicker than the strip, which still names what is done.
    if (isPaid() && !need_) {
        taskUpdate();
        if (isPaid())
            return;
    }
    if (isReached() && !need_)
        return btnFinishCheck();
    img_task->run(sequence(fadeTo(100ms, 0), fadeTo(100ms, 1), call([this, task = task_] { onComplete(task); })));
}

// What the line names is paid first, or the line would stay as it is, as if nothing had been tapped.
void EmpireRecommendTaskCell::btnFinishCheck()
{
    if (const tutorial::TaskPB* const task = isReached() ? taskMgr().mainTask(task_) : TaskLogic::GetrEecommendFinishTask()) {
        WaitingView::startWaiting_byWidget(*img_box);
        taskMgr().claim(task->taskid());
    }
}

// With every queue at work there is the list of all that could be done besides. Whoever has waited for a while is led to what
// his bag holds against that.
void EmpireRecommendTaskCell::onComplete(int task)
{
    if (need_)
        return need_->answer();
    if (isReached())  // a moment ago
        return btnFinishCheck();
    ledTo_ = task;
    const std::vector<Queue> jobs = QueueLogic::GetAllTimeQueue();
    if (!TaskLogic::mustWait(task) || castleLevel() >= CastleLevel::waitsWithoutHelp)
        goToTask(task);
    else if (!jobs.empty() && jobs.front().isFree)  // nobody has to wait for it
        guide().lead({"time_queues/row_1/btn_state"});
    else if (scheduler().now() - newSince_ < longEnough)
        functionCommon::openListed("ToDoController busy");
    else
        guide().lead({"time_queues/row_1/btn_state", "row_46*/btn_use", "panel_window/btn_use"});
}

// Nobody is called away from what he has opened.
void EmpireRecommendTaskCell::refreshPoint()
{
    fingerCheck_ = scheduler().after(fingerTime, [this] {
        if (gNavigationController->GetLayerLength() > 0 || gViewEvent.hasEventSecondListener())
            refreshPoint();
        else if (castleLevel() < CastleLevel::withoutFinger)
            pointAtItself();
    });
}

void EmpireRecommendTaskCell::setFingerPointVisible()
{
    if (isLedByHand())
        pointAtItself();
}

void EmpireRecommendTaskCell::pointAtItself()
{
    if (!guide().GuideIsFinish(guideID::op_Taskbar) || guide().isLeading())
        return;
    if (img_box->isEnabled())  // what it holds opens the next
        guide().lead({"recommended_task/img_box"});
    else if (task_ && !TaskLogic::mustWait(task_))
        guide().lead({"recommended_task/img_bk"});
}

void EmpireRecommendTaskCell::onCleanup()
{
    thinking_.end();
    fingerCheck_.end();
    needCheck_.end();
}

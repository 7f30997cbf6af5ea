#include "app/views/task/EmpireRecommendTaskCell.h"

#include "app/component/Guide.h"
#include "app/component/events/CityEvents.h"
#include "app/component/events/QueueEvents.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/task/TaskLT.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/MakerOf.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskLogic.h"
#include "engine/effect/Timeline.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

namespace {

constexpr auto betweenTaps = 2s;
constexpr auto fingerTime = 10s;
constexpr int castleWithoutFinger = 5;
constexpr int castleWithoutHands = 7;  // from this level on nobody leads the player by the hand

const MakerOf<RecommendedTaskWish, RecommendedTaskView> strip{[](const RecommendedTaskWish&) {
    return std::make_unique<EmpireRecommendTaskCell>();
}};

} // namespace

EmpireRecommendTaskCell::EmpireRecommendTaskCell()
{
    setName("recommended_task");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    addChild(loadLayout("tui_jian_ren_wu"));
    bindNodes(*this, {{"img_bk", img_bk}, {"img_task", img_task}, {"lab_desc", lab_desc}});
    img_bk->onTap([this] { btnTaskCallBack(); });
    guide().SetGuideWidget(guideID::op_Recommended, 2, *img_bk, [this] { btnTaskCallBack(); });

    keep(gModuleMgr.sharedMgr<CityMgr>().addModuleEventListener([this] { taskUpdate(); }));
    keep(gViewEvent.addEventListener<event_city_monster_data>([this] { taskUpdate(); }));
    keep(gViewEvent.addEventListener<event_refresh_tui_jian_ren_wu>([this] { taskUpdate(); }));
    keep(gViewEvent.addEventListener<event_finish_guide_reset_task>([this] { taskUpdate(); }));
    keep(gViewEvent.addEventListener<event_show_zhitou>([this] {
        showFinger(true);
        refreshPoint();
    }));
    taskUpdate();
    refreshPoint();
}

void EmpireRecommendTaskCell::taskUpdate()
{
    const TaskRow* const task = TaskLogic::GetRecommendTask();
    const int before = std::exchange(task_, task ? task->TaskID : 0);
    if (finger_)
        showFinger(true);
    img_bk->setVisible(task_ != 0);
    if (task_ == 0 || task_ == before)
        return;
    lab_desc->setText(DescriptionLT::GetDes(task_));
    if (before) {
        playEffect(*img_task, "renwuwancheng");
        lab_desc->setOpacity(0);
        lab_desc->run(fadeIn(1s));
    }
}

void EmpireRecommendTaskCell::btnTaskCallBack()
{
    if (scheduler().now() - lastTap_ < betweenTaps)
        return;
    lastTap_ = scheduler().now();
    showFinger(false);
    refreshPoint();
    img_task->run(sequence(fadeTo(100ms, 0), fadeTo(100ms, 1), call([this, task = task_] { onComplete(task); })));
}

// A young player is led on by hands at each step of the way; these marks tell the screens where he is going. While the
// builders are busy there is nothing to point at.
void EmpireRecommendTaskCell::onComplete(int task)
{
    if (gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() < castleWithoutHands) {
        auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
        player.setMoveToTrialsTag(1);
        player.setMoveToBlock(TaskLogic::mustWait(task) ? 0 : 1);
    }
    functionCommon::doBuildTask(task);
    showFinger(false);
}

void EmpireRecommendTaskCell::refreshPoint()
{
    fingerCheck_ = scheduler().after(fingerTime, [this] {
        showFinger(gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() < castleWithoutFinger &&
                   guide().GuideIsFinish(guideID::op_UpgradePVEHeroSkill));
    });
}

void EmpireRecommendTaskCell::setFingerPointVisible()
{
    if (gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv() >= castleWithoutHands)
        return;
    const auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    showFinger(!player.getMoveToPlainTag() && player.getMoveToBlock().mark != 2 && player.getMoveToTrialsTag().mark != 2);
}

void EmpireRecommendTaskCell::showFinger(bool isShown)
{
    isShown = isShown && !TaskLogic::mustWait(task_);
    if (isShown && !finger_)
        finger_ = guide().pointAt(*img_task);
    if (!isShown && finger_)
        finger_->remove();
}

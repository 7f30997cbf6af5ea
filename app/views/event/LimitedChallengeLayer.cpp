/*
 * Shows a timed set of tasks with one shared reward, as a button beside the city and as a window.
 * Both read the current table from challengeMgr() at each refresh and keep no copy. Events about
 * the list and the reward bring a refresh, and a timer of one second moves the countdown in
 * between. The button also announces finished tasks, checked against a record that outlives it.
 */
#include "app/views/event/LimitedChallengeLayer.h"

#include "app/component/Guide.h"
#include "app/component/Screens.h"
#include "app/component/events/TaskEvents.h"
#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/ChallengeMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/SideButtons.h"
#include "app/views/task/ToDoMgr.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <cstdint>
#include <set>

using namespace std::chrono_literals;

namespace {

// Id 6000 is shown as number 1, 6003 as 4.
constexpr int beforeFirst = 5999;  // the numbers of the challenges go on from here

const tutorial::LimitChallengePB& challenge()
{
    return *challengeMgr().getLimtChallengeTable();
}

// Only the first target group counts: 2 of 3 is open, 3 of 3 is done. A task without a group
// passes as done, so targetgroup(0) isn't read there.
bool isDone(const tutorial::TaskPB& task)
{
    return task.targetgroup().empty() || task.targetgroup(0).targetfinishnum() >= task.targetgroup(0).targetnum();
}

int openTasks()
{
    return int(std::ranges::count(challenge().tasklist(), false, isDone));
}

// Of one run. The button is built anew after each battle, and what was done before a login is known already.
struct Told {
    std::int64_t player = 0;
    int challenge = 0;
    std::set<int> tasks;
} told;

const ListedScreens limitedChallengeWindow{[](ScreenList& list) { list.add<LimitedChallengeLayer>("LimitedChallengeLayer"); }};

// Beside the city: how long it still runs and what is left to do, or that the reward waits.
class LimitedChallengeButton final : public Node {
public:
    LimitedChallengeButton()
    {
        setName("limited_challenge");
        button_ = &addChild(makeSideButton("btn_challenge", "icon_hourglass", textOf("main_challenge"), [] { openWindow<LimitedChallengeLayer>(); }));
        setSize(button_->size());
        keep(gViewEvent.addEventListener<event_limit_challenge_list_receive>([this] { refresh(); }));
        keep(gViewEvent.addEventListener<event_limit_challenge_reward_receive>([this] { refresh(); }));
        keep(scheduler().every(1s, [this] {
            showTime();
            hop();
        }));
        refresh();
    }

private:
    void refresh()
    {
        tellDone();
        setVisible(challenge().id() != 0);
        const bool isRunning = challenge().timeinfo().remaining() > 0;
        newsBadge::show(*button_, isRunning && !challenge().isfinish() ? openTasks() : 0);  // once it is done, it hops
        showTime();
    }

    // Twice every four seconds, until the reward is fetched.
    void hop()
    {
        // The count moves only while the reward waits, as && stops before it otherwise; the icon
        // hops on the 4th, 8th and 12th such call. Without an offset it lands where it started.
        if (challenge().isfinish() && ++seconds_ % 4 == 0)
            button_->get("img_icon").run(jumpBy(800ms, Vec2{}, 50, 2));
    }

    // Each task once in a run.
    void tellDone()
    {
        const bool isRunning = challenge().timeinfo().remaining() > 0;
        const std::int64_t player = playerMgr().GetPlayerid();
        // Settled before told is overwritten, since the loop below still needs to know whether
        // this is a first look.
        const bool isKnown = told.player == player && told.challenge == challenge().id();
        // Outside a run the set is emptied but the key is kept, so a challenge that begins later
        // under the same id is known and its first finished task gets a toast.
        if (!isRunning || !isKnown)
            told = {.player = player, .challenge = challenge().id(), .tasks = {}};
        if (!isRunning)
            return;
        // The insert has to come before isKnown: tasks found done on a first look are then
        // recorded without a toast. If 1 and 2 are done at login and 3 follows, only 3 is
        // announced.
        for (const auto& task : challenge().tasklist())
            if (isDone(task) && told.tasks.insert(task.taskid()).second && isKnown)
                screens().showToast({.type = InfoType::LimitedChallenge, .objectID = task.taskid()});
    }

    void showTime()
    {
        const std::int64_t left = challenge().timeinfo().remaining();
        const bool isRunning = left > 0 && !challenge().isfinish();
        button_->get<Label>("lab_name").setText(isRunning ? functionCommon::getTimeStringBySeconds(left) : textOf("main_challenge"));
    }

    // Set before the first refresh() or tick, which use it unchecked.
    Node* button_ = nullptr;
    int seconds_ = 0;
};
const SideButtonMaker button{SideSlot::Challenge, [](MainLayer&) { return std::make_unique<LimitedChallengeButton>(); }};

}

LimitedChallengeLayer::LimitedChallengeLayer() : WindowBase(textOf("limited_title"), "Large")
{
    setSpeaker(WhoSpeaks::officer);
    addToWindow(loadLayout("limited_challenge"));
    get("glow").run(forever(sequence(fadeTo(700ms, 0.9f), fadeTo(700ms, 0.25f))));
    get("btn_begin").onTap([] { challengeMgr().BeginLimtChallenge(); });
    get("btn_get").onTap([] { challengeMgr().getLimtChallengeReward(); });
    keep(gViewEvent.addEventListener<event_begin_limit_challenge_receive>([this] { refresh(); }));
    keep(gViewEvent.addEventListener<event_limit_challenge_list_receive>([this] { refresh(); }));
    // After the reward the table may hold another challenge, which is then shown. Id 0 means there
    // is none, so a tip appears and the window closes.
    keep(gViewEvent.addEventListener<event_limit_challenge_reward_receive>([this] {
        if (challenge().id() != 0)
            return refresh();
        ErrHandle::PopupTip({.content = textOf("tip_limittask_finish")});
        closeWindow();
    }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    toDoMgr().tipTag = false;  // nobody speaks up while it is open
    // The flag isn't the window's own; without this the tips would stay off after it has closed.
    whenCleanedUp([] { toDoMgr().tipTag = true; });
    // Asked for once the listeners are in place, so that the answer finds them. Meanwhile
    // refresh() shows what is known.
    challengeMgr().getLimtChallengeList();
    refresh();
}

// A finished challenge offers the reward, one that isn't running offers the start, and a run in
// progress offers neither. With id 0 there is no start either, and the heading is empty.
void LimitedChallengeLayer::refresh()
{
    const bool isRunning = challenge().timeinfo().remaining() > 0;
    get<Label>("lab_about").setText(challenge().id() != 0 ? textOf("limited_number", {{"number", challenge().id() - beforeFirst}}) : std::string{});
    get<RewardLine>("rewards").show(gainsOf(challenge().reward()));
    get("btn_get").setVisible(challenge().isfinish());
    get("btn_begin").setVisible(!challenge().isfinish() && !isRunning && challenge().id() != 0);
    get("glow").setVisible(get("btn_begin").isVisible());
    showTasks();
    showTime();
}

// Gives the time left during a run and the challenge's interval otherwise. The timer calls only
// this, so the task rows aren't rebuilt each second.
void LimitedChallengeLayer::showTime()
{
    const std::int64_t left = challenge().timeinfo().remaining();
    auto& lab_time = get<Label>("lab_time");
    lab_time.setVisible(!challenge().isfinish());
    lab_time.setText(left > 0
                         ? textOf("limited_lab_remaining_time", {{"time", functionCommon::getTimeStringBySeconds(left)}})
                         : textOf("limited_lab_time_title", {{"time", functionCommon::getTimeStringBySeconds(challenge().timeinfo().interval())}}));
}

void LimitedChallengeLayer::showTasks()
{
    const bool isRunning = challenge().timeinfo().remaining() > 0 && !challenge().isfinish();
    Node& column = get("tasks");
    column.removeChildren();
    for (const auto& task : challenge().tasklist()) {
        Node& row = column.addChild(loadLayout("challenge_task"));
        row.setName("task_" + std::to_string(task.taskid()));
        // The default instance lives as long as the program, so the reference stays valid; such a
        // task reads 0 / 0.
        const auto& target = task.targetgroup().empty() ? tutorial::TaskTargetPB::default_instance() : task.targetgroup(0);
        row.get<Label>("lab_task").setText(DescriptionLT::GetName(task.taskid()));
        auto& lab_count = row.get<Label>("lab_count");
        lab_count.setText(functionCommon::convertkDecimalStyle(std::int64_t(target.targetfinishnum())) + " / " +
                          functionCommon::convertkDecimalStyle(std::int64_t(target.targetnum())));
        applyStyle(lab_count, isDone(task) ? "label.enough" : "label.secondary");
        row.get("img_done").setVisible(isDone(task));
        auto& btn_go = row.get<Button>("btn_go");
        btn_go.setVisible(isRunning && !isDone(task));
        // The id is copied, as the table that holds the task may have changed by the time of the
        // tap.
        btn_go.onTap([this, id = task.taskid()] { go(id); });
    }
    // What the window needs besides the rows: a column of 300 makes it 694.
    constexpr float aroundTasks = 394;
    fitTo(aroundTasks + column.height());
}

// A task without a goto row does nothing, and the window stays open. A row with goto_world in both
// fields leads to the world, others to a building and its level.
void LimitedChallengeLayer::go(int task)
{
    const GotoRow* const target = TaskLT::GetLimitedChallengeIndexByTaskID(task);
    if (!target)
        return;
    // From here on no member is used, since the window may be gone.
    closeWindow();
    guide().lead({});  // the hand may still point at another task
    if (target->BuildID == LimitedChallenge::goto_world && target->Lv == LimitedChallenge::goto_world)
        return gViewEvent.dispatchEvent(event_tiaozhuang_world_change{});
    functionCommon::popToMain();
    functionCommon::buildBuildingToLevel(target->BuildID, target->Lv);
}

/*
 * Lists the special powers that achievements unlock and lets the player switch one on. The rows
 * come from the task table, while each cell asks achievementMgr() for the state of its power and
 * buffMgr() for the time it has left. The layer therefore listens to both managers and shows the
 * list again when either reports a change. Switching on goes through switchOn(), which asks first
 * if another power is running.
 */
#include "app/controllers/task/AchievementSpecialPowerLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/task/AchievementCell.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <algorithm>

namespace {

// Gives null when this power's buff is not running; showTime() and switchOn() rely on that.
Buff buffOf(const AchievementSpecialRow& power)
{
    return buffMgr().CompareBuffbyValue(PropertyAdditionID::AchievementPower, buffType::BT_Achievement, power.BuffID);
}

class AchievementSpecialPowerCell final : public Row {
public:
    AchievementSpecialPowerCell() : Row("achievement_buff_cell") {}
    static int rowId(const AchievementSpecialRow& power) { return power.SpecailID; }
    void setData(const AchievementSpecialRow& power)
    {
        // The state decides what is visible: the lock when Locked, the button and the duration
        // when Ready, the time bar when On.
        const AchievementMgr::Power state = achievementMgr().powerOf(power.SpecailID);
        showAchievement(get<ItemIcon>("icon"), power.AchievementID);
        // Set after showAchievement(), so that the power's own picture is the one that stays.
        get<ItemIcon>("icon").setIconName(DescriptionLT::GetIcon(power.SpecailID));
        get<Label>("lab_name").setText(DescriptionLT::GetName(power.SpecailID));
        get<Label>("lab_des").setText(DescriptionLT::GetDes(power.SpecailID));
        get("img_lock").setVisible(state == AchievementMgr::Power::Locked);
        auto& button = get<Button>("btn_reward");
        button.setVisible(state == AchievementMgr::Power::Ready);
        get("lab_lasts").setVisible(state == AchievementMgr::Power::Ready);
        // The price is the first condition, so the row must have at least one.
        get<Label>("lab_gold").setText(functionCommon::convertkDecimalStyle(power.Cond.front().value));
        button.onTap([power] { switchOn(power); });
        get("btn_info").onTap([id = power.AchievementID] { openWindow<AchievementDetailWin>(id); });
        // Called in every state: null empties the panel, so a bar from earlier data does not
        // linger.
        showTime(state == AchievementMgr::Power::On ? buffOf(power) : nullptr);
    }

private:
    void showTime(const Buff& buff)
    {
        Node& panel = get("panel_time");
        panel.removeChildren();
        if (!buff || buff->timeinfo().remaining() <= 1)
            return;
        // The time info is handed over together with the buff it lies in, so the bar does not hold
        // a pointer into a buff that has been freed.
        panel.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = {buff, buff->mutable_timeinfo()}, .size = panel.size()})
            .setPlacement({.left = 0, .right = 0, .middleY = true});
    }
    // A running one ends for it.
    static void switchOn(const AchievementSpecialRow& power)
    {
        const auto& powers = TaskLT::AchievementSpecial();
        // Looks through all powers, not just this one. If none runs, the power is used at once;
        // otherwise the window names the running one, and use is called only from its button.
        const auto running = std::ranges::find_if(powers, [](const AchievementSpecialRow& each) { return buffOf(each) != nullptr; });
        // Holds just the ID by value, as the window calls it after this function has returned.
        const auto use = [id = power.SpecailID] { achievementMgr().UseAchievementSpecial(id); };
        if (running == powers.end())
            return use();
        openWindow<SimpleWindow>({.title = textOf("achieventment_buff_tip"),
                                  .content = textOf("buff_cover_content", {{"name", DescriptionLT::GetName(running->SpecailID)}}),
                                  .lBtnCallback = use});
    }
};

}  // namespace

AchievementSpecialPowerLayer::AchievementSpecialPowerLayer()
{
    addChild(loadLayout("achievement_list"));
    get("list").setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    keep(achievementMgr().addModuleEventListener([this] { refresh(); }));
    keep(buffMgr().addModuleEventListener([this](const BuffEvent& event) {
        // Other buffs do not concern the list, and their events are dropped.
        if (event.addPropertyID != PropertyAdditionID::AchievementPower)
            return;
        // The state of a power comes from the achievement list, so the end of a buff needs a new
        // one from the host. The refresh below does not wait for it.
        if (event.type == OperateType::REMOVE)  // it can be switched on again
            achievementMgr().getAchievementList();
        refresh();
    }));
    refresh();
}

// The rows are copied from the table and carry no state; the cells look that up in setData().
void AchievementSpecialPowerLayer::refresh()
{
    const auto& powers = TaskLT::AchievementSpecial();
    get<ListView>("list").show<AchievementSpecialPowerCell>(std::vector<AchievementSpecialRow>(powers.begin(), powers.end()));
}

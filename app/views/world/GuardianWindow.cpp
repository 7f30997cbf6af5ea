/*
 * Shows a guardian of the throne with his progress, a countdown and the ways to act against him,
 * and separately pops up the troops that a scout found. The constructor finds the guardian by his
 * coordinates, and refresh reads the throne's state to choose the countdown's text and to switch
 * the buttons. While the state is RefreshWait, only the information button stays enabled.
 */
#include "app/component/events/ThroneEvents.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/PopsUp.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/march/ArmyWindow.h"
#include "app/views/march/MarchParam.h"
#include "app/views/world/AllianceDeclareWindow.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/world/TileWindows.h"
#include "engine/widget/Label.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

// The player has paid for it and waits, on whatever page he is.
const bool showsScouted = [] {
    popupStarters().push_back([](PopupQueue& queue) {
        // The event is copied into the queued function because the table is built later, when its
        // turn comes. The queue is held by reference and has to outlive this listener.
        return gViewEvent.addEventListener<event_guardian_investigate>([&queue](const event_guardian_investigate& event) {
            queue.addOverScreens([event] { return troopTable(event.troopList); }, SceneOrder::Order_Window);
        });
    });
    return true;
}();

// Nobody fights for the throne alone.
std::function<void()> together(std::function<void()> act)
{
    // The alliance is looked up when the button is built, so the choice holds until the next
    // refresh.
    if (ownAlliance::id() > 0)
        return act;
    return [] { ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("tip_no_alliance_join")}); };
}

std::function<void()> explain(std::string title, std::string text)
{
    return [title = std::move(title), text = std::move(text)] { openWindow<WindowWithALabel>(title, text); };
}

}

GuardianInfoLayer::GuardianInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "site_info")
{
    // Only x and y are compared, not the kingdom. Without a matching row guardian_ keeps its
    // initial value.
    for (const GuardianRow& row : L_Guardian())
        if (row.x == point.x() && row.y == point.y())
            guardian_ = row.BlockID;
    setWindowTitle(DescriptionLT::GetName(guardian_));
    content().get<Label>("lab_desc").setText(DescriptionLT::GetDes(guardian_));
}

void GuardianInfoLayer::refresh()
{
    const auto& throne = block().data().thronedata();
    const bool rests = throne.status() == ThroneState::RefreshWait;
    // Rounded down, so 0.999 shows as 99% and 100% appears only at full progress.
    showFacts({{"sign_heart", std::to_string(int(std::floor(block().GetProgress() * 100))) + "%"}, {"sign_map", positionText(point())}});
    const bool isBeaten = block().GetProgress() == 0;  // or the gates around him are closed
    // Three cases: outside RefreshWait the time runs under "lab_guardian_time"; in it, a progress
    // of 0 takes "lab_guardian_refresh" and anything above takes "throne_activity_orver".
    startCountdown(throne.wartimeinfo().remaining(), !rests ? "lab_guardian_time" : isBeaten ? "lab_guardian_refresh" : "throne_activity_orver");
    showActs({{"btn_inform", textOf("btn_title_data"), explain(DescriptionLT::GetName(guardian_), textOf("lab_guardian_content"))},
              {"btn_investigate", textOf("btn_title_detect"), [this] { askForScout(point(), guardian_); }, "button.slate", !rests},
              {"btn_declare", textOf("btn_title_declare"), together([this] { callRally(point()); }), "button.slate", !rests},
              {"btn_attack", textOf("btn_title_attack"), together([this] { functionCommon::openFor(MarchParam{.point = point()}); }), "button.red",
               !rests}});
}

void GuardianInfoLayer::startCountdown(std::int64_t seconds, const char* text)
{
    auto& label = content().get<Label>("lab_time");
    label.setVisible(seconds > 0);
    // Ended before the early return, or a countdown from an earlier refresh would run on and close
    // the window at its own time.
    timer_.end();
    if (seconds <= 0)
        return;
    const auto show = [&label, text](std::int64_t left) { label.setText(textOf(text, {{"time", functionCommon::getTimeStringBySeconds(left)}})); };
    show(seconds);
    // The timer counts down its own copy of the seconds: from 3 the label shows 3, 2, 1, 0, and
    // the fourth tick closes the window.
    timer_ = engine::scheduler().every(1s, [this, show, left = seconds]() mutable {
        if (--left < 0)
            return closeWindow();
        show(left);
    });
}

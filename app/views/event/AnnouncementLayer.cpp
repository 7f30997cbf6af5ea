/*
 * Shows the notices one page at a time, with a clock that moves on each second. The constructor
 * wires the buttons and listeners and asks the manager for data; refresh() then copies the list
 * and fills the page. turn() changes the page and refreshes, while go() closes the window and
 * leads to where the notice points. The copied list and the page number are the only state, and
 * refresh() keeps them in step.
 */
#include "app/views/event/AnnouncementLayer.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/views/task/ToDoMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <ctime>

#include <fmt/chrono.h>

using namespace std::chrono_literals;

namespace {

const ListedScreens announcement{[](ScreenList& list) { list.add<AnnouncementLayer>("AnnouncementLayer"); }};

}

AnnouncementLayer::AnnouncementLayer() : WindowBase(textOf("notice_board"), "Large")
{
    addToWindow(loadLayout("announcement"));
    get("btn_up").onTap([this] { turn(-1); });
    get("btn_down").onTap([this] { turn(+1); });
    get("btn_start").onTap([this] { go(); });
    // Listening starts before the data is asked for below, so that no answer can slip by.
    keep(activityMgr().addModuleEventListener([this](const ActivityEvent& event) {
        if (event.what == ActivityEvent::Notices)
            refresh();
    }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    toDoMgr().tipTag = false;  // nobody speaks up while it is open
    // The flag outlives this window, and the talker in the city stays silent while it is false, so
    // it must be set back.
    whenCleanedUp([] { toDoMgr().tipTag = true; });
    activityMgr().getNoticeData();
    activityMgr().getSeverTimeData();
    refresh();
}

void AnnouncementLayer::refresh()
{
    notices_ = activityMgr().GetNoticeDataList();
    const int pages = std::max(1, int(notices_.size()));
    // The new list may be shorter: on page index 4 with 3 notices left, this gives 2. An empty
    // list counts as one page and reads 1 / 1.
    page_ = std::clamp(page_, 0, pages - 1);
    const auto* const notice = notices_.empty() ? nullptr : &notices_[std::size_t(page_)];
    get<Label>("lab_notice").setText(notice ? textOf(notice->title()) : textOf("lab_no_notice"));
    get<Label>("lab_content").setText(!notice ? "" : notice->has_words() ? textOf(notice->words(), "") : textOf(notice->content()));
    get("times").setVisible(notice != nullptr);
    if (notice) {  // by the kingdom's clock, as the one below
        get<Label>("lab_begin").setText(textOf("lab_notice_startime", {{"time", notice->begintime()}}));
        get<Label>("lab_end").setText(textOf("lab_notice_endtime", {{"time", notice->endtime()}}));
    }
    get<Label>("lab_page").setText(std::to_string(page_ + 1) + " / " + std::to_string(pages));
    for (const auto* const button : {"btn_up", "btn_down"})
        get(button).setVisible(pages > 1);
    get("btn_start").setVisible(notice && (notice->tag() == Thorne::Throne || TaskLT::GetNoticeIndexByTaskID(notice->tag())));
    // Fills the clock at once instead of leaving it blank until the first tick.
    showTime();
}

void AnnouncementLayer::turn(int pages)
{
    const int all = std::max(1, int(notices_.size()));
    // Adding the number of pages keeps the sum from going negative: of 3 pages, one back from 0
    // gives 2, and one on from 2 gives 0.
    page_ = (page_ + pages + all) % all;
    refresh();
}

void AnnouncementLayer::showTime()
{
    const std::int64_t now = activityMgr().serverTime();
    auto& lab_time = get<Label>("lab_time");
    // Hidden as long as the manager has no time above 0 to give.
    lab_time.setVisible(now > 0);
    lab_time.setText(textOf("lab_sever_time", {{"time", fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::gmtime(std::time_t(now)))}}));
}

void AnnouncementLayer::go()
{
    // Relies on refresh(), which shows the button only for the throne or a tag with a row. Tag and
    // row are fetched before closing, so nothing afterwards reads the window's members.
    const int tag = notices_.at(std::size_t(page_)).tag();
    const GotoRow* const target = TaskLT::GetNoticeIndexByTaskID(tag);
    closeWindow();
    // Has to come before the row is used, as the throne needs none.
    if (tag == Thorne::Throne)
        return functionCommon::openListed("ThroneAttackController");
    // A row with this mark in both fields names no building, but sends the player out to the
    // world.
    if (target->BuildID == LimitedChallenge::goto_world && target->Lv == LimitedChallenge::goto_world)
        gViewEvent.dispatchEvent(event_tiaozhuang_world_change{});
    else
        functionCommon::buildBuildingToLevel(target->BuildID, target->Lv);
}

/*
 * Runs the first load as a checklist in mstate_: the item data opens it, requestMissing asks the
 * managers that are still false, and each event_initnotice ticks one off. When all are true
 * GAMEDATAREADY goes out once, and Refresh must arm it again for the next login.
 */
#include "app/models/login/DataLoadMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"

#include <algorithm>

using namespace std::chrono_literals;

std::vector<DataLoadMgr::Awaited>& DataLoadMgr::awaited()
{
    // Managers enrol from constructors of static objects in their own .cpp files, whose order is
    // not fixed, so the list is made at first use.
    static std::vector<Awaited> all;
    return all;
}

DataLoadMgr::DataLoadMgr() : patience_([this] { requestMissing(); }, offerToReconnect)
{
    gModuleMgr.startManagers();
    Refresh();
    listeners_.push_back(itemCenter().ITEMSDATAREADY.connect([this] {
        mstate_["ItemCenter"] = true;
        dataAnalysisMgr().loginResourceData("ReqSecondData");
        // Begun before the requests go out, because the answer that completes the list ends it.
        patience_.begin();
        requestMissing();
        announceWhenReady();
    }));
    listeners_.push_back(gViewEvent.addEventListener<event_initnotice>([this](const event_initnotice& notice) { onAnswer(notice.moduleName); }));
}

void DataLoadMgr::Refresh()
{
    isinit_ = true;
    patience_.end();
    askingAgain_.end();
    mstate_.clear();
    for (const Awaited& manager : awaited())
        mstate_[manager.name] = false;
}

void DataLoadMgr::requestMissing()
{
    for (const Awaited& manager : awaited())
        if (!mstate_[manager.name])
            engine::guarded(manager.request);
}

void DataLoadMgr::askAgain()
{
    askingAgain_ = engine::scheduler().every(100ms, [this, next = std::size_t{0}]() mutable {
        if (next < awaited().size())
            engine::guarded(awaited()[next++].request);
        else
            askingAgain_.end();
    });
}

void DataLoadMgr::onAnswer(const std::string& moduleName)
{
    mstate_[moduleName] = true;
    patience_.answered();
    // Seven managers and ItemCenter make eight entries, so each answer reports 40 / 8 = 5; the
    // division drops any rest.
    gViewEvent.dispatchEvent(event_resload_finish{40 / static_cast<int>(mstate_.size())});
    announceWhenReady();
}

void DataLoadMgr::announceWhenReady()
{
    const bool isComplete =
        mstate_["ItemCenter"] && std::all_of(awaited().begin(), awaited().end(), [this](const Awaited& manager) { return mstate_[manager.name]; });
    if (!isComplete || !isinit_)
        return;
    // Cleared before the dispatch, so that later answers, such as those to askAgain, announce
    // nothing.
    isinit_ = false;
    patience_.end();
    dataAnalysisMgr().loginResourceData("GetSecondData");
    GAMEDATAREADY.dispatch();
}

DataLoadMgr& dataLoadMgr()
{
    return gModuleMgr.sharedMgr<DataLoadMgr>();
}

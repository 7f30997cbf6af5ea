/*
 * Keeps the list of goods that alliance members ask for, with a running timer for each request.
 * Fetching the list and adding an own request both end in takeRequests, which compares the new
 * list with the old one, replaces it, and then refreshes the count and tells the listeners. The
 * list renews itself by asking again shortly after its first entry has run out, and a change of
 * alliance empties it first.
 */
#include "app/models/march/GoodsRequestMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushLogic.h"

#include <algorithm>
#include <utility>

namespace {

GoodsRequestMgr& requests()
{
    return goodsRequestMgr();
}

const StartRequest first{StartStep::AllianceResources, [] { requests().AllianceResList(); }};
const MainNews::Count ofOthers(MainPart::Alliance, [] {
    const std::int64_t self = playerMgr().GetPlayerid();
    return static_cast<int>(std::ranges::count_if(requests().GetAllMemberResList(), [=](const auto& each) { return each->playerid() != self; }));
});

}

GoodsRequestMgr::GoodsRequestMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ALLIANCE_MODULE, answerOf(CTS_GET_RESOURCEHELP_LIST), this, &GoodsRequestMgr::takeAll},
    });
    // Refresh comes before the new request, so hasCome_ is false when the reply arrives and the
    // new alliance's old requests raise no push message. An aid of 0 means no alliance, and
    // nothing is asked.
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this](const event_own_alliance& own) {
        Refresh();
        dispatchModuleEvent({});
        if (own.aid != 0)
            AllianceResList();
    });
}

void GoodsRequestMgr::Refresh()
{
    resList_.clear();
    resTimeList_.clear();
    hasCome_ = false;
    ending_.end();
}

void GoodsRequestMgr::AllianceResList()
{
    CmdPB::ask(CMD_ALLIANCE_MODULE, CTS_GET_RESOURCEHELP_LIST);
}

void GoodsRequestMgr::AlliancePlayerRequestResList(const std::vector<int>& kinds)
{
    tutorial::ResourceHelpPB request;
    request.set_playerid(playerMgr().GetPlayerid());
    request.mutable_resourceidlist()->Add(kinds.begin(), kinds.end());
    screens().startWaiting();
    // The answer to an added request is a full list as well, so it takes the same path as a
    // fetched one.
    CmdPB::ask<tutorial::ResourceHelpListPB>(CMD_ALLIANCE_MODULE, CTS_ADD_RESOURCEHELP, request,
                                             [this](const std::shared_ptr<tutorial::ResourceHelpListPB>& reply) { takeRequests(*reply); });
}

void GoodsRequestMgr::takeRequests(tutorial::ResourceHelpListPB& reply)
{
    // This must be checked while resList_ still holds the old list. As requestOf skips what has
    // run out, a member who asks again after his time was up counts as new.
    const auto isNew = [this](const auto& entry) { return entry.playerid() != playerMgr().GetPlayerid() && !requestOf(entry.playerid()); };
    const auto wish = std::ranges::find_if(reply.resourcehelplist(), isNew);
    // The exchange stands first so that it runs on every reply. If the first list is empty and the
    // second brings a wish, that wish is told; with the order turned round, hasCome_ would still
    // be false then.
    if (std::exchange(hasCome_, true) && wish != reply.resourcehelplist().end())
        PushLogic::tell(PushType::PushAllyRequestResource, "push_allyRequestResource", "MarketController", wish->playerid());
    resList_.clear();
    resTimeList_.clear();
    for (auto& entry : *reply.mutable_resourcehelplist()) {
        resList_.push_back(std::make_shared<tutorial::ResourceHelpDataPB>(std::move(entry)));
        resTimeList_.push_back(std::make_unique<TimerItem>());
        resTimeList_.back()->start(resList_.back());
    }
    // With 90 seconds left on the first entry, the list is asked for after 91, when that entry is
    // surely over.
    if (!resList_.empty())  // the first ends first
        ending_ = engine::scheduler().after(std::chrono::seconds{resList_.front()->remaining() + 1}, [this] { AllianceResList(); });
    mainNews().refresh(MainPart::Alliance);
    dispatchModuleEvent({});
}

// On an error the old requests and their timers stay as they are.
void GoodsRequestMgr::takeAll(const std::shared_ptr<tutorial::ResourceHelpListPB>& reply)
{
    // Outsiders have no list, and nobody needs to tell them so.
    if (reply->err() == ErrDefine::Err_None)
        takeRequests(*reply);
    else if (reply->err() != ErrDefine::Err_No_Resource_Help)
        ErrHandle::Handle(reply->err());
}

GoodsRequestMgr::Request GoodsRequestMgr::requestOf(std::int64_t player) const
{
    const auto found = std::ranges::find_if(resList_, [&](const Request& each) { return each->playerid() == player && each->remaining() > 0; });
    return found == resList_.end() ? nullptr : *found;
}

GoodsRequestMgr& goodsRequestMgr()
{
    return gModuleMgr.sharedMgr<GoodsRequestMgr>();
}

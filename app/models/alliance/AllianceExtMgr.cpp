/*
 * Keeps the player's view of mutual help, shared gifts and alliance currencies, and sends the
 * orders that go with them. Three exchanges hold the last lists that came; the constructor hangs a
 * listener on each, which tells the screens and, for friends in need and for gifts, sets a timer
 * to ask again. Asking for a list gives nothing back at once, so callers read it after the
 * matching module event. Currencies take another way: pushes and answers both end in takePurse,
 * which fills purses_. A change of alliance empties the lists and asks for all three anew.
 */
#include "app/models/alliance/AllianceExtMgr.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/LookUp.h"

#include <algorithm>

using namespace tutorial;
using enum AllianceExtEvent::Kind;

namespace {

constexpr std::chrono::minutes lookAgain{15};

const DataLoadMgr::FirstData<AllianceExtMgr> firstData{"AllianceExtMgr", &AllianceExtMgr::GetAllianceRequestHelpList};
const ItemCenter::Receives<AllianceExtMgr> currencies{{objectCateID::LOYAL_POINT, objectCateID::MEDAL_OF_HONOR, objectCateID::ALLIANCE_FUND}};
// The manager is fetched inside the lambda, when the step runs, and not while this constant is
// being set up.
const StartRequest helpList{StartStep::AllianceHelp, [] { allianceExtMgr().GetAllianceHelpList(); }};
const StartRequest giftList{StartStep::AllianceGifts, [] { allianceExtMgr().ReqAllianceGiftList(); }};
int friendsInNeed()
{
    return static_cast<int>(allianceExtMgr().AllianceHelpList().size());
}
// One count serves two main parts, so whatever changes the help list has to refresh both, as the
// listener in the constructor does.
const MainNews::Count whoNeedsHelp{MainPart::AllianceHelp, friendsInNeed};
const MainNews::Count friendsWait{MainPart::Alliance, friendsInNeed};

}

AllianceExtMgr::AllianceExtMgr(Svrconn& svrconn)
    : help_{svrconn, CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_HELP_LIST},
      ownHelp_{svrconn, CMD_ALLIANCE_MODULE, CTS_ALLIANCE_REQUEST_HELP_LIST},
      gifts_{svrconn, CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA}
{
    loyalty_ = svrconn.addcmdcallback({CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_LOYALTY_BACK, this, &AllianceExtMgr::takePurse});
    listeners_.push_back(help_.came().connect([this](bool) {
        // Now and then somebody has begun something new.
        looking_ = {};
        // Without an alliance looking_ stays empty and the asking ends by itself. Otherwise each
        // answer sets the next look 15 minutes later, and looking_ holds one timer at a time.
        if (ownAlliance::id() != 0)
            looking_ = engine::scheduler().after(lookAgain, [this] { GetAllianceHelpList(); });
        dispatchModuleEvent({Help});
        mainNews().refresh(MainPart::AllianceHelp);
        mainNews().refresh(MainPart::Alliance);
    }));
    listeners_.push_back(ownHelp_.came().connect([this](bool) { tellOwnHelp(); }));
    listeners_.push_back(gifts_.came().connect([this](bool) {
        // Once, however many end together.
        expiring_ = {};
        // Gifts with 40 and 90 seconds left give 40, so the list is asked for after 41 seconds,
        // and that answer sets the timer for the other gift. With no gifts next stays 0 and no
        // timer is set.
        std::int64_t next = 0;
        for (const Gift& gift : GetAllianceGiftList())
            next = next == 0 ? gift.left : std::min(next, gift.left);
        if (next > 0)
            expiring_ = engine::scheduler().after(std::chrono::seconds{next + 1}, [this] { ReqAllianceGiftList(); });
        // Copied before the event goes out, so that a listener who reads the alliance's info finds
        // the same level there as here.
        if (gifts_)
            allianceBaseMgr().UpdateLocalAllianceInfo(gifts_->lv(), gifts_->exp());
        dispatchModuleEvent({Gifts});
    }));
    listeners_.push_back(gViewEvent.addEventListener<event_own_alliance>([this] { changeAlliance(); }));
}

void AllianceExtMgr::Refresh()
{
    help_.forget();
    ownHelp_.forget();
    gifts_.forget();
    purses_.clear();
    expiring_ = {};
    looking_ = {};
}

// Whoever comes, goes or is sent away sees another alliance's things at once, or none.
void AllianceExtMgr::changeAlliance()
{
    // Refresh empties the purses with the rest, so this copy carries the balances over the change
    // until a new total comes.
    const std::map<int, std::int64_t> purses = purses_;
    Refresh();
    purses_ = purses;
    GetAllianceRequestHelpList();
    GetAllianceHelpList();
    ReqAllianceGiftList();
}

// Every queue looks anew whether it may still ask.
void AllianceExtMgr::tellOwnHelp()
{
    // Each listed countdown gets an event with its own type and id. Without a list only the two
    // general events below go out.
    if (ownHelp_)
        for (const AllianceHelpDataPB& wish : ownHelp_->helplist())
            timeQueueMgr().dispatchQueueEvent(OperateType::CHANGE, static_cast<QueueType>(wish.type()), wish.timeid());
    dispatchModuleEvent({OwnHelp});
    gViewEvent.dispatchEvent(event_initnotice{"AllianceExtMgr"});
}

bool AllianceExtMgr::TimeInfoInRequestHelpList(std::int64_t timeID) const
{
    // Before the first answer this is false, just as for a countdown that is not in the list.
    return ownHelp_ && std::ranges::any_of(ownHelp_->helplist(), [=](const AllianceHelpDataPB& wish) { return wish.timeid() == timeID; });
}

void AllianceExtMgr::GetAllianceRequestHelp(std::int64_t timeID, QueueType kind)
{
    // The toast does not wait for the server. The same timeID and kind are what tellOwnHelp later
    // reads from the list to find the queue.
    screens().showToast({.type = InfoType::AllianceHelp, .value = kind});
    AllianceRequestHelpPB wish;
    wish.set_playerid(ownID());
    wish.set_timeid(timeID);
    wish.set_type(kind);
    CmdPB::ask<AllianceRequestHelpPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish);
}

std::vector<AllianceHelpDataPB> AllianceExtMgr::AllianceHelpList() const
{
    // A copy, so the caller may keep it while a newer answer replaces help_.
    return help_ ? std::vector<AllianceHelpDataPB>{help_->helplist().begin(), help_->helplist().end()} : std::vector<AllianceHelpDataPB>{};
}

void AllianceExtMgr::GetAllianceAcceptHelp(std::int64_t player, std::int64_t timeID)
{
    // A single wish travels as a list of one, so that it can share help() with the acceptance of
    // all.
    AllianceHelpListPB chosen;
    auto& wish = *chosen.add_helplist();
    wish.set_playerid(player);
    wish.set_timeid(timeID);
    help(chosen);
}

void AllianceExtMgr::AcceptAllAllianceHelp()
{
    if (help_)
        help(*help_);
}

// Nothing answers a helping hand but the list of those who still need one.
void AllianceExtMgr::help(const AllianceHelpListPB& chosen)
{
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, chosen);
    // Counts the wishes sent, not those the server grants: a list of 12 is reported as 12.
    dataAnalysisMgr().AllianceHelp(chosen.helplist_size());
    GetAllianceHelpList();
}

std::vector<AllianceExtMgr::Gift> AllianceExtMgr::GetAllianceGiftList() const
{
    std::vector<Gift> list;
    if (gifts_)
        for (const AllianceGiftDataPB& gift : gifts_->giftlist())
            if (!gift.reward().empty())
                list.push_back(
                    {gift.index(), static_cast<int>(gift.reward(0).key()), gift.reward(0).value(), gifts_.left(gift.timeinfo().remaining())});
    return list;
}

void AllianceExtMgr::ReqGetAllianceGift(int index)
{
    AllianceGiftPB wish;
    wish.set_playerid(ownID());
    wish.set_index(index);
    CmdPB::ask<AllianceGiftPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_GET_ALLIANCE_GIFT, wish);
}

std::int64_t AllianceExtMgr::CountOf(ObjectId currency) const
{
    return engine::lookUp(purses_, currency.ObjectID, 0);
}

void AllianceExtMgr::UseAllianceLoyalty()
{
    const auto take = [this](const LoyaltyDataPB& reply) { takePurse(reply); };
    // One handler serves for success and refusal, since takePurse looks at the error itself.
    CmdPB::ask<LoyaltyDataPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_USE_ALLIANCE_LOYALTY, take, take);
}

void AllianceExtMgr::takePurse(const LoyaltyDataPB& push)
{
    if (!ErrHandle::hasWorked(push.err()) || !push.has_loyaltydata())
        return;
    const int currency = static_cast<int>(push.loyaltydata().key());
    // The value is a new total and not a gain: 300 followed by 250 leaves 250.
    purses_[currency] = push.loyaltydata().value();
    playerMgr().dispatchIDEvent({currency, 0});
    dispatchModuleEvent({Purses});
}

AllianceExtMgr& allianceExtMgr()
{
    return gModuleMgr.sharedMgr<AllianceExtMgr>();
}

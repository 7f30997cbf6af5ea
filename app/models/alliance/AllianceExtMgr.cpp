#include "app/models/alliance/AllianceExtMgr.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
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

#include <algorithm>

using namespace tutorial;
using enum AllianceExtEvent::Kind;

namespace {

constexpr std::chrono::minutes lookAgain{15};

AllianceExtMgr& mgr()
{
    return gModuleMgr.sharedMgr<AllianceExtMgr>();
}

const DataLoadMgr::FirstData<AllianceExtMgr> firstData{"AllianceExtMgr", &AllianceExtMgr::GetAllianceRequestHelpList};
const ItemCenter::Receives<AllianceExtMgr> currencies{{objectCateID::LOYAL_POINT, objectCateID::MEDAL_OF_HONOR, objectCateID::ALLIANCE_FUND}};
const StartRequest helpList{StartStep::AllianceHelp, [] { mgr().GetAllianceHelpList(); }};
const StartRequest giftList{StartStep::AllianceGifts, [] { mgr().ReqAllianceGiftList(); }};
int friendsInNeed()
{
    return static_cast<int>(mgr().AllianceHelpList().size());
}
const MainNews::Count whoNeedsHelp{MainPart::AllianceHelp, friendsInNeed};
const MainNews::Count waiting{MainPart::Alliance, friendsInNeed};

std::int64_t self()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
}

}

AllianceExtMgr::AllianceExtMgr(Svrconn& svrconn)
    : help_{svrconn, CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_HELP_LIST, STC_GET_ALLIANCE_HELP_LIST_BACK},
      ownHelp_{svrconn, CMD_ALLIANCE_MODULE, CTS_ALLIANCE_REQUEST_HELP_LIST, STC_ALLIANCE_REQUEST_HELP_LIST_BACK},
      gifts_{svrconn, CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA, STC_ALLIANCE_GIFT_DATA_BACK}
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_LOYALTY_BACK, this, &AllianceExtMgr::AddAllianceLoyaltyRsp},
        {CMD_ALLIANCE_MODULE, STC_ADD_ALLIANCE_FUND_BACK, this, &AllianceExtMgr::AddAllianceFundRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_GET_ALLIANCE_GIFT_BACK, this, &AllianceExtMgr::ReqGetAllianceGiftRsp},
        {CMD_ALLIANCE_MODULE, STC_GET_ALLIANCE_REQUEST_HELP_BACK, this, &AllianceExtMgr::GetAllianceRequestHelpRsp},
    });
    listeners_.push_back(help_.came().connect([this](bool) {
        // Now and then somebody has begun something new.
        looking_ = {};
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
        std::int64_t next = 0;
        for (const Gift& gift : GetAllianceGiftList())
            next = next == 0 ? gift.left : std::min(next, gift.left);
        if (next > 0)
            expiring_ = engine::scheduler().after(std::chrono::seconds{next + 1}, [this] { ReqAllianceGiftList(); });
        if (gifts_)
            gModuleMgr.sharedMgr<AllianceBaseMgr>().UpdateLocalAllianceInfo(gifts_->lv(), gifts_->exp());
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
    if (ownHelp_)
        for (const AllianceHelpDataPB& wish : ownHelp_->helplist())
            gModuleMgr.sharedMgr<TimeQueueMgr>().dispatchQueueEvent(OperateType::CHANGE, static_cast<QueueType>(wish.type()), wish.timeid());
    dispatchModuleEvent({OwnHelp});
    gViewEvent.dispatchEvent(event_initnotice{"AllianceExtMgr"});
}

bool AllianceExtMgr::TimeInfoInRequestHelpList(std::int64_t timeID) const
{
    return ownHelp_ && std::ranges::any_of(ownHelp_->helplist(), [=](const AllianceHelpDataPB& wish) { return wish.timeid() == timeID; });
}

void AllianceExtMgr::GetAllianceRequestHelp(std::int64_t timeID, QueueType kind) const
{
    screens().showToast({.type = InfoType::AllianceHelp, .value = kind});
    AllianceRequestHelpPB wish;
    wish.set_playerid(self());
    wish.set_timeid(timeID);
    wish.set_type(kind);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_REQUEST_HELP, wish);
}

std::vector<AllianceHelpDataPB> AllianceExtMgr::AllianceHelpList() const
{
    return help_ ? std::vector<AllianceHelpDataPB>{help_->helplist().begin(), help_->helplist().end()} : std::vector<AllianceHelpDataPB>{};
}

void AllianceExtMgr::GetAllianceAcceptHelp(std::int64_t player, std::int64_t timeID) const
{
    AllianceHelpListPB chosen;
    auto& wish = *chosen.add_helplist();
    wish.set_playerid(player);
    wish.set_timeid(timeID);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, chosen);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().AllianceHelp(1);
}

void AllianceExtMgr::AcceptAllAllianceHelp() const
{
    if (!help_)
        return;
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_ACCEPT_HELP, *help_);
    gModuleMgr.sharedMgr<DataAnalysisMgr>().AllianceHelp(help_->helplist_size());
}

std::vector<AllianceExtMgr::Gift> AllianceExtMgr::GetAllianceGiftList() const
{
    std::vector<Gift> list;
    if (gifts_)
        for (const AllianceGiftDataPB& gift : gifts_->giftlist())
            if (!gift.reward().empty())
                list.push_back({gift.index(), static_cast<int>(gift.reward(0).key()), gift.reward(0).value(), gifts_.left(gift.timeinfo().remaining())});
    return list;
}

void AllianceExtMgr::ReqGetAllianceGift(int index) const
{
    AllianceGiftPB wish;
    wish.set_playerid(self());
    wish.set_index(index);
    CmdPB::sendpbtable(CMD_ALLIANCE_MEMBER_MODULE, CTS_GET_ALLIANCE_GIFT, wish);
}

std::int64_t AllianceExtMgr::CountOf(ObjectId currency) const
{
    const auto purse = purses_.find(currency.ObjectID);
    return purse == purses_.end() ? 0 : purse->second;
}

void AllianceExtMgr::AddAllianceLoyaltyRsp(const LoyaltyDataPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    if (!reply.has_loyaltydata())
        return;
    const int currency = static_cast<int>(reply.loyaltydata().key());
    purses_[currency] = reply.loyaltydata().value();
    gModuleMgr.sharedMgr<PlayerMgr>().dispatchIDEvent({currency, 0});
    dispatchModuleEvent({Purses});
}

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

constexpr int postsOfPage = 10;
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
      gifts_{svrconn, CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA, STC_ALLIANCE_GIFT_DATA_BACK},
      research_{svrconn, CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_TECHNOLOGY, STC_REQUEST_ALLIANCE_TECHNOLOGY_BACK}
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_LOYALTY_BACK, this, &AllianceExtMgr::AddAllianceLoyaltyRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_USE_ALLIANCE_LOYALTY_BACK, this, &AllianceExtMgr::AddAllianceLoyaltyRsp},
        {CMD_ALLIANCE_MODULE, STC_ADD_ALLIANCE_FUND_BACK, this, &AllianceExtMgr::AddAllianceFundRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_GET_ALLIANCE_GIFT_BACK, this, &AllianceExtMgr::ReqGetAllianceGiftRsp},
        {CMD_ALLIANCE_MODULE, STC_GET_ALLIANCE_REQUEST_HELP_BACK, this, &AllianceExtMgr::GetAllianceRequestHelpRsp},
        {CMD_ALLIANCE_MODULE, STC_REQUEST_ALIIANCE_SHOP_BACK, this, &AllianceExtMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_MARK_FEAVES_SHOP_ITEM_BACK, this, &AllianceExtMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_CANCEL_FEAVES_SHOP_ITEM_MARKER_BACK, this, &AllianceExtMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_GET_ALLIANCE_SHOP_ITEM_BACK, this, &AllianceExtMgr::GetAllianceShopItemRsp},
        {CMD_TECHNOLOGY, STC_REQUEST_ALLIANCE_DONATE_BACK, this, &AllianceExtMgr::DonateAllianceTechRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ACTIVE_ALLIANCE_TECHNOLOGY_BACK, this, &AllianceExtMgr::ActivateAllianceTechRsp},
        {CMD_ALLIANCE_MEMBER_MODULE, STC_ELIMINATE_DONATE_COOL_TIME_BACK, this, &AllianceExtMgr::RemoveAllianceTechCDRsp},
        {CMD_ALLIANCE_MODULE, STC_LOAD_ALLIANCE_MESSAGE_BOARD_BACK, this, &AllianceExtMgr::LoadAllianceMessageBoardRsp},
        {CMD_ALLIANCE_MODULE, STC_LEAVE_A_ALLIANCE_MESSAGE_BACK, this, &AllianceExtMgr::LeaveAllianceMessageRsp},
        {CMD_ALLIANCE_MODULE, STC_DEL_ALLIANCE_MESSAGE_BACK, this, &AllianceExtMgr::DelAllianceMessageRsp},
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
    listeners_.push_back(research_.came().connect([this](bool isRefused) {
        if (!isRefused)
            researchCame();
    }));
    listeners_.push_back(gViewEvent.addEventListener<event_own_alliance>([this](const auto& event) { changeAlliance(event.aid); }));
}

void AllianceExtMgr::Refresh()
{
    help_.forget();
    ownHelp_.forget();
    gifts_.forget();
    research_.forget();
    purses_.clear();
    shop_.Clear();
    boards_.clear();
    waiting_ = {};
    expiring_ = {};
    looking_ = {};
}

// Whoever comes, goes or is sent away sees another alliance's things at once, or none.
void AllianceExtMgr::changeAlliance(std::int64_t aid)
{
    const std::map<int, std::int64_t> purses = purses_;
    Refresh();
    purses_ = purses;
    GetAllianceRequestHelpList();
    GetAllianceHelpList();
    ReqAllianceGiftList();
    if (aid != 0)
        getAllianceTechList();
}

void AllianceExtMgr::answered(int error) const
{
    screens().stopWaiting();
    if (error != ErrDefine::Err_None)
        ErrHandle::Handle(error);
}

// --- help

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

// --- gifts and purses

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

// --- shop

void AllianceExtMgr::RequestAllianceShop() const
{
    AllianceShopPB wish;
    wish.set_playerid(self());
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_SHOP, wish);
}

void AllianceExtMgr::RequestAllianceShopRsp(const AllianceShopPB& reply)
{
    answered(reply.err());
    if (reply.err() != ErrDefine::Err_None)
        return;
    shop_ = reply;
    dispatchModuleEvent({Shop});
}

void AllianceExtMgr::GetAllianceShopItemRsp(const AllianceShopPB& reply)
{
    answered(reply.err());
    if (reply.err() != ErrDefine::Err_None)
        return;
    *shop_.mutable_shopitemlist() = reply.shopitemlist();
    dispatchModuleEvent({Bought});
}

std::int64_t AllianceExtMgr::GetShopItemCount(int good) const
{
    for (const auto& entry : shop_.shopitemlist())
        if (entry.key() == good)
            return entry.value();
    return 0;
}

std::vector<std::int64_t> AllianceExtMgr::GetfavesMarkInfo(int good) const
{
    for (const AllianceShopMarkPB& mark : shop_.favesmarklist())
        if (mark.shopid() == good)
            return {mark.playerlist().begin(), mark.playerlist().end()};
    return {};
}

void AllianceExtMgr::mark(int good, int action) const
{
    AllianceShopPB wish;
    wish.set_playerid(self());
    wish.mutable_item()->set_key(good);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, action, wish);
}

void AllianceExtMgr::GetAllianceShopItem(int good, std::int64_t count) const
{
    AllianceShopPB wish;
    wish.set_playerid(self());
    wish.mutable_item()->set_key(good);
    wish.mutable_item()->set_value(count);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SHOP_ITEM, wish);
}

// --- research

void AllianceExtMgr::researchCame()
{
    waiting_ = {};
    if (donatetime() > 0)
        waiting_ = engine::scheduler().after(std::chrono::seconds{donatetime() + 1}, [this] { getAllianceTechList(); });
    dispatchModuleEvent({Research});
}

std::int64_t AllianceExtMgr::donatetime() const
{
    if (!research_ || research_->alliancetecplayer().curdonatablenum() >= research_->alliancetecplayer().normaldonatelimit())
        return 0;
    return research_.left(research_->alliancetecplayer().normaldonatetimeinfo().remaining());
}

AllianceTecPB AllianceExtMgr::getTechListdata(int technology) const
{
    if (research_)
        for (const AllianceTecClassPB& group : research_->alliancetecclasslist())
            for (const AllianceTecPB& entry : group.allianceteclist())
                if (entry.technologyid() == technology)
                    return entry;
    AllianceTecPB unknown;
    unknown.set_technologyid(technology);
    return unknown;
}

void AllianceExtMgr::DonateAllianceTech(DonateType kind, int technology) const
{
    AllianceTechnologyDonatePB wish;
    wish.set_donatetype(kind);
    wish.set_tecid(technology);
    CmdPB::sendpbtable(CMD_TECHNOLOGY, CTS_REQUEST_ALLIANCE_DONATE, wish);
}

void AllianceExtMgr::DonateAllianceTechRsp(const AllianceTechnologyDonatePB& reply)
{
    answered(reply.err());
    if (reply.err() == ErrDefine::Err_None)
        dispatchModuleEvent({Given, reply.tecid()});
}

void AllianceExtMgr::ActivateAllianceTech(ActiveBuffType kind, int technology, int lv) const
{
    AllianceTechnologyPB wish;
    wish.set_activebufftype(kind);
    wish.set_technologyid(technology);
    wish.set_lv(lv);
    CmdPB::sendpbtable(CMD_ALLIANCE_MEMBER_MODULE, CTS_ACTIVE_ALLIANCE_TECHNOLOGY, wish);
}

void AllianceExtMgr::ActivateAllianceTechRsp(const AllianceTechnologyPB& reply)
{
    answered(reply.err());
    if (reply.err() == ErrDefine::Err_None)
        dispatchModuleEvent({Research});
}

void AllianceExtMgr::RemoveAllianceTechCD() const
{
    CmdPB::sendpbtable(CMD_ALLIANCE_MEMBER_MODULE, CTS_ELIMINATE_DONATE_COOL_TIME);
}

// --- boards

void AllianceExtMgr::LoadAllianceMessageBoard(std::int64_t aid, bool further)
{
    AllianceMessageBoardPB wish;
    wish.set_allianceid(aid);
    wish.set_begin(further ? static_cast<int>(AllianceMessageList(aid).size()) : 0);
    wish.set_size(postsOfPage);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_LOAD_ALLIANCE_MESSAGE_BOARD, wish);
}

void AllianceExtMgr::LoadAllianceMessageBoardRsp(const AllianceMessageBoardPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    auto& posts = boards_[reply.allianceid()];
    if (reply.begin() == 0)
        forgetRemoved(posts, reply);
    for (const BoardMessagePB& post : reply.messagelist()) {
        const auto known = std::ranges::find(posts, post.messageid(), &BoardMessagePB::messageid);
        if (known == posts.end())
            posts.push_back(post);
        else
            known->set_interval(post.interval());
    }
    std::ranges::sort(posts, std::greater{}, &BoardMessagePB::messageid);
    dispatchModuleEvent({Board, reply.allianceid()});
}

// What lies between the posts of the newest page, and isn't there any more, was taken down.
void AllianceExtMgr::forgetRemoved(std::vector<BoardMessagePB>& posts, const AllianceMessageBoardPB& page)
{
    const std::int64_t oldest = page.messagelist_size() < postsOfPage ? 0 : page.messagelist().rbegin()->messageid();
    std::erase_if(posts, [&](const BoardMessagePB& post) {
        return post.messageid() >= oldest && std::ranges::count(page.messagelist(), post.messageid(), &BoardMessagePB::messageid) == 0;
    });
}

const std::vector<BoardMessagePB>& AllianceExtMgr::AllianceMessageList(std::int64_t aid) const
{
    static const std::vector<BoardMessagePB> none;
    const auto board = boards_.find(aid);
    return board == boards_.end() ? none : board->second;
}

void AllianceExtMgr::LeaveAllianceMessage(std::int64_t aid, const std::string& content) const
{
    AllianceMessageBoardPB wish;
    wish.set_playerid(self());
    wish.set_allianceid(aid);
    wish.set_content(content);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, wish);
}

void AllianceExtMgr::LeaveAllianceMessageRsp(const AllianceMessageBoardPB& reply)
{
    answered(reply.err());
    if (reply.err() != ErrDefine::Err_None)
        return;
    dispatchModuleEvent({Posted, reply.allianceid()});
    LoadAllianceMessageBoard(reply.allianceid());
}

void AllianceExtMgr::DelAllianceMessage(std::int64_t message) const
{
    AllianceMessageBoardPB wish;
    wish.set_playerid(self());
    wish.add_messagelist()->set_messageid(message);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_DEL_ALLIANCE_MESSAGE, wish);
}

void AllianceExtMgr::DelAllianceMessageRsp(const AllianceMessageBoardPB& reply)
{
    answered(reply.err());
    auto& posts = boards_[reply.allianceid()];
    for (const BoardMessagePB& gone : reply.messagelist())
        std::erase_if(posts, [&](const BoardMessagePB& post) { return post.messageid() == gone.messageid(); });
    dispatchModuleEvent({Board, reply.allianceid()});
}

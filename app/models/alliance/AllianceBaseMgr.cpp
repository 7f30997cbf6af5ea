#include "app/models/alliance/AllianceBaseMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskMgr.h"
#include "proto/AllianceNotifyPB.pb.h"
#include "proto/PlayInfoPB.pb.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

const DataLoadMgr::FirstData<AllianceBaseMgr> first{"AllianceBaseMgr", &AllianceBaseMgr::Init};

// Who wants in, for those who decide it; invitations, for those who belong to nobody.
const MainNews::Count waiting{MainPart::Alliance, [] {
                                  auto& mgr = gModuleMgr.sharedMgr<AllianceBaseMgr>();
                                  if (mgr.GetAllianceID() == 0)
                                      return static_cast<int>(mgr.GetPlayerInviteList().size());
                                  return static_cast<int>(mgr.GetAllianceApplyList().size());
                              }};

std::int64_t ownId()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
}

void ask(int question, const std::function<void(tutorial::AllianceBasePB&)>& fill = {}, int group = CMD_GAME_ALLIANCE)
{
    tutorial::AllianceBasePB wish;
    wish.set_cid(ownId());
    if (fill)
        fill(wish);
    CmdPB::sendpbtable(group, question, wish);
}

// Whoever has lost his rank while he was writing is told so, and doesn't wait.
bool isAllowed(const AllianceBaseMgr& mgr, AllianceLogic::Operation operation, std::optional<std::int64_t> member = {})
{
    if (mgr.CheckPositionAuthority(operation, member))
        return true;
    screens().stopWaiting();
    ErrHandle::Handle(ErrDefine::Err_Alliance_Right);
    return false;
}

constexpr std::array questions{
    CTS_ALLIANCE_GET_ALLIANCEINFO_BY_PID, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_AID, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME,
    CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ASIGN, CTS_ALLIANCE_GET_PLAYERINFO, CTS_ALLIANCE_GET_MEMBERLIST, CTS_ALLIANCE_GET_APPLYLIST,
    CTS_ALLIANCE_GET_INVITELIST, CTS_ALLIANCE_GET_BLACKLIST, CTS_ALLIANCE_CREATE, CTS_ALLIANCE_DISMISS, CTS_ALLIANCE_EDIT_NAME_AND_SIGN,
    CTS_ALLIANCE_EDIT_INTRODUCTION, CTS_SET_ALLIANCE_LANGUAGE, CTS_ALLIANCE_SET_AUTO_JOIN, CTS_ALLIANCE_DEMISE,
    CTS_ALLIANCE_APPOINT_VICEPRESIDENT, CTS_ALLIANCE_APPOINT_ELITE, CTS_ALLIANCE_APPOINT_MEMBER, CTS_ALLIANCE_REMOVE_MEMBER,
    CTS_ALLIANCE_QUIT, CTS_ALLIANCE_INVITE_PLAYER, CTS_ALLIANCE_CANCEL_INVITE, CTS_ALLIANCE_AGREE_INVITATION,
    CTS_ALLIANCE_REJECT_INVITATION, CTS_ALLIANCE_APPLY, CTS_ALLIANCE_CANCEL_APPLY, CTS_ALLIANCE_AGREE_APPLICATION,
    CTS_ALLIANCE_REJECT_APPLICATION, CTS_ALLIANCE_ADD_TO_BLACKLIST, CTS_ALLIANCE_REMOVE_FROM_BLACKLIST,
    CTS_ALLIANCE_GET_PLAYER_INVITELIST, CTS_ALLIANCE_GET_PLAYER_APPLYLIST,
};

} // namespace

AllianceBaseMgr::AllianceBaseMgr(Svrconn& svrconn)
{
    for (const int question : questions)
        callbacks_.push_back(svrconn.addcmdcallback<Reply>(CMD_GAME_ALLIANCE, question + 1,
                                                           [this, question](const Reply& reply) { take(question, reply); }));
    callbacks_.push_back(svrconn.addcmdcallback<Reply>(CMD_ALLIANCE_MODULE, STC_SET_ALLIANCE_BADGE_BACK,
                                                       [this](const Reply& reply) { take(CTS_SET_ALLIANCE_BADGE, reply); }));
    callbacks_.push_back(svrconn.addcmdcallback({CMD_GAME_ALLIANCE, STC_ALLIANCE_NOTIFY, this, &AllianceBaseMgr::AllianceNotify}));
    callbacks_.push_back(svrconn.addcmdcallback({CMD_GAME_ALLIANCE, STC_GET_JOIN_ALLIANCE_LIST_BACK, this, &AllianceBaseMgr::joinAllianceRsp}));
    callbacks_.push_back(svrconn.addcmdcallback({CMD_GAME_ALLIANCE, STC_GET_NEIGHBOR_BACK, this, &AllianceBaseMgr::NeighborListRsp}));
    callbacks_.push_back(svrconn.addcmdcallback({CMD_ALLIANCE_MODULE, STC_REQUEST_ALLIANCE_BATTLEINFO_BACK, this, &AllianceBaseMgr::AllianceBattleInfoRsp}));
    constexpr std::array<std::pair<int, std::string_view>, 3> calls{{{STC_ALLIANCE_RECRUIT_DATA_BACK, ""},
                                                                     {STC_ALLIANCE_RECRUIT_SEND_BACK, "alliance_member_recruitment_success"},
                                                                     {STC_ALLIANCE_RECRUIT_CHANGE_CONTENT_BACK, "tip_update_success"}}};
    for (const auto& [answer, tip] : calls)
        callbacks_.push_back(svrconn.addcmdcallback<tutorial::AllianceRecruitPB>(
            CMD_ALLIANCE_MODULE, answer, [this, tip = tip](const tutorial::AllianceRecruitPB& reply) { AllianceRecruitRsp(tip, reply); }));
    // However much one turn has changed, it is asked for once.
    renewing_ = svrconn.MESSAGES_TAKEN.connect([this] {
        if (std::exchange(isOld_, false))
            ReqOwnAlliance();
    });
}

void AllianceBaseMgr::Init()
{
    ask(CTS_ALLIANCE_GET_PLAYERINFO, [](Reply& wish) { wish.set_pid(ownId()); });
}

void AllianceBaseMgr::Refresh()
{
    aid_.reset();
    post_ = PositionNum::AORG_APOS_NONE;
    alliances_.clear();
    asked_.clear();
    applied_.clear();
    invitations_.clear();
    recommended_.clear();
    neighbours_.clear();
    recruit_.Clear();
    battles_.clear();
    isOld_ = false;
}

bool AllianceBaseMgr::CheckPositionAuthority(Operation operation, std::optional<std::int64_t> member) const
{
    std::optional<int> rank;
    if (const auto* const known = member ? GetPlayerInfo(*member) : nullptr)
        rank = known->post();
    return GetAllianceID() != 0 && AllianceLogic::operationPositionCheck(operation, post_, rank);
}

const AllianceBaseMgr::Alliance* AllianceBaseMgr::GetAllianceInfoByAID(std::int64_t aid)
{
    const Alliance* const known = GetAllianceInfoByAIDNoSend(aid);
    if (!known && aid != 0 && !asked_.contains(aid))
        ReqAllianceInfoByAID(aid);
    return known;
}

const AllianceBaseMgr::Alliance* AllianceBaseMgr::GetAllianceInfoByAIDNoSend(std::int64_t aid) const
{
    const auto known = alliances_.find(aid);
    return known == alliances_.end() ? nullptr : &known->second;
}

const tutorial::AllianceMemberPB* AllianceBaseMgr::GetPlayerInfo(std::int64_t player) const
{
    const Alliance* const own = GetAllianceInfoByAIDNoSend(GetAllianceID());
    if (!own || !own->memberlist)
        return nullptr;
    const auto member = std::ranges::find(*own->memberlist, player, &tutorial::AllianceMemberPB::pid);
    return member == own->memberlist->end() ? nullptr : &*member;
}

const std::vector<std::int64_t>& AllianceBaseMgr::GetAllianceApplyList() const
{
    static const std::vector<std::int64_t> none;
    const Alliance* const own = GetAllianceInfoByAIDNoSend(GetAllianceID());
    return own && own->applylist && CheckPositionAuthority(Operation::ApproveApply) ? *own->applylist : none;
}

std::string AllianceBaseMgr::introduction(const tutorial::AllianceInfoPB& info)
{
    return info.has_introductionwords() ? textOf(info.introductionwords().key()) : info.introduction();
}

void AllianceBaseMgr::ReqAllianceInfoByAID(std::int64_t aid)
{
    asked_.insert(aid);
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_AID, [&](Reply& wish) { wish.set_aid(aid); });
}

void AllianceBaseMgr::ReqAllianceInfoByAName(const std::string& name)
{
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME, [&](Reply& wish) { wish.set_name(name); });
}

void AllianceBaseMgr::ReqAllianceInfoByASign(const std::string& sign)
{
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ASIGN, [&](Reply& wish) { wish.set_sign(sign); });
}

void AllianceBaseMgr::ReqOwnAlliance()
{
    if (GetAllianceID() != 0) {
        ReqAllianceInfoByAID(GetAllianceID());
        ask(CTS_ALLIANCE_GET_APPLYLIST);
        ask(CTS_ALLIANCE_GET_INVITELIST);
        ask(CTS_ALLIANCE_GET_BLACKLIST);
    }
    ask(CTS_ALLIANCE_GET_PLAYER_APPLYLIST, [](Reply& wish) { wish.set_pid(ownId()); });
    ask(CTS_ALLIANCE_GET_PLAYER_INVITELIST, [](Reply& wish) { wish.set_pid(ownId()); });
}

void AllianceBaseMgr::RsqAllianceBlockList(std::int64_t aid)
{
    ask(CTS_ALLIANCE_GET_BLACKLIST, [&](Reply& wish) { wish.set_aid(aid); });
}

void AllianceBaseMgr::joinAlliance()
{
    CmdPB::sendpbtable(CMD_GAME_ALLIANCE, CTS_GET_JOIN_ALLIANCE_LIST);
}

void AllianceBaseMgr::ReqNeighborList()
{
    CmdPB::sendpbtable(CMD_GAME_ALLIANCE, CTS_GET_NEIGHBOR);
}

void AllianceBaseMgr::getAllianceRecruitData() const
{
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_DATA, tutorial::AllianceRecruitPB{});
}

void AllianceBaseMgr::getAllianceRecruitSend(const std::string& content) const
{
    tutorial::AllianceRecruitPB wish;
    wish.set_content(content);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_SEND, wish);
}

void AllianceBaseMgr::getAllianceRecruitChange(const std::string& content) const
{
    tutorial::AllianceRecruitPB wish;
    wish.set_content(content);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_ALLIANCE_RECRUIT_CHANGE_CONTENT, wish);
}

std::string AllianceBaseMgr::recruitContent() const
{
    return recruit_.content().empty() ? textOf("alliance_default_declaration") : functionCommon::KillSign(recruit_.content());
}

std::int64_t AllianceBaseMgr::secondsToNextRecruit() const
{
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(recruitAgain_ - engine::scheduler().clock().now()).count());
}

void AllianceBaseMgr::RequestAllianceBattleInfo(std::int64_t aid) const
{
    tutorial::AllianceBattleInfoPB wish;
    wish.set_allianceid(aid);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_BATTLEINFO, wish);
}

bool AllianceBaseMgr::order(Operation operation, int action, std::int64_t pid, bool isMember)
{
    if (!isAllowed(*this, operation, isMember ? std::optional{pid} : std::nullopt))
        return false;
    ask(action, [=](Reply& wish) { wish.set_pid(pid); });
    return true;
}

bool AllianceBaseMgr::CreateAlliance(const std::string& name, const std::string& sign, int topUrl, int bottomUrl, int language)
{
    if (aid_ != 0)  // also while nobody knows
        return false;
    ask(CTS_ALLIANCE_CREATE, [&](Reply& wish) {
        wish.set_name(name);
        wish.set_sign(sign);
        wish.set_topurl(topUrl);
        wish.set_bottomurl(bottomUrl);
        wish.set_language(language);
    });
    return true;
}

bool AllianceBaseMgr::Dismiss()
{
    return order(Operation::Dismiss, CTS_ALLIANCE_DISMISS, 0, false);
}

bool AllianceBaseMgr::EditNameAndSign(const std::string& name, const std::string& sign)
{
    if (!isAllowed(*this, Operation::ModifyLabel))
        return false;
    ask(CTS_ALLIANCE_EDIT_NAME_AND_SIGN, [&](Reply& wish) {
        wish.set_name(name);
        wish.set_sign(sign);
    });
    return true;
}

bool AllianceBaseMgr::EditIntroduction(const std::string& introduction)
{
    if (!isAllowed(*this, Operation::ModifyDescription))
        return false;
    ask(CTS_ALLIANCE_EDIT_INTRODUCTION, [&](Reply& wish) { wish.set_introduction(introduction); });
    return true;
}

bool AllianceBaseMgr::setAllianceLanguage(int language)
{
    if (!isAllowed(*this, Operation::ModifyDescription))
        return false;
    ask(CTS_SET_ALLIANCE_LANGUAGE, [=](Reply& wish) { wish.set_language(language); });
    return true;
}

bool AllianceBaseMgr::SetBadge(int topUrl, int bottomUrl)
{
    if (!isAllowed(*this, Operation::SetBadge))
        return false;
    const auto fill = [=](Reply& wish) {
        wish.set_topurl(topUrl);
        wish.set_bottomurl(bottomUrl);
    };
    ask(CTS_SET_ALLIANCE_BADGE, fill, CMD_ALLIANCE_MODULE);
    return true;
}

bool AllianceBaseMgr::SetAutoJoin(bool isOpen)
{
    if (!isAllowed(*this, Operation::OpenAutoRecruit))
        return false;
    ask(CTS_ALLIANCE_SET_AUTO_JOIN, [=](Reply& wish) { wish.set_isautojoin(isOpen); });
    return true;
}

bool AllianceBaseMgr::Demise(std::int64_t pid)
{
    return order(Operation::AppointPresident, CTS_ALLIANCE_DEMISE, pid, true);
}

bool AllianceBaseMgr::AppointVice(std::int64_t pid)
{
    return order(Operation::AppointManager, CTS_ALLIANCE_APPOINT_VICEPRESIDENT, pid, true);
}

bool AllianceBaseMgr::AppointElite(std::int64_t pid)
{
    return order(Operation::AppointElite, CTS_ALLIANCE_APPOINT_ELITE, pid, true);
}

bool AllianceBaseMgr::AppointMember(std::int64_t pid)
{
    return order(Operation::AppointMember, CTS_ALLIANCE_APPOINT_MEMBER, pid, true);
}

bool AllianceBaseMgr::RemoveMember(std::int64_t pid)
{
    return order(Operation::Remove, CTS_ALLIANCE_REMOVE_MEMBER, pid, true);
}

bool AllianceBaseMgr::Quit()
{
    if (post_ == PositionNum::AORG_APOS_PRESIDENT) {
        ErrHandle::Handle(ErrDefine::Err_Leader_Leaves);
        return false;
    }
    ask(CTS_ALLIANCE_QUIT);
    return true;
}

bool AllianceBaseMgr::InvitePlayer(std::int64_t pid)
{
    return order(Operation::Invite, CTS_ALLIANCE_INVITE_PLAYER, pid, false);
}

bool AllianceBaseMgr::CancelInvitePlayer(std::int64_t pid)
{
    return order(Operation::CancelInvite, CTS_ALLIANCE_CANCEL_INVITE, pid, false);
}

bool AllianceBaseMgr::AgreeInvite(std::int64_t aid)
{
    if (GetAllianceID() != 0)
        return false;
    ask(CTS_ALLIANCE_AGREE_INVITATION, [=](Reply& wish) { wish.set_aid(aid); });
    return true;
}

bool AllianceBaseMgr::RejectInvite(std::int64_t aid)
{
    ask(CTS_ALLIANCE_REJECT_INVITATION, [=](Reply& wish) { wish.set_aid(aid); });
    return true;
}

bool AllianceBaseMgr::ApplyAlliance(std::int64_t aid)
{
    if (GetAllianceID() != 0)
        return false;
    ask(CTS_ALLIANCE_APPLY, [=](Reply& wish) { wish.set_aid(aid); });
    return true;
}

bool AllianceBaseMgr::CancelApplyAlliance(std::int64_t aid)
{
    ask(CTS_ALLIANCE_CANCEL_APPLY, [=](Reply& wish) { wish.set_aid(aid); });
    return true;
}

bool AllianceBaseMgr::AgreeApply(std::int64_t pid)
{
    return order(Operation::ApproveApply, CTS_ALLIANCE_AGREE_APPLICATION, pid, false);
}

bool AllianceBaseMgr::RejectApply(std::int64_t pid)
{
    return order(Operation::RejectApply, CTS_ALLIANCE_REJECT_APPLICATION, pid, false);
}

bool AllianceBaseMgr::AddToBlackList(std::int64_t pid)
{
    return order(Operation::AddToBlackList, CTS_ALLIANCE_ADD_TO_BLACKLIST, pid, true);
}

bool AllianceBaseMgr::RemoveFromBlackList(std::int64_t pid)
{
    return order(Operation::RemoveFromBlackList, CTS_ALLIANCE_REMOVE_FROM_BLACKLIST, pid, true);
}

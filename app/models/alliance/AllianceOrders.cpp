/*
 * Turns what the player wants to change about an alliance into questions to the server. Wishes
 * that need a rank go through order, which checks the right and then calls change; those about the
 * player's own place go to change directly, some after a check of their own. An answer, good or
 * bad, sets isOld_, and a refusal also calls changed so that screens fall back to the kept data.
 * The bool that these methods return says only whether the question was sent, not whether the wish
 * was granted. Recruiting texts go by askForCall instead and are kept in recruit_.
 */
#include "app/models/alliance/AllianceBaseMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/Ask.h"
#include "engine/base/Scheduler.h"

#include <algorithm>

// What players want to change about an alliance, or about their own place in it.
namespace {

using Reply = tutorial::AllianceBasePB;

Reply ofPlayer(std::int64_t pid)
{
    Reply wish;
    wish.set_pid(pid);
    return wish;
}

Reply ofAlliance(std::int64_t aid)
{
    Reply wish;
    wish.set_aid(aid);
    return wish;
}

tutorial::AllianceRecruitPB saying(const std::string& content)
{
    tutorial::AllianceRecruitPB wish;
    wish.set_content(content);
    return wish;
}

void tell(std::string_view tip)
{
    screens().showTip({.content = textOf(tip), .closesItself = true});
}

// What the player reads when his wish has come true. Most of it he sees by himself.
auto tells(std::string_view tip)
{
    // The lambda keeps a view, not a copy, until the answer comes, so the text behind tip must
    // live that long. The string literals passed here do.
    return [tip](const Reply&) { tell(tip); };
}

} // namespace

void AllianceBaseMgr::change(int question, const Reply& wish, const Worked& worked)
{
    // worked is captured by value because the answer comes after change has returned.
    const auto done = [this, worked](const Reply& reply) {
        worked(reply);
        isOld_ = true;
    };
    const auto refused = [this](const Reply& reply) {
        ErrHandle::Handle(reply.result());
        isOld_ = true;
        changed(GetAllianceID());  // whoever showed the change already takes it back
    };
    ask(question, wish, done, refused);
}

bool AllianceBaseMgr::order(Operation operation, int question, const Reply& wish, const Worked& worked)
{
    // In a wish without a player pid() is 0, the default of the field, which is also what Dismiss
    // passes by hand. The check runs at the moment of sending, and a false from here means that no
    // question went out.
    if (!CheckPositionAuthority(operation, wish.pid())) {  // he has lost his rank while he was writing
        ErrHandle::Handle(ErrDefine::Err_Alliance_Right);
        return false;
    }
    change(question, wish, worked);
    return true;
}

bool AllianceBaseMgr::CreateAlliance(const std::string& name, const std::string& sign, int topUrl, int bottomUrl, int language)
{
    // aid_ is an optional, and an empty one compares unequal to 0. So only a known 0, which means
    // no alliance, lets the wish through.
    if (aid_ != 0)  // also while nobody knows
        return false;
    Reply wish;
    wish.set_name(name);
    wish.set_sign(sign);
    wish.set_topurl(topUrl);
    wish.set_bottomurl(bottomUrl);
    wish.set_language(language);
    change(CTS_ALLIANCE_CREATE, wish, tells("alliance_tip_create_success"));
    return true;
}

bool AllianceBaseMgr::Dismiss()
{
    return order(Operation::Dismiss, CTS_ALLIANCE_DISMISS, ofPlayer(0));
}

bool AllianceBaseMgr::EditNameAndSign(const std::string& name, const std::string& sign)
{
    Reply wish;
    wish.set_name(name);
    wish.set_sign(sign);
    return order(Operation::ModifyLabel, CTS_ALLIANCE_EDIT_NAME_AND_SIGN, wish);
}

bool AllianceBaseMgr::EditIntroduction(const std::string& introduction)
{
    Reply wish;
    wish.set_introduction(introduction);
    return order(Operation::ModifyDescription, CTS_ALLIANCE_EDIT_INTRODUCTION, wish, tells("tip_update_success"));
}

bool AllianceBaseMgr::setAllianceLanguage(int language)
{
    Reply wish;
    wish.set_language(language);
    // The language falls under the same right as the introduction.
    return order(Operation::ModifyDescription, CTS_SET_ALLIANCE_LANGUAGE, wish, tells("change_alliancename_success"));
}

bool AllianceBaseMgr::SetBadge(int topUrl, int bottomUrl)
{
    Reply wish;
    wish.set_topurl(topUrl);
    wish.set_bottomurl(bottomUrl);
    return order(Operation::SetBadge, CTS_SET_ALLIANCE_BADGE, wish, tells("tip_change_success"));
}

bool AllianceBaseMgr::SetAutoJoin(bool isOpen)
{
    Reply wish;
    wish.set_isautojoin(isOpen);
    return order(Operation::OpenAutoRecruit, CTS_ALLIANCE_SET_AUTO_JOIN, wish);
}

bool AllianceBaseMgr::Demise(std::int64_t pid)
{
    // The other player's pid goes into the check of the right as well as into the question, as it
    // does for the appointments and the removal below.
    return order(Operation::AppointPresident, CTS_ALLIANCE_DEMISE, ofPlayer(pid));
}

bool AllianceBaseMgr::AppointVice(std::int64_t pid)
{
    return order(Operation::AppointManager, CTS_ALLIANCE_APPOINT_VICEPRESIDENT, ofPlayer(pid));
}

bool AllianceBaseMgr::AppointElite(std::int64_t pid)
{
    return order(Operation::AppointElite, CTS_ALLIANCE_APPOINT_ELITE, ofPlayer(pid));
}

bool AllianceBaseMgr::AppointMember(std::int64_t pid)
{
    return order(Operation::AppointMember, CTS_ALLIANCE_APPOINT_MEMBER, ofPlayer(pid));
}

bool AllianceBaseMgr::RemoveMember(std::int64_t pid)
{
    return order(Operation::Remove, CTS_ALLIANCE_REMOVE_MEMBER, ofPlayer(pid));
}

bool AllianceBaseMgr::Quit()
{
    // Leaving needs no right, so order is passed by. Only the president is held back; Demise and
    // Dismiss are the ways open to him.
    if (post_ == PositionNum::AORG_APOS_PRESIDENT) {
        ErrHandle::Handle(ErrDefine::Err_Leader_Leaves);
        return false;
    }
    change(CTS_ALLIANCE_QUIT, {});
    return true;
}

bool AllianceBaseMgr::InvitePlayer(std::int64_t pid)
{
    return order(Operation::Invite, CTS_ALLIANCE_INVITE_PLAYER, ofPlayer(pid), [this](const Reply& reply) {
        // Alliance info in the answer means that the invited player is in already; without it the
        // invitation has merely gone out. The neighbours are asked for again in both cases.
        tell(reply.has_allianceinfo() ? "tip_invitation_admits" : "tip_invitation_success");
        ReqNeighborList();
    });
}

bool AllianceBaseMgr::CancelInvitePlayer(std::int64_t pid)
{
    return order(Operation::CancelInvite, CTS_ALLIANCE_CANCEL_INVITE, ofPlayer(pid));
}

bool AllianceBaseMgr::AgreeInvite(std::int64_t aid)
{
    // No message is shown here, so the caller learns from the false that the player already has an
    // alliance.
    if (GetAllianceID() != 0)
        return false;
    change(CTS_ALLIANCE_AGREE_INVITATION, ofAlliance(aid));
    return true;
}

bool AllianceBaseMgr::RejectInvite(std::int64_t aid)
{
    // Needs neither rank nor alliance. The invitations are taken from the answer and not edited
    // here, so they follow what the server says.
    change(CTS_ALLIANCE_REJECT_INVITATION, ofAlliance(aid), [this](const Reply& reply) { takeInvitations(reply); });
    return true;
}

bool AllianceBaseMgr::ApplyAlliance(std::int64_t aid)
{
    if (GetAllianceID() != 0)
        return false;
    change(CTS_ALLIANCE_APPLY, ofAlliance(aid), [this](const Reply& reply) {
        // The applications are taken over before the tip is chosen. An answer with alliance info
        // means that the player joined at once, without it that the application is waiting.
        takeApplications(reply);
        tell(reply.has_allianceinfo() ? "alliance_touch_join_success" : "alliance_touch_apply_success");
    });
    return true;
}

bool AllianceBaseMgr::CancelApplyAlliance(std::int64_t aid)
{
    // Unlike applying, this does not look at the player's own alliance, so an application
    // elsewhere can still be withdrawn after he has joined one.
    change(CTS_ALLIANCE_CANCEL_APPLY, ofAlliance(aid), [this](const Reply& reply) { takeApplications(reply); });
    return true;
}

bool AllianceBaseMgr::AgreeApply(std::int64_t pid)
{
    // Approving and rejecting are separate rights, so the check may allow one and refuse the
    // other.
    return order(Operation::ApproveApply, CTS_ALLIANCE_AGREE_APPLICATION, ofPlayer(pid));
}

bool AllianceBaseMgr::RejectApply(std::int64_t pid)
{
    return order(Operation::RejectApply, CTS_ALLIANCE_REJECT_APPLICATION, ofPlayer(pid));
}

bool AllianceBaseMgr::AddToBlackList(std::int64_t pid)
{
    return order(Operation::AddToBlackList, CTS_ALLIANCE_ADD_TO_BLACKLIST, ofPlayer(pid), tells("tip_shield_success"));
}

bool AllianceBaseMgr::RemoveFromBlackList(std::int64_t pid)
{
    return order(Operation::RemoveFromBlackList, CTS_ALLIANCE_REMOVE_FROM_BLACKLIST, ofPlayer(pid));
}

void AllianceBaseMgr::getAllianceRecruitData()
{
    askForCall(CTS_ALLIANCE_RECRUIT_DATA, {});
}

void AllianceBaseMgr::getAllianceRecruitSend(const std::string& content)
{
    // The text is sent as it was typed; recruitContent cleans it when it is read.
    askForCall(CTS_ALLIANCE_RECRUIT_SEND, saying(content), "alliance_member_recruitment_success");
}

void AllianceBaseMgr::getAllianceRecruitChange(const std::string& content)
{
    askForCall(CTS_ALLIANCE_RECRUIT_CHANGE_CONTENT, saying(content), "tip_update_success");
}

void AllianceBaseMgr::askForCall(int question, const tutorial::AllianceRecruitPB& wish, std::string_view tip)
{
    // The tip is captured as a view here too, so callers must pass text that outlives the
    // question, such as a literal.
    CmdPB::ask<tutorial::AllianceRecruitPB>(CMD_ALLIANCE_MODULE, question, wish, [this, tip](const tutorial::AllianceRecruitPB& reply) {
        recruit_ = reply;
        // The seconds count from the arrival of the answer, so they are turned into a moment: 90
        // received at 12:00:00 gives 12:01:30. Nothing has to count down, and secondsToNextRecruit
        // can work out the rest whenever it is called.
        recruitAgain_ = engine::scheduler().clock().now() + std::chrono::seconds{reply.time()};
        if (!tip.empty())
            tell(tip);
        changed(GetAllianceID());
    });
}

std::string AllianceBaseMgr::recruitContent() const
{
    // The raw text decides: the default appears only when the content is empty before cleaning.
    return recruit_.content().empty() ? textOf("alliance_default_declaration") : functionCommon::KillSign(recruit_.content());
}

std::int64_t AllianceBaseMgr::secondsToNextRecruit() const
{
    // Rounded up, so that 0 means the wait is really over: 2.3 seconds left give 3, and 0.2 give
    // 1. A moment that lies 5 seconds back would give -5 and is lifted to 0.
    return std::max<std::int64_t>(0, std::chrono::ceil<std::chrono::seconds>(recruitAgain_ - engine::scheduler().clock().now()).count());
}

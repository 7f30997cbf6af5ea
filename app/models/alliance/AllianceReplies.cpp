/*
 * Takes in what the server says about alliances and brings the kept data, the screens and other
 * managers into line. take is the entry for most answers: it stores the alliance, then the lists,
 * and then goes by the question, either to belong for the player's own membership, to an event for
 * a search, or to a tip or an error for an order. belong is where a change of alliance is
 * recognised and passed on to the rest of the program. Notices, recommendations, neighbours,
 * recruiting and battles have entries of their own. Successful orders and most notices set isOld_,
 * since they do not bring everything that may have changed.
 */
#include "app/models/alliance/AllianceBaseMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/TaskMgr.h"
#include "proto/AllianceNotifyPB.pb.h"
#include "proto/PlayInfoPB.pb.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

std::int64_t ownId()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
}

std::vector<std::int64_t> playersOf(const auto& list)
{
    std::vector<std::int64_t> players;
    for (const auto& entry : list)
        players.push_back(entry.pid());
    return players;
}

std::vector<std::int64_t> alliancesOf(const auto& list)
{
    std::vector<std::int64_t> alliances;
    for (const auto& entry : list)
        alliances.push_back(entry.aid());
    return alliances;
}

// What a player reads when his wish has come true. Most of it he sees by himself.
std::string_view tipOf(int question, const tutorial::AllianceBasePB& reply)
{
    switch (question) {
    case CTS_ALLIANCE_CREATE: return "alliance_tip_create_success";
    case CTS_ALLIANCE_EDIT_INTRODUCTION: return "tip_update_success";
    case CTS_SET_ALLIANCE_LANGUAGE: return "change_alliancename_success";
    case CTS_SET_ALLIANCE_BADGE: return "tip_change_success";
    case CTS_ALLIANCE_INVITE_PLAYER: return "tip_invitation_success";
    case CTS_ALLIANCE_APPLY: return reply.has_allianceinfo() ? "alliance_touch_join_success" : "alliance_touch_apply_success";
    case CTS_ALLIANCE_ADD_TO_BLACKLIST: return "tip_shield_success";
    // An empty view tells succeed to show nothing.
    default: return {};
    }
}

// Look-ups are silent when nothing is found.
constexpr bool isLookUp(int question)
{
    // Relies on the order of the command numbers: everything before CTS_ALLIANCE_CREATE counts as
    // a look-up, and the two lists of the player beyond it are named one by one. A new look-up
    // with a later number has to be added here, or take would treat it as an order, stop the
    // waiting sign and show its errors.
    return question < CTS_ALLIANCE_CREATE || question == CTS_ALLIANCE_GET_PLAYER_INVITELIST || question == CTS_ALLIANCE_GET_PLAYER_APPLYLIST;
}

}

void AllianceBaseMgr::take(int question, const Reply& reply)
{
    const bool isGood = reply.result() == ErrDefine::Err_None;
    // Must come before takeLists, which looks the alliance up by its aid and drops the lists of
    // one it does not find. An alliance seen for the first time gets its entry here.
    if (isGood && reply.has_allianceinfo())
        store(reply.allianceinfo());
    if (isGood)
        takeLists(question, reply);
    if (question == CTS_ALLIANCE_GET_PLAYERINFO) {
        // The same question can bring another player's info, which must not change the player's
        // own membership.
        if (isGood && reply.playerinfo().pid() == ownId())
            belong(reply.playerinfo());
        // Sent after a failure as well, so whoever waits for this notice is not held up.
        gViewEvent.dispatchEvent(event_initnotice{"AllianceBaseMgr"});
    } else if (question == CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME) {
        // An aid of 0 stands for nothing found. The name goes along so that a listener can match
        // the answer to what it asked.
        gViewEvent.dispatchEvent(event_get_alliance_by_name{reply.name(), isGood ? reply.aid() : 0});
    } else if (question == CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ASIGN) {
        gViewEvent.dispatchEvent(event_get_alliance_by_sign{reply.sign(), isGood ? reply.aid() : 0});
    } else if (!isLookUp(question)) {
        // Done before success and failure part, so the waiting ends in both cases.
        screens().stopWaiting();
        if (isGood) {
            succeed(question, reply);
        } else {
            ErrHandle::Handle(reply.result());
            changed(GetAllianceID());  // whoever showed the change already takes it back
        }
    }
}

void AllianceBaseMgr::takeLists(int question, const Reply& reply)
{
    const auto known = alliances_.find(reply.aid());
    // Null when the reply names an alliance that is not kept. Its lists are then passed over,
    // though the change is still announced below.
    Alliance* const alliance = known == alliances_.end() ? nullptr : &known->second;
    switch (question) {
    case CTS_ALLIANCE_GET_ALLIANCEINFO_BY_AID:
    case CTS_ALLIANCE_GET_MEMBERLIST:
        if (alliance)
            alliance->memberlist.emplace(reply.memberlist().begin(), reply.memberlist().end());
        break;
    case CTS_ALLIANCE_GET_APPLYLIST:
        if (alliance)
            alliance->applylist = playersOf(reply.applylist());
        break;
    case CTS_ALLIANCE_GET_INVITELIST:
        if (alliance)
            alliance->invitelist = playersOf(reply.invitelist());
        break;
    case CTS_ALLIANCE_GET_BLACKLIST:
        if (alliance)
            alliance->blacklist = playersOf(reply.blacklist());
        break;
    case CTS_ALLIANCE_GET_PLAYER_APPLYLIST:
    case CTS_ALLIANCE_APPLY:
    case CTS_ALLIANCE_CANCEL_APPLY:
        // Applying and withdrawing are answered with the whole list too, so it is replaced and not
        // edited. It belongs to the player and not to an alliance, hence the 0 in changed.
        applied_ = alliancesOf(reply.playerapplylist());
        return changed(0);
    case CTS_ALLIANCE_GET_PLAYER_INVITELIST:
    case CTS_ALLIANCE_REJECT_INVITATION:
        invitations_ = alliancesOf(reply.playerinvitelist());
        mainNews().refresh(MainPart::Alliance);
        return changed(0);
    default: return;
    }
    changed(reply.aid());
    mainNews().refresh(MainPart::Alliance);
}

void AllianceBaseMgr::UpdateLocalAllianceInfo(int giftLevel, std::int64_t giftExp)
{
    // The gift list brings these two numbers. find is used and not operator[], which would create
    // an alliance with nothing but a gift level when its info has not come yet.
    const auto own = alliances_.find(GetAllianceID());
    if (own == alliances_.end())
        return;
    own->second.info.set_giftlevel(giftLevel);
    own->second.info.set_giftexp(giftExp);
    changed(own->first);
}

// Texts of players are cleaned here, once for all who show them.
void AllianceBaseMgr::store(const tutorial::AllianceInfoPB& info)
{
    asked_.erase(info.aid());
    // operator[] makes the entry at first sight and leaves the lists of a known alliance
    // untouched. The whole info is copied first; the other way round it would overwrite the
    // cleaned texts with the raw ones.
    tutorial::AllianceInfoPB& kept = alliances_[info.aid()].info;
    kept = info;
    kept.set_name(functionCommon::KillSign(functionCommon::filterEmoji(info.name())));
    kept.set_introduction(functionCommon::KillSign(functionCommon::filterEmoji(info.introduction())));
    changed(info.aid());
}

void AllianceBaseMgr::succeed(int question, const Reply& reply)
{
    if (const std::string_view tip = tipOf(question, reply); !tip.empty())
        screens().showTip({.content = textOf(tip), .closesItself = true});
    if (question == CTS_ALLIANCE_INVITE_PLAYER)
        ReqNeighborList();
    isOld_ = true;
}

// The one answer to another alliance, whichever way led into it or out of it.
void AllianceBaseMgr::belong(const tutorial::AllianceMemberPB& own)
{
    // Exchanged before any event goes out, so that listeners already find the new alliance. before
    // is empty as long as no membership was known, which is not the same as 0, no alliance.
    const std::optional<std::int64_t> before = std::exchange(aid_, own.aid());
    post_ = own.post();
    // post_ is already taken over, so a new rank in the same alliance is announced here and goes
    // no further.
    if (before == own.aid())
        return changed(own.aid());
    if (before)
        alliances_.erase(*before);  // with what only its members may know
    gViewEvent.dispatchEvent(event_own_alliance{before.value_or(0), own.aid()});
    isOld_ = true;
    // Skipped when the membership becomes known for the first time: from unknown to 7 sends
    // event_own_alliance{0, 7} without asking for buffs or tasks. From 0 to 7 the buffs, the
    // alliance tasks and event_enter_alliance follow, and from 7 to 0 only the buffs.
    if (before) {
        gModuleMgr.sharedMgr<BuffMgr>().ReqBuffList();
        if (own.aid() != 0) {
            gModuleMgr.sharedMgr<TaskMgr>().ReqTaskList(objectCateID::ALLIANCE_TASK);
            gViewEvent.dispatchEvent(event_enter_alliance{own.aid()});
        }
    }
    changed(own.aid());
    mainNews().refresh(MainPart::Alliance);
}

void AllianceBaseMgr::AllianceNotify(const tutorial::NotifyPB& notice)
{
    // A declared battle or a gift does not set the mark, but thanks to |= it does not wipe out an
    // earlier one either.
    isOld_ |= notice.id() != AllianceNotifyEnum::Notify_DeclareBattle && notice.id() != AllianceNotifyEnum::Notify_Gift;
    // No event goes out when the notice carries the player's own id in cid(). A removal is
    // announced only to the one removed; for the others isOld_ is enough.
    if (notice.id() == AllianceNotifyEnum::Notify_Dismiss && notice.cid() != ownId())
        gViewEvent.dispatchEvent(event_bedismiss_alliance{});
    else if (notice.id() == AllianceNotifyEnum::Notify_PlayerBeRemoved && notice.pid() == ownId())
        gViewEvent.dispatchEvent(event_beremove_alliance{});
}

void AllianceBaseMgr::joinAllianceRsp(const tutorial::RankingListPB& reply)
{
    recommended_.assign(reply.rankinglist().begin(), reply.rankinglist().end());
    std::vector<std::int64_t> alliances;
    for (const auto& entry : recommended_)
        alliances.push_back(entry.allianceid());
    // The recommendations are kept in any case, but they are pushed to the player only while his
    // kingdom is the current server and there is something to show.
    const bool isAtHome = gModuleMgr.sharedMgr<PlayerMgr>().GetKingdom() == gModuleMgr.sharedMgr<ServerMgr>().GetCurrentServerID();
    if (!alliances.empty() && isAtHome)
        gViewEvent.dispatchEvent(event_push_alliance{alliances});
}

void AllianceBaseMgr::NeighborListRsp(const tutorial::PersonListPB& reply)
{
    neighbours_.assign(reply.playerlistid().begin(), reply.playerlistid().end());
    changed(GetAllianceID());
}

void AllianceBaseMgr::AllianceRecruitRsp(std::string_view tip, const tutorial::AllianceRecruitPB& reply)
{
    // Comes before the error check, whose return would otherwise leave the screen waiting.
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    recruit_ = reply;
    // A span becomes a moment: 60 means one minute after this answer came in, however late it is
    // read.
    recruitAgain_ = engine::scheduler().clock().now() + std::chrono::seconds{reply.time()};
    if (!tip.empty())
        screens().showTip({.content = textOf(tip), .closesItself = true});
    changed(GetAllianceID());
}

void AllianceBaseMgr::AllianceBattleInfoRsp(const tutorial::AllianceBattleInfoPB& reply)
{
    // A failure passes without a message and leaves what was known. Otherwise the newest answer
    // replaces the one kept for the same alliance.
    if (reply.err() != ErrDefine::Err_None)
        return;
    battles_[reply.allianceid()] = reply;
    changed(reply.allianceid());
}

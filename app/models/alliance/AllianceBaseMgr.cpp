/*
 * Keeps the client's knowledge of alliances and of the player's own standing, and asks the host
 * for what is wanting. Questions about alliance records go through ask, which stores the alliance
 * info of a good answer before the question's own handler runs; changed then tells listeners and
 * the main news. The player's move from one alliance to another is settled in belong. Notices and
 * belong just mark the own alliance as old, and renew fetches it anew once the messages of a turn
 * are taken. Refresh forgets the records and the standing, so that the next standing counts as the
 * first.
 */
#include "app/models/alliance/AllianceBaseMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/LookUp.h"
#include "engine/base/Scheduler.h"
#include "proto/AllianceNotifyPB.pb.h"
#include "proto/PlayInfoPB.pb.h"

#include <algorithm>
#include <utility>

namespace {

using Reply = tutorial::AllianceBasePB;

// The name is the same one takeStanding sends with event_initnotice.
const DataLoadMgr::FirstData<AllianceBaseMgr> first{"AllianceBaseMgr", &AllianceBaseMgr::Init};

// Who wants in, for those who decide it; invitations, for those who belong to nobody.
const MainNews::Count applicantsWait(MainPart::Alliance, [] {
    auto& mgr = allianceBaseMgr();
    // An id of 0 also stands for a standing the host hasn't told yet; the invitations are simply
    // empty until they have come.
    if (mgr.GetAllianceID() == 0)
        return static_cast<int>(mgr.GetPlayerInviteList().size());
    // Who may not approve applications gets an empty list from the getter, and so a count of 0.
    return static_cast<int>(mgr.GetAllianceApplyList().size());
});

// The id may be a pointer to a getter, since transform invokes it: the same entries give players
// through pid and alliances through aid.
std::vector<std::int64_t> idsOf(const auto& list, auto id)
{
    std::vector<std::int64_t> ids;
    std::ranges::transform(list, std::back_inserter(ids), id);
    return ids;
}

enum class Asking { Players, Alliances };

// Somebody waits for an answer: who plays hears of it wherever he is.
void tellOfNew(Asking who, const std::vector<std::int64_t>& known, const std::vector<std::int64_t>& now, std::string_view text,
               const std::string& screen)
{
    // Finds the first id that wasn't known, so one answer gives at most one toast: with 3 and 5
    // known and 3, 7 and 9 now, it tells of 7. With nothing known yet, the first one waiting is
    // told.
    const auto added = std::ranges::find_if(now, [&](std::int64_t id) { return std::ranges::find(known, id) == known.end(); });
    if (added != now.end())
        screens().showToast({.type = InfoType::News, .value = who == Asking::Players ? *added : 0, .name = textOf(text), .screen = screen});
}

} // namespace

AllianceBaseMgr::AllianceBaseMgr(Svrconn& svrconn)
{
    // Init passes no handler with its question; the answer reaches takeStanding through this
    // table.
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_ALLIANCE, answerOf(CTS_ALLIANCE_GET_PLAYERINFO), this, &AllianceBaseMgr::takeStanding},
        {CMD_GAME_ALLIANCE, STC_ALLIANCE_NOTIFY, this, &AllianceBaseMgr::AllianceNotify},
    });
    // However much one turn has changed, it is asked for once.
    renewing_ = svrconn.MESSAGES_TAKEN.connect([this] { renew(); });
}

// Runs after the messages of a turn and again from its own timer. Whichever call comes first does
// the work, and the other finds isOld_ cleared and returns.
void AllianceBaseMgr::renew()
{
    if (!isOld_)
        return;
    // Without allowance isOld_ stays set, so the change isn't lost but waits for the next try.
    if (!renewals_.take(engine::scheduler().now())) {
        renewingLater_ = engine::scheduler().after(std::chrono::seconds{3}, [this] { renew(); });
        return;
    }
    // Cleared before the questions go out: a notice that arrives while their answers are under way
    // marks the alliance as old again.
    isOld_ = false;
    ReqOwnAlliance();
}

void AllianceBaseMgr::Init()
{
    Reply wish;
    wish.set_cid(ownID());
    wish.set_pid(ownID());
    CmdPB::ask(CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_PLAYERINFO, wish);
}

void AllianceBaseMgr::Refresh()
{
    // Reset to nothing rather than 0: belong tells by this the first standing after a login from a
    // real change of alliance.
    aid_.reset();
    post_ = PositionNum::AORG_APOS_NONE;
    alliances_.clear();
    asked_.clear();
    ofPlayers_.clear();
    applied_.clear();
    invitations_.clear();
    knownApplicants_.clear();
    recommended_.clear();
    mayRecommend_ = true;
    neighbours_.clear();
    knowsNeighbours_ = false;
    recruit_.Clear();
    battles_.clear();
    isOld_ = false;
}

// Weighs the player's rank, and that of the other member where one is named and known. An unknown
// member counts as none named. Without an alliance the answer is no, whatever the operation.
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
    // The id stays in asked_ until store gets its info, so a page may call this again and again
    // while the answer is under way without sending more questions. A refused question leaves it
    // there too; ReqAllianceInfoByAID itself can still be called to ask again.
    if (!known && aid != 0 && !asked_.contains(aid))
        ReqAllianceInfoByAID(aid);
    return known;
}

const AllianceBaseMgr::Alliance* AllianceBaseMgr::GetAllianceInfoByAIDNoSend(std::int64_t aid) const
{
    return engine::lookUp(alliances_, aid);
}

// Null means that the player is no member or that the list isn't here yet. The pointer leads into
// the stored list and dies when a new member list replaces it, so don't keep it past an answer.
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
    // Empty for three reasons: no record, no list so far, or a rank that may not approve. Callers
    // needn't check the rank themselves.
    return own && own->applylist && CheckPositionAuthority(Operation::ApproveApply) ? *own->applylist : none;
}

std::string AllianceBaseMgr::introduction(const tutorial::AllianceInfoPB& info)
{
    // An introduction given as a text key is looked up in the player's texts and goes before the
    // one written by hand.
    return info.has_introductionwords() ? textOf(info.introductionwords().key()) : info.introduction();
}

// The handlers are copied into the question because the answer comes after this call has returned.
// A cid the caller has set is kept, as ReqAllianceInfo needs it to ask about somebody else.
void AllianceBaseMgr::ask(int question, Reply wish, const Worked& worked, const Worked& refused)
{
    if (!wish.has_cid())
        wish.set_cid(ownID());
    // The badge question belongs to another command group than the others sent from here.
    const int group = question == CTS_SET_ALLIANCE_BADGE ? CMD_ALLIANCE_MODULE : CMD_GAME_ALLIANCE;
    const auto take = [this, worked](const Reply& reply) {
        // Stored before the handler runs, so that a handler looking for the record, as the one for
        // the member list does, finds it even if this very answer brought it.
        if (reply.has_allianceinfo())
            store(reply.allianceinfo());
        worked(reply);
    };
    CmdPB::ask<Reply>(group, question, wish, take, refused);
}

// Three answers are possible: nothing while it is unknown, 0 for a player without alliance,
// otherwise the id.
std::optional<std::int64_t> AllianceBaseMgr::GetAllianceID(std::int64_t pid) const
{
    if (pid == ownID())
        return aid_;
    const auto known = ofPlayers_.find(pid);
    return known == ofPlayers_.end() ? std::nullopt : std::optional{known->second};
}

const AllianceBaseMgr::Alliance* AllianceBaseMgr::GetAllianceInfo(std::int64_t pid)
{
    const auto aid = GetAllianceID(pid);
    const Alliance* const alliance = aid.value_or(0) > 0 ? GetAllianceInfoByAIDNoSend(*aid) : nullptr;
    // An empty optional is unequal to 0, so an unknown alliance is asked for. A known 0 gives null
    // without a question, and a known 7 without a record asks and gives null for now.
    if (!alliance && aid != 0)
        ReqAllianceInfo(pid);
    return alliance;
}

void AllianceBaseMgr::ReqAllianceInfo(std::int64_t pid)
{
    Reply wish;
    wish.set_cid(pid ? pid : ownID());
    // The player is taken from the finished wish, where a pid of 0 has already become the own id.
    // The same handler takes a refusal: an id of 0 in it is noted as no alliance, and
    // GetAllianceInfo stops asking.
    const auto told = [this, player = wish.cid()](const Reply& reply) {
        ofPlayers_[player] = reply.allianceinfo().aid();
        changed(reply.allianceinfo().aid());
    };
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_PID, wish, told, told);
}

void AllianceBaseMgr::ReqAllianceMemberList(std::int64_t pid)
{
    Reply wish;
    wish.set_cid(pid ? pid : ownID());
    ask(CTS_ALLIANCE_GET_MEMBERLIST, wish, [this](const Reply& reply) {
        // Members are kept only where a record stands; a record made of members alone would pass
        // for a known alliance with empty info.
        if (Alliance* const alliance = engine::lookUp(alliances_, reply.aid()))
            alliance->memberlist.emplace(reply.memberlist().begin(), reply.memberlist().end());
        changed(reply.aid());
    });
}

void AllianceBaseMgr::ReqAllianceInfoByAID(std::int64_t aid)
{
    // Noted before sending, so that the getter doesn't ask a second time meanwhile; store takes it
    // out again.
    asked_.insert(aid);
    Reply wish;
    wish.set_aid(aid);
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_AID, wish, [this](const Reply& reply) {
        alliances_[reply.aid()].memberlist.emplace(reply.memberlist().begin(), reply.memberlist().end());
        changed(reply.aid());
    });
}

void AllianceBaseMgr::ReqAllianceInfoByAName(const std::string& name)
{
    Reply wish;
    wish.set_name(name);
    // The name goes along so that a listener can match the answer with what was typed. A refusal
    // sends the event as well, so the one who searches isn't left waiting.
    const auto told = [name](const Reply& reply) { gViewEvent.dispatchEvent(event_get_alliance_by_name{name, reply.allianceinfo().aid()}); };
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME, wish, told, told);
}

void AllianceBaseMgr::ReqAllianceInfoByASign(const std::string& sign)
{
    Reply wish;
    wish.set_sign(sign);
    const auto told = [sign](const Reply& reply) { gViewEvent.dispatchEvent(event_get_alliance_by_sign{sign, reply.allianceinfo().aid()}); };
    ask(CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ASIGN, wish, told, told);
}

void AllianceBaseMgr::ReqOwnAlliance()
{
    // Without an alliance just the player's own applications and invitations are asked for. The
    // info goes out ahead of the lists because askForPlayers drops a list for which there is no
    // record.
    if (GetAllianceID() != 0) {
        ReqAllianceInfoByAID(GetAllianceID());
        askForPlayers(CTS_ALLIANCE_GET_APPLYLIST, {}, &Alliance::applylist, &Reply::applylist, [this](const auto&) {
            // Compares what the getter shows, not the raw answer: a rank that may not approve sees
            // an empty list and gets no toast. Once promoted, the player hears at the next renewal
            // of applicants who were waiting before.
            const auto known = std::exchange(knownApplicants_, GetAllianceApplyList());
            tellOfNew(Asking::Players, known, knownApplicants_, "alliance_news_applied", "AllianceApplicationController");
        });
        askForPlayers(CTS_ALLIANCE_GET_INVITELIST, {}, &Alliance::invitelist, &Reply::invitelist);
        askForPlayers(CTS_ALLIANCE_GET_BLACKLIST, {}, &Alliance::blacklist, &Reply::blacklist);
    }
    Reply wish;
    wish.set_pid(ownID());
    ask(CTS_ALLIANCE_GET_PLAYER_APPLYLIST, wish, [this](const Reply& reply) { takeApplications(reply); });
    ask(CTS_ALLIANCE_GET_PLAYER_INVITELIST, wish, [this](const Reply& reply) { takeInvitations(reply); });
}

void AllianceBaseMgr::RsqAllianceBlockList(std::int64_t aid, const std::function<void(const std::vector<std::int64_t>&)>& then)
{
    Reply wish;
    wish.set_aid(aid);
    askForPlayers(CTS_ALLIANCE_GET_BLACKLIST, wish, &Alliance::blacklist, &Reply::blacklist, then);
}

// One path for the three lists of players: kept names the field of the record to fill and listed
// the getter of the reply to read.
void AllianceBaseMgr::askForPlayers(int question, const Reply& wish, Players Alliance::* kept, Listed listed,
                                    const std::function<void(const std::vector<std::int64_t>&)>& then)
{
    ask(question, wish, [this, kept, listed, then](const Reply& reply) {
        const std::vector<std::int64_t> players = idsOf((reply.*listed)(), &tutorial::AllianceApplyPB::pid);
        if (Alliance* const alliance = engine::lookUp(alliances_, reply.aid()))
            alliance->*kept = players;
        changed(reply.aid());
        // Gets the players even when the alliance has no record and nothing could be kept.
        if (then)
            then(players);
    });
}

// Also the rank decides what waits for the player.
void AllianceBaseMgr::changed(std::int64_t aid)
{
    dispatchModuleEvent({aid});
    mainNews().refresh(MainPart::Alliance);
}

void AllianceBaseMgr::takeApplications(const Reply& reply)
{
    applied_ = idsOf(reply.playerapplylist(), &tutorial::AllianceApplyPB::aid);
    changed(0);
}

void AllianceBaseMgr::takeInvitations(const Reply& reply)
{
    // The old list is taken out as the new one goes in, since tellOfNew needs both.
    const auto known = std::exchange(invitations_, idsOf(reply.playerinvitelist(), &tutorial::AllianceApplyPB::aid));
    changed(0);
    tellOfNew(Asking::Alliances, known, invitations_, "alliance_news_invited", "AllianceCreateController");
}

void AllianceBaseMgr::joinAlliance()
{
    // The permission is used up by asking, not by the answer, and comes back with Refresh.
    if (!std::exchange(mayRecommend_, false))
        return;
    CmdPB::ask<tutorial::RankingListPB>(CMD_GAME_ALLIANCE, CTS_GET_JOIN_ALLIANCE_LIST, [this](const tutorial::RankingListPB& reply) {
        recommended_.assign(reply.rankinglist().begin(), reply.rankinglist().end());
        std::vector<std::int64_t> alliances;
        for (const auto& entry : recommended_)
            alliances.push_back(entry.allianceid());
        // The list is kept in any case, but the event goes out only while the player is in his
        // home kingdom.
        const bool isAtHome = playerMgr().GetKingdom() == serverMgr().GetCurrentServerID();
        if (!alliances.empty() && isAtHome)
            gViewEvent.dispatchEvent(event_push_alliance{alliances});
    });
}

void AllianceBaseMgr::ReqNeighborList()
{
    const auto take = [this](const tutorial::PersonListPB& reply) {
        // Tells an empty neighbourhood from one not yet answered. It is set before changed, so
        // that listeners find flag and list in step; a refusal leaves both as they were.
        knowsNeighbours_ = true;
        neighbours_.assign(reply.playerlistid().begin(), reply.playerlistid().end());
        changed(GetAllianceID());
    };
    CmdPB::ask<tutorial::PersonListPB>(CMD_GAME_ALLIANCE, CTS_GET_NEIGHBOR, take, [] {});
}

void AllianceBaseMgr::RequestAllianceBattleInfo(std::int64_t aid)
{
    tutorial::AllianceBattleInfoPB wish;
    wish.set_allianceid(aid);
    const auto take = [this](const tutorial::AllianceBattleInfoPB& reply) {
        battles_[reply.allianceid()] = reply;
        changed(reply.allianceid());
    };
    CmdPB::ask<tutorial::AllianceBattleInfoPB>(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_BATTLEINFO, wish, take, [] {});
}

void AllianceBaseMgr::UpdateLocalAllianceInfo(int giftLevel, std::int64_t giftExp)
{
    const auto own = alliances_.find(GetAllianceID());
    // No record is made for these two values alone, because GetAllianceInfoByAID would take it for
    // the whole and not ask.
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
    // Replaces just the info; members and lists already in the record stay.
    tutorial::AllianceInfoPB& kept = alliances_[info.aid()].info;
    kept = info;
    kept.set_name(functionCommon::KillSign(functionCommon::filterEmoji(info.name())));
    kept.set_introduction(functionCommon::KillSign(functionCommon::filterEmoji(info.introduction())));
    changed(info.aid());
}

void AllianceBaseMgr::takeStanding(const Reply& reply)
{
    // An error or an answer about somebody else leaves the standing alone, but the notice below
    // goes out all the same.
    if (reply.result() == ErrDefine::Err_None && reply.playerinfo().pid() == ownID())
        belong(reply.playerinfo());
    gViewEvent.dispatchEvent(event_initnotice{"AllianceBaseMgr"});
}

// The one answer to another alliance, whichever way led into it or out of it.
void AllianceBaseMgr::belong(const tutorial::AllianceMemberPB& own)
{
    // The id and the rank are new before any event goes out, so listeners who ask back get the new
    // standing.
    const std::optional<std::int64_t> before = std::exchange(aid_, own.aid());
    post_ = own.post();
    // Same alliance: at most the rank is new, and nothing has to be fetched. A first answer of 0
    // doesn't end here, since nothing known is unequal to 0.
    if (before == own.aid())
        return changed(own.aid());
    if (before)
        alliances_.erase(*before);  // with what only its members may know
    gViewEvent.dispatchEvent(event_own_alliance{before.value_or(0), own.aid()});
    isOld_ = true;
    // From nothing to 7 is a login: no buffs are asked for and no entry is told. From 0 to 7 is an
    // entry and does both; from 7 to 0 asks for the buffs alone.
    if (before) {
        buffMgr().ReqBuffList();
        if (own.aid() != 0)
            gViewEvent.dispatchEvent(event_enter_alliance{own.aid()});
    }
    changed(own.aid());
}

void AllianceBaseMgr::AllianceNotify(const tutorial::NotifyPB& notice)
{
    // Battle declarations and gifts don't make the alliance old, but they don't clear a mark set
    // earlier in the turn either.
    isOld_ |= notice.id() != AllianceNotifyEnum::Notify_DeclareBattle && notice.id() != AllianceNotifyEnum::Notify_Gift;
    // These branches only tell the player what happened; aid_ and post_ stay as they are until
    // belong gets the new standing.
    if (notice.id() == AllianceNotifyEnum::Notify_Dismiss && notice.cid() != ownID())
        gViewEvent.dispatchEvent(event_bedismiss_alliance{});
    else if (notice.id() == AllianceNotifyEnum::Notify_PlayerBeRemoved && notice.pid() == ownID())
        gViewEvent.dispatchEvent(event_beremove_alliance{});
    else if (notice.id() == AllianceNotifyEnum::Notify_RejectApply && notice.cid() == ownID())
        screens().showToast({.type = InfoType::News, .name = textOf("alliance_news_refused"), .screen = "AllianceCreateController"});
}

AllianceBaseMgr& allianceBaseMgr()
{
    return gModuleMgr.sharedMgr<AllianceBaseMgr>();
}

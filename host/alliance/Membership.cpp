/*
 * Handles how players enter an alliance, change rank in it and leave it. Applications and
 * invitations are stored as wishes between a player and an alliance, and when one meets its
 * counterpart the player is admitted at once. Handlers check rights and state first, then change
 * it, then notify, and return an error code that is Err_None on success. For people whom nobody
 * plays, a timer gives the same order that a player would send, so they pass through the same
 * checks.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/AllianceAnswer.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Wishes.h"
#include "host/chat/Chat.h"
#include "host/core/Due.h"
#include "host/core/Host.h"
#include "host/core/Orders.h"
#include "host/login/Accounts.h"
#include "host/player/People.h"
#include "host/player/Players.h"

#include <algorithm>

using namespace std::chrono_literals;

// The ways into an alliance, up in it and out again.
namespace {

using AllianceLogic::Operation;
using tutorial::AllianceBasePB;
using wishes::Application;
using wishes::Invitation;

constexpr HostTime thinking = 30s;  // of people whom nobody plays

std::int64_t ownAlliance(const Request& request)
{
    return alliances::of(request.db(), request.player);
}

// Officers whom nobody plays look at the applications after a while.
void officerAnswers(Request& request, const Due& due)
{
    // The application may have been withdrawn or answered during the wait.
    if (!wishes::has(request, request.player, due.subject, Application))
        return;
    AllianceBasePB wish;
    wish.set_pid(request.player);
    for (const PlayerId member : alliances::members(request.db(), due.subject))
        if (people::isMadeUp(member) && alliances::may(request.about(member), Operation::ApproveApply)) {
            orders::give(request.about(member), CMD_GAME_ALLIANCE, CTS_ALLIANCE_AGREE_APPLICATION, wish);
            return;
        }
}
const DueKind officer{due_kinds::OfficerAnswers, officerAnswers};

// A lord without an alliance takes the first invitation.
void lordJoins(Request& request, const Due& due)
{
    AllianceBasePB wish;
    wish.set_aid(due.subject);
    orders::give(request, CMD_GAME_ALLIANCE, CTS_ALLIANCE_AGREE_INVITATION, wish);
}
const DueKind invitedLord{due_kinds::LordJoins, lordJoins};

int apply(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    const auto alliance = alliances::find(request.db(), wish.aid());
    // The zone is part of the alliance's number, and dividing by playersOfServer yields it. An
    // alliance of another zone gets the same answer as one that does not exist.
    if (!alliance || wish.aid() / people::playersOfServer != accounts::zoneOf(request.db(), request.player))
        return ErrDefine::Err_No_Alliance;
    if (ownAlliance(request) != 0)
        return ErrDefine::Err_Has_Alliance;
    if (alliances::isFull(request, wish.aid()))
        return ErrDefine::Err_Alliance_Full;
    // An open alliance needs no consent, and an invitation means that an officer has already given
    // it. Both skip the stored application and the wait for an officer.
    if (alliance->isOpen || wishes::has(request, request.player, wish.aid(), Invitation)) {
        // This form, used throughout, takes any value other than 0 as an error, so it relies on
        // Err_None being 0.
        if (const int error = alliances::admit(request, request.player, wish.aid()))
            return error;
        *answer.mutable_allianceinfo() = alliances::record(request, *alliance);
        return ErrDefine::Err_None;
    }
    if (wishes::has(request, request.player, wish.aid(), Application))
        return ErrDefine::Err_Asked_Already;
    wishes::add(request, request.player, wish.aid(), Application);
    wishes::tell(request, Application, answer);
    if (wishes::isHeard(request, request.player, wish.aid()))
        alliances::notify(request, wish.aid(), AllianceNotifyEnum::Notify_BeApply, request.player);
    // Begun whether or not the alliance has an unplayed officer, as officerAnswers looks for one
    // only when the time is up.
    due::begin(request, due_kinds::OfficerAnswers, thinking, wish.aid());
    return ErrDefine::Err_None;
}

int cancelApplication(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // The alliance hears of it only if there was something to remove. The player gets his present
    // list in either case, so a repeated cancel does no harm.
    if (wishes::remove(request, request.player, wish.aid(), Application) && wishes::isHeard(request, request.player, wish.aid()))
        alliances::notify(request, wish.aid(), AllianceNotifyEnum::Notify_CancelApply, request.player);
    wishes::tell(request, Application, answer);
    return ErrDefine::Err_None;
}

int agreeApplication(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::ApproveApply))
        return ErrDefine::Err_Alliance_Right;
    // Comes before the search for the application, so that a second officer's late consent counts
    // as success and not as a wish that is gone.
    if (alliances::of(request.db(), wish.pid()) == ownAlliance(request))
        return ErrDefine::Err_None;  // another officer was quicker, or he himself
    // Only for an applicant who is still without an alliance. One who has joined another goes on
    // to admit, whose error code is then the answer.
    if (alliances::of(request.db(), wish.pid()) == 0 && !wishes::has(request, wish.pid(), ownAlliance(request), Application))
        return ErrDefine::Err_Wish_Gone;
    return alliances::admit(request, wish.pid(), ownAlliance(request));
}

int rejectApplication(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::RejectApply))
        return ErrDefine::Err_Alliance_Right;
    if (!wishes::remove(request, wish.pid(), ownAlliance(request), Application))
        return ErrDefine::Err_None;  // another officer was quicker
    // Two notices, since the applicant is addressed by himself and the first one goes to the
    // alliance.
    alliances::notify(request, ownAlliance(request), AllianceNotifyEnum::Notify_RejectApply, wish.pid());
    alliances::notifyOne(request, wish.pid(), AllianceNotifyEnum::Notify_RejectApply, wish.pid());
    return ErrDefine::Err_None;
}

int invite(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    if (!alliances::may(request, Operation::Invite))
        return ErrDefine::Err_Alliance_Right;
    people::meet(request, wish.pid());
    if (!players::exists(request.db(), wish.pid()) || accounts::zoneOf(request.db(), wish.pid()) != accounts::zoneOf(request.db(), request.player))
        return ErrDefine::Err_Not_Found_Player;
    if (alliances::of(request.db(), wish.pid()) != 0)
        return ErrDefine::Err_Has_Alliance;
    const std::int64_t aid = ownAlliance(request);
    // The mirror of the case in apply: he has already asked to join, so the invitation completes
    // the agreement and is never stored.
    if (wishes::has(request, wish.pid(), aid, Application)) {
        if (const int error = alliances::admit(request, wish.pid(), aid))
            return error;
        *answer.mutable_allianceinfo() = alliances::record(request, *alliances::find(request.db(), aid));
        return ErrDefine::Err_None;
    }
    if (wishes::has(request, wish.pid(), aid, Invitation))
        return ErrDefine::Err_Asked_Already;
    wishes::add(request, wish.pid(), aid, Invitation);
    if (wishes::isHeard(request, wish.pid(), aid))
        alliances::notifyOne(request, wish.pid(), AllianceNotifyEnum::Notify_Invited, request.player, wish.pid());
    // The timer is begun in the invited lord's name, so that lordJoins later acts as him and not
    // as the officer.
    if (people::isMadeUp(wish.pid()))
        due::begin(request.about(wish.pid()), due_kinds::LordJoins, thinking, aid);
    return ErrDefine::Err_None;
}

int cancelInvitation(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::CancelInvite))
        return ErrDefine::Err_Alliance_Right;
    const std::int64_t aid = ownAlliance(request);
    if (wishes::remove(request, wish.pid(), aid, Invitation) && wishes::isHeard(request, wish.pid(), aid))  // he asks for the list anew
        alliances::notifyOne(request, wish.pid(), AllianceNotifyEnum::Notify_Invited, request.player, wish.pid());
    return ErrDefine::Err_None;
}

int agreeInvitation(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    // Without the test for 0, a player who has no alliance and sends aid 0 would match his own 0
    // and be told that he had joined.
    if (wish.aid() != 0 && ownAlliance(request) == wish.aid())
        return ErrDefine::Err_None;  // an officer was quicker
    // An alliance that no longer exists passes this line, and admit decides on the error for it.
    if (alliances::find(request.db(), wish.aid()) && !wishes::has(request, request.player, wish.aid(), Invitation))
        return ErrDefine::Err_Wish_Gone;
    return alliances::admit(request, request.player, wish.aid());
}

int rejectInvitation(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // The officers learn of a refusal only if an invitation was really there, but the list in the
    // answer is always renewed.
    if (wishes::remove(request, request.player, wish.aid(), Invitation))
        alliances::notify(request, wish.aid(), AllianceNotifyEnum::Notify_RejectInvite, request.player);
    wishes::tell(request, Invitation, answer);
    return ErrDefine::Err_None;
}

int quit(Request& request, const AllianceBasePB&, AllianceBasePB&)
{
    // Read before leaving, because the notice at the end needs the number when the player no
    // longer belongs to the alliance.
    const std::int64_t aid = ownAlliance(request);
    if (aid == 0)
        return ErrDefine::Err_Not_Member;
    // A president has to use handOver first, which makes him a plain member.
    if (alliances::post(request.db(), request.player) == PositionNum::AORG_APOS_PRESIDENT)
        return ErrDefine::Err_Leader_Leaves;
    // announce is given no alliance, so it stands before leave, while the player is still a
    // member.
    chat::announce(request, ChatType::UNION_CHAT, ChatCate::Chat_Quit);
    alliances::leave(request, request.player);
    alliances::notify(request, aid, AllianceNotifyEnum::Notify_PlayerQuit, 0, request.player);
    return ErrDefine::Err_None;
}

// What is done to a member needs one of a lower rank in the same alliance.
int checkMember(const Request& request, Operation operation, PlayerId member)
{
    if (ownAlliance(request) == 0 || alliances::of(request.db(), member) != ownAlliance(request))
        return ErrDefine::Err_Not_Member;
    return alliances::may(request, operation, member) ? ErrDefine::Err_None : ErrDefine::Err_Alliance_Right;
}

int removeMember(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (const int error = checkMember(request, Operation::Remove, wish.pid()))
        return error;
    const std::int64_t aid = ownAlliance(request);
    // The chat line is announced in the name of the member who goes, not of the officer, and again
    // before he leaves.
    Request his = request.about(wish.pid());
    chat::announce(his, ChatType::UNION_CHAT, ChatCate::Chat_Out);
    alliances::leave(request, wish.pid(), OpType::opType_BeOut);
    // Remembers the pair of player and alliance. REPLACE lets a repeated removal go through where
    // a row for it is already there.
    request.db().run("INSERT OR REPLACE INTO alliance_sent_away (player, aid) VALUES (?, ?)", wish.pid(), aid);
    alliances::notify(request, aid, AllianceNotifyEnum::Notify_PlayerBeRemoved, 0, wish.pid());
    // He has left by now, so he gets his own notice beside the one for the alliance.
    alliances::notifyOne(request, wish.pid(), AllianceNotifyEnum::Notify_PlayerBeRemoved, 0, wish.pid());
    return ErrDefine::Err_None;
}

// What sets one appointment apart from another. The constants below are template arguments of
// appoint, so each makes a handler of its own with the plain signature that allianceAnswer takes.
struct Rank {
    Operation operation;
    int post;
    int notice;
    int told;  // in the alliance's chat, 0 for nothing
};
constexpr Rank vice{Operation::AppointManager, PositionNum::AORG_APOS_VICEPRESIDENT, AllianceNotifyEnum::Notify_AppointVice,
                    ChatCate::Chat_AppointVice};
constexpr Rank elite{Operation::AppointElite, PositionNum::AORG_APOS_ELITE, AllianceNotifyEnum::Notify_AppointElite, ChatCate::Chat_AppointElite};
constexpr Rank member{Operation::AppointMember, PositionNum::AORG_APOS_MEMBER, AllianceNotifyEnum::Notify_AppointMember, 0};

// Moves a member up or down alike: naming a vice president as elite takes the same path as raising
// a member. Asking for the rank he already holds is an error and sends no notice.
template <const Rank& rank>
int appoint(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (const int error = checkMember(request, rank.operation, wish.pid()))
        return error;
    const std::int64_t aid = ownAlliance(request);
    if (alliances::post(request.db(), wish.pid()) == rank.post)
        return ErrDefine::Err_Asked_Already;
    const auto isVice = [&](PlayerId player) { return alliances::post(request.db(), player) == vice.post; };
    // Counted before the promotion, so the limit itself can be reached but not passed. If
    // vicesAtMost were 2, one present vice lets a second in, and two refuse a third. Other ranks
    // have no limit here.
    if (rank.post == vice.post && std::ranges::count_if(alliances::members(request.db(), aid), isVice) >= AllianceLogic::vicesAtMost)
        return ErrDefine::Err_Rank_Full;
    alliances::promote(request, wish.pid(), rank.post);
    alliances::notify(request, aid, rank.notice, wish.pid());
    Request his = request.about(wish.pid());
    if (rank.told != 0)
        chat::announce(his, ChatType::UNION_CHAT, rank.told);
    return ErrDefine::Err_None;
}

int handOver(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (const int error = checkMember(request, Operation::AppointPresident, wish.pid()))
        return error;
    // Here member is the Rank constant above, not a player. The old president steps down before
    // the new one is named, so there are never two at once. The right to do this was checked
    // before, while he still held his rank.
    alliances::promote(request, request.player, member.post);
    alliances::promote(request, wish.pid(), PositionNum::AORG_APOS_PRESIDENT);
    alliances::notify(request, ownAlliance(request), AllianceNotifyEnum::Notify_Demise, wish.pid(), request.player);
    Request his = request.about(wish.pid());
    chat::announce(his, ChatType::UNION_CHAT, ChatCate::Chat_Demise, {std::to_string(request.player)});
    return ErrDefine::Err_None;
}

// The entries for agreeing to an application and to an invitation also serve the orders given by
// officerAnswers and lordJoins, so a change to either handler affects unplayed people too.
const Feature membership{
    "",
    {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPLY}, handle(allianceAnswer<apply>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_CANCEL_APPLY}, handle(allianceAnswer<cancelApplication>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_AGREE_APPLICATION}, handle(allianceAnswer<agreeApplication>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_REJECT_APPLICATION}, handle(allianceAnswer<rejectApplication>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_INVITE_PLAYER}, handle(allianceAnswer<invite>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_CANCEL_INVITE}, handle(allianceAnswer<cancelInvitation>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_AGREE_INVITATION}, handle(allianceAnswer<agreeInvitation>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_REJECT_INVITATION}, handle(allianceAnswer<rejectInvitation>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_QUIT}, handle(allianceAnswer<quit>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_REMOVE_MEMBER}, handle(allianceAnswer<removeMember>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_DEMISE}, handle(allianceAnswer<handOver>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPOINT_VICEPRESIDENT}, handle(allianceAnswer<appoint<vice>>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPOINT_ELITE}, handle(allianceAnswer<appoint<elite>>)},
     {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_APPOINT_MEMBER}, handle(allianceAnswer<appoint<member>>)}}};

}

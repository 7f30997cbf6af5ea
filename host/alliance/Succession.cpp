/*
 * Hands an alliance's lead on in two cases: when somebody enters and finds the leader absent too
 * long, and when the leader himself goes away. Both choose with heirOf and carry the change out
 * with follow. Only a leader with no other member beside him has the alliance dismissed instead.
 */
#include "host/alliance/Succession.h"

#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/core/Feature.h"
#include "host/core/Orders.h"
#include "host/player/Absence.h"

#include <tuple>

using namespace std::chrono_literals;

// An alliance is never without a leader: where he goes, or doesn't come any more, the next in rank follows.
namespace {

// An absence of exactly this length already counts as gone, since isHere asks for less.
constexpr HostTime patience = 30 * 24h;

bool isHere(const Request& request, PlayerId player)
{
    return absence::length(request.about(player)) < patience;
}

// The highest in rank of those who come by; people whom nobody plays only where there is nobody else.
PlayerId heirOf(const Request& request, std::int64_t aid, PlayerId leader)
{
    // Tuples compare from the left, so presence outweighs being played, and that outweighs the
    // post. The negated id makes the lowest id win a tie.
    const auto rank = [&](PlayerId member) {
        return std::tuple{isHere(request, member), !people::isMadeUp(member), alliances::post(request.db(), member), -member};
    };
    // Stays 0 where the leader is the only member; both callers test for that.
    PlayerId heir = 0;
    for (const PlayerId member : alliances::members(request.db(), aid))
        if (member != leader && (heir == 0 || rank(member) > rank(heir)))
            heir = member;
    return heir;
}

void follow(Request& request, std::int64_t aid, PlayerId leader, PlayerId heir)
{
    alliances::promote(request, leader, PositionNum::AORG_APOS_MEMBER);
    alliances::promote(request, heir, PositionNum::AORG_APOS_PRESIDENT);
    alliances::notify(request, aid, AllianceNotifyEnum::Notify_Demise, heir, leader);
    Request his = request.about(heir);
    chat::announce(his, ChatType::UNION_CHAT, ChatCate::Chat_Demise, {std::to_string(leader)});
}

const EntryNotice replaced{[](Request& request) {
    const std::int64_t aid = alliances::of(request.db(), request.player);
    const PlayerId leader = aid == 0 ? 0 : alliances::leaderOf(request.db(), aid);
    if (leader == 0 || isHere(request, leader))
        return;
    // Presence leads the ranking, so an absent heir means that every other member is absent too.
    // Then the old leader stays.
    if (const PlayerId heir = heirOf(request, aid, leader); heir != 0 && isHere(request, heir))
        follow(request, aid, leader, heir);
}};

}

void alliances::goAway(Request& request)
{
    const std::int64_t aid = of(request.db(), request.player);
    if (aid == 0)
        return;
    if (leaderOf(request.db(), aid) == request.player) {
        const PlayerId heir = heirOf(request, aid, request.player);
        if (heir == 0) {
            orders::give(request, CMD_GAME_ALLIANCE, CTS_ALLIANCE_DISMISS, tutorial::AllianceBasePB{});
            return;
        }
        // The lead passes on before leave runs, so that he goes as a plain member.
        follow(request, aid, request.player, heir);
    }
    leave(request, request.player);
    notify(request, aid, AllianceNotifyEnum::Notify_PlayerQuit, 0, request.player);
}

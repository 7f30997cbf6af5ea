/*
 * Serves the older clients' three requests about blocked players: block one, list them all,
 * release one. The handlers keep no state of their own; they work on the asking player's rows in
 * the table blocked. Their answers share a head written by begin, a result byte and the country
 * chat's type, and then go on with player numbers and, except after a release, names.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/player/Players.h"

#include <vector>

// The list of blocked players (GuestBook.cpp) as older clients ask for it.
namespace {

void begin(CommandMessage& answer, bool isDone)
{
    answer.WriteByte(isDone ? ActionBack::ACTION_BACK_SUCCESS : ActionBack::ACTION_BACK_FAILED);
    answer.WriteByte(ChatType::COUNTRY_CHAT);
}

// The 0 stands where the other answers have a player's number or the length of the list; no name
// follows it.
void failToShield(CommandMessage& answer, int)
{
    begin(answer, false);
    answer.WriteInt(0);
}

void block(Request& request, CommandMessage& wish)
{
    constexpr int mostBlocked = 200;
    const PlayerId other = wish.ReadInt();
    auto row = request.db().query("SELECT count(*) FROM blocked WHERE player = ?", request.player);
    // With 199 rows one more goes in, with 200 the wish fails, even for somebody who is blocked
    // already. Below that, blocking him again changes nothing and still succeeds.
    const bool isPossible = other != request.player && players::exists(request.db(), other) && row.step() && row.get<int>(0) < mostBlocked;
    if (isPossible)
        request.db().run("INSERT OR IGNORE INTO blocked (player, other) VALUES (?, ?)", request.player, other);
    CommandMessage answer = request.emptyAnswer();
    begin(answer, isPossible);
    answer.WriteInt(static_cast<std::int32_t>(other));
    answer.WriteString(players::name(request.about(other)));
    request.reply(std::move(answer));
}

void tellAll(Request& request, CommandMessage&)
{
    // Collected first, because the answer must give their number before the first of them.
    std::vector<PlayerId> blocked;
    for (auto row = request.db().query("SELECT other FROM blocked WHERE player = ?", request.player); row.step();)
        blocked.push_back(row.get<PlayerId>(0));
    CommandMessage answer = request.emptyAnswer();
    begin(answer, true);
    answer.WriteInt(static_cast<std::int32_t>(blocked.size()));
    for (const PlayerId other : blocked) {
        answer.WriteInt(static_cast<std::int32_t>(other));
        answer.WriteString(players::name(request.about(other)));
    }
    request.reply(std::move(answer));
}

void release(Request& request, CommandMessage& wish)
{
    const PlayerId other = wish.ReadInt();
    // Releasing somebody who isn't blocked deletes nothing and is answered as a success, too.
    request.db().run("DELETE FROM blocked WHERE player = ? AND other = ?", request.player, other);
    CommandMessage answer = request.emptyAnswer();
    begin(answer, true);
    answer.WriteInt(static_cast<std::int32_t>(other));
    request.reply(std::move(answer));
}

const Feature shieldList{"",
                         {{{CMD_CHAT_MODULE, CTS_SHIELD_ONE_CHAT}, handleRaw(block, failToShield)},
                          {{CMD_CHAT_MODULE, CTS_LOAD_SHIELD_LIST}, handleRaw(tellAll, failToShield)},
                          {{CMD_CHAT_MODULE, CTS_RELIEVE_SHIELD_CHAT}, handleRaw(release, failToShield)}}};

}

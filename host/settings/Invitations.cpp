/*
 * Serves the web page on which players invite friends. One request shows the player's code, his
 * number of friends and the prizes; another enters a friend's code; a third fetches the prize for
 * a number of friends. Two tables carry the state: who was invited by whom, and which prizes have
 * been fetched. Friends are counted from the first table each time, so no counter has to be kept
 * in step, and gifts leave as letters.
 */
#include "app/config/TableRow.h"
#include "app/logic/player/InviteCode.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"
#include "host/settings/GiftLetter.h"
#include "host/web/PlayerPage.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <charconv>

// Friends who came because of a player: whoever enters his code counts for him, and both get something.
namespace {

constexpr int castleOfFriends = 10;

// These numbers go out as "status", so they are part of the protocol, and the same number means
// different things in the two enums.
enum EnterOutcome { NoSuchCode = 0, HasEntered = 1, Entered = 2, TooEarly = 3 };
enum FetchOutcome { NotYet = 0, Fetched = 2, HasFetched = 3 };

struct InviteRow {
    int Friends;  // 0: what the friend gets
    PairList Reward;

    static InviteRow read(const TableRow& row) { return {row.integer("Friends"), row.pairs("Reward")}; }
};
const std::vector<InviteRow>& rows()
{
    static const std::vector<InviteRow> all = readRows<InviteRow>("L_Invite");
    return all;
}
// The rows are static, so the pointer stays good. Null means that the table has no prize for
// exactly this number.
const InviteRow* find(int friends)
{
    const auto found = std::ranges::find(rows(), friends, &InviteRow::Friends);
    return found == rows().end() ? nullptr : &*found;
}

int friendsOf(engine::Database& db, PlayerId player)
{
    return db.value<int>("SELECT count(*) FROM invitation WHERE inviter = ?", player).value_or(0);
}

bool hasEntered(engine::Database& db, PlayerId player)
{
    return db.query("SELECT 1 FROM invitation WHERE player = ?", player).step();
}

bool hasFetched(engine::Database& db, PlayerId player, int friends)
{
    return db.query("SELECT 1 FROM invitation_prize WHERE player = ? AND friends = ?", player, friends).step();
}

nlohmann::json written(const PairList& goods)
{
    // Made an array at once, so that no goods are written as [] and not as null. Each good becomes
    // one text: key 5 with value 200 gives "5,200".
    nlohmann::json list = nlohmann::json::array();
    for (const Pair& good : goods)
        list.push_back(std::to_string(good.key) + "," + std::to_string(static_cast<std::int64_t>(good.value)));
    return list;
}

nlohmann::json overview(engine::Database& db, PlayerId player)
{
    const int friends = friendsOf(db, player);
    nlohmann::json prizes = nlohmann::json::array();
    // The row for 0 friends is no prize of this list; it goes out as "InviteLevel" below. Status
    // is 2 for fetched, 1 for ready and 0 for too few friends: with 3 friends, an unfetched row
    // for 3 gives 1 and a row for 5 gives 0.
    for (const InviteRow& row : rows())
        if (row.Friends > 0)
            prizes.push_back({{"num", row.Friends},
                              {"name", std::to_string(row.Friends)},
                              {"status", hasFetched(db, player, row.Friends) ? 2
                                         : friends >= row.Friends            ? 1
                                                                             : 0},
                              {"reward", written(row.Reward)}});
    return {{"result", "success"},
            {"status", int{hasEntered(db, player)}},
            {"code", inviteCode::of(player)},
            {"invitecount", friends},
            {"InviteLevel", written(find(0) ? find(0)->Reward : PairList{})},
            {"list", prizes}};
}

EnterOutcome enter(Request& request, const std::string& code)
{
    const PlayerId inviter = inviteCode::playerOf(code);
    // Comparing accounts rules out the player's own code as well as those of his other players on
    // the same account.
    if (!players::exists(request.db(), inviter) || accounts::accountOf(request.db(), inviter) == accounts::accountOf(request.db(), request.player))
        return NoSuchCode;
    if (hasEntered(request.db(), request.player))
        return HasEntered;
    // Nothing has been written yet, so a player who comes too early can enter the code again
    // later.
    if (HostCity{request}.castleLevel() < castleOfFriends)
        return TooEarly;
    // The player is the primary key, so he has one inviter for good. This row is also what counts
    // for the inviter. Without a table row for 0, the code still counts but no gift is sent.
    request.db().run("INSERT INTO invitation (player, inviter) VALUES (?, ?)", request.player, inviter);
    if (const InviteRow* const row = find(0))
        sendGift(request, "invitation", row->Reward);
    return Entered;
}

FetchOutcome fetch(Request& request, const std::string& name)
{
    // Stays 0 when the text does not begin with a number. The test for more than 0 below then
    // keeps the friend's own gift, filed under 0, from being fetched as a prize.
    int friends = 0;
    std::from_chars(name.data(), name.data() + name.size(), friends);
    const InviteRow* const row = friends > 0 ? find(friends) : nullptr;
    // A number that is not in the table is answered like too few friends.
    if (!row || friendsOf(request.db(), request.player) < friends)
        return NotYet;
    if (hasFetched(request.db(), request.player, friends))
        return HasFetched;
    request.db().run("INSERT INTO invitation_prize (player, friends) VALUES (?, ?)", request.player, friends);
    sendGift(request, "invitation", row->Reward);
    return Fetched;
}

// "get_server_player", "send_server_player_castle_code_language", "receive_server_player_prize_language"
nlohmann::json invite(Request& request, const std::vector<std::string>& parts)
{
    if (parts[0] == "get")
        return overview(request.db(), request.player);
    // An unknown word or too few parts leave this 0, which reads as NoSuchCode or NotYet.
    int outcome = 0;
    if (parts[0] == "send" && parts.size() > 4)
        outcome = enter(request, parts[4]);
    else if (parts[0] == "receive" && parts.size() > 3)
        outcome = fetch(request, parts[3]);
    return {{"status", outcome}};
}
const PlayerPage invitePage{"/lowphp/getcode.php", "_", 2, invite};

// No account centre is here that could tie an account to a mail address: the reward waits for one.
nlohmann::json binding(Request&, const std::vector<std::string>&)
{
    return {{"status", 0}, {"reward", "342,100,46200,2"}};
}
const PlayerPage bindingPage{"/lowphp/getbind.php", "_", 3, binding};

const Feature invitations{R"(
    CREATE TABLE IF NOT EXISTS invitation (
        player INTEGER PRIMARY KEY,
        inviter INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS invitation_inviter ON invitation(inviter);
    CREATE TABLE IF NOT EXISTS invitation_prize (
        player INTEGER NOT NULL,
        friends INTEGER NOT NULL,
        PRIMARY KEY (player, friends)) WITHOUT ROWID;
)",
                          {}};

} // namespace

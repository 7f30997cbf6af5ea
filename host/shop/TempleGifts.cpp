/*
 * Gifts are rows that last one day, seen by the alliance they were put out in, and each viewer may
 * draw one weighted prize from each. putOut clears what has run out, stores the new gift and tells
 * those who may share it; tellGifts lists gifts with the shares drawn so far, and takeShare draws
 * one and records it. The share rows are both what is shown with a gift and the tally for the
 * daily limit, so they can outlive their gift.
 */
#include "host/shop/TempleGifts.h"

#include "app/config/Certain.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/player/Players.h"
#include "proto/BlessingGiftsPB.pb.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

using tutorial::BlessingGiftsPB;

constexpr auto giftLife = std::chrono::days{1};
constexpr int sharesADay = 3;
constexpr int mostGifts = 20;  // of those that wait for one player; a client would show 50

// Alliance 0 means none, and then the player is the only one to be told.
std::vector<PlayerId> thoseWhoShare(const Request& request)
{
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    return alliance == 0 ? std::vector{request.player} : alliances::members(request.db(), alliance);
}

// Of the player's alliance, or his own while he has none.
constexpr std::string_view visible = "until > ? AND (player = ? OR (alliance <> 0 AND alliance = ?))";

// Shares come in the order they were taken. They are read from the table at each call, so a share
// just inserted is in it.
BlessingGiftsPB giftRecord(const Request& request, std::int64_t gift, PlayerId giver, int activity)
{
    BlessingGiftsPB answer;
    answer.set_uniqueid(gift);
    answer.set_oid(activity);
    answer.set_playerid(giver);
    for (const auto& [player, object, count] :
         rows<PlayerId, int, std::int64_t>(request, "SELECT player, object, count FROM blessing_share WHERE gift = ? ORDER BY time", gift)) {
        auto& share = *answer.add_rewardlist();
        share.set_playerid(player);
        share.mutable_reward()->set_key(object);
        share.mutable_reward()->set_value(count);
    }
    return answer;
}

// Counted by day number, not over the last 24 hours: the tally is back at 0 as soon as dayOf gives
// a new day.
int sharesToday(const Request& request)
{
    return request.db()
        .value<int>("SELECT count(*) FROM blessing_share WHERE player = ? AND day = ?", request.player, players::dayOf(request.now))
        .value_or(0);
}

// Of those that he hasn't opened, a lord sees as many as he may still open today: nobody is called for what he is refused.
void tellGifts(Request& request, const tutorial::BlessingGiftsListPB& wish)
{
    tutorial::BlessingGiftsListPB answer;
    answer.set_start(wish.start());
    answer.set_stop(wish.stop());
    std::set<PlayerId> givers;
    std::vector<BlessingGiftsPB> gifts;
    int sharesLeft = sharesADay - sharesToday(request);
    // Newest first, so that the limit drops the oldest gifts when more than 20 wait.
    for (const auto& [id, player, activity] : rows<std::int64_t, PlayerId, int>(
             request, "SELECT id, player, activity FROM blessing WHERE " + std::string(visible) + " ORDER BY id DESC LIMIT ?", request.now.count(),
             request.player, alliances::of(request.db(), request.player), mostGifts)) {
        BlessingGiftsPB gift = giftRecord(request, id, player, activity);
        const bool isOpened = std::ranges::count(gift.rewardlist(), request.player, &tutorial::BlessingGiftsRewardPB::playerid) > 0;
        // Only unopened gifts reach the decrement. With one share taken today sharesLeft starts at
        // 2: the two newest unopened gifts are listed, the third meets 0 and is left out. Opened
        // ones stay in the list and use up nothing.
        if (!isOpened && sharesLeft-- <= 0)
            continue;
        gifts.push_back(std::move(gift));
        givers.insert(player);
    }
    // The query went from new to old for the sake of its limit; the answer goes from old to new.
    for (auto gift = gifts.rbegin(); gift != gifts.rend(); ++gift)
        *answer.add_giftslist() = std::move(*gift);
    answer.set_size(answer.giftslist_size());
    players::introduce(request, std::vector<PlayerId>{givers.begin(), givers.end()});
    request.reply(answer);
}

void takeShare(Request& request, const BlessingGiftsPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    // The same condition as in the list, so a gift that has run out or belongs to another alliance
    // isn't found, even if its id is known.
    const auto found = rows<PlayerId, int>(request, "SELECT player, activity FROM blessing WHERE " + std::string(visible) + " AND id = ?",
                                           request.now.count(), request.player, alliances::of(request.db(), request.player), wish.uniqueid());
    // What follows relies on refuse not coming back: front() needs a row.
    if (found.empty())
        refuse(ErrDefine::Err_CanNot_Receive);
    const auto& [giver, activity] = found.front();
    // One share of a gift for each player, which the primary key of blessing_share demands as
    // well.
    auto own = request.db().query("SELECT 1 FROM blessing_share WHERE gift = ? AND player = ?", wish.uniqueid(), request.player);
    if (own.step() || sharesToday(request) >= sharesADay)
        refuse(ErrDefine::Err_CanNot_Receive);
    const ResultList& gifts = certain(prayers().find(activity)).Gift;
    // Kept in the order of gifts, so that the place drawn is also the place of the prize.
    std::vector<double> weights;
    for (const Result& each : gifts)
        weights.push_back(each.rate);
    const Result& won = gifts[chance::drawn(weights)];
    Goods{request}.change(won.key, won.value);
    // The table keeps whole numbers, hence the rounding. The day is stored beside the time because
    // sharesToday compares it directly.
    request.db().run("INSERT INTO blessing_share (gift, player, object, count, day, time) VALUES (?, ?, ?, ?, ?, ?)", wish.uniqueid(), request.player,
                     won.key, std::llround(won.value), players::dayOf(request.now), request.now.count());
    request.reply(giftRecord(request, wish.uniqueid(), giver, activity));
}

// AUTOINCREMENT never gives an id twice, so shares left over from a deleted gift can't turn up
// under a new one.
const Feature templeGiftFeature{R"(
    CREATE TABLE IF NOT EXISTS blessing (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        alliance INTEGER NOT NULL,
        activity INTEGER NOT NULL,
        until INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS blessing_alliance ON blessing(alliance);
    CREATE TABLE IF NOT EXISTS blessing_share (
        gift INTEGER NOT NULL,
        player INTEGER NOT NULL,
        object INTEGER NOT NULL,
        count INTEGER NOT NULL,
        day INTEGER NOT NULL,
        time INTEGER NOT NULL,
        PRIMARY KEY (gift, player)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS blessing_share_player ON blessing_share(player);
)",
                                {{{CMD_BLESSING_GIFTS_MODULE, CTS_REQUEST_BLESSING_GIFTS_LIST}, handle(tellGifts)},
                                 {{CMD_BLESSING_GIFTS_MODULE, CTS_GET_BLESSING_GIFTS_REWARD}, handle(takeShare)}}};

}

void templeGifts::putOut(Request& request, int activity)
{
    // The exact opposite of the "until > ?" by which gifts are visible: what goes here could no
    // longer be seen.
    request.db().run("DELETE FROM blessing WHERE until <= ?", request.now.count());
    // Has to come after the gifts are deleted, since it looks for shares without one. Those of
    // today stay, or a player would get back a share he has already used.
    request.db().run("DELETE FROM blessing_share WHERE gift NOT IN (SELECT id FROM blessing) AND day < ?", players::dayOf(request.now));
    // The alliance is the one at this moment. If the giver changes it later, the gift stays with
    // the old one, and he still sees it as his own.
    request.db().run("INSERT INTO blessing (player, alliance, activity, until) VALUES (?, ?, ?, ?)", request.player,
                     alliances::of(request.db(), request.player), activity, (request.now + HostTime{giftLife}).count());
    for (const PlayerId player : thoseWhoShare(request))
        request.about(player).send(CommandMessage{CMD_BLESSING_GIFTS_MODULE, STC_NEW_BLESSING_GIFTS, player});
}

/*
 * Lets players send gold into the chat in bags, which others open share by share. Sending takes
 * the payment, stores the bag, deals its shares into rows of their own, starts the due that ends
 * it and says the line in the chat. Robbing hands the next free share to the player, and when the
 * due ends the sender gets the rest by mail. A share whose player is 0 is still free; this mark is
 * what the record, the robbing and the end all go by. Castles that reach certain levels give bags
 * by the same tables, but without a due.
 */
#include "app/config/Certain.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/chat/ChatRules.h"
#include "host/alliance/Alliances.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/Players.h"
#include "host/vip/Vip.h"
#include "proto/RoulettePB.pb.h"

#include <algorithm>
#include <array>

// Gold that a lord hands out in the chat. All shares are dealt when the bag is sent, so what is taken and what comes home
// are its sum to the last coin.
namespace {

using tutorial::RedPackDataPB;
using tutorial::RedPackRobPB;
using tutorial::RedPackSendPB;

constexpr std::array coupons{GoodsID::RedBagCouponA, GoodsID::RedBagCouponB, GoodsID::RedBagCouponC, GoodsID::RedBagCouponD};
// Bounds the lists in the answers only; their sums run over all rows.
constexpr int mostRecords = 50;

// Each share is one coin at the least, and so many times the fair share of the rest at the most.
std::vector<std::int64_t> deal(std::int64_t gold, std::int64_t count)
{
    // With 100 gold, 4 shares and a Mult of 2, the first draw may reach 50, the lesser of 2 * 100
    // / 4 and 100 - 3. If it is 30, the next works with 70 gold and 3 shares and may reach 46.
    std::vector<std::int64_t> shares;
    for (std::int64_t left = count; left > 1; --left) {
        // The second bound keeps back one coin for each share still to come, so the last one
        // cannot end up empty as long as there is at least as much gold as shares.
        const std::int64_t most = std::min(RedBagLT::getRedPacklimit().Mult * gold / left, gold - (left - 1));
        shares.push_back(chance::between(1, static_cast<int>(std::max<std::int64_t>(most, 1))));
        gold -= shares.back();
    }
    // The last share is not drawn but takes the rest, which makes the sum exact. With a count of 1
    // it is the whole bag.
    shares.push_back(gold);
    return shares;
}

std::string timeText(HostTime time)
{
    // A due of no length, wanted just for the text form of its beginning.
    return due::info(time, time, time).begintime();
}

// A bag as everybody may see it. Whoever has got most is known when nothing is left.
RedPackDataPB bagRecord(const Request& request, std::int64_t bag)
{
    RedPackDataPB data;
    const auto found = rows<PlayerId, std::int64_t, std::int64_t, int, std::string>(
        request, "SELECT player, gold, count, channel, content FROM red_bag WHERE id = ?", bag);
    // For an unknown number the record stays empty; callers get no error.
    if (found.empty())
        return data;
    const auto& [sender, whole, count, channel, content] = found.front();
    data.set_playerid(sender);
    data.set_namestr(players::name(request.about(sender)));
    data.set_icon(players::record(request.about(sender)).icon());
    data.set_totlemoney(whole);
    data.set_totlecount(count);
    data.set_type(channel);
    data.set_content(content);
    std::int64_t left = 0;
    // Ordered by the time of taking, so the list reads as the bag was opened; the place settles
    // the order within the same time.
    for (const auto& [player, gold, time] :
         rows<PlayerId, std::int64_t, HostTime>(request, "SELECT player, gold, time FROM red_bag_share WHERE bag = ? ORDER BY time, place", bag)) {
        // A free share is counted, but its gold is not shown, so nobody learns what is still to be
        // had.
        if (player == 0) {
            ++left;
            continue;
        }
        auto& taken = *data.add_data();
        taken.set_playerid(player);
        taken.set_namestr(players::name(request.about(player)));
        taken.set_money(gold);
        taken.set_time(timeText(time));
        taken.set_isget(true);
    }
    data.set_remcount(left);
    // Asking for an entry first matters: without one, max_element would give the end of the list,
    // which must not be written to. Among equal highest shares the one taken first gets the mark.
    if (left == 0 && data.data_size() > 0)
        std::ranges::max_element(*data.mutable_data(), {}, [](const auto& share) { return share.money(); })->set_isluck(true);
    return data;
}

// Takes what the bag costs, and says how much gold is in it.
std::int64_t pay(Request& request, const RedPackSendPB& wish)
{
    // There are two ways to pay. A coupon is used up and its own table entry sets the gold;
    // otherwise the player names the sum and gives one bag item and the gold itself.
    Goods goods{request};
    if (wish.coupon() != 0) {
        // The number comes from the client, so it must be one of the four coupons before anything
        // is taken; otherwise some other item could be spent as one.
        if (!std::ranges::count(coupons, wish.coupon()) || !goods.pay(wish.coupon(), 1))
            request.refuse(ErrDefine::Err_Not_Enough);
        return static_cast<std::int64_t>(certain(ObjectLT::GetResult(wish.coupon())).front().value);
    }
    const RedPackLimit& limit = RedBagLT::getRedPacklimit();
    const std::int64_t gold = wish.data().totlemoney();
    // The least gold is the greatest number of shares. If a bag may have 50 shares, it needs 50
    // gold, so that each share can get its coin whatever count was chosen.
    if (gold < limit.MaxCount || gold > limit.Limit || vip::level(request) < limit.VipLimit)
        request.refuse(ErrDefine::Err_CanNot_Receive);
    if (!goods.pay(GoodsID::RedBagItem, 1))
        request.refuse(ErrDefine::Err_Not_Enough);
    if (!goods.layOutGold(static_cast<double>(gold)))
        request.refuse(ErrDefine::Err_Gold);
    return gold;
}

// Stores the bag without its shares and returns its new number, which `share` needs next. An
// alliance of 0 means that the bag is for the sender's zone.
std::int64_t keep(const Request& request, std::int64_t gold, std::int64_t count, int channel, std::int64_t alliance, const std::string& content)
{
    return request.db()
        .value<std::int64_t>("INSERT INTO red_bag (player, gold, count, channel, alliance, content, time) VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING id",
                             request.player, gold, count, channel, alliance, content, request.now.count())
        .value();
}

void share(const Request& request, std::int64_t bag, const std::vector<std::int64_t>& shares)
{
    int place = 0;
    // Places count from 1 in the order dealt, and each share starts with player 0 and time 0,
    // meaning not taken.
    for (const std::int64_t gold : shares)
        request.db().run("INSERT INTO red_bag_share (bag, place, gold, player, time) VALUES (?, ?, ?, 0, 0)", bag, ++place, gold);
}

void send(Request& request, const RedPackSendPB& wish)
{
    const RedPackLimit& limit = RedBagLT::getRedPacklimit();
    const int channel = wish.data().type();
    const std::int64_t count = wish.data().totlecount();
    // Looked up on the server and left 0 for the country chat; isMeantFor later tells the two
    // kinds of bag apart by this.
    const std::int64_t alliance = channel == ChatType::UNION_CHAT ? alliances::of(request.db(), request.player) : 0;
    if (count < limit.MinCount || count > limit.MaxCount || (channel != ChatType::COUNTRY_CHAT && channel != ChatType::UNION_CHAT))
        request.refuse(ErrDefine::Err_CanNot_Receive);
    if (channel == ChatType::UNION_CHAT && alliance == 0)
        request.refuse(ErrDefine::Err_No_Alliance);

    // The channel, the count and the alliance are settled by now, so nothing is taken for a bag
    // that could not be sent.
    const std::int64_t gold = pay(request, wish);
    const std::string content = ChatRules::heard(wish.data().content());
    const std::int64_t bag = keep(request, gold, count, channel, alliance, content);
    share(request, bag, deal(gold, count));
    // The bag's number goes along as the subject of the due, and `end` finds the shares by it.
    due::begin(request, HostDueKind::RedBagEnds, limit.Time, bag);

    // Said here, so that no bag is paid for that nobody hears of.
    tutorial::ChatDataPB line;
    line.set_chattype(channel);
    line.set_messageid(ChatCate::Chat_RedPack);
    // The number stands before the first comma. The content may have commas of its own, so a
    // reader must split at the first one only.
    line.set_content(std::to_string(bag) + "," + content);
    chat::say(request, line);
    if (channel == ChatType::COUNTRY_CHAT)
        chat::announce(request, ChatType::MARQUEE_CHAT, ChatCate::Chat_RedPack, {std::to_string(gold)});

    RedPackSendPB answer;
    answer.set_redpackid(bag);
    *answer.mutable_data() = bagRecord(request, bag);
    request.reply(answer);
}

// Bags are numbered in a row, so anybody can ask for one of which he has never heard.
bool isMeantFor(const Request& request, PlayerId sender, std::int64_t alliance)
{
    // The alliance is that of this moment: whoever joins after the sending may take a share, and
    // whoever has left may not.
    return alliance != 0 ? alliances::of(request.db(), request.player) == alliance
                         : accounts::zoneOf(request.db(), request.player) == accounts::zoneOf(request.db(), sender);
}

void rob(Request& request, const RedPackRobPB& wish)
{
    RedPackRobPB answer;
    answer.set_id(wish.id());
    // Refuses with the present state of the bag. The two refusals that do not use this, for an
    // unknown bag and for a player it is not meant for, send back just the number, so that an
    // outsider sees nothing of its contents.
    const auto refuse = [&](int err) {
        *answer.mutable_data() = bagRecord(request, wish.id());
        request.refuse(answer, err);
    };
    const auto bags = rows<PlayerId, std::int64_t, HostTime>(request, "SELECT player, alliance, time FROM red_bag WHERE id = ?", wish.id());
    if (bags.empty())
        request.refuse(answer, ErrDefine::Err_Red_Pack_Had_Over);
    const auto& [sender, alliance, time] = bags.front();
    if (!isMeantFor(request, sender, alliance))
        request.refuse(answer, ErrDefine::Err_Not_Member);
    // The clock decides here, not the due, and the last moment is already too late: a bag of time
    // 1000 that lasts 600 is over at 1600. For the bags of a castle, which have no due, this alone
    // ends them.
    if (time + RedBagLT::getRedPacklimit().Time <= request.now)
        refuse(ErrDefine::Err_Red_Pack_Had_Over);
    // Asked before looking for a free share, so that a player who has had his hears so even when
    // the bag is empty.
    auto own = request.db().query("SELECT 1 FROM red_bag_share WHERE bag = ? AND player = ?", wish.id(), request.player);
    if (own.step())
        refuse(ErrDefine::Err_CanNot_Receive);
    // Shares go out by place. Chance has had its say in `deal`, so no draw is needed here.
    const auto next =
        rows<int, std::int64_t>(request, "SELECT place, gold FROM red_bag_share WHERE bag = ? AND player = 0 ORDER BY place LIMIT 1", wish.id());
    if (next.empty())
        refuse(ErrDefine::Err_Red_Pack_Had_Over);
    const auto& [place, gold] = next.front();
    // Written before the record is made, so the answer already shows this share as taken, and the
    // luckiest player if it was the last.
    request.db().run("UPDATE red_bag_share SET player = ?, time = ? WHERE bag = ? AND place = ?", request.player, request.now.count(), wish.id(),
                     place);
    Goods{request}.change(objectCateID::GOLD, static_cast<double>(gold));
    *answer.mutable_data() = bagRecord(request, wish.id());
    request.reply(answer);
}

void tellTaken(Request& request)
{
    tutorial::RedPackPB answer;
    std::int64_t sum = 0, lucky = 0;
    // Luck is to have got most of a bag that is empty.
    for (const auto& [gold, time, sender, isLucky] : rows<std::int64_t, HostTime, PlayerId, bool>(
             request,
             "SELECT share.gold, share.time, bag.player, "
             "NOT EXISTS (SELECT 1 FROM red_bag_share other WHERE other.bag = share.bag AND "
             "(other.player = 0 OR other.gold > share.gold)) "
             "FROM red_bag_share share JOIN red_bag bag ON bag.id = share.bag "
             "WHERE share.player = ? ORDER BY share.time DESC",
             request.player)) {
        sum += gold;
        // Two equal highest shares both count as lucky, since the query looks only for a strictly
        // greater one.
        lucky += isLucky ? 1 : 0;
        // Goes on instead of stopping, because sum and luck must also take in the shares beyond
        // the last one listed.
        if (answer.data_size() == mostRecords)
            continue;
        auto& entry = *answer.add_data();
        entry.set_money(gold);
        entry.set_time(timeText(time));
        entry.set_namestr(players::name(request.about(sender)));
        entry.set_isluck(isLucky);
    }
    answer.set_totlemoney(sum);
    answer.set_luckcount(lucky);
    request.reply(answer);
}

void tellSent(Request& request)
{
    tutorial::RedPackWholePB answer;
    std::int64_t sum = 0;
    // Bags from a castle's rise carry the player's number too, but he did not pay for them, so
    // they are kept out of the list and the sum.
    for (const auto& [id, gold] : rows<std::int64_t, std::int64_t>(
             request, "SELECT id, gold FROM red_bag WHERE player = ? AND id NOT IN (SELECT bag FROM red_bag_feast) ORDER BY id DESC",
             request.player)) {
        sum += gold;
        if (answer.list_size() < mostRecords)
            *answer.add_list() = bagRecord(request, id);
    }
    answer.set_totlemoney(sum);
    request.reply(answer);
}

// What nobody has taken goes home. The shares stay as they were dealt; from now on nobody gets them.
void end(Request& request, const Due& due)
{
    // Adds up the free shares; coalesce turns the sum of no rows into 0, and then no letter is
    // written.
    const std::int64_t left =
        request.db().value<std::int64_t>("SELECT coalesce(sum(gold), 0) FROM red_bag_share WHERE bag = ? AND player = 0", due.subject).value_or(0);
    if (left == 0)
        return;
    tutorial::Mail letter;
    auto& gold = *letter.add_item();
    gold.set_key(objectCateID::GOLD);
    gold.set_value(left);
    // The due was begun in the sender's request, and the gold goes back to the player for whom it
    // ends.
    mail::send(request, request.player, MessageType::MAIL_RED_PACK_TIME_OUT, letter);
}
const DueKind ends{HostDueKind::RedBagEnds, end};

// A member's castle that has reached one of these levels is worth gold to his whole alliance, once. What nobody takes goes to
// nobody.
constexpr std::array feasts{15, 20, 25, 30};
constexpr std::int64_t sharesOfFeast = 10;

// Runs when a building has risen and does nothing unless it is a castle, at one of the levels
// above, whose owner is in an alliance. A level reached without an alliance leaves no row behind.
const BuildingRisen feast{[](Request& request, ObjectId building, int lv) {
    const std::int64_t alliance = alliances::of(request.db(), request.player);
    if (alliance == 0 || !Build_Cate::isCastle(building.ObjectID) || !std::ranges::count(feasts, lv))
        return;
    // One row for each player and level, so a castle that reaches the same level again brings no
    // second bag.
    auto held = request.db().query("SELECT 1 FROM red_bag_feast WHERE player = ? AND lv = ?", request.player, lv);
    if (held.step())
        return;
    // Level 15 gives 150 gold in ten shares, level 30 gives 300. It is new gold, and the player
    // pays nothing.
    const std::int64_t gold = 10 * lv;
    const std::int64_t bag = keep(request, gold, sharesOfFeast, ChatType::UNION_CHAT, alliance, {});
    share(request, bag, deal(gold, sharesOfFeast));
    // Needs the number of the bag and so follows `keep`. The row both bars a repetition and tells
    // tellSent which bags to leave out.
    request.db().run("INSERT INTO red_bag_feast (player, lv, bag) VALUES (?, ?, ?)", request.player, lv, bag);
    chat::announce(request, ChatType::UNION_CHAT, ChatCate::Chat_RedPack_System, {std::to_string(bag), std::to_string(lv)});
}};

// AUTOINCREMENT keeps the number of a deleted bag from being given out again, so an old chat line
// cannot lead to a newer bag.
const Feature redBags{R"(
    CREATE TABLE IF NOT EXISTS red_bag_feast (
        player INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        bag INTEGER NOT NULL,
        PRIMARY KEY (player, lv)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS red_bag (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        count INTEGER NOT NULL,
        channel INTEGER NOT NULL,
        alliance INTEGER NOT NULL,
        content TEXT NOT NULL,
        time INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS red_bag_player ON red_bag(player);
    CREATE TABLE IF NOT EXISTS red_bag_share (
        bag INTEGER NOT NULL,
        place INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        player INTEGER NOT NULL,
        time INTEGER NOT NULL,
        PRIMARY KEY (bag, place)) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS red_bag_share_player ON red_bag_share(player);
)",
                      {{{CMD_ROULETTE_MODULE, CTS_SEND_RED_PACK}, handle(send)},
                       {{CMD_ROULETTE_MODULE, CTS_ROB_RED_PACK}, handle(rob)},
                       {{CMD_ROULETTE_MODULE, CTS_GET_RED_PACK_RECORD}, handle<tutorial::RedPackPB>(tellTaken)},
                       {{CMD_BLESSING_GIFTS_MODULE, CTS_GET_RED_PACK_DATA}, handle<tutorial::RedPackWholePB>(tellSent)}}};

}

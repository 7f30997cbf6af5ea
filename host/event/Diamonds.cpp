/*
 * Lets players give each other diamonds while the Diamonds season runs. A wish is checked, paid
 * for and then booked twice, to the giver's ranking score and to the taker's lasting total, before
 * the taker and the chat hear of it. The occasion's id ties together the free ones, the scores and
 * the due that ends the event. That due begins with a giver's first gift, and when it comes he is
 * mailed the prize for his rank.
 */
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/event/EventRules.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Pairs.h"
#include "host/core/Rows.h"
#include "host/event/Calendar.h"
#include "host/login/Accounts.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "proto/MiracleEventPB.pb.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>

// Diamonds are given to others and can't be spent: whoever gives most is remembered, and so is what somebody has got.
namespace {

constexpr int free = 3;  // single ones, in each event
constexpr int recordsShown = 100;

// How many diamonds an item holds; 0 for anything else.
std::int64_t diamondsIn(int item)
{
    // give() takes the 0 as a sign that the item can't be given at all, so a new kind of diamond
    // has to be listed here before it can be sent.
    switch (item) {
    case GoodsID::Diamond1: return 1;
    case GoodsID::Diamond10: return 10;
    case GoodsID::Diamond100: return 100;
    default: return 0;
    }
}

// No row means that nothing was used, so all 3 are left; after two gifts of one there is 1. The
// row belongs to one occasion, so the next event starts with the full number and needs no reset.
std::int64_t freeLeft(const Request& request, std::int64_t occasion)
{
    return free - request.db().value<int>("SELECT used FROM diamond_free WHERE player = ? AND occasion = ?", request.player, occasion).value_or(0);
}

// Between events the id, the free ones and the time all go out as 0.
tutorial::DiamondRankPB diamondData(const Request& request)
{
    tutorial::DiamondRankPB answer;
    const auto now = calendar::current(Season::Diamonds, request.now);
    answer.set_curid(now ? now->id : 0);
    answer.set_freecount(now ? freeLeft(request, now->id) : 0);
    answer.set_remainingtime(now ? now->info(request.now).remaining() : 0);
    return answer;
}

void tellDiamonds(Request& request)
{
    request.push(CMD_GAME_TASK, answerOf(CTS_REQUEST_DIAMOND_DATA), diamondData(request));
}

void tellRecords(Request& request)
{
    std::map<std::int64_t, tutorial::DiamondRecordDayPB> days;
    for (const auto& [giver, taker, count, time] : rows<PlayerId, PlayerId, std::int64_t, HostTime>(
             request, "SELECT giver, taker, count, time FROM diamond_record WHERE giver = ? OR taker = ? ORDER BY id DESC LIMIT ?", request.player,
             request.player, recordsShown)) {
        const bool isSend = giver == request.player;
        const std::string date = due::info(request.now, time, time).begintime();
        // The map sorts upwards, so the day is negated to put the newest first: day 20001 becomes
        // -20001 and comes before -20000. Within a day the rows keep the order of the query,
        // newest first, too.
        auto& day = days[-players::dayOf(time)];
        // What stands before the first space heads the day; the record itself keeps the whole
        // text.
        day.set_timestr(date.substr(0, date.find(' ')));
        auto& record = *day.add_singlesendrecord();
        record.set_playername(players::name(request.about(isSend ? taker : giver)));
        record.set_num(count);
        record.set_time(date);
        record.set_issend(isSend);
    }
    tutorial::DiamondRankPB answer;
    for (auto& [day, records] : days)
        *answer.add_sendrecord() = std::move(records);
    request.reply(answer);
}

// Free ones first, then those that he has, then those that the shop sells. An error code, or 0.
int pay(const Request& request, const tutorial::SendDiamond& wish, std::int64_t occasion)
{
    // The free ones cover a wish wholly or not at all: with 2 left, a wish for 3 uses none of them
    // and is paid in full by the ways below.
    if (wish.itemid() == DiamondType::One_Diamond && freeLeft(request, occasion) >= wish.count()) {
        request.db().run("INSERT INTO diamond_free (player, occasion, used) VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET used = used + excluded.used",
                         request.player, occasion, wish.count());
        return ErrDefine::Err_None;
    }
    Goods goods{request};
    if (goods.pay(wish.itemid(), static_cast<double>(wish.count())))
        return ErrDefine::Err_None;
    // The gold is the shop's price for one, times the count: at 50 gold each, 4 cost 200. An item
    // that the shop doesn't list ends in the same error as a lack of gold.
    for (const ShopRow& good : ShopLT::ShopList(ShopID{objectCateID::DIAMOND_SHOP_ITEM}))
        if (good.Result.front().key == wish.itemid())
            return goods.pay(objectCateID::GOLD, good.Cond.value(objectCateID::GOLD) * static_cast<double>(wish.count()))
                       ? ErrDefine::Err_None
                       : ErrDefine::Err_Gold;
    return ErrDefine::Err_Gold;
}

// The sum has no occasion, so it grows over all events. The request must be about the taker,
// because its player is the one who is credited.
void add(const Request& taker, std::int64_t count)
{
    taker.db().run("INSERT INTO diamond_got (player, count) VALUES (?, ?) ON CONFLICT DO UPDATE SET count = count + excluded.count", taker.player,
                   count);
}

void give(Request& request, const tutorial::SendDiamond& wish)
{
    // The code below counts on refuse() not coming back: now->id is read without another check,
    // and nothing else would stop the payment.
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto now = calendar::current(Season::Diamonds, request.now);
    if (!now)
        refuse(ErrDefine::Err_DiamondRank_TimeEnd);
    const PlayerId taker = wish.playerid();
    if (taker == request.player || !players::exists(request.db(), taker))
        refuse(ErrDefine::Err_Not_Found_Player);
    if (accounts::zoneOf(request.db(), taker) != accounts::zoneOf(request.db(), request.player))
        refuse(ErrDefine::Err_Cross_Other_Service);
    // All these cases share one error. The lower bound matters for pay(), too: a negative count
    // would pass its test for free ones and lower the number used.
    if (diamondsIn(wish.itemid()) == 0 || wish.count() < 1 || wish.count() > EventRules::diamondsAtOnce ||
        HostCity{request}.castleLevel() < CastleLevel::givesDiamonds)
        refuse(ErrDefine::Err_Building_Lock);
    // Paying comes after every other check, so that a refused gift costs nothing.
    if (const int err = pay(request, wish, now->id))
        refuse(err);

    // The ranking, the total and the record count diamonds, not items: 3 items of ten make 30.
    const std::int64_t diamonds = diamondsIn(wish.itemid()) * wish.count();
    // Each gift adds at least 1, so a score of 0 means that this is his first in the occasion. It
    // has to be read before the new score is set, else the due that brings his prize would not
    // begin.
    const double before = rankings::scoreOf(request, request.player, RankingListType::RL_DiamondRank, now->id);
    if (before == 0)
        due::begin(request, due_kinds::DiamondsEnd, now->end - request.now, now->id);
    rankings::set(request, RankingListType::RL_DiamondRank, before + static_cast<double>(diamonds), now->id);
    add(request.about(taker), diamonds);
    request.db().run("INSERT INTO diamond_record (giver, taker, count, time) VALUES (?, ?, ?, ?)", request.player, taker, diamonds,
                     request.now.count());
    request.reply(wish);

    // In the wish the player's id names the taker. For the message to the taker it is turned round
    // and names the giver.
    tutorial::SendDiamond news = wish;
    news.set_playerid(request.player);
    request.tell(taker, CMD_GAME_TASK, STC_RECEIVE_DIAMOND_BACK, news);
    Request receiver = request.about(taker);
    players::introduce(receiver, taker);
    tutorial::ChatDataPB line;
    line.set_chattype(ChatType::SYSTEM_MESSAGE_CHAT);
    line.set_messageid(ChatCate::Chat_Send_Diamond);
    line.set_content(fmt::format("{},{},{}", request.player, taker, diamonds));
    line.set_otherplayername(players::name(receiver));
    chat::say(request, line);
}

// Runs for a single giver. The subject of the due is the occasion's id that give() put there, so
// the rank is right even if the season is no longer the current one.
void endDiamonds(Request& request, const Due& due)
{
    const int rank = rankings::rankOf(request, RankingListType::RL_DiamondRank, due.subject);
    tutorial::Mail letter;
    letter.mutable_rankinfo()->set_ranking(rank);
    // Without a bracket for his rank the letter still goes out, with the rank and the list but no
    // goods. With one, the reward is written twice, into the rank information and as the letter's
    // items.
    if (const auto* const bracket = rankings::bracketFor(RankingListType::RL_DiamondRank, rank)) {
        addPairs(*letter.mutable_rankinfo()->mutable_reward(), bracket->reward);
        addPairs(*letter.mutable_item(), bracket->reward);
    }
    constexpr int listed = 10;
    for (const rankings::Standing& each : rankings::kept(request, RankingListType::RL_DiamondRank, due.subject)) {
        if (letter.rankinfo().otherplayer_size() == listed)
            break;
        people::meet(request, each.who);
        auto& other = *letter.mutable_rankinfo()->add_otherplayer();
        other.set_key(each.who);
        // The size is read after the entry was added, so it is the place in the list: 1 for the
        // first and 10 for the last.
        other.set_value(letter.rankinfo().otherplayer_size());
    }
    mail::send(request, request.player, MessageType::MAIL_DIAMOND_RANK, std::move(letter));
    tellDiamonds(request);
}
const LordsTakePart generousLords{RankingListType::RL_DiamondRank, 150};
const DueKind diamondsEnd{due_kinds::DiamondsEnd, endDiamonds};

const PlayerPart shown{[](const Request& request, tutorial::NotityPlayerPB& record) {
    record.set_diamondsum(request.db().value<std::int64_t>("SELECT count FROM diamond_got WHERE player = ?", request.player).value_or(0));
    const auto now = calendar::current(Season::Diamonds, request.now);
    const auto next = calendar::next(Season::Diamonds, request.now);
    record.set_currank(now ? rankings::rankOf(request, RankingListType::RL_DiamondRank, now->id) : 0);
    // This takes the ids to follow one another. While event 7 runs, the next is 8 and the last was
    // 8 - 2 = 6; between events the last was 8 - 1 = 7. A rank of 0 is then sent as -1.
    const int last = next ? rankings::rankOf(request, RankingListType::RL_DiamondRank, next->id - (now ? 2 : 1)) : 0;
    record.set_lastrank(last == 0 ? -1 : last);
}};

// The primary keys of diamond_free and diamond_got are what ON CONFLICT catches: without them each
// gift would add a row instead of raising the sum. The two indexes serve both halves of the OR in
// tellRecords().
const Feature diamondFeature{R"(
    CREATE TABLE IF NOT EXISTS diamond_free (
        player INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        used INTEGER NOT NULL,
        PRIMARY KEY (player, occasion)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS diamond_got (player INTEGER PRIMARY KEY, count INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS diamond_record (
        id INTEGER PRIMARY KEY,
        giver INTEGER NOT NULL,
        taker INTEGER NOT NULL,
        count INTEGER NOT NULL,
        time INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS diamond_record_giver ON diamond_record(giver);
    CREATE INDEX IF NOT EXISTS diamond_record_taker ON diamond_record(taker);
)",
                             {{{CMD_GAME_TASK, CTS_REQUEST_DIAMOND_DATA}, handle(diamondData)},
                              {{CMD_GAME_TASK, CTS_REQUEST_DIAMOND_RECORD_DATA}, handle<tutorial::DiamondRankPB>(tellRecords)},
                              {{CMD_GAME_TASK, CTS_SEND_DIAMOND}, handle(give)}}};

}

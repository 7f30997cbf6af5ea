/*
 * Gives the playing members of an alliance a gift row each, lists those rows and pays one out when
 * it is opened. present stores the rows with an end time and sends each receiver his list,
 * openGift deletes a row in exchange for its goods, and gifts builds the list for both. The
 * treasury's gift level sets how many goods a new gift holds, and opening gifts feeds the gift
 * experience.
 */
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/alliance/Treasury.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "proto/AllianceLogic.pb.h"

using namespace std::chrono_literals;

// What one member brings all others: each finds a gift of his own, and has a day to open it.
namespace {

// The table holds only the end, so present adds this to now and gifts takes it off again to show
// the start. Another value would also shift the shown start of gifts already stored.
constexpr HostTime keeps = 24h;
constexpr int expOfGift = 100;

tutorial::AllianceGiftListPB gifts(const Request& request)
{
    tutorial::AllianceGiftListPB list;
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        return list;
    const alliances::Treasury treasury = alliances::treasury(request, aid);
    list.set_lv(treasury.giftLevel());
    list.set_exp(treasury.giftExp);
    // Deletes at end <= now, the exact counterpart of end > now in openGift, so a listed gift can
    // still be opened at that moment.
    request.db().run("DELETE FROM alliance_gift WHERE player = ? AND end <= ?", request.player, request.now.count());
    for (const auto& [id, object, count, end] :
         rows<int, int, int, HostTime>(request, "SELECT id, object, count, end FROM alliance_gift WHERE player = ? ORDER BY id", request.player)) {
        auto& gift = *list.add_giftlist();
        gift.set_index(id);
        auto& reward = *gift.add_reward();
        reward.set_key(object);
        reward.set_value(count);
        *gift.mutable_timeinfo() = due::info(request.now, end - keeps, end, id);
    }
    return list;
}

void openGift(Request& request, const tutorial::AllianceGiftPB& wish)
{
    const std::int64_t aid = alliances::of(request.db(), request.player);
    int object = 0, count = 0;
    {
        // Taking the row out is itself the check: a second wish for the same gift finds no row and
        // is refused before goods change hands.
        auto row = request.db().query("DELETE FROM alliance_gift WHERE player = ? AND id = ? AND end > ? RETURNING object, count", request.player,
                                      wish.index(), request.now.count());
        if (aid == 0 || !row.step())
            request.refuse(wish, ErrDefine::Err_CanNot_Receive);
        object = row.get<int>(0);
        count = row.get<int>(1);
        row.step();
    }
    Goods{request, SystemCate::AllianceGiftSys}.change(object, count);
    // Added before the list is pushed, so that the list already shows the new experience.
    alliances::addGiftExp(request, aid, expOfGift);
    request.reply(wish);
    request.push(CMD_ALLIANCE_MEMBER_MODULE, answerOf(CTS_ALLIANCE_GIFT_DATA), gifts(request));
}

// Rows carry no alliance, so unopened gifts would otherwise follow the player into his next one.
const AllianceLeft leavesGifts{[](Request& request, PlayerId player, std::int64_t) {
    request.db().run("DELETE FROM alliance_gift WHERE player = ?", player);
}};

// AUTOINCREMENT never gives the id of a deleted gift to a later one, so a repeated wish cannot
// open a different gift.
const Feature giftFeature{
    R"(
    CREATE TABLE IF NOT EXISTS alliance_gift (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        object INTEGER NOT NULL,
        count INTEGER NOT NULL,
        end INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS alliance_gift_player ON alliance_gift(player);
)",
    {{{CMD_ALLIANCE_MEMBER_MODULE, CTS_ALLIANCE_GIFT_DATA}, handle(gifts)}, {{CMD_ALLIANCE_MEMBER_MODULE, CTS_GET_ALLIANCE_GIFT}, handle(openGift)}}};

}

void alliances::present(Request& request, std::int64_t aid, int object)
{
    const int count = AllianceLT::GetGiftCount(treasury(request, aid).giftLevel());
    for (const PlayerId member : playing(request.db(), aid)) {
        request.db().run("INSERT INTO alliance_gift (player, object, count, end) VALUES (?, ?, ?, ?)", member, object, count,
                         (request.now + keeps).count());
        request.tell(member, CMD_ALLIANCE_MEMBER_MODULE, answerOf(CTS_ALLIANCE_GIFT_DATA), gifts(request.about(member)));
    }
}

/*
 * Keeps each alliance's fund and gift experience in one row of alliance_treasury. The lords' share
 * is not booked by a timer: treasury adds the days passed since the stored one whenever it is
 * called, and the writers call it before they change the row. Loyalty points and medals lie among
 * the player's own goods instead, and amount hides that difference from those who tell a purse's
 * total.
 */
#include "host/alliance/Treasury.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/alliance/Alliances.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "proto/AllianceLogic.pb.h"

#include <array>
#include <cmath>

namespace {

constexpr std::int64_t broughtByLord = 2000;  // of the fund, each day
constexpr int daysBefore = 7;                 // that they had brought it when somebody looked first

constexpr std::array purses{objectCateID::LOYAL_POINT, objectCateID::MEDAL_OF_HONOR, objectCateID::ALLIANCE_FUND};

// The fund is read from the alliance, so all its members see the same total, and who is in none
// sees 0. The other currencies are counted in the player's goods and rounded to whole numbers.
std::int64_t amount(const Request& request, int currency)
{
    if (currency != objectCateID::ALLIANCE_FUND)
        return std::llround(Goods{request}.ownedCount(currency));
    const std::int64_t aid = alliances::of(request.db(), request.player);
    return aid == 0 ? 0 : alliances::treasury(request, aid).fund;
}

tutorial::LoyaltyDataPB purse(const Request& request, int currency)
{
    tutorial::LoyaltyDataPB message;
    message.mutable_loyaltydata()->set_key(currency);
    message.mutable_loyaltydata()->set_value(amount(request, currency));
    return message;
}

const EntryNotice atEntry{alliances::tellPurses};

// They are the member's own, also when he leaves. Screens want the new total.
void changePurse(Request&, Goods& goods, ObjectId currency, double count)
{
    goods.changePlain(currency, count);
    goods.tellAfterwards(alliances::tellPurses);
}
const GoodsKind loyalty{objectCateID::LOYAL_POINT, changePurse};
const GoodsKind medals{objectCateID::MEDAL_OF_HONOR, changePurse};

// Who is in no alliance works for none.
void changeFund(Request& request, Goods& goods, ObjectId fund, double count)
{
    const std::int64_t aid = alliances::of(request.db(), request.player);
    if (aid == 0)
        return;
    // The fund's new total goes to all members from addToFund, while the gain told below goes
    // through this player's goods.
    alliances::addToFund(request, aid, std::llround(count));
    tutorial::StoreHouseItemPB gain;
    setObjectId(gain.mutable_objectid(), fund);
    gain.set_count(std::llround(count));
    goods.tell(std::move(gain));
}
const GoodsKind fund{objectCateID::ALLIANCE_FUND, changeFund};

const AlliancePart wealth{[](const Request& request, tutorial::AllianceInfoPB& record) {
    const alliances::Treasury treasury = alliances::treasury(request, record.aid());
    record.set_alliancefund(treasury.fund);
    record.set_giftexp(treasury.giftExp);
    record.set_giftlevel(treasury.giftLevel());
}};

void tellLoyalty(Request& request)
{
    request.reply(purse(request, objectCateID::LOYAL_POINT));
}

const Feature treasuryFeature{R"(
    CREATE TABLE IF NOT EXISTS alliance_treasury (
        aid INTEGER PRIMARY KEY,
        fund INTEGER NOT NULL,
        giftExp INTEGER NOT NULL,
        day INTEGER NOT NULL);
)",
                              {{{CMD_ALLIANCE_MEMBER_MODULE, CTS_USE_ALLIANCE_LOYALTY}, handle<tutorial::LoyaltyDataPB>(tellLoyalty)}}};

std::vector<PlayerId> membersWho(engine::Database& db, std::int64_t aid, bool areMadeUp)
{
    std::vector<PlayerId> found = alliances::members(db, aid);
    // Drops whoever is not of the wanted sort, so playing and lords split the members between them
    // without overlap.
    std::erase_if(found, [=](PlayerId member) { return people::isMadeUp(member) != areMadeUp; });
    return found;
}

}

namespace alliances {

// Climbs from level 1 as long as the experience reaches the current level's threshold. With
// thresholds of 100 for level 1 and 300 for level 2, an experience of 100 gives level 2 and 299
// still does. The table's highest level ends the climb, however much experience there is.
int Treasury::giftLevel() const
{
    int level = 1;
    while (level < AllianceLT::GetMaxGiftLevel() && giftExp >= AllianceLT::GetEXP(level))
        ++level;
    return level;
}

// The lords' daily share comes in when somebody looks.
Treasury treasury(const Request& request, std::int64_t aid)
{
    const std::int64_t today = players::dayOf(request.now);
    Treasury treasury;
    // Holds where there is no row yet: the first look books seven days, which for 3 lords is 7 *
    // 2000 * 3 = 42000.
    std::int64_t day = today - daysBefore;
    {
        auto row = request.db().query("SELECT fund, giftExp, day FROM alliance_treasury WHERE aid = ?", aid);
        if (row.step()) {
            treasury = {row.get<std::int64_t>(0), row.get<std::int64_t>(1)};
            day = row.get<std::int64_t>(2);
        }
    }
    if (day == today)
        return treasury;
    // All days passed are counted with the lords of this moment: 3 days and 2 lords bring 3 * 2000
    // * 2 = 12000. The day moves on even where there are no lords, so one who joins later brings
    // nothing for that time.
    treasury.fund += (today - day) * broughtByLord * std::ssize(lords(request.db(), aid));
    request.db().run("INSERT OR REPLACE INTO alliance_treasury (aid, fund, giftExp, day) VALUES (?, ?, ?, ?)", aid, treasury.fund, treasury.giftExp,
                     today);
    return treasury;
}

void addToFund(Request& request, std::int64_t aid, std::int64_t amount)
{
    // Called for its effect, not its result: it makes sure that there is a row. Without it the
    // update would match nothing for a new alliance, and the amount would be lost.
    treasury(request, aid);
    request.db().run("UPDATE alliance_treasury SET fund = fund + ? WHERE aid = ?", amount, aid);
    notify(request, aid, AllianceNotifyEnum::Notify_Fund);
    tellAll(request, aid, CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_LOYALTY_BACK, purse(request, objectCateID::ALLIANCE_FUND));
}

void tellPurses(Request& request)
{
    for (const int currency : purses)
        request.push(CMD_ALLIANCE_MEMBER_MODULE, STC_ADD_ALLIANCE_LOYALTY_BACK, purse(request, currency));
}

void addGiftExp(const Request& request, std::int64_t aid, std::int64_t amount)
{
    // Creates the row where there is none, as in addToFund. Nobody is told of the new experience
    // here.
    treasury(request, aid);
    request.db().run("UPDATE alliance_treasury SET giftExp = giftExp + ? WHERE aid = ?", amount, aid);
}

std::vector<PlayerId> playing(engine::Database& db, std::int64_t aid)
{
    return membersWho(db, aid, false);
}

std::vector<PlayerId> lords(engine::Database& db, std::int64_t aid)
{
    return membersWho(db, aid, true);
}

}

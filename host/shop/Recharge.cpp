/*
 * Sells gold and keeps a ledger of purchases. Purchases come in by two ways, a command from the
 * game and a web request with a store's receipt, and both end in `deliver`, which writes the
 * ledger, gives gold and level rewards and tells the client. Levels, points and the number of
 * times a product was bought are not stored but summed from the ledger. So an entry must be
 * written before the new level is asked, and removing one would lower the player's level.
 */
#include "app/config/Table.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"
#include "host/bag/Items.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/player/Players.h"
#include "host/web/WebPage.h"
#include "net/StreamCipher.h"
#include "proto/RechargeAmount.pb.h"
#include "proto/RechargePB.pb.h"

#include <charconv>
#include <cmath>

// Gold for money. Here the money is play money: whoever has a real store puts its check in `deliver`'s way.
namespace {

constexpr int goldForAPoint = 10;

struct ProductRow {
    int ID;
    std::string ProductID;
    double Price;  // US dollars
    int Gold;
    int Bonus;     // per cent, already in the gold
    int MaxCount;  // 0: as often as one likes

    static ProductRow read(const TableRow& row)
    {
        return {row.integer("ID"),   row.text("ProductID"), row.number("Price"),
                row.integer("Gold"), row.integer("Bonus"),  row.integer("MaxCount")};
    }
};
const Table<ProductRow>& products()
{
    static const Table<ProductRow> table{"L_RechargeProduct", &ProductRow::ID};
    return table;
}

int timesBought(const Request& request, int product)
{
    auto row = request.db().query("SELECT count(*) FROM purchase WHERE player = ? AND product = ?", request.player, product);
    return row.step() ? row.get<int>(0) : 0;
}

struct Level {
    int lv = 1;
    std::int64_t exp = 0;  // within the level
};
// Takes the price of each level off the points until they no longer suffice. If level 1 costs 100
// and level 2 costs 200, then 250 points give level 2 with 150 within it. At the highest level the
// rest simply piles up in `exp`.
Level levelAt(std::int64_t points)
{
    Level level{1, points};
    while (level.lv < ShopLT::GetGoeGoldMaxLv() && level.exp >= ShopLT::GetEXP(level.lv))
        level.exp -= ShopLT::GetEXP(level.lv++);
    return level;
}
// The gold is read from the ledger, not from the product table, so later changes to a product
// leave past points alone. Dividing the sum loses less than dividing each purchase: twice 55 gold
// makes 11 points, not 10.
std::int64_t pointsOf(const Request& request)
{
    auto row = request.db().query("SELECT sum(gold) FROM purchase WHERE player = ?", request.player);
    return row.step() ? row.get<std::int64_t>(0) / goldForAPoint : 0;
}

tutorial::RechargeListPB list(const Request& request)
{
    tutorial::RechargeListPB list;
    const Level level = levelAt(pointsOf(request));
    list.set_lv(level.lv);
    list.set_exp(level.exp);
    bool first = true;
    for (const ProductRow& row : products().rows()) {
        auto* product = list.add_rechargedata();
        product->set_id(row.ID);
        product->set_productid(row.ProductID);
        product->set_originalamount(row.Price);
        product->set_toamount(row.Gold);
        product->set_scales(row.Bonus);
        product->set_fixed(true);
        const int count = timesBought(request, row.ID);
        product->set_rechargecount(count);
        product->mutable_limitdata()->set_count(count);
        product->mutable_limitdata()->set_maxcount(row.MaxCount);
        // Stays true only while no product of the list has been bought by this player.
        first = first && count == 0;
    }
    list.set_first(first);
    return list;
}

void tellList(Request& request)
{
    request.push(CMD_SHOP_MODULE, STC_RECHARGE_LIST_BACK, list(request));
}

void tellAmounts(Request& request)
{
    request.reply(STC_REQUEST_AMMOUNT_RECHARGE_BACK, tutorial::RechargeAmountPB{});
}

// The form for a refusal: a 0 and then the error, cut to one byte. `deliver` sends the same
// command with a 1, the product and its gold, so the first byte tells the client how to read on.
void answer(Request& request, int err)
{
    CommandMessage message{CMD_GAME_MOREMONEY, STC_MOREMONEY_RECHARGE_BACK, request.player};
    message.WriteByte(0);
    message.WriteByte(static_cast<std::uint8_t>(err));
    request.send(std::move(message));
}

// One delivery for each purchase. `receipt` names it for good: the same one brings nothing again.
void deliver(Request& request, const ProductRow& product, const std::string& receipt)
{
    // Must be read before the insert, since the new row raises the points at once.
    const Level before = levelAt(pointsOf(request));
    // An empty receipt is stored as NULL. The column is UNIQUE, but SQLite lets NULL occur many
    // times, so purchases without a receipt do not clash.
    request.db().run("INSERT INTO purchase (player, product, gold, receipt, time) VALUES (?, ?, ?, nullif(?, ''), ?)", request.player,
                     product.ID, product.Gold, receipt, request.now.count());
    Goods goods{request, SystemCate::RechargySys};
    goods.change(objectCateID::GOLD, product.Gold);
    // Rewards belong to the levels that are left behind: rising from 2 to 4 gives those of 2 and
    // 3. A level without a reward is passed over.
    for (int lv = before.lv; lv < levelAt(pointsOf(request)).lv; ++lv)
        if (const ResultList* reward = ShopLT::GetGoldReward(lv))
            items::unpack(goods, *reward);
    request.sendGoods();

    CommandMessage message{CMD_GAME_MOREMONEY, STC_MOREMONEY_RECHARGE_BACK, request.player};
    message.WriteByte(1);
    message.WriteInt(product.ID);
    message.WriteInt(product.Gold);
    request.send(std::move(message));
    // Sent after the ledger has its new row, so counts, level and the mark for a first purchase
    // are up to date.
    tellList(request);
}

void recharge(Request& request, CommandMessage& wish)
{
    const ProductRow* const product = products().find(wish.ReadInt());
    // A MaxCount of 3 is used up once three rows are in the ledger; 0 skips the test.
    const bool isSoldOut = product && product->MaxCount > 0 && timesBought(request, product->ID) >= product->MaxCount;
    if (!request.host().sellsForPlayMoney || !product || isSoldOut)
        return answer(request, ErrDefine::Err_Not_Enough);
    deliver(request, *product, "");
}

// What the game of a phone sends once its store has been paid: "player,receipt,product,price". It goes on sending until
// it hears that the purchase is known.
WebReply verifyReceipt(Host& host, const WebQuery& query)
{
    const auto form = query.find("p");
    const auto parts = GeneralLogic::Split(form == query.end() ? "" : deciphered(form->second, host.cipherKey), ",");
    // The whole text must be a number: "12" gives 12, while "12x", an empty text or one too large
    // gives 0.
    const auto number = [](const std::string& text) {
        PlayerId value = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        return error == std::errc{} && end == text.data() + text.size() ? value : 0;
    };
    // An empty receipt has to be turned away here: `deliver` would store it as NULL, and a
    // repeated request could not be recognised.
    if (!host.sellsForPlayMoney || parts.size() != 4 || parts[1].empty())
        return {403, "{}"};
    const PlayerId player = number(parts[0]);
    const ProductRow* const product = products().find(static_cast<int>(number(parts[2])));
    if (!product || !players::exists(host.db(), player))
        return {403, "{}"};
    // The delivery runs only if the receipt is not in the ledger yet. If it cannot be performed,
    // the 503 leaves the purchase unconfirmed, and the phone's next try starts from here again.
    if (!host.db().query("SELECT 1 FROM purchase WHERE receipt = ?", parts[1]).step() &&
        !host.perform(player, [&](Request& request) { deliver(request, *product, parts[1]); }))
        return {503, "{}"};
    // A receipt that is already known gets the same answer as a fresh one, for that is what ends
    // the repeating.
    return {200, "{}"};
}
const WebPage receipts{"/lowphp/verifyIAPReceipt.php", verifyReceipt};

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS purchase (
        id INTEGER PRIMARY KEY,
        player INTEGER NOT NULL,
        product INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        receipt TEXT UNIQUE,
        time INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS purchase_player ON purchase(player);
)",
                      {{{CMD_SHOP_MODULE, CTS_RECHARGE_LIST}, handle(tellList)},
                       {{CMD_GAME_MOREMONEY, CTS_REQUEST_AMMOUNT_RECHARGE}, handle(tellAmounts)},
                       {{CMD_GAME_MOREMONEY, CTS_MOREMONEY_RECHARGE}, handleRaw(recharge)}}};

} // namespace

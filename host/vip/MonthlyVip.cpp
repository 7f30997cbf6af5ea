/*
 * Counts the gold a player buys during an occasion of the calendar and turns it into a level,
 * gifts for sale, a place in a ranking and prizes at the end. `add` is the way in: it stores the
 * new total, from which level, benefits and prizes are worked out when somebody asks, so the level
 * itself is never stored. The first gold of an occasion also begins the due that later runs
 * `payPrizes`. Rows are kept by player and occasion, so a new occasion starts from nothing without
 * clearing the old one.
 */
#include "host/vip/MonthlyVip.h"

#include "app/config/Table.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Pairs.h"
#include "host/event/Calendar.h"
#include "host/mail/PostOffice.h"
#include "host/rank/Rankings.h"
#include "proto/MvipPB.pb.h"

#include <algorithm>
#include <cmath>

namespace {

// `Cond` is the price of the level's gift, `Reward` what the gift holds, and `Benefits` the
// additions of the level by their id. The level is reached by `Exp` alone.
struct LevelRow {
    int Lv;
    int Exp;  // gold that it takes
    PairList Cond, Reward, Benefits;

    static LevelRow read(const TableRow& row)
    {
        return {row.integer("Lv"), row.integer("Exp"), row.pairs("Cond"), row.pairs("Reward"), row.pairs("Benefits")};
    }
};
const Table<LevelRow>& levels()
{
    // Read at the first call and not while global objects are set up, so the order in which those
    // are built doesn't matter here.
    static const Table<LevelRow> table{"L_MonthlyVip", &LevelRow::Lv};
    return table;
}

// What whoever has bought so much gets at the end.
struct EndRow {
    int Exp;
    PairList Reward;

    static EndRow read(const TableRow& row) { return {row.integer("Exp"), row.pairs("Reward")}; }
};
const Table<EndRow>& prizes()
{
    static const Table<EndRow> table{"L_MonthlyVipEnd", &EndRow::Exp};
    return table;
}

// No row means that nothing was bought, which is 0. `add` knows the first purchase by it.
std::int64_t boughtIn(const Request& request, std::int64_t occasion)
{
    return request.db().value<std::int64_t>("SELECT gold FROM monthly_vip WHERE player = ? AND occasion = ?", request.player, occasion).value_or(0);
}

// The highest level whose `Exp` is covered, whatever the order of the rows. With level 1 at 100
// and level 2 at 500, 99 gold gives 0, 300 gives 1 and 500 gives 2.
int levelAt(std::int64_t gold)
{
    int level = 0;
    for (const LevelRow& row : levels().rows())
        if (gold >= row.Exp)
            level = std::max(level, row.Lv);
    return level;
}

tutorial::MvipDataPB data(const Request& request)
{
    tutorial::MvipDataPB data;
    const auto now = calendar::current(Season::MonthlyVip, request.now);
    const bool isOpen = now && request.host().sellsForPlayMoney;  // it counts nothing but bought gold
    data.set_open(isOpen);
    // While closed, nothing but the flag is sent. Below this line `now` holds an occasion.
    if (!isOpen)
        return data;
    const std::int64_t gold = boughtIn(request, now->id);
    data.set_id(now->id);
    data.set_lv(levelAt(gold));
    data.set_exp(gold);
    *data.mutable_timeinfo() = now->info(request.now);
    for (const LevelRow& row : levels().rows()) {
        auto* const level = data.add_mviplevellist();
        level->set_lv(row.Lv);
        level->set_exp(row.Exp);
        addPairs(*level->mutable_cond(), row.Cond);
        addPairs(*level->mutable_reward(), row.Reward);
        for (const Pair& benefit : row.Benefits) {
            auto* const entry = level->add_benefit();
            entry->set_addpropertyid(benefit.key);
            entry->set_value(benefit.value);
        }
    }
    for (const EndRow& row : prizes().rows()) {
        auto* const prize = data.add_mvipendedrewardlist();
        prize->set_exp(row.Exp);
        addPairs(*prize->mutable_reward(), row.Reward);
    }
    for (const rankings::Bracket& bracket : rankings::bracketsOf(RankingListType::RL_Mvip_Rank)) {
        auto* const prize = data.add_mviprankrewardlist();
        // A bracket is told by its last rank: one from 2 to 5 goes out as 5.
        prize->set_rankmin(bracket.last);
        addPairs(*prize->mutable_reward(), bracket.reward);
    }
    for (auto row = request.db().query("SELECT lv FROM monthly_vip_gift WHERE player = ? AND occasion = ?", request.player, now->id); row.step();)
        data.add_gotlevelrewardlist(row.get<int>(0));
    return data;
}

void tell(Request& request)
{
    request.push(CMD_MVIP_MODULE, answerOf(CTS_REQUEST_MVIP_DATA), data(request));
}

// The code counts on `refuse` to leave the function, since `now` and `level` are used right after
// their checks.
void buyGift(Request& request, const tutorial::MvipOperatePB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto now = calendar::current(Season::MonthlyVip, request.now);
    if (!now)
        refuse(ErrDefine::Err_Shop_Close);
    const LevelRow* const level = levels().find(wish.infonum());
    if (!level || level->Lv > levelAt(boughtIn(request, now->id)))
        refuse(ErrDefine::Err_CanNot_Receive);
    if (request.db().query("SELECT 1 FROM monthly_vip_gift WHERE player = ? AND occasion = ? AND lv = ?", request.player, now->id, level->Lv).step())
        refuse(ErrDefine::Err_Shop_Limit);
    Goods goods{request, SystemCate::RechargySys};
    // Paying is the last check, so a gift that is out of reach or already bought is refused before
    // any price is taken.
    if (!goods.pay(level->Cond))
        refuse(ErrDefine::Err_Gold);
    goods.gain(level->Reward);
    request.db().run("INSERT INTO monthly_vip_gift (player, occasion, lv) VALUES (?, ?, ?)", request.player, now->id, level->Lv);
    request.sendGoods();
    tell(request);
    request.reply(wish);
}

// `due.subject` is the occasion that `add` gave to the due. The calendar's current one won't do,
// as at the end there may be none or already the next.
void payPrizes(Request& request, const Due& due)
{
    const std::int64_t gold = boughtIn(request, due.subject);
    const EndRow* best = nullptr;
    // Only the highest prize within reach is paid, without those below it: 600 gold with prizes at
    // 100 and 500 brings the one at 500.
    for (const EndRow& row : prizes().rows())
        if (gold >= row.Exp && (!best || row.Exp > best->Exp))
            best = &row;
    if (best) {
        tutorial::Mail letter;
        addPairs(*letter.mutable_item(), best->Reward);
        mail::send(request, request.player, MessageType::MAIL_MVIP_ENDED_REWARD, letter);
    }
    const int rank = rankings::rankOf(request, RankingListType::RL_Mvip_Rank, due.subject);
    // Both ends of a bracket belong to it. A rank outside of them all brings no letter.
    for (const rankings::Bracket& bracket : rankings::bracketsOf(RankingListType::RL_Mvip_Rank))
        if (bracket.first <= rank && rank <= bracket.last) {
            tutorial::Mail letter;
            letter.mutable_rankinfo()->set_ranking(rank);
            addPairs(*letter.mutable_rankinfo()->mutable_reward(), bracket.reward);
            addPairs(*letter.mutable_item(), bracket.reward);
            mail::send(request, request.player, MessageType::MAIL_MVIP_RANK_REWARD, letter);
        }
    tell(request);
}
const DueKind ends{due_kinds::MonthlyVipEnds, payPrizes};

// Worked out anew at each question, so the benefits end with the occasion and nothing has to be
// taken back. Only the row of the reached level counts; lower rows aren't added to it.
const AdditionShare monthlyShare(AdditionSource::MonthlyVip, [](const Request& request, int addid, std::span<const ObjectId>) {
    const auto now = calendar::current(Season::MonthlyVip, request.now);
    const LevelRow* const level = now ? levels().find(levelAt(boughtIn(request, now->id))) : nullptr;
    return level ? level->Benefits.value(addid) : 0;
});

// The key of `monthly_vip_gift` has room for one row per level and occasion, which backs the check
// in `buyGift`.
const Feature monthlyVipFeature{R"(
    CREATE TABLE IF NOT EXISTS monthly_vip (
        player INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        gold INTEGER NOT NULL,
        PRIMARY KEY (player, occasion)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS monthly_vip_gift (
        player INTEGER NOT NULL,
        occasion INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        PRIMARY KEY (player, occasion, lv)) WITHOUT ROWID;
)",
                                {{{CMD_MVIP_MODULE, CTS_REQUEST_MVIP_DATA}, handle(data)}, {{CMD_MVIP_MODULE, CTS_MVIP_OPREATE}, handle(buyGift)}}};

} // namespace

void monthlyVip::add(Request& request, std::int64_t gold)
{
    const auto now = calendar::current(Season::MonthlyVip, request.now);
    // As 0 and less are turned away, a stored total is above 0, and `before == 0` is true just for
    // the first purchase. So 300 and then 200 gold begin one due and leave a total of 500.
    if (!now || gold <= 0)
        return;
    const std::int64_t before = boughtIn(request, now->id);
    if (before == 0)
        due::begin(request, due_kinds::MonthlyVipEnds, now->end - request.now, now->id);
    // The old row is replaced, so this must be the whole total and not just what was added.
    request.db().run("INSERT OR REPLACE INTO monthly_vip (player, occasion, gold) VALUES (?, ?, ?)", request.player, now->id, before + gold);
    rankings::set(request, RankingListType::RL_Mvip_Rank, static_cast<double>(before + gold), now->id);
    tell(request);
}

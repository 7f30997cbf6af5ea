/*
 * Looks up heroes, their levels, the tavern's offers and the exchange of pieces for heroes in
 * tables that are read on first use and then kept. Experience is stored per level, so totals and
 * the level for a total are summed up anew on each call. The exchange questions all run through
 * one search over the shop's rows, with a condition that picks either any row of a hero or only
 * one paid in pieces of the trials. Pointers handed out lead into the tables and belong to them.
 */
#include "app/config/hero/HeroLT.h"

#include "app/constant/itemID.h"
#include "engine/base/Log.h"

namespace {

const Table<HeroPropertyRow>& heroes()
{
    static const Table<HeroPropertyRow> table{"L_HeroProperty", &HeroPropertyRow::Index};
    return table;
}

struct ExchangeRow {
    int Index;
    PairList Cond;
    ResultList Result;

    static ExchangeRow read(const TableRow& row)
    {
        return {.Index = row.integer("Index"), .Cond = row.pairs("Cond"), .Result = row.results("Result")};
    }

    // These three read the first entry of their list without a check, so each row needs both a
    // cost and a result.
    int hero() const { return Result.front().key; }
    int piece() const { return Cond.front().key; }
    int pieces() const { return static_cast<int>(Cond.front().value); }
};

// The first row that fits counts: a hero's row for ordinary pieces stands before the one for those of the trials.
template <class Fits>
const ExchangeRow* findExchange(Fits fits)
{
    static const Table<ExchangeRow> table{"L_HeroExchangeShop"};
    for (const ExchangeRow& row : table.rows())
        if (fits(row))
            return &row;
    return nullptr;
}

const ExchangeRow* exchangeFor(int hero)
{
    return findExchange([&](const ExchangeRow& row) { return row.hero() == hero; });
}

// Goes on after a range that doesn't hold the id, because a category may be spread over several
// ranges.
bool isPvePiece(int id)
{
    for (const ItemRange& range : itemID)
        if (range.cate == objectCateID::PVEHERO_PIECES && range.ids.contains(id))
            return true;
    return false;
}

// Needs both conditions, or it would stop at the hero's ordinary row. If a hero has index 3 for
// ordinary pieces and 40 for those of the trials, exchangeFor finds 3 and this finds 40.
const ExchangeRow* pveExchangeFor(int hero)
{
    return findExchange([&](const ExchangeRow& row) { return row.hero() == hero && isPvePiece(row.piece()); });
}

const HeroExpRow* findLevel(int lv)
{
    const HeroExpRow* row = HeroLT::HeroExpList().find(lv);
    if (!row)
        engine::logWarning("there is no hero level {}", lv);
    return row;
}

// Takes the first entry alone, so the list must not be empty, and cuts its value down to a whole
// number.
ObjectCount cost(const ResultList& list)
{
    return {list.front().key, static_cast<int>(list.front().value)};
}

} // namespace

std::optional<int> HeroLT::GetHeroPost(int hero)
{
    const HeroPropertyRow* row = heroes().find(hero);
    return row ? std::optional(row->Post) : std::nullopt;
}

std::optional<int> HeroLT::GetHeroCate(int hero)
{
    const HeroPropertyRow* row = heroes().find(hero);
    return row ? std::optional(row->Cate) : std::nullopt;
}

std::optional<int> HeroLT::GetHeroAdventureSkill(int hero)
{
    const HeroPropertyRow* row = heroes().find(hero);
    return row ? std::optional(row->InitSkill) : std::nullopt;
}

int HeroLT::GetHeroRace(int hero)
{
    const HeroPropertyRow* row = heroes().find(hero);
    return row ? row->Race : 0;
}

// A category without heroes gives nothing here, whereas GetPostByCate gives an empty list.
std::optional<std::vector<int>> HeroLT::GetHeros(int cate)
{
    std::vector<int> found;
    for (const HeroPropertyRow& row : heroes().rows())
        if (row.Cate == cate)
            found.push_back(row.Index);
    return found.empty() ? std::nullopt : std::optional(std::move(found));
}

// Lists each post once, in the order in which the heroes of the category first show it.
std::vector<int> HeroLT::GetPostByCate(int cate)
{
    std::vector<int> posts;
    for (const HeroPropertyRow& row : heroes().rows())
        if (row.Cate == cate && std::find(posts.begin(), posts.end(), row.Post) == posts.end())
            posts.push_back(row.Post);
    return posts;
}

std::map<int, int> HeroLT::GetHeroList()
{
    std::map<int, int> list;
    for (const HeroPropertyRow& row : heroes().rows())
        list[row.Index] = 0;
    return list;
}

const Table<HeroExpRow>& HeroLT::HeroExpList()
{
    static const Table<HeroExpRow> table{"L_HeroExp", &HeroExpRow::HeroLv};
    return table;
}

int HeroLT::GetHeroExp(int lv)
{
    const HeroExpRow* row = findLevel(lv);
    return row ? row->Exp : 0;
}

const PairList* HeroLT::GetHeroReward(int lv)
{
    const HeroExpRow* row = findLevel(lv);
    return row ? &row->Reward : nullptr;
}

// Adds up the levels below this one, from 1 on. With 100 for level 1 and 200 for level 2, level 1
// begins at 0 and level 3 at 300.
std::int64_t HeroLT::GetHeroExpByLv(int lv)
{
    std::int64_t total = 0;
    for (const HeroExpRow& row : HeroExpList().rows())
        if (row.HeroLv > 0 && row.HeroLv < lv)
            total += row.Exp;
    return total;
}

// Walks up the rows, which must stand in ascending order of level, until the running sum exceeds
// the total. With 100 for level 1 and 200 for level 2, a total of 99 is level 1 and 100 is already
// level 2.
int HeroLT::GetHeroLv(double totalExp)
{
    double next = 0;
    for (const HeroExpRow& row : HeroExpList().rows()) {
        next += row.Exp;
        if (row.HeroLv > 0 && totalExp < next)
            return row.HeroLv;
    }
    // The total has passed the last row, so the number of rows stands for the top level, which has
    // no row of its own.
    return static_cast<int>(HeroExpList().rows().size());
}

// Sums what the lower levels have given; the level's own row doesn't count yet. Unlike in
// GetHeroExpByLv, a row below level 1 would count too.
int HeroLT::GetHeroMp(int lv)
{
    int magic = 0;
    for (const HeroExpRow& row : HeroExpList().rows())
        if (row.HeroLv < lv)
            magic += row.Magic;
    return magic;
}

// The type must have a row: the result is a reference, which leaves no way to say that there is
// none.
const HeroTarvenHeroConfigRow& HeroLT::TarvenConfig(int type)
{
    static const Table<HeroTarvenHeroConfigRow> table{"L_HeroTarvenHeroConfig", &HeroTarvenHeroConfigRow::Type};
    return *table.find(type);
}

const std::deque<HeroTarvenDrawRow>& HeroLT::TarvenDraws()
{
    static const Table<HeroTarvenDrawRow> table{"L_HeroTarvenDraw"};
    return table.rows();
}

HeroTarvenHeroConfig HeroLT::GetHeroTarvenHeroConfig()
{
    // Only the row of type 0 is used here; it supplies the gold prices, the counts and the free
    // recruits.
    const HeroTarvenHeroConfigRow& gold = TarvenConfig(0);
    // Both silver recruits begin at this price, whatever the table says of the continuous one.
    const ObjectCount silver{objectCateID::SILVER, 100000};
    return {
        .recruitOnceCost = {cost(gold.OnceCond)},
        .recruitContinuousCost = {cost(gold.ContinuousCond)},
        .onceCost = {silver},
        .continuousCost = {silver},
        .exReward = {GetHeroTarvenExtraReward()},
        .OnceRewardTimes = gold.OnceRewardTimes,
        .maxRecruitTimes = gold.ExtraRewardNeedTimes.value_or(0),
        .free = gold.Free,
    };
}

// Gives the first extra reward only, and the row must have at least one.
ObjectCount HeroLT::GetHeroTarvenExtraReward()
{
    const Pair& reward = TarvenConfig(0).ExtraReward.front();
    return {reward.key, static_cast<int>(reward.value)};
}

// Searches by piece with no regard to its category, so pieces of the trials lead to their hero as
// well as ordinary ones.
std::optional<int> HeroLT::GetHeroObjectIDByPieceId(int piece)
{
    const ExchangeRow* row = findExchange([&](const ExchangeRow& exchange) { return exchange.piece() == piece; });
    return row ? std::optional(row->hero()) : std::nullopt;
}

std::optional<int> HeroLT::GetHeroPieceIDbyObjectID(int hero)
{
    const ExchangeRow* row = exchangeFor(hero);
    return row ? std::optional(row->piece()) : std::nullopt;
}

// Comes from the same row as GetHeroPieceIDbyObjectID and GetShopIndexByObjectID, so the three
// answers for a hero belong together.
std::optional<int> HeroLT::GetHeroPieceByObjectID(int hero)
{
    const ExchangeRow* row = exchangeFor(hero);
    return row ? std::optional(row->pieces()) : std::nullopt;
}

std::optional<int> HeroLT::GetShopIndexByObjectID(int hero)
{
    const ExchangeRow* row = exchangeFor(hero);
    return row ? std::optional(row->Index) : std::nullopt;
}

// Gives the piece and the number needed together; a hero with only an ordinary row gives nothing.
std::optional<ObjectCount> HeroLT::GetPveHeroPieceByObjectID(int hero)
{
    const ExchangeRow* row = pveExchangeFor(hero);
    return row ? std::optional(ObjectCount{row->piece(), row->pieces()}) : std::nullopt;
}

std::optional<int> HeroLT::GetPveShopIndexByObjectID(int hero)
{
    const ExchangeRow* row = pveExchangeFor(hero);
    return row ? std::optional(row->Index) : std::nullopt;
}

/*
 * Gathers the exchanges of all features into one list that can be compared and valued. Each basket
 * is first brought to plain goods: packages are opened, speed-ups become minutes, heroes become
 * seals, and goods that are alike become one. Only then are repeated entries dropped, as two
 * offers may turn out to be the same once they are unpacked. The add functions at the end turn the
 * game's reward lists into baskets; the features use them, and so does the unpacking here.
 */
#include "Exchanges.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int minute = 46001;
constexpr int firstSeal = 58000, firstTrialSeal = 58500;

// The first of those that are alike stands for all.
int alike(int object)
{
    const ItemRange* const range = ItemLibClassify::GetRangeOID(object);
    // An object outside all ranges has no category and falls through to the default, which leaves
    // it as it is.
    switch (range ? range->cate : 0) {
    case objectCateID::MATERIAL:
    case objectCateID::TROOP_TOTEM_PIECE:
    case objectCateID::ARMY_PIECE:
    case objectCateID::PVE_MATERIAL:
    case objectCateID::PVE_EQUIPMENT:
    case objectCateID::ARMY_VIEW:
    case objectCateID::Special_ICON: return range->ids.first;
    case objectCateID::HERO_PIECE: return firstSeal;
    case objectCateID::PVEHERO_PIECES: return firstTrialSeal;
    case objectCateID::GEM: {
        static const std::map<int, int> firstOfLevel = [] {
            std::map<int, int> first;
            readTable("L_GemInfo", [&first](const TableRow& row) { first.try_emplace(row.integer("Lv"), row.integer("GemID")); });
            return first;
        }();
        // Gems of one level are alike: the first of that level in the table stands for them. A gem
        // without a level counts as level 1, and at() throws if the table lacks the level.
        return firstOfLevel.at(EquipGemLT::GetGemLV(object).value_or(1));
    }
    default: return object;
    }
}

// What an item holds for whoever opens it for nothing.
const ResultList* packed(int object)
{
    const PairList* const cond = ObjectLT::GetCond(object);
    const ResultList* const result = ObjectLT::GetResult(object);
    // A hero's level is a condition but no price, so it doesn't keep an item from being free.
    // Anything else that is asked for does, and so does a time to wait.
    const bool isFree = cond && std::ranges::all_of(*cond, [](const Pair& pair) { return pair.key == objectCateID::HERO_LV; });
    return isFree && result && !result->empty() && !ObjectLT::GetNeedTime(object) ? result : nullptr;
}

void addPlain(Basket& basket, int object, double count)
{
    // Leaves no entries of 0, which isSame() would take for a difference between two baskets.
    if (count == 0)
        return;
    if (const auto time = ObjectLT::speedUpTimes().find(object); time != ObjectLT::speedUpTimes().end()) {
        // The table is in seconds and the basket in minutes: two speed-ups of 3600 make 120.
        basket[minute] += count * time->second / 60;
    } else if (const auto seals = HeroLT::GetHeroPieceByObjectID(object); seals && ItemLibClassify::GetCateIDOID(object) == objectCateID::HERO) {
        basket[firstSeal] += count * *seals;  // a hero who serves already comes as his seals
    } else if (const ResultList* const contents = packed(object)) {
        // What is certain is counted in full, and the rest is one draw, counted by its average.
        // The contents go through addPlain() again, so packages within packages are opened too; no
        // item may contain itself, or this wouldn't end.
        Basket inside;
        const auto isCertain = [](const Result& result) { return result.rate >= 1; };
        ResultList lots;
        std::ranges::remove_copy_if(*contents, std::back_inserter(lots), isCertain);
        for (const Result& result : *contents)
            if (isCertain(result))
                inside[result.key] += result.value;
        addOneOf(inside, lots);
        for (const auto& [thing, many] : inside)
            addPlain(basket, thing, count * many);
    } else {
        basket[alike(object)] += count;
    }
}

Basket plain(const Basket& basket)
{
    Basket found;
    for (const auto& [object, count] : basket)
        addPlain(found, object, count);
    return found;
}

// Compares pair by pair, so both baskets have to list the same goods in the same order. The counts
// may differ by a millionth, as they come from divisions.
bool isSame(const Basket& a, const Basket& b)
{
    return std::ranges::equal(a, b, [](const auto& one, const auto& other) {
        return one.first == other.first && std::abs(one.second - other.second) <= 1e-6 * std::abs(one.second);
    });
}

}

const std::vector<Exchange>& exchanges()
{
    // Built at the first call and kept, so the features have to be registered before that.
    static const std::vector<Exchange> all = [] {
        std::vector<Exchange> listed, found;
        for (const Exchanges* const feature : Exchanges::all())
            feature->list(listed);
        for (Exchange& exchange : listed) {
            exchange.takes = plain(exchange.takes);
            exchange.gives = plain(exchange.gives);
            const auto isTheSame = [&](const Exchange& other) {
                return exchange.perDay == asOneLikes && other.perDay == asOneLikes && other.castle == exchange.castle && other.vip == exchange.vip &&
                       isSame(exchange.takes, other.takes) && isSame(exchange.gives, other.gives);
            };
            // Drops single chances that no ordinary lord has. Only exchanges without a limit can
            // be repetitions of each other: two limited ones that are alike both stay, since a day
            // can bring both.
            if ((exchange.perDay != once || exchange.usual > 0) && std::ranges::none_of(found, isTheSame))
                found.push_back(std::move(exchange));
        }
        return found;
    }();
    return all;
}

void add(Basket& basket, const PairList& list, double times)
{
    for (const Pair& pair : list)
        basket[pair.key] += times * pair.value;
}

void addAll(Basket& basket, const ResultList& list, double times)
{
    // The average of independent chances: 8 pieces at a rate of 0.25 count as 2. A rate above 1 is
    // taken as certain.
    for (const Result& result : list)
        basket[result.key] += times * result.value * std::min(1.0, result.rate);
}

void addOneOf(Basket& basket, const ResultList& list, double times)
{
    // Exactly one result is drawn, so the rates are weights and needn't add up to 1: 10 at rate 1
    // and 20 at rate 3 count as 2.5 and 15. An empty list adds nothing; any other needs a sum
    // above 0.
    double sum = 0;
    for (const Result& result : list)
        sum += result.rate;
    for (const Result& result : list)
        basket[result.key] += times * result.value * result.rate / sum;
}

/*
 * Reads the adventure rewards with their chances once, then derives a sorted list for display from
 * them, also once. Each reward is given a place by its kind and, within the kind, by gem level or
 * colour. The chances keep the order of the table and are not carried into the sorted list.
 */
#include "app/config/hero/ExploreHeroRewardLT.h"

#include <algorithm>
#include <array>
#include <tuple>

#include "app/config/equip/EquipGemLT.h"
#include "app/constant/itemID.h"
#include "app/constant/objectCateID.h"

namespace {

// The order of the kinds; what is in none of them comes last.
constexpr std::array kinds{objectCateID::GEM,  objectCateID::FOOD_PACKAGE,    objectCateID::FOOD,     objectCateID::WOOD_PACKAGE,
                           objectCateID::WOOD, objectCateID::STONE_PACKAGE,   objectCateID::STONE,    objectCateID::ORE_PACKAGE,
                           objectCateID::ORE,  objectCateID::SLIVER_PACKAGE,  objectCateID::SILVER,   objectCateID::GOLD_PACKAGE,
                           objectCateID::GOLD, objectCateID::ANOTHER_PACKAGE, objectCateID::EQUIPMENT};

struct Kind {
    int cate;
    int colour;
};

// A currency is its own category and white.
Kind kindOf(int id)
{
    // The first range that holds the id decides both category and colour.
    for (const ItemRange& range : itemID)
        if (range.ids.contains(id))
            return {range.cate, static_cast<int>(range.color)};
    return {id, Colors::WHITE};
}

} // namespace

const ResultList& ExploreHeroRewardLT::chances()
{
    static const auto list = [] {
        ResultList rewards;
        readTable("L_ExploreHeroRewardConfig", [&](const TableRow& row) {
            const PairList reward = row.pairs("reward");
            // Only the first pair of a row's reward is used, so each row must have one and stands
            // for a single reward.
            rewards.push_back({reward.front().key, reward.front().value, row.number("obtainChance")});
        });
        return rewards;
    }();
    return list;
}

const std::vector<ExploreHeroReward>& ExploreHeroRewardLT::getRewardList()
{
    static const auto sorted = [] {
        std::vector<std::tuple<std::ptrdiff_t, int, ExploreHeroReward>> ranked;
        for (const Result& reward : chances()) {
            const Kind kind = kindOf(reward.key);
            // Only gems are looked up, since GetGemLV logs a warning for any other id.
            const int level = kind.cate == objectCateID::GEM ? EquipGemLT::GetGemLV(reward.key).value_or(0) : 0;
            const int order = kind.cate == objectCateID::GEM ? level : kind.colour;
            // A kind that isn't listed gets the position past the end, 15, and so sorts behind
            // equipment at 14.
            const auto place = std::find(kinds.begin(), kinds.end(), kind.cate) - kinds.begin();
            // The order is negated so that an ascending sort puts the better one first: a gem of
            // level 5 gets -5 and comes before one of level 3 with -3.
            ranked.push_back({place, -order, {{reward.key, reward.value}, level}});
        }
        // Compares place and order only, as the rewards themselves have no ordering; being stable,
        // the sort leaves equals in table order.
        std::stable_sort(ranked.begin(), ranked.end(), [](const auto& a, const auto& b) {
            return std::tie(std::get<0>(a), std::get<1>(a)) < std::tie(std::get<0>(b), std::get<1>(b));
        });
        std::vector<ExploreHeroReward> rewards;
        for (const auto& entry : ranked)
            rewards.push_back(std::get<2>(entry));
        return rewards;
    }();
    return sorted;
}

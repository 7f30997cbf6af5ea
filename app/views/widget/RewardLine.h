#pragma once

#include "app/component/Screens.h"
#include "engine/using.h"
#include "engine/widget/Arrange.h"

#include <chrono>
#include <string>
#include <vector>

// Rewards side by side: gold first, then in the given order. Counts stand below large icons and beside those under 50; one of a
// thing needs no number, and what an icon under 40 would wear stands beside it, too. A tap on an icon opens its tip, one on the
// number of those that have no room a window with them all. "count_style" is for numbers on vellum.
//
//     {"name": "rewards", "kind": "rewards", "left": 140, "bottom": 12, "side": 38, "most": 4}
//
//     rewards->show(gainsOf(task.reward()));
class RewardLine final : public Arrange {
public:
    explicit RewardLine(float side = 66, int most = 0);

    void show(std::vector<Gain> gains);
    void reveal(std::chrono::milliseconds after);  // one thing after the other

    std::string_view kind() const override { return "rewards"; }
    void apply(const Attributes& attributes) override;

private:
    void fill();

    float side_;
    int most_;  // icons; the last one gives way to the number of all that are left out. 0: as many as there are
    std::string countStyle_;
    std::vector<Gain> gains_;
};

struct AllGoodsWish {
    std::vector<Gain> goods;
};

// From a table's pairs (PairList, ResultList) or a message's (repeated KeyValuePB).
template <class Pairs>
std::vector<Gain> gainsOf(const Pairs& pairs)
{
    std::vector<Gain> gains;
    for (const auto& pair : pairs) {
        if constexpr (requires { pair.key(); })
            gains.push_back({int(pair.key()), std::int64_t(pair.value())});
        else
            gains.push_back({int(pair.key), std::int64_t(pair.value)});
    }
    return gains;
}

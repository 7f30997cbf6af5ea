#pragma once

#include "app/constant/ObjectId.h"

#include <functional>
#include <optional>
#include <vector>

// Beside the class of a manager that keeps its goods itself, in its .cpp: how many there are. Whoever asks for owned goods
// then hears of them, too.
//
//     const OwnGoods soldiers{{objectCateID::ARMY}, [](ObjectId troop) { return ...; }};
struct OwnGoods {
    using Count = std::function<double(ObjectId object)>;

    OwnGoods(const std::vector<int>& cates, Count count);
    static std::optional<double> count(int cate, ObjectId object);  // nothing for what the bag keeps
};

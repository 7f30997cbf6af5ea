#pragma once

#include "app/constant/ObjectId.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <memory>
#include <string>

namespace tutorial {
class Mail;
}

// Wishes of lists, cells and windows for what shall open, of their own or another feature (see MakerOf).

struct AdditionWish {  // what raises an addition for a while
    int addition;
};
struct LoginBonusWish {};
struct ShareRewardsWish {};
struct TaskWish {
    int task;
};
struct VipWish {
    int level;
};
struct TalkWish {
    int chatType;
    std::int64_t partner = 0;
    std::string title{};  // empty: the partner's name
};
struct SharedLetterWish {
    std::shared_ptr<tutorial::Mail> letter;
    std::int64_t sharer = 0;
};
struct RedBagWish {  // what the player's hand finds in it
    std::int64_t bag;
};
struct ResearchWish {
    ObjectId technology;
};
struct SealWish {  // of a technology
    int technology;
    int level;
};
struct LeaderWish {  // the page of one's own hero
    ObjectId hero;
};
struct GoodsForFriendWish {
    std::int64_t player;
    tutorial::MapPointPB city;
};

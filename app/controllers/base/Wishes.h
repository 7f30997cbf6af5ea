#pragma once

#include "app/component/Screens.h"
#include "app/component/events/ItemEvents.h"
#include "app/constant/ObjectId.h"
#include "app/models/time/TimeInfo.h"
#include "engine/node/Node.h"

#include <cstdint>
#include <string>
#include <vector>

// Wishes of the main screen and the shared widgets, which features show, each with a MakerOf beside its view's class.

// The castle has reached a level, or its reward still waits from the last time. The window ends with
// event_pop_hero_up_back.
struct CastleUpWish {
    int level;
    bool isGreeting;  // then a player without an alliance is recommended one afterwards
};

// More of a resource: the screen that tells the ways to get some.
struct ResourceWish {
    int resource;
};

// The first hero who has grown; nothing when there is none. The window ends with event_close_hero_up_back.
struct HeroUpWish {};

// Offline gains: what the city has made while the player was away (OfflineResources.h).
struct OfflineGainsWish {};

// Everything that others may know of a player.
struct PlayerInfoWish {
    std::int64_t player;
};

// The items that shorten a countdown; nothing when it is over.
struct SpeedUpWish {
    TimeInfoPtr timeInfo;
    int cateid;         // which items speed it up
    std::string title;  // of the screen
    ObjectId owner{};   // the building, technology... that is worked on
    std::int64_t armyID = 0;
};

// One alliance to recommend.
struct AllianceWish {
    std::int64_t alliance;
};

// Troops that may be unlocked or improved. The window ends with event_close_troop_unlock_and_update.
struct TroopNewsWish {
    struct Line {
        std::string icon;
        std::string name;
        float scale = 1;
    };
    bool isUnlock;
    int troop;
    std::string icon;
    std::string name;
    std::string state;
    std::vector<Line> lines;
};

// Things that the player has gained. More may come while the window is open; it ends with event_item_notify_show_close.
class GainedItemsView : public engine::Node {
public:
    virtual void UpdateData(const std::vector<Gain>& gains) = 0;
};

#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

// A chest of any kind: in its place, free, for points, or waiting for a place.
class ChestCell final : public Node {
public:
    struct Look {
        std::string picture{};  // none: an empty place
        std::string title{};
        std::string text{};
        std::int64_t price = 0;        // in gold
        std::int64_t points = 0, pointsNeeded = 0;
        bool isReady = false;          // it hops
        bool isLocked = false;
        bool isForATime = false;       // the place, not the chest
        std::string act{};             // a button of its own
    };
    ChestCell(std::string_view layout, std::function<void()> tap, std::function<void()> act = {});

    void show(const Look& look);
    void onHourglass(std::function<void()> tap) { layout_.get("img_hourglass").onTap(std::move(tap)); }

private:
    void hop(bool isHopping);

    Node& layout_;
    bool isHopping_ = false;
};

std::string chestPicture(int chest, bool isOpen = false);

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/rank/RankingView.h"

#include <cstdint>
#include <string>

class TabBarTwoBtnLayer;

namespace engine {
class DropDown;
}

// All rankings of lords and of alliances, one at a time.
class RankController final : public SimpleControllerBase {
public:
    RankController();

private:
    void viewDidLoad() override;
    void showTab(int tab);
    void showKind(int entry);

    TabBarTwoBtnLayer* tabs_ = nullptr;
    engine::DropDown* drop_kind = nullptr;
    RankingView* ranking_ = nullptr;
    int tab_ = 0;
};

// One ranking, for whoever has a reason to show it: an event, the arena, the throne.
class RankDetailLayer final : public SimpleControllerBase {
public:
    struct Param {
        int rType;          // RankingListType
        std::string title;
        std::int64_t activity = 0;       // of an event
        RankingView::Choose choose{};    // what a tap on somebody does, in place of showing him
    };
    explicit RankDetailLayer(const Param& param);
};

#pragma once

#include "app/battleModule/hero/HeroField.h"

#include <string>

namespace engine {
class ProgressBar;
}

// One of the player's heroes below the field: how he is, and whether his great skill is ready.
class HeroBattleCard final : public Node {
public:
    HeroBattleCard(const HeroField::Fighter& hero, int place, std::function<void()> tapped);

    int uid() const { return uid_; }
    double fullLife() const { return fullLife_; }
    void refresh(const HeroField::Fighter& hero, bool isWaiting, bool hasFoes);

private:
    Node *panel_hero, *img_ready, *lab_ready;
    ProgressBar *bar_life, *bar_morale;
    int uid_;
    double fullLife_;
    int place_;
    bool isReady_ = false;
};

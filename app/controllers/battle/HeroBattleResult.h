#pragma once

#include "app/views/battle/BattleEndPage.h"
#include "proto/HeroData.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <functional>
#include <vector>

class HeroItem;

// The result of a fight of the hero trials: how the heroes have grown and what was found, or how to do better next time.
class HeroBattleResult final : public BattleEndPage {
public:
    using Quit = std::function<void(std::function<void()> then)>;  // `then` opens something at home
    // The heroes as they went into the fight.
    HeroBattleResult(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes, Quit quit);

private:
    void showWon(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes);
    void showAdvice(int zone, const std::vector<const HeroItem*>& team);

    Quit quit_;
};

// The same on the main screen, for a fight whose answer came late.
class LateBattleResult final : public Node {
public:
    LateBattleResult();
};

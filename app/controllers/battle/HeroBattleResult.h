#pragma once

#include "app/views/battle/BattleEndPage.h"
#include "proto/HeroData.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <vector>

class HeroItem;

// What came of a fight of the hero trials: how the heroes have grown and what was found, or how to do better next time.
class HeroBattleResult final : public BattleEndPage {
public:
    // The heroes as they went into the fight.
    HeroBattleResult(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes, std::function<void()> quit);

private:
    void showWon(const tutorial::PVEBattlePB& end, const std::vector<tutorial::HeroDetailPB>& heroes);
    void showAdvice(int zone, const std::vector<const HeroItem*>& team);
};
// The same on the main screen, for a fight whose answer came late.
class LateBattleResult final : public Node {
public:
    LateBattleResult();
};

#pragma once

#include "app/config/PairList.h"
#include "app/logic/general/GeneralLogic.h"
#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <map>
#include <string>
#include <vector>

class MainCityLayer;
namespace tutorial {
class Mail;
}

// The monsters that hold places of the city. A tap on one leads to its window, or tells what is missing; whoever beats it
// may build there.
class CityMonsters {
public:
    explicit CityMonsters(MainCityLayer& city);

    void btnAttackMonster(int monster);
    void moveToUnLockBlock(int monster);  // the camera goes there, and the monster is tapped

    // For the tip that a side of the city has no free place.
    struct Hint {
        std::string text;
        std::string button;
    };
    Hint setStringGoToPanel(bool isInside) const;
    void noBlockToPanel(bool isInside);

private:
    struct Check {
        bool isMet = true;
        std::string text{};
        std::map<int, GeneralLogic::Amount> amounts{};
    };
    Check isCanAttackMonster(int monster) const;

    void addMonsterLayer();
    void ShowMonster3D(int monster, const std::vector<int>& held);
    void tellConquered(int monster);
    void moveToMonsterBlockCallBack(const Check& check);
    int guarding(bool isInside) const;  // the first unbeaten one, or 0
    void cityMonsterResult(const tutorial::Mail& result);

    MainCityLayer& city_;
    std::map<int, NodeRef<>> shown_;  // by monster
    NodeRef<> openedLayer_;
    Listener conquered_;
    bool isWatching_ = false;
};

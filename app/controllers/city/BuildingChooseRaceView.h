#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/UIViewController.h"
#include "app/views/city/BuildPlan.h"

#include <array>

class ChoiceTile;
class CityHost;

// The people to which the castle shall belong: it stands there as the chosen one would build it. A swipe, or a tap on one of
// the three cards, turns to another.
class BuildingChooseRaceView final : public UIViewController {
public:
    BuildingChooseRaceView(ObjectId castle, int block, CityHost& host);

    using Slots = std::array<int, 3>;           // races, from left to right; the one in the middle is the choice
    static Slots firstSlots(int playersRace);   // never his own
    static Slots turned(const Slots& slots, bool toTheRight);

private:
    void viewDidLoad() override;
    void turn(bool toTheRight);
    void show();
    void showCity(int race);
    void showPeople(int race);
    void showCost(int race);
    void choose();
    BuildPlan planFor(int race) const;

    ObjectId castle_;
    int block_;
    CityHost& host_;
    Slots table;
    std::array<ChoiceTile*, 3> cards_;  // as they stood at first
};

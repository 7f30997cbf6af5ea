#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/UIViewController.h"

#include <array>

class CityHost;

// Which people the castle shall belong to. Three cards stand side by side; the one in the middle is the choice.
class BuildingChooseRaceView final : public UIViewController {
public:
    BuildingChooseRaceView(ObjectId castle, int block, CityHost& host);

    using Slots = std::array<int, 3>;           // races, from left to right
    static Slots firstSlots(int playersRace);   // never his own
    static Slots turned(const Slots& slots, bool toTheRight);

private:
    void turn(bool toTheRight);
    void showCards(bool atOnce);
    void choose();
    Node& card(int race) const;

    ObjectId castle_;
    int block_;
    CityHost& host_;
    Slots table;
    std::array<Vec2, 3> places_;
};

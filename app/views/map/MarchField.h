#pragma once

#include "app/config/PairList.h"
#include "app/models/world/BlockData.h"
#include "app/views/march/PlaceView.h"
#include "app/views/troop/Ranks.h"
#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <cstdint>
#include <string>

// The ground between an army and what waits for it, by day. The army grows with those who are chosen. Monsters stand there as
// they will fight, anything else as on the map.
class MarchField final : public Node {
public:
    MarchField();

    // No place where nobody has seen it yet. `scouted` are soldiers inside, whom the map doesn't tell.
    void face(const tutorial::MapPointPB& point, const BlockPtr& place, std::int64_t scouted);
    void faceCityMonster(int monster);
    std::int64_t foes() const { return foes_; }  // 0 where nobody knows how many wait there

    void showArmy(ArmyInField own);
    void warn(const std::string& warning);
    void spread(float height);  // over the whole width of the display

private:
    void nameFoe(const tutorial::MapPointPB& point);
    void muster(int monster, const ResultList* armies, double left);
    void countFoes(std::int64_t foes);
    void plantTrees(const PlaceLook& look);
    void standPlace();
    void arrange();

    ArmyInField own_, foe_;
    std::int64_t foes_ = 0;
    BlockPtr place_;
    bool isPlaceKnown_ = false;
    NodeRef<> standing_;
    Node* trees = nullptr;
    Node* panel_place = nullptr;
    People* people = nullptr;
    Image* img_ground = nullptr;
    Label* lab_own_count = nullptr;
    Label* lab_foe = nullptr;
    Label* lab_foe_count = nullptr;
    Label* lab_warning = nullptr;
};

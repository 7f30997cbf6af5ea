#pragma once

#include "app/models/world/BlockData.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <limits>

// To whom a march belongs, as the player sees it.
enum class MarchSide { Own, Ally, Enemy, Other };  // Enemy: it comes for him or his friends
MarchSide sideOf(const tutorial::BattleQueuePB& march);

class MarchCompany;

// A march on a map: its track, who walks on it, whose they are, and how long they still need. It lies over the whole map, with
// both ends in the map's own coordinates; a tap on the company opens the march's window. Where they are follows from the time
// alone, so that all who look see them at the same place.
//
//     marches.add<MapArmyAnimationLayer>(march, mapPosOf(march->out()), mapPosOf(march->target()), plates);
class MapArmyAnimationLayer final : public Node {
public:
    // The march's name and time stand in `plates`, a node of the same size and place, above those of whatever it passes.
    MapArmyAnimationLayer(MarchPtr march, Vec2 out, Vec2 target, Node& plates);
    void onCleanup() override;

    void setMarch(MarchPtr march);  // the same, described anew: it may have been hurried
    const tutorial::BattleQueuePB& march() const { return *march_; }
    // The company ends so far before its target, early enough that the last blows can be seen. 0: it doesn't fight.
    void setFight(float before) { before_ = before; }
    // Where all are the player's own, and only places can be tapped. No plate hangs above `highest`.
    void showOnPlan(float highest);
    Vec2 armyPlace() const;  // on the map
    Vec2 platePlace() const { return platePlace_; }  // where it would hang if it were alone
    void raisePlate(float by, Seconds sinceLast);  // out of another one's way; it comes down softly

private:
    void showOwner();
    void setOff();
    void step();
    void showTime();
    bool isInView() const;
    float speed() const;  // units a second
    void draw(Canvas& canvas, const Paint& paint) override;

    MarchPtr march_;
    Vec2 out_, target_;
    float before_ = 0;
    float head_ = 96;  // how high above the company the plate hangs
    float highest_ = std::numeric_limits<float>::max();
    Vec2 platePlace_;
    float raised_ = 0;
    Duration arrival_{};
    MarchSide side_{};
    int look_ = -1;
    bool isFighting_ = false;
    engine::Duration nextStroke_{};
    bool isOnPlan_ = false;
    const engine::Frame* chevron_ = nullptr;
    MarchCompany* company_ = nullptr;
    NodeRef<> plate_;
    Label* lab_name = nullptr;
    Label* lab_time = nullptr;
    Listener timer_;
};

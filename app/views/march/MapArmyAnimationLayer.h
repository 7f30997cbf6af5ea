#pragma once

#include "app/core/Walker.h"
#include "app/models/world/BlockData.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <vector>

// To whom a march belongs, as the player sees it.
enum class MarchSide { Own, Ally, Enemy, Other };  // Enemy: it comes for him or his friends
MarchSide sideOf(const tutorial::BattleQueuePB& march);

// A march on a map: its track, who walks on it, and how long they still need. It lies over the whole map, with both ends in
// the map's own coordinates; a tap on the company opens the march's window.
//
//     marches.add<MapArmyAnimationLayer>(march, mapPosOf(march->out()), mapPosOf(march->target()));
class MapArmyAnimationLayer final : public Node {
public:
    MapArmyAnimationLayer(MarchPtr march, Vec2 out, Vec2 target);

    void setMarch(MarchPtr march);  // the same, described anew: it may have been hurried
    const tutorial::BattleQueuePB& march() const { return *march_; }
    Vec2 armyPlace() const;  // on the map
    void playAttack();       // until it is removed

private:
    class Leader;

    void setOff();
    void gather();  // everybody behind the leader
    void showTime();
    void draw(Canvas& canvas, const Paint& paint) override;

    MarchPtr march_;
    Vec2 out_, target_;
    const engine::Frame* chevron_ = nullptr;
    Leader* leader_ = nullptr;
    std::vector<Figure*> company_;
    Node* plate_ = nullptr;
    Label* lab_time = nullptr;
    Listener timer_;
};

// Who walks in a look of the player's marches: the leader first.
std::vector<std::string> marchFigures(int look, bool isForeign);

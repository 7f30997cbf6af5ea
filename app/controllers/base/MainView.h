#pragma once

#include "app/component/Screens.h"
#include "app/logic/world/Tile.h"
#include "engine/node/Node.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>

// The recommended task, above the bottom bar. The tasks put it there with a MakerOf<RecommendedTaskWish, ...>.
class RecommendedTaskView : public engine::Node {
public:
    virtual void setFingerPointVisible() = 0;  // points at itself for a while
};
struct RecommendedTaskWish {};

// The main screen, for screens above it that ask something of it. It tells gNavigationController where it is.
class MainView {
public:
    virtual ~MainView() = default;

    virtual bool isWorldMap() const = 0;  // else the city
    virtual bool isInView(const Tile& tile) const = 0;  // on the world map
    virtual void EnterMainHome() = 0;
    virtual void enterWorldMap() = 0;
    virtual void gotoWorldMapPos(const tutorial::MapPointPB& tile) = 0;
    virtual void gotoArmyPos(std::int64_t queueID) = 0;
    virtual void btnTrialsCallback() = 0;  // as a tap on that button

    // A screen is open. Below most of them nothing needs to be drawn.
    virtual void setCovered(bool /*isCovered*/, bool /*showsLand*/) {}

    // Where the player will find what he has gained: the gold in the header, a resource's icon, the bag, the mail. Nothing
    // for a resource that isn't shown.
    virtual engine::Node* gainTarget(const Gain& gain) const = 0;
};

#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Image;
class ProgressBar;
}

// One army of one kind of soldiers on the field: a dozen figures who stand for all of them, and how many those are. Its
// position is the middle of its front. Whoever falls stays where he fell.
class BaseLegion : public Node {
public:
    BaseLegion(int troop, std::int64_t count, bool isOwn, int figures) : BaseLegion(troop, count, isOwn, figures, isOwn) {}
    BaseLegion(int troop, std::int64_t count, bool isOwn, int figures, bool looksRight, int rows = fewestRows, int leader = 0);

    static constexpr int fewestRows = 3;
    // Robbers have the weapons of an arm, but not its uniform: `leader` is the monster that they follow.
    static std::string figureOf(int troop, bool isOwn, int leader = 0);
    static float heightOf(int troop, int rows = fewestRows);  // of the lane that it needs, before it is scaled
    static float footOf(int troop, int rows = fewestRows);    // of its position above the foot of that lane
    bool isShooter() const { return isShooter_; }

    std::optional<Vec2> setCount(std::int64_t count);  // where somebody fell, in the parent
    std::int64_t count() const { return count_; }
    void hidePlate();
    void showPlateAtTimes();  // only while they strike or are struck
    void callForPlate();
    void yieldPlate();  // to somebody else of its lane, for a moment
    void layGroundOn(Node& layer);  // below all armies: whoever runs into one keeps his colours
    void carryGround();             // there, once a frame, with a spot under everybody who has left it
    void keepPlateReadable(float zoom);  // also in a small lane, and from far away
    Vec2 middle() const;  // of all who stand here, in the parent
    float depth() const { return depth_ * scale().x; }  // from the front to the backs of the hindmost

    void walkTo(float x, Seconds time);  // riders gather speed
    // The blow falls, or the shots land, when this time is over.
    void strike(BaseLegion& enemy, Seconds until);
    void triumph(float way);
    void rejoice();
    void fadeFallen();
    void exercise();  // without an enemy
    void flee();
    std::function<void()> charged;  // riders have reached the enemy

private:
    struct Soldier {
        Figure* figure;
        Vec2 home;
        bool stands = true;
        Image* spot = nullptr;
    };
    Vec2 someChest() const;  // in the block's parent
    void shootAt(const BaseLegion& enemy, const Soldier& soldier, Seconds time);
    void carrySpot(Soldier& soldier);
    void takeOffSigns();
    void charge(const BaseLegion& enemy, const Soldier& soldier, int number, Seconds until);

    int troop_;
    std::int64_t count_, full_;
    int rows_ = fewestRows;
    float middle_ = 0;
    float depth_ = 0;
    float side_;  // 1 where the enemy is on the right
    bool isOwn_;
    bool isShooter_ = false, isRiding_ = false;
    std::vector<Soldier> soldiers_;
    Node* plate_;
    Node* ground_ = nullptr;  // in the colour of its side
    Vec2 groundPlace_;
    bool isPlateRare_ = false;
    Label* lab_count_;
    ProgressBar* bar_;
};

#pragma once

#include "app/battleModule/creature/ActorStage.h"
#include "app/core/CameraController.h"
#include "app/logic/battle/BattleDirector.h"
#include "engine/base/Clock.h"
#include "engine/using.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

namespace engine {
class Image;
class Label;
}
class BaseLegion;

// Plays a battle of troops. Every army has a lane of its own, or stands behind others of its arm where they are too many; its
// front is where its line is, and its losses rise from among its soldiers. The view goes along with the attackers' front, as
// a camera over an empty stage does, but never leaves anybody behind: it begins with both sides whole and comes nearer as
// they do, or as few are left.
class BattlePlayer final : public Node, public ActorStage {
public:
    // `ownCamp` wears blue. The defender is the monster or lord whose armies stand on the other side.
    explicit BattlePlayer(BattleDirector::Script script, int ownCamp = 0, int defender = 0);

    void setLand(std::string_view picture);
    // The defenders' city lies behind them. Its wall breaks when a tenth of them has fallen; where there are traps, so long after
    // their first blow.
    enum class Wall { Whole, Broken };
    void buildWall(Wall wall, Seconds stands = Seconds{3});
    void play();

    struct Fate {
        int troop;
        int lv;
        std::int64_t count;
        std::int64_t left;
    };
    std::int64_t troopsLeft(int camp) const;
    std::vector<Fate> fates(int camp) const;  // army by army, as far as the battle has come

    std::function<void()> changed;  // somebody has lost soldiers
    std::function<void(int round)> roundBegan;
    std::function<void()> decided;  // nobody is left to strike at
    std::function<void()> ended;
    CameraController& camera() { return controller_; }
    void drag(Vec2 way);  // the land stays under the finger
    Node& ground() override { return world_; }

protected:
    void layOut() override;

private:
    struct Army {
        BattleDirector::Creature creature;
        BaseLegion* block = nullptr;
        std::int64_t left = 0;
        enum class Deed { None, Ride, Strike } deed = Deed::None;
        std::size_t lane = 0;
        float behind = 0;  // others of its side
        bool isNumberHigher = false;  // than that of whoever stands in front of it
        // Losses that fall together are one number.
        NodeRef<Label> number{};
        std::int64_t numberSum = 0;
        Duration numberTime{};
    };

    void arrange();
    using Lane = std::vector<Army*>;  // the foremost first
    std::vector<Lane> lanesOf(int camp);
    void placeWall(std::string_view picture);
    void breakWall();
    void burn();
    void clash(Vec2 where, float share);
    void nextRound();
    void act(std::size_t army, std::size_t action);
    void endRound(Seconds rest);
    void showPlate(Army& army);
    void strike(Army& army, const BattleDirector::Action& action);
    void land(const BattleDirector::Action& action);
    void turn();
    void takeRest();
    void lose(Army& army, std::int64_t loss);
    void say(const Army& over, const std::string& text);
    void hearBlow(const Army& army);
    void beginNoise(int arm);
    void makeNoise(int arm);
    void playNoise(const Army& army, float louder);
    void cry(const Army& army);
    void end();
    float frontOf(const Army& army, int line) const;
    std::optional<float> getFrontLegionPosX() const;
    struct Reach {
        float left, right, low, high;
    };
    std::optional<Reach> reach() const;  // of all who stand
    void passTime(float seconds);
    void look(float seconds);
    Vec2 wished() const;
    float landMiddle() const;
    Vec2 onLand(Vec2 wished) const;
    const BattleDirector::Actions& actionsOf(std::size_t army) const;

    BattleDirector::Script script_;
    int ownCamp_;
    Node& world_;  // moves under the view
    Image& land_;
    Node& grounds_;  // of the armies
    Stage& sight_;  // has no bodies
    Camera camera_;
    CameraController& controller_;
    std::optional<Reach> seen_;  // what the view has in sight
    Vec2 eye_;  // in its middle
    float zoom_ = 1;
    bool isDragged_ = false;
    Image* wall_ = nullptr;
    Seconds wallStands_{};
    bool isWallHit_ = false;
    std::size_t fires_ = 0;
    int rows_ = 3;  // in which an army stands
    std::vector<Army> armies_;
    std::set<int> loudArms_;
    std::map<int, Duration> lastBlows_;  // of each arm
    Duration lastCry_{};
    std::size_t round_ = 0;  // the one that is being played, from 1
    std::size_t busy_ = 0;  // armies that still act in it
    std::vector<const BattleDirector::Action*> blows_;  // of it, that haven't fallen yet
    Seconds time_{}, busyUntil_{};  // with blows
    float pace_ = 1;
    bool isTurning_ = false;
    bool isArranged_ = false;
    float arrangedFor_ = 0;  // this height
};

#pragma once

#include "app/battleModule/creature/ActorStage.h"
#include "app/battleModule/troop/BesiegedCity.h"
#include "app/battleModule/troop/TroopBattleNoise.h"
#include "app/battleModule/troop/TroopBattleView.h"
#include "app/logic/battle/BattleDirector.h"
#include "engine/base/Clock.h"
#include "engine/using.h"

#include <chrono>
#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <vector>

namespace engine {
class Image;
class Label;
}
class BaseLegion;

// Plays a battle of troops. Every army has a lane of its own, or stands behind others of its arm where they are too many; its
// front is where its line is, and its losses rise from among its soldiers.
class BattlePlayer final : public Node, public ActorStage {
public:
    // `ownCamp` wears blue. The defender is the monster or lord whose armies stand on the other side.
    explicit BattlePlayer(BattleDirector::Script script, int ownCamp = 0, int defender = 0);

    void setLand(std::string_view picture);
    // The defenders' city lies behind them. Its wall breaks when a tenth of them has fallen; where there are traps, so long after
    // their first blow.
    using Wall = BesiegedCity::Wall;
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
    CameraController& camera() { return view_.camera(); }
    void drag(Vec2 way) { view_.drag(way); }
    Node& ground() override { return world_; }

protected:
    void layOut() override;

private:
    struct Army {
        BattleDirector::Creature creature;
        BaseLegion* block = nullptr;
        std::int64_t left = 0;
        std::size_t lane = 0;
        float behind = 0;  // others of its side
        bool isNumberHigher = false;  // than that of whoever stands in front of it
        // Losses that fall together are one number.
        NodeRef<Label> number{};
        std::int64_t numberSum = 0;
        Duration numberTime{};
    };

    using Lane = std::vector<Army*>;  // the foremost first
    std::vector<Lane> lanesOf(int camp);
    void arrange();
    float frontOf(const Army& army, int line) const;
    float advance() const;
    std::optional<TroopBattleView::Reach> reach() const;  // of all who stand
    void look(float seconds);
    void passTime(float seconds);

    const BattleDirector::Actions& actionsOf(std::size_t army) const;
    void nextRound();
    void act(std::size_t army, std::size_t action);
    void strike(Army& army, const BattleDirector::Action& action);
    void land(const BattleDirector::Action& action);
    void lose(Army& army, std::int64_t loss);
    void turn();
    void takeRest();
    void besiege();
    void endRound(Seconds rest);
    void end();

    void showPlate(Army& army);
    void showLoss(Army& army, std::int64_t loss);
    void say(const Army& over, const std::string& text);
    void clash(Vec2 where, float share);

    BattleDirector::Script script_;
    int ownCamp_;
    std::vector<Army> armies_;
    int rows_;  // in which an army stands
    bool isArranged_ = false;
    float arrangedFor_ = 0;  // this height

    Node& world_;  // moves under the view
    Image& land_;
    Node& grounds_;  // of the armies
    TroopBattleView view_;
    TroopBattleNoise noise_;

    std::size_t round_ = 0;  // the one that is being played, from 1
    std::size_t busy_ = 0;   // armies that still act in it
    std::vector<const BattleDirector::Action*> blows_;  // of it, that haven't fallen yet
    Seconds time_{}, busyUntil_{};  // with blows
    float pace_ = 1;
    bool isTurning_ = false;

    std::optional<BesiegedCity> city_;
    Seconds wallStands_{};
};

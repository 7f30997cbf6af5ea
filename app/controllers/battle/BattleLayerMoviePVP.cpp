/*
 * Plays a troop battle between two fixed armies as part of a film. RoundBattle computes the whole
 * fight up front, and BattlePlayer then only shows its record, so nothing that happens on the
 * screen can change the outcome.
 */
#include "app/controllers/battle/BattleLayerMoviePVP.h"

#include "app/battleModule/troop/BattlePlayer.h"
#include "app/controllers/base/ScreenList.h"
#include "app/core/Landscape.h"
#include "app/logic/battle/RoundBattle.h"
#include "engine/node/Action.h"
#include "engine/node/Pace.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens battleLayerMoviePVP{[](ScreenList& list) { list.add<BattleLayerMoviePVP>("BattleLayerMoviePVP"); }};

constexpr int forest = 2;
constexpr float pace = 1.7f;

}

BattleLayerMoviePVP::BattleLayerMoviePVP()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    std::vector<RoundBattle::Troops> theirs{{83000, 7, 15'000}, {83002, 7, 12'000}, {82001, 5, 9'000}, {81007, 7, 6'000}};
    std::vector<RoundBattle::Troops> own{{82004, 5, 9'000}, {82002, 5, 7'000}, {81001, 5, 6'000}, {80003, 4, 3'000}, {86001, 3, 300}};
    constexpr int defenders = 1;
    auto& field = add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(theirs, own).record), defenders);
    field.setLand(landscapePicture(forest));
    field.buildWall(BattlePlayer::Wall::Whole, 1500ms);
    setPace(field, pace);
    // The fast pace of 1.7 lasts until the fight is decided, and the rest runs at normal pace. The
    // reference is good for as long as the callback, since field itself holds it.
    field.decided = [&field] { setPace(field, 1); };
    onTouch(field.camera().touches([&field](Vec2 way) { field.drag(way); }));
    field.run(sequence(delay(50ms), call([&field] { field.play(); })));
}

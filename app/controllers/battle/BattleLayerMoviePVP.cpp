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
    std::vector<RoundBattle::Troops> own{{80000, 7, 15'000}, {80002, 7, 12'000}, {80001, 5, 9'000}, {82000, 7, 14'000}};
    std::vector<RoundBattle::Troops> theirs{{83000, 5, 9'000}, {83002, 5, 7'000}, {83001, 5, 6'000}, {83004, 4, 5'000}, {86001, 3, 300}};
    auto& field = add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs).record));
    field.setLand(landscapePicture(forest));
    field.buildWall(1500ms);
    setPace(field, pace);
    onTouch(field.camera().touches([&field](Vec2 way) { field.drag(way); }));
    field.run(sequence(delay(50ms), call([&field] { field.play(); })));
}

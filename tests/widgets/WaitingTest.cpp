/*
 * Checks when the game is locked for a player who waits for the host, and what unlocks it: the
 * answer, the end of the time allowed, a closed line or a new scene. The first three cases send
 * requests of the real managers through a TestGame and move its time on by hand. The last three
 * need no host and put in a virtual Scheduler instead, which they advance themselves. Every case
 * builds a Shown after its game or scheduler, because waits and clouds need a scene to stand in.
 */
#include "tests/game/TestGame.h"

#include "app/component/global.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/shop/ShopMgr.h"
#include "app/scenes/GameScreens.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"
#include "proto/BuildPB.pb.h"

using namespace std::chrono_literals;

namespace {

// Puts in a screen with an empty scene for the length of one case and takes it away at the end,
// also when a case stops early. The screen has to be in use before enterScene is called on it.
struct Shown {
    Shown()
    {
        useScreen(std::make_unique<Screen>());
        screen().enterScene(std::make_unique<Node>());
    }
    ~Shown() { useScreen(nullptr); }
    Node& scene() { return *screen().scene(); }
};

// Either sign alone counts as locked, so a passed check of !isLocked() means that both the overlay
// and the button lock are gone.
bool isLocked()
{
    return WaitingView::isWaiting() || !global.btnStatus;
}

} // namespace

TEST_CASE("a wait ends by the answer, good or bad, and in time when the line is dead")
{
    TestGame game;
    Shown shown;
    const GameScreens gameScreens;
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();

    WaitingView::startWaiting();
    CHECK(isLocked());
    cityMgr.UpgradeBuilding(game.barracks, ProductionMode::PM_Resources);
    // 200 ms is far below the time limit found further down, so only the answer can have ended
    // this wait.
    game.advance(200ms);
    CHECK(!isLocked());

    WaitingView::startWaiting();
    // A refusal has to unlock the game just as a success does.
    cityMgr.UpgradeBuilding({Build_Cate::Build_Barrack, 99}, ProductionMode::PM_Resources);  // there is none
    game.advance(200ms);
    CHECK(!isLocked());

    game.cutLine();
    WaitingView::startWaiting();
    cityMgr.UpgradeBuilding(game.castle, ProductionMode::PM_Resources);
    // With the line cut no answer can come, so the limit alone ends the wait: still locked after
    // 14 s, free after 14 + 2 = 16 s.
    game.advance(14s);
    CHECK(isLocked());
    game.advance(2s);
    CHECK(!isLocked());
}

TEST_CASE("of two questions under way, each has its own answer, and only the one that the player waits for ends his wait")
{
    TestGame game;
    Shown shown;
    const GameScreens gameScreens;
    auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    auto& shopMgr = gModuleMgr.sharedMgr<ShopMgr>();
    // Takes the place of the host's quick answer: each wish comes back after 2 s. The barracks,
    // asked for at 0 s, are therefore answered at 2 s.
    game.server.on<tutorial::BuildingDataPB>(CTS_UPGRADE_BUILDING, [&](const tutorial::BuildingDataPB& wish) {
        game.server.pushAfter(2s, CMD_CITY_MODULE, answerOf(CTS_UPGRADE_BUILDING), wish);
    });

    WaitingView::startWaiting();
    cityMgr.UpgradeBuilding(game.barracks, ProductionMode::PM_Resources);
    game.advance(100ms);
    shopMgr.ReqShopInfo(objectCateID::SHOP_ITEM);  // asks by itself, and is refused or not
    cityMgr.UpgradeBuilding({Build_Cate::Build_Barrack, 99}, ProductionMode::PM_Resources);
    // This short lock would be over at 0.2 s, long before the answer, and mustn't take the other
    // wait along with it.
    WaitingView::starWaitingNoIndicator(100ms);  // nor does the end of an animation
    game.advance(1s);
    // At 1.1 s the shop has been answered, which proves that an answer to another question came in
    // without unlocking anything.
    CHECK(shopMgr.GetShopInfo(objectCateID::SHOP_ITEM));
    CHECK(isLocked());
    game.advance(1s);
    CHECK(!isLocked());
}

TEST_CASE("nobody waits when nothing was asked, or when the line has gone for good")
{
    TestGame game;
    Shown shown;
    const GameScreens gameScreens;
    WaitingView::startWaiting();
    // No request went out after startWaiting, so there is nothing to wait for.
    game.advance(33ms);
    CHECK(!isLocked());

    // A handler that never answers keeps the wait alive until the line is closed.
    game.server.on<tutorial::BuildingDataPB>(CTS_UPGRADE_BUILDING, [](const tutorial::BuildingDataPB&) {});
    WaitingView::startWaiting();
    gModuleMgr.sharedMgr<CityMgr>().UpgradeBuilding(game.barracks, ProductionMode::PM_Resources);
    game.advance(1s);
    CHECK(isLocked());
    gModuleMgr.getObject<Svrconn>().close();
    // No time passes after close(), so the lock has to fall within that call.
    CHECK(!isLocked());
}

TEST_CASE("no wait outlives its scene, and a later one is measured anew")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Shown shown;
    WaitingView::startWaiting();
    screen().enterScene(std::make_unique<Node>());
    CHECK(!isLocked());
    screen().endFrame();

    WaitingView::startWaiting(nullptr, 5s);
    // The first wait would end at 5 s, but the second begins at 4 s and runs until 64 s. At 4 + 59
    // = 63 s the game is still locked, at 65 s no longer.
    scheduler().advance(4s);
    WaitingView::startWaiting(nullptr, 60s);
    scheduler().advance(59s);
    CHECK(isLocked());
    scheduler().advance(2s);
    CHECK(!isLocked());
}

TEST_CASE("waiting for one widget covers that widget and leaves the others alone")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Shown shown;
    int taps = 0;
    for (const float x : {100.0f, 400.0f}) {
        Button& button = shown.scene().add<Button>();
        button.setSize({100, 100});
        button.setPosition({x, 500});
        button.onTap([&] { ++taps; });
    }
    const auto tapAt = [](float x) {
        input().touchBegan(1, {x, 500});
        input().touchEnded(1, {x, 500});
    };
    // The first child is the button at x = 100. Its tap is swallowed, while the one at 400 counts.
    WaitingView::startWaiting_byWidget(*shown.scene().children()[0], 5s);
    tapAt(100);
    CHECK(taps == 0);
    tapAt(400);
    CHECK(taps == 1);
    WaitingView::stopWaiting();
    tapAt(100);
    CHECK(taps == 2);
}

TEST_CASE("clouds call back once they have met, also when they are to part again meanwhile")
{
    useScheduler(std::make_unique<Scheduler>(Clock::Kind::Virtual));
    Shown shown;
    int met = 0;
    CloudLayer::show([&] { ++met; });
    scheduler().advance(100ms);
    // The layer is given up at once, yet its clouds still have to meet and call back: not yet at
    // 250 ms, but by 350 ms, and once only.
    CloudLayer::hide();
    CHECK(CloudLayer::getCloudLayer() == nullptr);
    scheduler().advance(150ms);
    CHECK(met == 0);
    scheduler().advance(100ms);
    CHECK(met == 1);
    scheduler().advance(200ms);
    // After 550 ms the clouds have also removed themselves from the scene.
    CHECK(shown.scene().children().empty());
}

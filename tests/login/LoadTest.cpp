/*
 * Replaces some of the host's answers and checks how the client takes them: a very full store
 * house, refusals, silence, and a second login in the same process. Each answer is set through
 * answerInstead before the request goes out, and login or advance then lets it arrive.
 */
#include "app/component/global.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/chest/ChestsMgr.h"
#include "app/models/vip/MvipMgr.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

#include <ctime>

using namespace std::chrono_literals;

namespace {

// A store house with so many things in it that some of them run out.
void fill(TestGame& game, int count)
{
    game.host().answerInstead(CTS_REQUEST_ITEM_STORE_HOUSE, [count](Request& request, CommandMessage& message) {
        tutorial::StoreHouseMsg library;
        message.ReadPb(library);
        constexpr int itemLibrary = 4;
        // Other libraries are sent back just as they were asked for, since the condition fails at
        // once for them.
        for (int i = 0; library.cate() == itemLibrary && i < count; ++i) {
            auto& item = *library.add_item();
            // 700 kinds share the things, so 5000 make about seven of each. The private id,
            // counted from 1, keeps them apart.
            item.mutable_objectid()->set_objectid(100000 + i % 700);
            item.mutable_objectid()->set_privateid(1 + i);
            item.set_count(1);
            // Every tenth thing runs out: 500 of 5000, the first with 1000 seconds left, the next
            // with 1010.
            if (i % 10 == 0)
                item.mutable_timeinfo()->set_remaining(1000 + i);
        }
        request.reply(library);
    });
}

} // namespace

TEST_CASE("five thousand owned things are there at once")
{
    SeenScreens screens;
    TestGame game{TestGame::Start::AtLogin};
    fill(game, 5000);
    // Counts the processor's time for the whole process, not the game's time, which advance moves
    // as it likes.
    const std::clock_t before = std::clock();
    game.login();
    const double spent = double(std::clock() - before) / CLOCKS_PER_SEC;
    CHECK(itemMgr().GetItemsByCateID(objectCateID::ITEM).size() == 5000);
    CHECK(spent < 1.5);  // seconds of the processor, the host's too, without optimisation; the client takes a tenth of it
}

TEST_CASE("a host that refuses what it is first asked leaves the game running")
{
    SeenScreens screens;
    TestGame game;
    for (const int question : {CTS_REQUEST_CHEST_DATA, CTS_REQUEST_MVIP_DATA})
        game.host().answerInstead(question, [](Request& request, CommandMessage&) { request.refuse(ErrDefine::Err_Fault); });
    chestsMgr().ReqChestsData();
    mvipMgr().ask();
    // The requests are answered only when time moves on; checked earlier, the zeros would say
    // nothing about the refusals.
    game.advance(1s);
    CHECK(chestsMgr().GetCanOpenBoxCount() == 0);
    CHECK(mvipMgr().GetMvipLv() == 0);
}

TEST_CASE("a host that sends no kingdom is asked again, then the player may go back")
{
    // With 2 the first request stays without an answer and the second gets one. With 100 the host
    // is silent for as long as this test lasts.
    for (const int timesAsked : {2, 100}) {
        SeenScreens screens;
        TestGame game{TestGame::Start::AtLogin};
        global.gameStatus = gameStatusEnum::EnterLogin;
        int asked = 0;
        game.host().answerInstead(CTS_REQUEST_ITEM_STORE_HOUSE, [&](Request& request, CommandMessage& message) {
            tutorial::StoreHouseMsg library;
            message.ReadPb(library);
            // The count stands behind the comparison, so requests for other libraries are answered
            // and not counted.
            if (library.cate() != 4 || ++asked >= timesAsked)
                request.reply(library);
        });
        if (timesAsked == 2) {
            game.login();
            continue;
        }
        GameTop& gametop = gModuleMgr.getObject<GameTop>();
        gametop.SetServerPort("host", 1, 1);
        gametop.SetUserAccount("anna");
        gametop.StartGame();
        game.advance(1min);
        REQUIRE(screens.isShown("tip_first_data_fail"));
        screens.pressButtons();
        game.advance(1s);
        REQUIRE(!screens.scenes.empty());
        CHECK(screens.scenes.back() == "LoginScene");
    }
}

TEST_CASE("a new login leaves no record of the one before")
{
    SeenScreens screens;
    TestGame game{TestGame::Start::AtLogin};
    fill(game, 100);
    game.login();
    // A weak pointer, so that the test itself does not keep the old record alive. Item 100000 with
    // private id 1 is the first one made by fill and has a time.
    const std::weak_ptr<TimeInfo> before = itemMgr().GetItem({100000, 1})->timeInfo;
    game.advance(1h);
    REQUIRE(before.lock());
    // An hour is more than its 1000 seconds. The time stops at 0, and the record is still there.
    CHECK(before.lock()->remaining() == 0);

    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1s);
    game.login();
    // Anything that still held the old record after the second login would keep it from expiring.
    CHECK(before.expired());
}

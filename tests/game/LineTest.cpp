#include "tests/game/TestGame.h"

#include "app/component/Screens.h"
#include "app/component/global.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

// Notes what the player is told.
struct Told final : Screens {
    Told() { useScreens(this); }
    ~Told() override { useScreens(nullptr); }
    std::shared_ptr<ShownTip> showTip(const TipWindow& tip) override
    {
        tips.push_back(tip.content);
        return nullptr;
    }
    std::vector<std::string> tips;
};

} // namespace

TEST_CASE("a line cut at any step of a login, for any time, leaves the player in or told")
{
    struct Case {
        engine::Duration cut;
        bool isRestored;
    };
    for (const Case& c : {Case{1s, true}, Case{20s, true}, Case{40s, false}}) {
        // Frame 1 opens the line; from then on it can be taken up again.
        for (int frame = 2; frame < 40; frame += 4) {
            CAPTURE(c.cut.count());
            CAPTURE(frame);
            Told told;
            TestGame game{TestGame::Start::AtLogin};
            bool ready = false;
            const auto listener = gModuleMgr.sharedMgr<DataLoadMgr>().GAMEDATAREADY.connect([&] { ready = true; });
            GameTop& gametop = gModuleMgr.getObject<GameTop>();
            gametop.SetServerPort("host", 1, 1);
            gametop.SetUserAccount("anna");
            gametop.StartGame();
            game.advance(frame * 33ms);
            game.cutLine();
            game.advance(c.cut);
            game.mendLine();
            game.advance(1s);
            CHECK((gametop.getGameTopState() == "gaming") == c.isRestored);
            CHECK((c.isRestored ? ready : !told.tips.empty()));
        }
    }
}

TEST_CASE("a thousand cuts in a running game lose no order and give none twice")
{
    TestGame game;
    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    int asked = 0;
    for (int cut = 0; cut < 1000; ++cut) {
        for (int i = 0; i < cut % 3; ++i)
            player.SetPushData(++asked, false);
        game.advance((cut % 5) * 20ms);
        game.cutLine();
        player.SetPushData(++asked, false);
        game.advance(33ms);
        game.mendLine();
        game.advance(150ms);
    }
    game.advance(1s);
    CHECK(gModuleMgr.getObject<GameTop>().getGameTopState() == "gaming");
    int kept = 0;
    game.onHost([&](Request& request) {
        auto row = request.db().query("SELECT count(*) FROM push_setting WHERE player = ?", request.player);
        row.step();
        kept = row.get<int>(0);
    });
    CHECK(kept == asked);
    CHECK_FALSE(player.GetPushState(asked));
}

TEST_CASE("a host that comes back without the conversation ends the game with a tip, and lets the player in again")
{
    Told told;
    TestGame game;
    global.gameStatus = gameStatusEnum::Home;
    game.restartHost();
    game.advance(2s);
    CHECK(gModuleMgr.getObject<GameTop>().getGameTopState() == "idle");
    CHECK_FALSE(told.tips.empty());
    game.login();
    CHECK(gModuleMgr.getObject<GameTop>().getGameTopState() == "gaming");
}

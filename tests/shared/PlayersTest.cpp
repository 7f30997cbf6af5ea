/*
 * Puts the store of other players' records, and the player's own, through what can happen to them:
 * no record yet, a pushed one, an old one, a refusal and a change of name. Each step sets
 * something off, advances the game's clock so that requests and answers can travel, and then reads
 * the result from the same managers that the screens use. The host is steered by a counting
 * handler, by pushes, by changes in its database or by an answer given in place of its own.
 */
#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/models/player/OtherMgr.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("an unknown player has a stand-in until his record comes, and is asked for once")
{
    TestGame game;
    auto& others = otherMgr();
    int questions = 0;
    game.server.on<tutorial::PersonInfoPB>(CTS_GET_PLAYER_BYID, [&](const auto&) { ++questions; });

    constexpr std::int64_t stranger = 5'000'000;
    // The clock doesn't move during these look-ups. The count below covers all 101 for the
    // stranger and the one for the id that nobody has, so a question per look-up would show.
    for (int row = 0; row < 100; ++row)
        CHECK_FALSE(others.GetPlayerData(stranger).found);
    CHECK(others.GetPlayerData(stranger).player->playername() == "Player.5000000");
    CHECK_FALSE(others.GetPlayerData(999'999).found);  // nobody has such an id
    game.advance(1s);
    CHECK(questions == 1);

    tutorial::NotityPlayerListPB push;
    auto& record = *push.add_listdata();
    record.set_playerid(stranger);
    // The percent sign is there to be dropped: what is pushed as "100% Bold" is read from the
    // store as "100 Bold".
    record.set_playername("100% Bold");
    game.server.push(CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, push);
    game.advance(100ms);
    CHECK(others.GetPlayerData(stranger).found);
    CHECK(others.GetPlayerData(stranger).player->playername() == "100 Bold");
}

TEST_CASE("what is known of others grows old, and what the player has himself is seen at once")
{
    TestGame game;
    auto& others = otherMgr();
    static constexpr std::int64_t lord = 1'910'001;
    const auto name = [&] { return others.GetPlayerData(lord).player->playername(); };
    // This first look-up is made only to have the record fetched. The name to compare with is read
    // a second later, when it has come.
    name();
    game.advance(1s);
    const std::string before = name();
    game.onHost([](Request& request) { request.db().run("UPDATE player SET name = 'Hedda the Bold' WHERE id = ?", lord); });
    game.advance(1min);
    CHECK(name() == before);  // until the answer comes
    game.advance(1s);
    CHECK(name() == "Hedda the Bold");

    game.give(objectCateID::POWER, 1000);
    // Without an id the look-up gives the player himself, and his power there must equal what is
    // counted among his goods.
    CHECK(others.GetPlayerData().player->power() == playerMgr().GetGoodsCount(objectCateID::POWER));
    playerMgr().SetIcon(2);
    game.advance(1s);
    CHECK(others.GetPlayerData().player->icon() == 2);
}

TEST_CASE("a refused look-up may be asked again")
{
    TestGame game;
    auto& others = otherMgr();
    std::vector<int> errors;
    const auto listener = gViewEvent.addEventListener<event_search_playerinfo_success>([&](const auto& event) { errors.push_back(event.err); });
    // The first refusal is awaited before the second question. An id that stayed marked as asked
    // would bring one error instead of two.
    for (int time = 0; time < 2; ++time) {
        others.reqPlayerByID(9'999'999);
        game.advance(1s);
    }
    CHECK(errors == std::vector<int>(2, ErrDefine::Err_Not_Found_Player));
}

TEST_CASE("a new name stands everywhere at once")
{
    SeenScreens screens;
    TestGame game;
    auto& player = playerMgr();
    std::string heard;
    const auto listener = player.addModuleEventListener([&](const auto& event) { heard = event.newName; });
    int err = ErrDefine::Err_None;
    // Sends the wish back with a code added. The code is captured by reference, so setting it
    // further down turns the same handler from consent to refusal.
    game.host().answerInstead(CTS_PLAYER_NAME_CHANGE, [&](Request& request, CommandMessage& message) {
        tutorial::NamePB name;
        message.ReadPb(name);
        name.set_err(err);
        request.push(CMD_GAME_INIT, answerOf(CTS_PLAYER_NAME_CHANGE), name);
    });
    player.ChangeName("Anna");
    game.advance(100ms);
    CHECK(player.GetName() == "Anna");
    CHECK(heard == "Anna");
    REQUIRE(screens.toasts.size() == 1);
    CHECK(screens.toasts[0].name == "Anna");

    // After a refusal the old name has to stand, and the player gets a tip.
    err = ErrDefine::Err_Name_Length;
    player.ChangeName("An");
    game.advance(100ms);
    CHECK(player.GetName() == "Anna");
    CHECK(screens.shownTips() == 1);
}

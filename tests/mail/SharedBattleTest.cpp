/*
 * Follows a won battle from its letter through the chat to the replay and back. win() has the host
 * keep a record and send a report that names it, openReport() taps its way to that letter, and
 * leaveField() returns from the replay to the main scene. So win() comes before openReport(), and
 * leaveField() belongs after the battle scene has been entered. The last two tests look at who can
 * fetch a record and at how a nameless lord is called.
 */
#include "tests/game/TestScreen.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/models/battle/ReplayMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/battle/TroopBattleSides.h"
#include "host/mail/BattleRecords.h"
#include "host/mail/PostOffice.h"

using namespace std::chrono_literals;

namespace {

void win(TestScreen& game)
{
    // The example's attacker takes the id of the asking player in both places, which makes the
    // battle his own. The record is kept before the report is sent, because the report carries the
    // id that keep() returns.
    game.onHost([](Request& request) {
        tutorial::MailBattleResultPB battle = exampleReport(true);
        battle.mutable_atkinfo()->set_id(request.player);
        battle.mutable_atkarmylist(0)->set_id(request.player);
        battle.set_battlerecordid(battleRecords::keep(request, exampleRecord()));
        mail::reportBattle(request, MessageType::MAIL_BATTLE_RESULT, battle);
    });
    game.wait(1s);
}

void openReport(TestScreen& game)
{
    game.tap("btn_mail");
    game.wait(1s);
    game.tap("row_" + std::to_string(int(MailType::BATTLE_MAIL)));
    game.wait(1s);
    game.tap("mail_row");
    game.wait(2s);
}

void leaveField(TestScreen& game)
{
    game.tap("btn_quit");
    // Waits up to 10s for the change of scene, then 3s more for what comes up above the main
    // scene.
    for (int i = 0; i < 10 && app::currentScene() != "MainScene"; ++i)
        game.wait(1s);
    game.wait(3s);
}

}

TEST_CASE("a battle goes from its report through the chat to the field, and back to the chat")
{
    TestScreen game;
    win(game);
    openReport(game);
    game.tap("btn_share");
    game.wait(1s);
    game.tap("btn_delect");  // what was told goes on without the letter
    game.wait(1s);
    CHECK(MailLogic::GetMailList(MailType::BATTLE_MAIL).empty());
    functionCommon::popToMain();
    game.wait(1s);

    game.open("ChatController");
    game.tap("link");
    game.wait(2s);
    CHECK(game.text("lab_outcome") == "Anna has won");
    CHECK(game.tree().find('"' + textOf("mail_loot") + '"') != std::string::npos);  // readers may be neither side
    game.tap("btn_watch");
    game.wait(5s);
    REQUIRE(app::currentScene() == "BattleModuleScene");
    game.tap("btn_book");
    game.wait(1s);
    CHECK(game.text("lab_window_title") == "Battle log");
    // Read again after 10s with the log open: an equal count shows that the battle stands still
    // meanwhile.
    const std::string left = game.text("lab_foe_count");
    game.wait(10s);
    CHECK(game.text("lab_foe_count") == left);  // nothing is missed meanwhile
    game.back();
    // At most 60 rounds of 2s, so a battle that doesn't end fails the check below and doesn't hang
    // the test.
    for (int i = 0; i < 60 && !game.shows("trial_end/btn_again"); ++i)
        game.wait(2s);
    CHECK(game.text("trial_end/lab_title") == "Anna has won");
    game.tap("trial_end/btn_again");
    game.wait(1s);
    CHECK_FALSE(game.shows("trial_end"));
    leaveField(game);
    CHECK(game.text("lab_outcome") == "Anna has won");
    game.back();
    game.wait(1s);
    CHECK(game.text("lab_link") == textOf("chat_read_battle"));
}

TEST_CASE("a battle that is watched from the map leads back to the letters, above the same place")
{
    TestScreen game;
    win(game);
    game.tap("btn_home");
    game.wait(4s);
    // Moves the map away from where btn_home led, so that coming back to this place can't be
    // mistaken for a map that merely starts at home.
    game.drag("scroll_map", {-150, 0});
    game.wait(3s);
    const auto place = worldMapMgr().centerPoint();
    openReport(game);
    game.tap("btn_watch");
    game.wait(5s);
    REQUIRE(app::currentScene() == "BattleModuleScene");
    leaveField(game);
    CHECK(game.shows("lab_outcome"));
    CHECK(worldMapMgr().centerPoint() == place);
    game.back();
    CHECK(game.shows("mail_row"));
    // With the step before it, three steps back in all: from the report to the letters, then
    // through the two layers that still lie above the map.
    game.back();
    game.back();
    CHECK(gNavigationController->GetLayerLength() == 0);
    CHECK(game.shows("scroll_map"));
}

TEST_CASE("a record is shown to others only when its player has told them of it")
{
    TestScreen game;
    win(game);
    openReport(game);
    const auto& report = MailLogic::GetMailList(MailType::BATTLE_MAIL).front()->battleresult();
    const std::int64_t player = playerMgr().GetPlayerid();
    bool isShown = false;
    const auto ask = [&](std::int64_t sharer) {
        // Cleared for each question, else an earlier success would answer for a later refusal.
        isShown = false;
        replayMgr().fetch({.report = report, .sharer = sharer}, [&] { isShown = true; });
        game.wait(1s);
        return isShown;
    };
    CHECK_FALSE(ask(player));
    game.back();  // the error
    game.tap("btn_share");
    game.wait(1s);
    CHECK(ask(player));
    // Only the sharer differs from the question before, so the refusal hangs on him and not on the
    // record.
    CHECK_FALSE(ask(player + 1));
}

TEST_CASE("a lord without a name is called the same in a report as above his city")
{
    tutorial::MailBattleSidePB side;
    // The number stays in both languages; Chinese puts its own word in place of "Player.", English
    // leaves the name as it is.
    side.set_name("Player.1000003");
    setLocale("zh_cn");
    CHECK(nameOf(side) == "领主1000003");
    setLocale("en_us");
    CHECK(nameOf(side) == "Player.1000003");
}

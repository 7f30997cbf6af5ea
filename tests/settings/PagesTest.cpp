/*
 * Walks through the smaller pages around the player: header, shop, settings, portraits, names,
 * gift codes and forum. Each test starts a game of its own, taps as a player would, and then reads
 * the result from the shown nodes or from the game's managers. The waits in between give the
 * host's answers time to arrive. Where a case needs a special state, it is prepared in the host's
 * database or the launcher's settings beforehand.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/constant/objectCateID.h"
#include "app/constant/globalcmd.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/settings/Forum.h"
#include "app/util/Sounds.h"
#include "launcher/Launcher.h"
#include "net/StreamCipher.h"

using namespace std::chrono_literals;

namespace {

// Reads what the game itself believes, so it shows a change only after the host's answer has come
// in.
std::int64_t owned(int object)
{
    return playerMgr().GetGoodsCount(object);
}

}

TEST_CASE("the header's buttons lead to VIP, gold, offers and the player's page")
{
    TestScreen game;
    // Each pair names a button and something that only has to be visible on the page it opens.
    // Going back to the main screen makes the header reachable for the next pair.
    for (const auto& way : {std::pair{"btn_vip", "level_rights"}, {"btn_recharge", "first_pay"}, {"btn_power", "player_info"}}) {
        game.tap(way.first);
        game.wait(500ms);
        CHECK(game.shows(way.second));
        functionCommon::popToMain();
        game.wait(300ms);
    }
}

TEST_CASE("gold is bought after a question that says it is play money, raises the monthly VIP, and its gift can be had at once")
{
    TestScreen game;
    const std::int64_t gold = owned(objectCateID::GOLD);
    game.open("FirstPayLayer");
    game.tap("offer_123102/btn_spend");
    game.wait(1s);
    // Nothing may be booked while the question is still open; the next tap answers it.
    CHECK(owned(objectCateID::GOLD) == gold);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK(owned(objectCateID::GOLD) == gold + 500);
    // This one belongs to the window that follows the purchase, not to the question.
    game.tap("btn_sure");
    game.wait(500ms);
    game.back();  // what was in the package
    functionCommon::popToMain();
    game.open("MVIPController");
    CHECK(game.text("panel_head/lab_level").find('2') != std::string::npos);
    const std::int64_t hours = owned(46200);
    game.tap("btn_gift");
    game.wait(1s);
    CHECK(owned(46200) == hours + 2);
    // Once taken, the gift must not be on offer again.
    CHECK_FALSE(static_cast<engine::Button&>(game.find("btn_gift")).isEnabled());
}

TEST_CASE("switches of the settings are kept: sounds on the device, messages with the host")
{
    TestScreen game;
    game.open("NewSettingController");
    auto& player = playerMgr();
    CHECK(player.GetPushState(PushType::PushBuildFinish));
    // Finds a switch by the text beside it, in the language of the game. If no row has that text
    // nothing is tapped, and the check after it fails.
    const auto tapRow = [&](std::string_view text) {
        for (const auto& row : game.find("rows").children())
            if (const engine::Node* const label = row->find("lab_des"); label && label->shownText() == textOf(text))
                row->find("btn_switch")->tap();
        game.wait(500ms);
    };
    tapRow("setting_song_lab");
    CHECK_FALSE(functionCommon::isSoundOn());
    tapRow("push_build");
    CHECK_FALSE(player.GetPushState(PushType::PushBuildFinish));
    // Asks for the settings again, so that the next check doesn't merely see what the tap left in
    // memory.
    player.Refresh();
    player.GetPushData();
    game.wait(500ms);
    CHECK_FALSE(player.GetPushState(PushType::PushBuildFinish));
}

TEST_CASE("a portrait that is tapped is worn, a locked one names its achievement")
{
    TestScreen game;
    game.open("SetIconWindow");
    game.tap("row_3/icon");
    game.wait(500ms);
    // The count of ICON is the number of the portrait that is worn, not an amount.
    CHECK(owned(objectCateID::ICON) == 3);
    game.bringIntoView("row_7003");
    game.tap("row_7003/icon");
    game.wait(500ms);
    // Still 3: tapping the locked portrait must not put it on.
    CHECK(owned(objectCateID::ICON) == 3);
    CHECK(game.shows("icon_lock"));
}

TEST_CASE("whoever speaks for the first time chooses his names, and is asked once")
{
    TestScreen game;
    game.onHost([](Request& request) {
        // Sets the scene: the step of choosing names is open again, another player already has the
        // name Anna, and the player owns the item for renaming his city.
        request.db().run("DELETE FROM guide WHERE guide = ?", int{guideID::op_Rename});
        request.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?, 'anna', 1, 'Anna', 'Annas City')", request.player + 1);
        Goods{request}.change(SpecialItem::CITY_CHANGE_NAME, 1);
    });
    // The guide's state was changed behind the game's back, so it has to be fetched again before
    // the chat opens.
    guideMgr().Refresh();
    guideMgr().InitGuide();
    game.wait(1s);
    game.open("MainChatController");
    REQUIRE(game.shows("first_names"));
    game.type("name_player/field_name", "Aldric");
    game.tapAt({320, 1120});  // beside the window
    game.wait(500ms);
    // A tap beside the window must not close it, as the choice can't be put off that way.
    REQUIRE(game.shows("first_names"));
    // One name isn't enough: the city's is still missing.
    CHECK_FALSE(static_cast<engine::Button&>(game.find("btn_confirm")).isEnabled());
    game.type("name_city/field_name", "Aldric's Rest ");
    game.type("name_player/field_name", "Anna");  // who was quicker
    game.tap("btn_confirm");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(500ms);
    // Anna was refused but the city's name was accepted, so only the player's name is asked for
    // again.
    CHECK_FALSE(game.shows("name_city"));
    game.type("name_player/field_name", "Aldric");
    game.tap("btn_confirm");
    game.wait(1s);
    const auto& player = playerMgr();
    CHECK(player.GetName() == "Aldric");
    // The apostrophe and the space at the end of what was typed are gone from the name that is
    // kept.
    CHECK(otherMgr().getCityPoint(player.GetPlayerid())->name == "Aldrics Rest");
    functionCommon::popToMain();
    game.wait(500ms);
    game.open("MainChatController");
    CHECK_FALSE(game.shows("first_names"));
}

TEST_CASE("a gift code brings a letter, and a wrong one says so")
{
    TestScreen game;
    game.open("InvitationCodeController");
    game.type("field_code", "nonsense");  // which ends with the return key
    game.wait(1s);
    CHECK(game.tree().find(textOf("invitation_code_no_exist")) != std::string::npos);
    game.tap("btn_sure");
    game.wait(500ms);
    game.type("field_code", "welcome");
    game.wait(1s);
    CHECK(game.tree().find(textOf("invitation_code_success")) != std::string::npos);
    game.tap("btn_sure");

    // The handler takes the question and answers nothing, so the game has to give up by itself;
    // the long wait allows for that.
    game.host().answerInstead(CTS_ASK_SERVICE, [](Request&, CommandMessage&) {});  // an older host, which doesn't know the question
    game.type("field_code", "thanks");
    game.wait(20s);
    CHECK(game.tree().find(textOf("tip_unknow_error")) != std::string::npos);
    game.tap("btn_sure");

    Launcher::setSetting("invitation", "codes.test");  // a service elsewhere, which is silent
    // Stands in for the network with an empty reply, so the test reaches no real service.
    HttpCmd::useService([](const std::string&) { return HttpCmd::Reply{}; });
    game.type("field_code", "thanks");
    game.wait(1s);
    CHECK(game.tree().find(textOf("tip_unknow_error")) != std::string::npos);
    // The code stays in the field after a failure and needn't be typed again.
    CHECK(game.text("field_code") == "thanks");
    // Puts the setting back for whatever runs after this test in the same process.
    Launcher::setSetting("invitation", Launcher::setting("services", "127.0.0.1:18080"));
}

TEST_CASE("the forum learns who comes, signed by his own key")
{
    TestScreen game;
    // Without a forum in the settings there is no address at all.
    CHECK(forumAddress().empty());
    Launcher::setSetting("cipherKey", "k");
    Launcher::setSetting("forum", "forum.test");
    Launcher::setSetting("forumPassword", "424242");
    Launcher::setSetting("forumMail", "mail.test");
    const std::string address = forumAddress();
    // Cleared as soon as the address is built, before the REQUIRE below, which could end the test
    // early and leave the settings behind.
    Launcher::setSetting("forum", "");
    Launcher::setSetting("cipherKey", "");
    CHECK(address.starts_with("https://forum.test/upload/forum.php?act=regorlog&mobile=2&lang="));
    // 9 is the length of "&reqdata=", so data points at the first enciphered character, and sign
    // marks the end of that part.
    const std::size_t data = address.find("&reqdata=") + 9, sign = address.find("&sign=");
    REQUIRE(sign != std::string::npos);
    const auto& player = playerMgr();
    const std::string number = std::to_string(player.GetPlayerid());
    // Deciphering with the same key must give back the player's data. For player 5 it starts with
    // 5 and the forum password, and ends with a mail address made from 5 and then his name.
    const std::string who = deciphered(address.substr(data, sign - data), "k");
    CHECK(who.starts_with(number + ",424242,"));
    CHECK(who.ends_with(",mail_" + number + "@mail.test," + player.GetName()));
}

/*
 * Checks how news reaches the player: as a toast, as a sound or, while the game is hidden, through
 * the desktop. The host sends letters of a given kind, and the cases compare what the client makes
 * of them. Where SeenScreens is used it is created after TestScreen, so it takes over the toasts
 * and sounds from there on. Each helper waits long enough that one toast can't be mistaken for the
 * next. A DesktopPush lives on its case's stack, so it is unregistered before the case ends.
 */
#include "tests/game/TestScreen.h"
#include "tests/login/SeenScreens.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/platform/sdkmodule.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/mail/ExampleLetters.h"
#include "engine/Preferences.h"
#include "host/alliance/Alliances.h"
#include "host/mail/PostOffice.h"
#include "host/world/World.h"
#include "native/DesktopPush.h"

using namespace std::chrono_literals;

TEST_CASE("an attack is told through the desktop while nobody sees the game, if the player wishes to hear of it")
{
    TestScreen game;
    bool isHidden = false;
    std::string title;
    std::vector<std::string> told;
    // The first function says whether the game is hidden, the second receives the text. Both look
    // at this case's variables, so hiding the game is a matter of setting isHidden.
    DesktopPush push{[&] { return isHidden; }, [&](const std::string& text) { told.push_back(text); }};
    useNativePush(&push);
    const auto warn = [&] {
        game.onHost([](Request& request) { mail::send(request, request.player, MessageType::MAIL_EARLYWARN, {}); });
        game.wait(1s);
        // Read while the toast still stands. The five seconds after it let it go, so that the next
        // warning starts with a clear screen.
        title = game.shows("panel_toast") ? game.text("panel_toast/lab_title") : "";
        game.wait(5s);
    };
    warn();
    CHECK(told.empty());
    CHECK(title == "To arms!");
    isHidden = true;
    warn();
    REQUIRE(told.size() == 1);
    CHECK(told.front().find("Somebody attacks you") != std::string::npos);
    // With the wish withdrawn, both ways fall silent: the desktop gets no second text, and no
    // toast appears either.
    playerMgr().SetPushData(PushType::PushBeAttack, false);
    game.wait(1s);
    warn();
    CHECK(told.size() == 1);
    CHECK(title.empty());
    useNativePush(nullptr);
}

TEST_CASE("an attack on one's city and its end are heard, and not as letters")
{
    TestScreen game;
    SeenScreens screens;
    const auto write = [&](int kind, bool isHeld) {
        game.onHost([&](Request& request) {
            tutorial::Mail letter;
            // The player is the defender in this letter, and win tells whether his side won: true
            // brings the victory sound, false the one for a stormed city.
            letter.mutable_battleresult()->set_win(isHeld);
            letter.mutable_battleresult()->mutable_definfo()->set_id(request.player);
            mail::send(request, request.player, kind, letter);
        });
        game.wait(10s);
        // Hands over the sounds and leaves the list empty, so each call returns its own alone.
        return std::exchange(screens.sounds, {});
    };
    // The warning sounds its alarm twice within the ten seconds, and the sound for ordinary
    // letters must not be among these.
    CHECK(write(MessageType::MAIL_EARLYWARN, false) == std::vector<std::string>{"alarm", "alarm"});
    CHECK(write(MessageType::MAIL_BATTLE_RESULT, false) == std::vector<std::string>{"stormed"});
    CHECK(write(MessageType::MAIL_BATTLE_RESULT, true) == std::vector<std::string>{"victory"});
    CHECK(write(MessageType::MAIL_SYSTEM, true) == std::vector<std::string>{"mail"});
}

TEST_CASE("what others do to him is told at once, by name")
{
    TestScreen game;
    SeenScreens screens;
    const auto told = [&](int kind, const std::function<void(tutorial::Mail&, PlayerId)>& fill) {
        game.onHost([&](Request& request) {
            tutorial::Mail letter;
            fill(letter, request.player);
            mail::send(request, request.player, kind, letter);
        });
        game.wait(1s);
        const auto toasts = std::exchange(screens.toasts, {});
        // Anything but exactly one toast gives an empty one, so a missing or a doubled message
        // fails the comparison by name.
        return toasts.size() == 1 ? toasts.front() : Toast{};
    };
    const auto battle = [&](bool isHeld) {
        return told(MessageType::MAIL_BATTLE_RESULT, [=](tutorial::Mail& letter, PlayerId player) {
            // The battle is set at the player's own city, since both texts speak of his wall and
            // his city.
            letter.mutable_battleresult()->set_win(isHeld);
            letter.mutable_battleresult()->mutable_definfo()->set_id(player);
            *letter.mutable_battleresult()->mutable_pos() = otherMgr().getCityPoint(player)->point;
        });
    };
    CHECK(battle(true).name == "Your wall has held");
    CHECK(battle(false).name == "Your city was plundered");

    constexpr PlayerId stranger = people::playersOfServer + people::firstLord + 1;
    const Toast rally = told(MessageType::MAIL_ALLIANCE_DECLARE, [](tutorial::Mail& letter, PlayerId player) {
        letter.mutable_alliancedec()->set_atkplayerid(stranger);
        letter.mutable_alliancedec()->set_defplayerid(player);
    });
    CHECK(rally.type == InfoType::Alarm);
    CHECK(rally.name.ends_with("calls a rally against you"));
    CHECK(rally.screen == "MailNewController");  // the hall of war knows nothing of it without an alliance
    CHECK(told(MessageType::MAIL_ALLIANCE_EVENT_MSG, [](tutorial::Mail& letter, PlayerId) {
              letter.mutable_alliancemessage()->set_optype(OpType::opType_Dismiss_Alliance);
          }).name == "The alliance is dissolved");
    CHECK(told(MessageType::MAIL_HERO_FLEE, [](tutorial::Mail&, PlayerId) {}).name == "A hero escaped");
    CHECK(told(MessageType::MAIL_RANSOM, [](tutorial::Mail& letter, PlayerId) { letter.mutable_ransom()->set_status(1); }).name ==
          "The ransom was paid.");
    const Toast goods = told(MessageType::MAIL_ALLIANCE_HELP, [](tutorial::Mail& letter, PlayerId) {
        letter.mutable_earlywarn()->mutable_armydata()->set_playerid(stranger);
        letter.mutable_earlywarn()->mutable_armydata()->add_resource()->set_key(objectCateID::FOOD);
    });
    // The toast also carries the sender's id as its value, not the amount of goods.
    CHECK(goods.name == "Goods arrive");
    CHECK(goods.value == stranger);
}

TEST_CASE("a victory is told to whoever didn't see it on the map")
{
    TestScreen game;
    const auto isTold = [&] {
        game.onHost([](Request& request) {
            tutorial::Mail letter;
            // The player attacks and wins, at the place of his own city, so that the battle lies
            // where the map looks when he goes there.
            auto& battle = *letter.mutable_battleresult();
            battle.set_win(true);
            battle.mutable_atkinfo()->set_id(request.player);
            *battle.mutable_pos() = world::cityOf(request).point();
            mail::send(request, request.player, MessageType::MAIL_BATTLE_MONSTER, letter);
        });
        game.wait(2s);
        const bool isShown = game.shows("panel_toast");
        game.wait(10s);
        return isShown;
    };
    CHECK(isTold());
    // Leaves the city for the map, where the victory can be seen and needs no toast. With the mail
    // window over it the map is covered, so the toast comes again.
    game.tap("btn_home");
    game.wait(5s);
    CHECK_FALSE(isTold());
    game.open("MailNewController");
    CHECK(isTold());
}

TEST_CASE("a warning that waited isn't told any more once that army has fought")
{
    TestScreen game;
    SeenScreens screens;
    const auto write = [&](int kind, PlayerId attacker) {
        game.onHost([=](Request& request) {
            tutorial::Mail letter;
            // Each letter carries both parts, whatever its kind, so the same helper can write
            // warnings and battle reports about one attacker.
            letter.mutable_earlywarn()->mutable_armydata()->set_playerid(attacker);
            letter.mutable_battleresult()->mutable_atkinfo()->set_id(attacker);
            letter.mutable_battleresult()->mutable_definfo()->set_id(request.player);
            mail::send(request, request.player, kind, letter);
        });
        game.wait(1s);
    };
    constexpr PlayerId first = people::playersOfServer + people::firstLord + 1;
    // A battle from before the warning. It must not count against the warning that follows, even
    // though the attacker is the same.
    write(MessageType::MAIL_BATTLE_RESULT, first);
    screens.toasts.clear();
    write(MessageType::MAIL_EARLYWARN, first);
    REQUIRE(screens.toasts.size() == 1);
    // A copy, because the reports below may add toasts to the vector. It still has to notice when
    // its army has fought.
    const Toast warning = screens.toasts.front();
    // Another attacker's battle leaves the warning standing; only the report about the same one
    // ends it.
    write(MessageType::MAIL_BATTLE_RESULT, first + 1);
    CHECK_FALSE(warning.isOver());
    write(MessageType::MAIL_BATTLE_RESULT, first);
    CHECK(warning.isOver());
}

TEST_CASE("whoever comes back reads what has struck his city, each kind once")
{
    TestScreen game;
    // Two letters of one kind, which are to make a single toast between them.
    for (int i = 0; i < 2; ++i)
        game.onHost([](Request& request) { mail::send(request, request.player, MessageType::MAIL_TROOP_DEATH, *exampleLetters::fallen()); });
    game.wait(8s);  // he is there, and told of it
    // Plays a return without a new login: the mailbox is emptied and its first pages are asked for
    // again.
    const auto comeBack = [&] {
        mailMgr().Refresh();
        mailMgr().requestFirstPages();
        game.wait(3500ms);  // greetings come first
        return game.shows("panel_toast");
    };
    CHECK_FALSE(comeBack());  // he was there
    // Sets back the mark for what the player has already been told, so that both letters count as
    // having come in his absence.
    engine::preferences().set("lastmail" + std::to_string(playerMgr().GetPlayerid()), 0);
    game.open("MailNewController");
    // While the mail window is open he can read them there, so the toast holds back until he has
    // left it.
    CHECK_FALSE(comeBack());
    game.back();
    game.wait(3s);
    REQUIRE(game.shows("panel_toast"));
    CHECK(game.text("lab_desc") == "Soldiers have starved");
    // Lets the toast pass. That none comes afterwards shows that the second letter wasn't told
    // separately and that the mark has moved on.
    game.wait(2500ms);
    CHECK_FALSE(comeBack());
}

TEST_CASE("what friends wanted before a login is no news; what they want then is told")
{
    constexpr std::int64_t friends = people::playersOfServer + people::firstAlliance + 1;  // they take everybody
    TestScreen game;
    allianceBaseMgr().ApplyAlliance(friends);
    game.wait(2s);
    std::vector<std::string> told;
    // Says that the game is always hidden, so whatever is told must arrive in the list.
    DesktopPush push{[] { return true; }, [&](const std::string& text) { told.push_back(text); }};
    useNativePush(&push);
    auto& requests = goodsRequestMgr();
    // Begins as after a login, so the first answer below counts as what was there before.
    requests.Refresh();
    for (const std::size_t member : {0, 1}) {
        game.onHost([&](Request& request) {
            // Written straight into the table and open for another hour. The client learns of it
            // only by the request below.
            request.db().run("INSERT INTO goods_request (player, until, first, second) VALUES (?, ?, ?, 0)",
                             alliances::members(request.db(), friends).at(member), (request.now + 1h).count(), objectCateID::FOOD);
        });
        requests.AllianceResList();
        game.wait(3s);
        CHECK(requests.GetAllMemberResList().size() == member + 1);
        // The first round finds one request and tells nothing, the second finds two and tells one:
        // only the request that is new since the first answer is news.
        CHECK(told.size() == member);
    }
    useNativePush(nullptr);
}

TEST_CASE("a minimised game tells the desktop all that it should, however many midnights pass")
{
    TestScreen game;
    DesktopPush push{[] { return true; }, [](const std::string&) {}};
    useNativePush(&push);
    // Looks at what is planned for later, not at what has been shown, which is why the push may
    // drop its texts.
    const auto reminders = [&] { return push.scheduled(playerMgr().GetPlayerid(), "threeday").size(); };
    sdkmodule::initPushData();
    sdkmodule::enterBackgroundCallBack();
    for (int midnight = 1; midnight <= 3; ++midnight) {
        gViewEvent.dispatchEvent(event_new_day{});
        game.wait(10s);
        // Each midnight plans the reminder anew. It has to replace the old one, so the number
        // stays at 1 and doesn't climb to 3.
        CHECK(reminders() == 1);
    }
    sdkmodule::enterForegroundCallBack();
    // Back in the game the player needs no reminder, so the planned one is withdrawn.
    CHECK(reminders() == 0);

    global.gameStatus = gameStatusEnum::EnterLogin;
    sdkmodule::initPushData();
    CHECK(reminders() == 0);  // there is no city to tell of
    useNativePush(nullptr);
}

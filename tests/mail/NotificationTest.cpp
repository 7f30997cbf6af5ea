#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/player/PlayerMgr.h"
#include "host/mail/PostOffice.h"
#include "native/DesktopPush.h"

using namespace std::chrono_literals;

TEST_CASE("an attack is told through the desktop while nobody sees the game, if the player wishes to hear of it")
{
    TestScreen game;
    bool isHidden = false;
    std::vector<std::string> told;
    DesktopPush push{[&] { return isHidden; }, [&](const std::string& text) { told.push_back(text); }};
    useNativePush(&push);
    const auto warn = [&] {
        game.onHost([](Request& request) { mail::send(request, request.player, MessageType::MAIL_EARLYWARN, {}); });
        game.wait(3s);
    };
    warn();
    CHECK(told.empty());
    isHidden = true;
    warn();
    REQUIRE(told.size() == 1);
    CHECK(told.front().find("Somebody attacks you") != std::string::npos);
    playerMgr().SetPushData(PushType::PushBeAttack, false);
    game.wait(1s);
    warn();
    CHECK(told.size() == 1);
    useNativePush(nullptr);
}

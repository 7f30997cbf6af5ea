#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "host/alliance/Alliances.h"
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

TEST_CASE("what friends wanted before a login is no news; what they want then is told")
{
    constexpr std::int64_t friends = people::playersOfServer + people::firstAlliance + 1;  // they take everybody
    TestScreen game;
    allianceBaseMgr().ApplyAlliance(friends);
    game.wait(2s);
    std::vector<std::string> told;
    DesktopPush push{[] { return true; }, [&](const std::string& text) { told.push_back(text); }};
    useNativePush(&push);
    auto& requests = goodsRequestMgr();
    requests.Refresh();
    for (const std::size_t member : {0, 1}) {
        game.onHost([&](Request& request) {
            request.db().run("INSERT INTO goods_request (player, until, first, second) VALUES (?, ?, ?, 0)",
                             alliances::members(request.db(), friends).at(member), (request.now + 1h).count(), objectCateID::FOOD);
        });
        requests.AllianceResList();
        game.wait(3s);
        CHECK(requests.GetAllMemberResList().size() == member + 1);
        CHECK(told.size() == member);
    }
    useNativePush(nullptr);
}

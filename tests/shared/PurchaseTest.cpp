/*
 * Follows receipts from the shop's report to the host's web service and counts the gold they
 * bring. Each address that the game asks for is turned into a direct call of the test host, so the
 * gold is really booked there while the test decides which answers get back.
 */
#include "app/component/global.h"
#include "app/constant/objectCateID.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/platform/sdkmodule.h"
#include "launcher/Launcher.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("a receipt goes to the services of the entered server until it is known there, and brings its gold once")
{
    TestGame game;
    sdkmodule::listen();
    game.host().cipherKey = "between us";
    Launcher::setSetting("cipherKey", "between us");
    auto& servers = serverMgr();
    servers.ReqServerList("anna");
    game.advance(1s);
    servers.SetCurrentServerID(1);
    servers.WriteDefaultServer();
    CHECK(global.DN == "127.0.0.1");

    const auto gold = [] { return playerMgr().GetGoodsCount(objectCateID::GOLD); };
    const auto before = gold();
    const auto toHost = [&](const std::string& address) {
        // The search begins behind the double slash, so the server's part is cut off and the path
        // with its query is left.
        const WebReply reply = answerWeb(game.host(), address.substr(address.find('/', address.find("//") + 2)));
        return HttpCmd::Reply{reply.status, reply.body};
    };
    // The first answer gets lost on its way back.
    HttpCmd::useService([&](const std::string& address) {
        // The host books the receipt, but the game sees status 0 and has to send it again.
        toHost(address);
        return HttpCmd::Reply{0, {}};
    });
    sdkmodule::rechargeSuccess("realm.gold.2", "f00d", 123102, 4.99, "");
    game.advance(1s);
    CHECK(gold() == before + 500);
    int sent = 0;
    HttpCmd::useService([&](const std::string& address) {
        ++sent;
        return toHost(address);
    });
    game.advance(2min);
    // One repetition settles it: the host knows the receipt by now, so the gold stays at 500 above
    // the start.
    CHECK(sent == 1);
    CHECK(gold() == before + 500);

    // One that is refused is given up, and keeps nobody else waiting.
    sent = 0;
    sdkmodule::rechargeSuccess("realm.gold.2", "bad", 999999, 4.99, "");
    sdkmodule::rechargeSuccess("realm.gold.2", "beef", 123102, 4.99, "");
    game.advance(2min);
    // Two receipts may take three requests at most, so the refused one can't be tried over and
    // over.
    CHECK(sent <= 3);
    CHECK(gold() == before + 1000);
    Launcher::setSetting("cipherKey", "");
    sdkmodule::forget();
}

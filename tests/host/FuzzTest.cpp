#include "TestHost.h"

#include "app/constant/objectCateID.h"
#include "engine/base/Errors.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "tests/game/Nonsense.h"

#include <doctest/doctest.h>
#include <google/protobuf/stubs/logging.h>

TEST_CASE("no request, however odd, breaks the host or makes something out of nothing")
{
    Nonsense nonsense;
    TestHost host;
    host.host->limits() = NetServer::Limits::none();  // or it would be they that are tried
    std::vector<std::string> faults;
    engine::setErrorHandler([&](const std::string& what) { faults.push_back(what); });
    TestPlayer player{host, "anna"};
    REQUIRE(player.login() == 0);
    host.host->perform(player.id, [](Request& request) { Goods{request}.change(objectCateID::GOLD, 1e9); });

    std::vector<std::pair<std::pair<int, int>, const Handler*>> handlers;
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers)
            handlers.emplace_back(key, &handler);
    google::protobuf::DynamicMessageFactory factory;
    const google::protobuf::LogSilencer quiet;

    const auto begin = std::chrono::steady_clock::now();
    int sent = 0;
    while (std::chrono::steady_clock::now() - begin < timeToSpend() && faults.empty()) {
        for (int i = 0; i < 50; ++i, ++sent) {
            const auto& [key, handler] = handlers[nonsense.below(static_cast<unsigned>(handlers.size()))];
            CommandMessage message{key.first, key.second};
            if (handler->record) {
                const std::unique_ptr<google::protobuf::Message> record{factory.GetPrototype(handler->record)->New()};
                nonsense.fill(*record);
                message.WriteBinary(nonsense.below(5) == 0 ? nonsense.spoil(record->SerializeAsString()) : record->SerializeAsString());
            } else if (nonsense.below(2)) {
                message.setBody(nonsense.text());
            }
            player.net().sendCmdP(message);
        }
        host.turn(std::chrono::seconds{nonsense.below(600)});
        player.listen();
        player.heard.clear();
        // An absence of minutes breaks the line; whoever has been away logs in again.
        if (player.net().getState() != SOCKETCONNECTED)
            REQUIRE(player.login() == 0);
    }
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    MESSAGE(sent << " requests, " << static_cast<int>(sent / seconds) << " a second");
    for (const std::string& fault : faults)
        FAIL_CHECK(fault);
    host.host->perform(player.id, [](Request& request) {
        auto row = request.db().query("SELECT count(*) FROM item WHERE player = ? AND count < 0", request.player);
        REQUIRE(row.step());
        CHECK(row.get<int>(0) == 0);
    });
}

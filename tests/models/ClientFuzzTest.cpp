/*
 * Throws random messages at the client's command handlers for as long as timeToSpend allows, then
 * checks that a fresh login still works. Each round sends the start requests again, fetches the
 * handlers, dispatches 200 messages built by nonsenseBody and lets some virtual time pass. An
 * exception counts as a refusal, whereas a crash would end the test.
 */
#include "app/constant/objectCateID.h"
#include "app/models/base/Svrconn.h"
#include "app/models/main/StartRequests.h"
#include "engine/base/Log.h"
#include "tests/game/Nonsense.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>
#include <google/protobuf/stubs/logging.h>

using namespace std::chrono_literals;

namespace {

std::string nonsenseBody(Nonsense& nonsense, const CommandHandler& handler)
{
    // Prototypes belong to the factory that made them, so it has to outlive the records; being
    // static, it also builds each type once.
    static google::protobuf::DynamicMessageFactory factory;
    if (!handler.record)
        return nonsense.text();
    const std::unique_ptr<google::protobuf::Message> record{factory.GetPrototype(handler.record)->New()};
    nonsense.fill(*record);
    // The partial form doesn't insist on required fields, which the nonsense may have left out.
    const std::string bytes = record->SerializePartialAsString();
    return nonsense.below(5) == 0 ? nonsense.spoil(bytes) : bytes;
}

} // namespace

TEST_CASE("no message of a host, however odd, breaks the client")
{
    TestGame game;
    auto& svrconn = gModuleMgr.getObject<Svrconn>();
    std::vector<std::shared_ptr<const CommandHandler>> handlers;
    Nonsense nonsense;
    const google::protobuf::LogSilencer quiet;
    engine::setLogLevel(engine::LogLevel::Error);

    const auto begin = std::chrono::steady_clock::now();
    int sent = 0;
    int refused = 0;
    while (std::chrono::steady_clock::now() - begin < timeToSpend()) {
        // Each question hears one answer, so they are asked again.
        for (int step = StartStep::Always; step <= StartStep::Last; ++step)
            StartRequest::sendAll(step);
        // Fetched anew each round. The shared pointers keep a handler alive through its own
        // dispatch, even if that dispatch unregisters it.
        handlers = svrconn.commands();
        for (int i = 0; i < 200; ++i, ++sent) {
            const CommandHandler& handler = *handlers[nonsense.below(static_cast<unsigned>(handlers.size()))];
            CommandMessage message{handler.cmd, handler.action};
            message.WriteBinary(nonsenseBody(nonsense, handler));
            try {
                svrconn.dispatchcmd(message);
            } catch (const std::exception&) {
                ++refused;
            }
        }
        game.advance(std::chrono::seconds{nonsense.below(20)});
    }
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    engine::setLogLevel(engine::LogLevel::Info);
    MESSAGE(sent << " messages, " << refused << " of them refused, to " << handlers.size() << " handlers, " << static_cast<int>(sent / seconds)
                 << " a second");

    // Whatever they left behind, the next login starts afresh.
    gModuleMgr.getObject<GameTop>().ShutDown();
    game.advance(1min);
    game.login();
    CHECK(playerMgr().GetGoodsCount(objectCateID::GOLD) > 0);
}

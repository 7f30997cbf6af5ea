/*
 * Bombards a host with odd requests for a limited time and fails when the engine reports an error.
 * The first test goes through a player's connection, the other two hand messages straight to
 * orders::give inside a kingdom of five players. All draw their targets from allHandlers() and
 * their contents from Nonsense, and the installed error handler gathers what goes wrong in a local
 * list that the loops look at. A run without a fault ends with a query that no item count has
 * fallen below zero.
 */
#include "Odd.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Errors.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "tests/game/Nonsense.h"

#include <doctest/doctest.h>
#include <google/protobuf/stubs/logging.h>
#include <google/protobuf/text_format.h>

#include <fstream>

namespace {

// The pointers lead into the features' own answers, so the list is good only while those stay as
// they are.
std::vector<std::pair<std::pair<int, int>, const Handler*>> allHandlers()
{
    std::vector<std::pair<std::pair<int, int>, const Handler*>> handlers;
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers)
            handlers.emplace_back(key, &handler);
    return handlers;
}

// If it ends the program, only a file can tell what it was: REALM_FUZZ_LAST=FILE
void remember(const std::string& request)
{
    // The stream is opened anew for each request, which empties the file, and closed at the end of
    // the statement. So the file holds one request, written out before that request is carried
    // out.
    if (const char* const file = std::getenv("REALM_FUZZ_LAST"))
        std::ofstream{file} << request << '\n';
}

}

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

    const auto handlers = allHandlers();
    // The prototypes belong to the factory, so it has to outlive the messages made from them.
    google::protobuf::DynamicMessageFactory factory;
    const google::protobuf::LogSilencer quiet;

    const auto begin = std::chrono::steady_clock::now();
    int sent = 0;
    // Clock and faults are looked at only between batches of 50, so several faults may have
    // gathered by the time the loop ends.
    while (std::chrono::steady_clock::now() - begin < timeToSpend() && faults.empty()) {
        for (int i = 0; i < 50; ++i, ++sent) {
            const auto& [key, handler] = handlers[nonsense.below(static_cast<unsigned>(handlers.size()))];
            CommandMessage message{key.first, key.second};
            // Handlers without a record get a text as body half of the time and otherwise no body
            // at all.
            if (handler->record) {
                const std::unique_ptr<google::protobuf::Message> record{factory.GetPrototype(handler->record)->New()};
                nonsense.fill(*record);
                // One record in five is spoiled after it was serialized, so the host also meets
                // bytes that no longer need to parse.
                message.WriteBinary(nonsense.below(5) == 0 ? nonsense.spoil(record->SerializeAsString()) : record->SerializeAsString());
            } else if (nonsense.below(2)) {
                message.setBody(nonsense.text());
            }
            player.net().sendCmdP(message);
        }
        host.turn(std::chrono::seconds{nonsense.below(600)});
        player.listen();
        // What was heard is not examined here, and would only pile up over thousands of requests.
        player.heard.clear();
        // An absence of minutes breaks the line; whoever has been away logs in again.
        if (player.net().getState() != SOCKETCONNECTED)
            REQUIRE(player.login() == 0);
    }
    const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    MESSAGE(sent << " requests, " << static_cast<int>(sent / seconds) << " a second");
    // FAIL_CHECK goes on after a failure, so each fault gathered is reported and the database is
    // still asked afterwards.
    for (const std::string& fault : faults)
        FAIL_CHECK(fault);
    host.host->perform(player.id, [](Request& request) {
        auto row = request.db().query("SELECT count(*) FROM item WHERE player = ? AND count < 0", request.player);
        REQUIRE(row.step());
        CHECK(row.get<int>(0) == 0);
    });
}

TEST_CASE("whatever players ask of each other, everybody is in one place and nothing is used that isn't there")
{
    Nonsense nonsense;
    TestKingdom kingdom{5};
    kingdom.ally();
    std::vector<std::string> faults;
    engine::setErrorHandler([&](const std::string& what) { faults.push_back(what); });
    nonsense.known = {1, 2, 3, spearman, 80002, 100, 10000, 10003, objectCateID::FOOD, objectCateID::WOOD, objectCateID::GOLD};
    for (const PlayerId player : kingdom.players) {
        const Tile city = kingdom.city(player);
        nonsense.known.insert(nonsense.known.end(), {player, player, city.x, city.y});
        kingdom.on(player, [](Request& request) { Goods{request}.change(objectCateID::GOLD, 1e6); });
    }
    auto handlers = allHandlers();
    // The loop below asks the factory for a prototype without looking whether there is a record,
    // so handlers without one have to go first.
    std::erase_if(handlers, [](const auto& entry) { return !entry.second->record; });
    google::protobuf::DynamicMessageFactory factory;
    const google::protobuf::LogSilencer quiet;

    const auto begin = std::chrono::steady_clock::now();
    while (std::chrono::steady_clock::now() - begin < timeToSpend()) {
        for (int i = 0; i < 50; ++i) {
            const auto& [key, handler] = handlers[nonsense.below(static_cast<unsigned>(handlers.size()))];
            const std::unique_ptr<google::protobuf::Message> wish{factory.GetPrototype(handler->record)->New()};
            nonsense.fill(*wish);
            CommandMessage message{key.first, key.second};
            message.WriteBinary(wish->SerializeAsString());
            // Given directly, the order has been carried out when the call returns, so a fault can
            // be blamed on this very message.
            kingdom.on(kingdom.players[nonsense.below(5)], [&](Request& request) { orders::give(request, message); });
            if (!faults.empty())
                FAIL(faults.front(), " after ", key.second, ": ", wish->ShortDebugString());
        }
        kingdom.turn(std::chrono::seconds{nonsense.below(300)});
        if (!faults.empty())
            FAIL(faults.front());
    }
    checkWorld(kingdom);
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM item WHERE count < 0") == 0);
}

TEST_CASE("nor does anybody break the host who owns some of everything, and asks nearly what a game asks")
{
    Nonsense nonsense;
    TestKingdom kingdom{5};
    enrich(kingdom);
    std::vector<std::string> faults;
    engine::setErrorHandler([&](const std::string& what) { faults.push_back(what); });
    WorldNumbers numbers;
    // Nonsense is handed a reference into numbers, which therefore has to live as long as nonsense
    // asks for fields.
    nonsense.meant = [&](const std::string& field) -> const std::vector<std::int64_t>& { return numbers.of(field); };
    auto handlers = allHandlers();
    const std::map<std::pair<int, int>, const Handler*> byKey(handlers.begin(), handlers.end());
    const auto real = realRequests();
    google::protobuf::DynamicMessageFactory factory;
    const google::protobuf::LogSilencer quiet;

    std::string last;
    std::set<std::pair<int, int>> succeeded;
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; std::chrono::steady_clock::now() - begin < timeToSpend(); ++i) {
        // Round 0 reads too, so the numbers are there before the first request. Whatever comes
        // into being later stays unknown for up to 999 rounds.
        if (i % 1000 == 0) {
            numbers.read(kingdom.host->db());
            nonsense.pairs = numbers.pairs;
        }
        const RealRequest& sample = real[nonsense.below(static_cast<unsigned>(real.size()))];
        std::pair key{sample.group, sample.question};
        // Two rounds in three start from a real request, provided that a handler answers its key;
        // otherwise the key is drawn anew from the handlers. Either way byKey.at() below finds it.
        const bool isReal = nonsense.below(3) != 0 && byKey.contains(key);
        if (!isReal)
            key = handlers[nonsense.below(static_cast<unsigned>(handlers.size()))].first;
        CommandMessage message{key.first, key.second};
        if (const Handler& handler = *byKey.at(key); handler.record) {
            const std::unique_ptr<google::protobuf::Message> wish{factory.GetPrototype(handler.record)->New()};
            if (isReal) {
                // The real record is read from its text form and then changed, so it stays near to
                // something sensible.
                google::protobuf::TextFormat::ParseFromString(sample.record, wish.get());
                nonsense.change(*wish);
            } else {
                nonsense.fill(*wish);
            }
            last = std::to_string(key.second) + ": " + wish->ShortDebugString();
            message.WriteBinary(wish->SerializeAsString());
        } else {
            last = std::to_string(key.second);
        }
        remember(last);
        kingdom.on(kingdom.players[nonsense.below(5)], [&](Request& request) {
            if (orders::give(request, message) == ErrDefine::Err_None)
                succeeded.insert(key);
        });
        // Every fiftieth round lets time pass: mostly less than five minutes, but one time in
        // twenty up to 100,000 seconds, nearly 28 hours.
        if (i % 50 == 0)
            kingdom.turn(std::chrono::seconds{nonsense.below(nonsense.below(20) == 0 ? 100'000 : 300)});
        if (!faults.empty())
            FAIL(faults.front(), " after ", last);
    }
    // This is only told, not checked: few successes mean that most requests were turned away
    // early.
    MESSAGE(succeeded.size() << " of " << handlers.size() << " kinds succeed now and then");
    checkWorld(kingdom);
    CHECK(number(kingdom.host->db(), "SELECT count(*) FROM item WHERE count < 0") == 0);
}

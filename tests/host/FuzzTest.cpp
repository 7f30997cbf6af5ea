#include "TestHost.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/itemID.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Errors.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <doctest/doctest.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/stubs/logging.h>

#include <chrono>
#include <cstdlib>
#include <limits>
#include <random>

using google::protobuf::FieldDescriptor;

namespace {

// Messages that look nearly right: real records, filled with values that are real now and then.
class Nonsense {
public:
    explicit Nonsense(unsigned seed) : random_(seed) {}

    unsigned below(unsigned end) { return random_() % end; }

    std::int64_t number()
    {
        switch (below(8)) {
        case 0: return std::numeric_limits<std::int64_t>::min();
        case 1: return std::numeric_limits<std::int64_t>::max();
        case 2: return -1;
        case 3: return BuildLT::GetBuildIDList()[below(static_cast<unsigned>(BuildLT::GetBuildIDList().size()))];
        case 4: return itemID[below(static_cast<unsigned>(itemID.size()))].ids.first;
        case 5: return 1001 + below(1100);
        default: return below(8);
        }
    }

    std::string text()
    {
        std::string text(below(50) == 0 ? below(5000) : below(12), ' ');
        for (char& letter : text)
            letter = static_cast<char>(below(3) == 0 ? random_() : 'a' + below(26));
        return text;
    }

    void fill(google::protobuf::Message& message, int depth = 0)
    {
        const auto* reflection = message.GetReflection();
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
            const FieldDescriptor* field = message.GetDescriptor()->field(i);
            if (below(3) == 0)
                continue;
            for (unsigned n = field->is_repeated() ? below(depth == 0 && below(200) == 0 ? 300 : 3) : 1; n > 0; --n)
                fillField(message, *reflection, field, depth);
        }
    }

    std::string spoil(std::string bytes)
    {
        for (unsigned n = below(4); n > 0 && !bytes.empty(); --n)
            bytes[below(static_cast<unsigned>(bytes.size()))] = static_cast<char>(random_());
        if (below(10) == 0)
            bytes.resize(below(static_cast<unsigned>(bytes.size()) + 1));
        return bytes;
    }

private:
    void fillField(google::protobuf::Message& message, const google::protobuf::Reflection& reflection, const FieldDescriptor* field,
                   int depth)
    {
        const bool many = field->is_repeated();
        const auto small = static_cast<std::int32_t>(number());
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            return many ? reflection.AddInt32(&message, field, small) : reflection.SetInt32(&message, field, small);
        case FieldDescriptor::CPPTYPE_INT64:
            return many ? reflection.AddInt64(&message, field, number()) : reflection.SetInt64(&message, field, number());
        case FieldDescriptor::CPPTYPE_DOUBLE: {
            const double value = below(5) == 0 ? std::numeric_limits<double>::quiet_NaN() : static_cast<double>(number()) / 3;
            return many ? reflection.AddDouble(&message, field, value) : reflection.SetDouble(&message, field, value);
        }
        case FieldDescriptor::CPPTYPE_BOOL:
            return many ? reflection.AddBool(&message, field, below(2)) : reflection.SetBool(&message, field, below(2));
        case FieldDescriptor::CPPTYPE_STRING:
            return many ? reflection.AddString(&message, field, text()) : reflection.SetString(&message, field, text());
        case FieldDescriptor::CPPTYPE_MESSAGE:
            if (depth < 3)
                fill(*(many ? reflection.AddMessage(&message, field) : reflection.MutableMessage(&message, field)), depth + 1);
            return;
        default: return;
        }
    }

    std::mt19937 random_;
};

std::chrono::milliseconds timeToSpend()
{
    const char* seconds = std::getenv("REALM_FUZZ_SECONDS");
    return std::chrono::milliseconds{seconds ? 1000 * std::atoi(seconds) : 300};
}

} // namespace

TEST_CASE("no request, however odd, breaks the host or makes something out of nothing")
{
    std::vector<std::string> faults;
    engine::setErrorHandler([&](const std::string& what) { faults.push_back(what); });
    const char* seed = std::getenv("REALM_FUZZ_SEED");
    Nonsense nonsense{seed ? static_cast<unsigned>(std::atoi(seed)) : 1u};

    TestHost host;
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
    engine::setErrorHandler({});
}

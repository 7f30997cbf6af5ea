#include "TestCity.h"

#include "host/web/SignedQuery.h"
#include "net/Customer.h"

TEST_CASE("only who holds the account's key may ask for what is the player's")
{
    TestCity city;
    const std::string data = std::to_string(city.player.id) + "|GIFT7";
    const auto ask = [&](const AccountKey& key, const std::string& said) {
        return readSigned(*city.host, {{"data", said}, {"sign", key.prove(customerName("anna"), data)}}, "|", 0);
    };
    const auto question = ask(city.player.key, data);
    REQUIRE(question);
    CHECK(question->player == city.player.id);
    CHECK(question->parts.at(1) == "GIFT7");
    CHECK_FALSE(ask(AccountKey::make(), data));
    CHECK_FALSE(ask(city.player.key, std::to_string(city.player.id) + "|GIFT8"));
    CHECK_FALSE(readSigned(*city.host, {{"data", data}}, "|", 0));
    // What a foreign host had signed at a login is no question to a service.
    CHECK_FALSE(readSigned(*city.host, {{"data", data}, {"sign", city.player.key.prove("anna", data)}}, "|", 0));
}

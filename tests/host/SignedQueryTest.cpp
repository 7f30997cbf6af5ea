/*
 * Signs one question for a service with the player's key and shows that it is read back whole,
 * while a change to its data, service, time or signature, or too long a wait, gets nothing.
 */
#include "TestCity.h"

#include "host/web/SignedQuery.h"
#include "net/Customer.h"

TEST_CASE("only who holds the account's key may ask for what is the player's, of one service and for some minutes")
{
    TestCity city;
    const std::string data = std::to_string(city.player.id) + "|GIFT7";
    WebQuery signedOne = signedQuery(city, city.player.key, "anna", "/gifts", data);
    // signedQuery leaves the service out of the fields, though the signature covers it, so it is
    // added by hand.
    signedOne["service"] = "/gifts";
    const std::string now = signedOne["time"];
    // Each call changes one field in a fresh copy; without a field name the query stays as signed.
    const auto ask = [&](const char* field = "", const std::string& value = "") {
        WebQuery query = signedOne;
        if (*field)
            query[field] = value;
        return readSigned(*city.host, query, "|", 0);
    };
    const auto question = ask();
    REQUIRE(question);
    CHECK(question->player == city.player.id);
    CHECK(question->parts.at(1) == "GIFT7");
    CHECK_FALSE(ask("data", std::to_string(city.player.id) + "|GIFT8"));
    CHECK_FALSE(ask("service", "/others"));
    CHECK_FALSE(ask("time", std::to_string(std::stoll(now) + 1)));
    CHECK_FALSE(ask("sign"));
    CHECK_FALSE(ask("sign", AccountKey::make().prove(customerName("anna"), customerText("/gifts", now, data))));
    // What a foreign host had signed at a login is no question to a service.
    CHECK_FALSE(ask("sign", city.player.key.prove("anna", customerText("/gifts", now, data))));
    city.pass(std::chrono::minutes{20});
    CHECK_FALSE(ask());
}

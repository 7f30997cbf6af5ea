#pragma once

#include "TestHost.h"

#include "host/core/Goods.h"

#include <doctest/doctest.h>

// A player in a city, and the world behind it.
struct TestCity : TestHost {
    explicit TestCity(FirstCity first = FirstCity::Grown)
    {
        host->firstCity = first;
        REQUIRE(player.login() == 0);
    }

    // Runs `question` on the host, for what it finds out or does there.
    template <class Question>
    auto ask(Question&& question, PlayerId who = 0)
    {
        decltype(question(std::declval<Request&>())) answer{};
        host->perform(who ? who : player.id, [&](Request& request) { answer = question(request); });
        return answer;
    }
    double owned(int object, PlayerId who = 0)
    {
        return ask([&](Request& request) { return Goods{request}.ownedCount(object); }, who);
    }
    void give(int object, double count)
    {
        host->perform(player.id, [&](Request& request) { Goods{request}.change(object, count); });
    }

    TestPlayer player{*this, "anna"};
};

#pragma once

#include "TestHost.h"

// A player in a city, and the world behind it.
struct TestCity : TestHost {
    explicit TestCity(FirstCity first = FirstCity::Grown)
    {
        host->firstCity = first;
        REQUIRE(player.login() == 0);
    }

    // Without another player it is about this one.
    using TestHost::ask, TestHost::owned;
    template <class Question>
    auto ask(Question&& question)
    {
        return ask(player.id, question);
    }
    double owned(int object) { return owned(player.id, object); }
    void give(int object, double count)
    {
        host->perform(player.id, [&](Request& request) { Goods{request}.change(object, count); });
    }

    TestPlayer player{*this, "anna"};
};

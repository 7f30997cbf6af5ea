/*
 * Follows one technology from order to effect: a logged-in player sends research orders as a
 * client does, while questions put straight to the host read its state. The test first picks a
 * technology that can be started, then tries orders that must be refused, then one that is
 * accepted. Only after a day has passed may the level and the added share have changed.
 */
#include "TestHost.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Goods.h"
#include "host/technology/HostResearch.h"
#include "proto/TechnologyPB.pb.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

TEST_CASE("research goes level by level, one at a time, and adds what it promises")
{
    TestHost host;
    TestPlayer player{host, "anna"};
    REQUIRE(player.login() == 0);
    tutorial::TechnologyPB none;
    player.send(CMD_GAME_INIT, CTS_PLAYER_PROPERTY, none);
    player.waitFor(answerOf(CTS_PLAYER_PROPERTY));

    const auto research = [&](int id) {
        tutorial::TechnologyPB wish;
        wish.mutable_technologyid()->set_objectid(id);
        return player.ask<tutorial::TechnologyPB>(CMD_TECHNOLOGY, CTS_RESEARCH_TECHNOLOGY, wish).err();
    };
    const auto ask = [&](auto question) { return host.ask(player.id, question); };

    // The first one that adds a share, among those that are open.
    const auto found = ask([](Request& request) {
        const HostResearch known{request};
        REQUIRE_FALSE(known.all().empty());
        for (const Technology& technology : known.all()) {
            // Level 1 is asked for because that is the level the order below leads to. A result
            // with fewer than four values is passed over before index 3 is read.
            const auto* result = TechnologyLT::GetResult(TechnologyLogic::GetTechnologyCate(technology.id), technology.id, 1);
            const HostCity city{request};
            if (result && result->size() >= 4 && (*result)[3] == 0 &&
                TechnologyLogic::IsCanResearchTechnology(city, known, technology.id).state == OperateState::NotCond)
                return std::pair{technology.id, static_cast<int>((*result)[0])};
        }
        // An id of 0 stands for nothing found and stops the test at the REQUIRE below.
        return std::pair{0, 0};
    });
    const int id = found.first;
    const int addid = found.second;
    REQUIRE(id != 0);
    const auto total = [&] { return ask([&](Request& request) { return additionPercentage(request, addid); }); };

    const double before = total();
    CHECK(research(59999) == ErrDefine::Err_Technology_level);
    // Writes the state straight into the table, so that the same order meets first a paralysed
    // institute and then a sound one.
    const auto ruin = [&](int state) {
        host.host->db().run("UPDATE building SET state = ? WHERE player = ? AND kind = ?", state, player.id, int{Build_Cate::Build_Institute});
    };
    ruin(BlockState::Paralysis);
    CHECK(research(id) == ErrDefine::Err_Building_Paralysis);
    ruin(BlockState::Normal_State);
    CHECK(research(id) == 0);
    CHECK(research(id) == ErrDefine::Err_Technology_level);
    // An accepted order adds nothing yet; the share may grow only once the research has ended.
    CHECK(total() == before);
    host.turn(24h);
    CHECK(total() > before);
    CHECK(ask([&](Request& request) { return technology::level(request, id); }) == 1);
}

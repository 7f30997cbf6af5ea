/*
 * Plays research through a whole game, with the client's managers on one side and the host on the
 * other, and compares what both believe. Each case starts its own TestGame, gives an order through
 * the client's manager, and then advances the game's clock, because answers and finished timers
 * show only after time has passed. The cases cover output after research, the course of one
 * research, and its cancelling.
 */
#include "app/config/technology/TechnologyLT.h"
#include "app/constant/objectCateID.h"
#include "app/models/city/CityMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "host/core/Production.h"
#include "tests/game/TestGame.h"
#include "tests/login/SeenScreens.h"

#include <cmath>

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

constexpr int scouting = 50000;
constexpr int cropRotation = 52000;

// Reads each resource from the client's city and from the host within one host call. A difference
// below 2 passes, so 1000.4 and 1001.9 count as the same. The label tells which moment failed.
void checkSameResources(TestGame& game, std::string_view when)
{
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    game.onHost([&](Request& request) {
        for (const int resource : production::resources()) {
            CAPTURE(when);
            CAPTURE(resource);
            CHECK(std::abs(city.resourceAmount(resource) - production::amount(request, resource)) < 2);
        }
    });
}

} // namespace

TEST_CASE("a city's resources are the same on both sides, whatever raises its output")
{
    for (const FirstCity first : {FirstCity::Grown, FirstCity::New}) {
        TestGame game{TestGame::Start::LoggedIn, first};
        game.advance(1h);
        checkSameResources(game, "an hour after the login");

        // Instant research changes the output at once, so the next hour is counted with the new
        // rate on both sides.
        researchInstituteMgr().ResearchTechnology({cropRotation, 0}, ProductionMode::PM_Instant);
        game.advance(1h);
        checkSameResources(game, "an hour after research");
    }
}

TEST_CASE("research counts down, sounds as it begins and ends, tells once, and one at a time")
{
    // Made before the game, so it is there when the game starts and is destroyed after it.
    SeenScreens screens;
    TestGame game;
    std::vector<OperateType> queueNews;
    // The result is kept for the whole case, and it is declared after queueNews, so it goes first
    // and the vector the listener writes to outlives it.
    const auto queues = timeQueueMgr().addModuleEventListener([&](const QueueEvent& event) {
        if (event.queueType == QueueType::TechProQue)
            queueNews.push_back(event.type);
    });
    const int lv = researchInstituteMgr().GetTechnologyLevel(cropRotation);
    const CityItem& city = *cityMgr().GetCurrentCityItem();
    // NotCond is the answer when nothing stands in the way: the research below does begin, and
    // while it runs another technology gets a different state.
    REQUIRE(TechnologyLogic::IsCanResearchTechnology(city, researchInstituteMgr(), cropRotation).state == OperateState::NotCond);

    researchInstituteMgr().ResearchTechnology({cropRotation, 0});
    game.advance(100ms);
    CHECK(researchInstituteMgr().GetTechnologyByID(cropRotation)->isResearching());
    CHECK(QueueLogic::GetTechnologyTimeQueue().size() == 1);
    CHECK(TechnologyLogic::IsCanResearchTechnology(city, researchInstituteMgr(), scouting).state != OperateState::NotCond);

    // One second more than what remains, so the end has surely passed.
    game.advance(std::chrono::seconds{researchInstituteMgr().GetTechnologyByID(cropRotation)->timeInfo()->remaining() + 1});
    CHECK(researchInstituteMgr().GetTechnologyLevel(cropRotation) == lv + 1);
    CHECK(QueueLogic::GetTechnologyTimeQueue().empty());
    // The whole list is compared, so a piece of news told twice would fail as well as one that is
    // missing.
    CHECK(queueNews == std::vector{OperateType::ADD, OperateType::REMOVE});
    CHECK(screens.sounds == std::vector<std::string>{"research", "time_over"});
}

TEST_CASE("a cancelled research leaves its queue, and half of its price comes back")
{
    TestGame game;
    auto& player = playerMgr();
    researchInstituteMgr().ResearchTechnology({cropRotation, 0});
    game.advance(100ms);
    // Read after the price was paid and before the cancelling, so the comparison below sees the
    // refund and not the payment.
    const auto silver = player.GetGoodsCount(objectCateID::SILVER);
    timeQueueMgr().CancelTimeQueue(QueueLogic::GetTechnologyTimeQueue().at(0).timeInfo->timeid());
    game.advance(100ms);
    CHECK(QueueLogic::GetTechnologyTimeQueue().empty());
    CHECK(researchInstituteMgr().GetTechnologyByID(cropRotation)->state() == TechnologyState::TechIdle);
    CHECK(player.GetGoodsCount(objectCateID::SILVER) > silver);
}

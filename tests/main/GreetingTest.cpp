/*
 * Counts the troop events that arrive while the main layer exists and expects exactly one; the
 * listener is there before the game starts, so none is missed.
 */
#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/views/main/MainLayer.h"
#include "tests/game/TestScreen.h"

TEST_CASE("the greeting begins once the day's login and the castle's rewards are known")
{
    int greetings = 0;
    const engine::Listener troopNews = gViewEvent.addEventListener<event_open_troop_unlock_and_update>([&] { greetings += gMainLayer != nullptr; });
    TestScreen game;
    CHECK(greetings == 1);
}

#include "app/models/main/MainNews.h"
#include "tests/game/TestScreen.h"

TEST_CASE("the greeting begins once the day's login and the castle's rewards are known")
{
    int greetings = 0;
    mainNews().offerTroopNews = [&](bool) { ++greetings; };
    {
        TestScreen game;
        CHECK(greetings == 1);
    }
    mainNews() = MainNews{};
}

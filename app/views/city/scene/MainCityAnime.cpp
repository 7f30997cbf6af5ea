/*
 * Makes the figures that stroll through the city. A kind is drawn once to suit the type and the
 * city's people, and it settles figure, speed and sound together. After a random wait goTo walks
 * to one point, rests, and calls itself with the two points swapped, so the walk has no end of its
 * own. On the way moved() sorts the figure among the buildings.
 */
#include "app/views/city/scene/MainCityAnime.h"

#include "app/constant/WholeDefineSound.h"
#include "app/core/Chance.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/views/city/scene/CityPeople.h"

#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr float townsman = 0.72f;  // of the size that figures have in a battle

}

Townsman::Townsman(std::string_view figure, float speed) : Walker(figure, speed)
{
    setScale(townsman);
}

// Sorted among the buildings by the feet, which is dear enough to be done seldom.
void Townsman::moved()
{
    constexpr int rows = 8;
    // The lower a figure stands, the further in front it is drawn. With a parent 2000 high and y
    // at 1003 the order is 997 / 8 * 8 = 992, and it stays so for y from 1001 to 1008.
    const int order = int(parent()->height() - position().y) / rows * rows;
    const bool isAboveAll = this->order() > int(parent()->height());  // whoever speaks
    if (order != this->order() && !isAboveAll)
        setOrder(order);
}

struct MainCityAnime::Kind {
    std::string figure;
    std::string_view sound;
    float speed;
};

MainCityAnime::Kind MainCityAnime::choose(AnimeType type)
{
    static const std::vector<Kind> animals{{"cow", Sound::CATTLE, 6}, {"sheep", Sound::SHEEP, 5}};
    static const std::vector<Kind> townsmen{
        {"mana", Sound::FARMER, 14},
        {"manb", Sound::MAN, 13},
        {"soldier", Sound::SOLDIER, 15},
        {"womana", Sound::WOMEN, 13},
        {"womanb", Sound::WOMEN, 12}};
    const std::string people{cityPeople()};
    // Returns a copy, since the last list below is a temporary that is gone after the call.
    const auto any = [](const std::vector<Kind>& kinds) { return kinds[std::size_t(drawNumber(0, int(kinds.size()) - 1))]; };
    if (type == AnimeType::animal)
        return any(animals);
    if (type == AnimeType::duilie)
        return {people + "_infantry", Sound::SOLDIER, 15};
    if (people == "human")
        return any(townsmen);
    return any({{people + "_infantry", Sound::SOLDIER, 15}, {people + "_ranged", Sound::MAN, 14}, {people + "_mage", Sound::WOMEN, 12}});
}

// Drawn here once and passed on, because the base class needs the figure and the body needs the
// sound of the same kind.
MainCityAnime::MainCityAnime(const Way& way) : MainCityAnime(way, choose(way.animeType)) {}

MainCityAnime::MainCityAnime(const Way& way, const Kind& kind) : Townsman(kind.figure, kind.speed)
{
    setName("walker");
    setPosition(way.startPos);
    setSwallows(false);
    onTap([] {});
    functionCommon::setTapSound(*this, kind.sound);
    // Not all set out at once.
    rest(std::chrono::milliseconds(drawNumber(0, 6000)), [this, way] { goTo(way.endPos, way.startPos); });
}

void MainCityAnime::goTo(Vec2 goal, Vec2 back)
{
    walk({goal}, [this, goal, back] { rest(3s, [this, goal, back] { goTo(back, goal); }); });
}

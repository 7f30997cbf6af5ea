/*
 * Moves figures about the city. A Walker takes one stride on each beat towards the next point of
 * its way and calls back when the way is used up. MainCityAnime links walking and resting through
 * these callbacks, and so goes to and fro between two points for as long as it lives.
 */
#include "app/views/city/MainCityAnime.h"

#include "app/constant/WholeDefineSound.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/views/city/CityPeople.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

namespace {

constexpr float townsman = 0.72f;  // of the size that figures have in a battle

std::minstd_rand& chance()
{
    static std::minstd_rand generator{std::random_device{}()};
    return generator;
}

}

Walker::Walker(std::string_view figure, float speed) : Figure(figure), speed_(speed)
{
    setScale(townsman);
    keep(onBeat([this](Seconds time) { step(time); }));
}

void Walker::walk(std::vector<Vec2> way, std::function<void()> arrived)
{
    // Turned round so that the next point is the last element, which step can take off with
    // pop_back.
    std::reverse(way.begin(), way.end());
    way_ = std::move(way);
    arrived_ = std::move(arrived);
    play("walk");
}

void Walker::rest(Seconds time, std::function<void()> goOn)
{
    rest_ = scheduler().after(std::chrono::duration_cast<Duration>(time), std::move(goOn));
}

void Walker::step(Seconds time)
{
    if (way_.empty() || !isRunning())
        return;
    const Vec2 ahead = way_.back() - position();
    const float stride = speed_ * float(time.count());
    lookTo(ahead);
    // At speed 14 and 0.1 s the stride is 1.4: with 10 units to go the figure moves 1.4, with 1 to
    // go it lands exactly on the point. A distance of 0 also lands there, so there is no division
    // by zero.
    if (ahead.length() > stride) {
        setPosition(position() + ahead * (stride / ahead.length()));
    } else {
        setPosition(way_.back());
        way_.pop_back();
    }
    // Sorted among the buildings by the feet, which is dear enough to be done seldom.
    constexpr int rows = 8;
    // The integer division rounds to steps of 8: a height of 1000 and y of 403 give 597, then 592.
    // A smaller y gives a higher order.
    const int order = int(parent()->height() - position().y) / rows * rows;
    if (order != this->order())
        setOrder(order);
    if (way_.empty()) {
        play("stand");
        // Taken out before the call, because the callback may call walk, which assigns arrived_
        // anew.
        if (arrived_)
            std::exchange(arrived_, {})();
    }
}

struct MainCityAnime::Kind {
    std::string figure;
    std::string_view sound;
    float speed;
};

MainCityAnime::Kind MainCityAnime::choose(AnimeType type)
{
    static const std::vector<Kind> animals{{"cow", Sound::CATTLE, 6}, {"sheep", Sound::SHEEP, 5}};
    static const std::vector<Kind> townsmen{{"mana", Sound::FARMER, 14},
                                            {"manb", Sound::MAN, 13},
                                            {"soldier", Sound::SOLDIER, 15},
                                            {"womana", Sound::WOMEN, 13},
                                            {"womanb", Sound::WOMEN, 12}};
    const std::string people{cityPeople()};
    // Returns a copy, which the last call below needs, as its list is a temporary.
    const auto any = [](const std::vector<Kind>& kinds) { return kinds[chance()() % kinds.size()]; };
    if (type == AnimeType::animal)
        return any(animals);
    if (type == AnimeType::duilie)
        return {people + "_infantry", Sound::SOLDIER, 15};
    // Humans have townsmen of their own; the other peoples send three of their troop figures,
    // named by the people's prefix.
    if (people == "human")
        return any(townsmen);
    return any({{people + "_infantry", Sound::SOLDIER, 15}, {people + "_ranged", Sound::MAN, 14}, {people + "_mage", Sound::WOMEN, 12}});
}

// Chosen once and passed on, so that figure, speed and sound belong to the same kind although the
// choice is random.
MainCityAnime::MainCityAnime(const Way& way) : MainCityAnime(way, choose(way.animeType)) {}

MainCityAnime::MainCityAnime(const Way& way, const Kind& kind) : Walker(kind.figure, kind.speed)
{
    setName("walker");
    setPosition(way.startPos);
    setSwallows(false);
    onTap([] {});
    functionCommon::setTapSound(*this, kind.sound);
    // Not all set out at once.
    rest(std::chrono::milliseconds(chance()() % 6000), [this, way] { goTo(way.endPos, way.startPos); });
}

void MainCityAnime::goTo(Vec2 goal, Vec2 back)
{
    // The next walk starts from a timer with goal and back exchanged, so the calls don't nest
    // however long he goes on.
    walk({goal}, [this, goal, back] { rest(3s, [this, goal, back] { goTo(back, goal); }); });
}

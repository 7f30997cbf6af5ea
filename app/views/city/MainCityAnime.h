#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <functional>
#include <vector>

// Somebody on foot or on horseback. All steps fall on the beat of the figures, so that the screen is drawn once for all.
class Walker : public Figure {
public:
    Walker(std::string_view figure, float speed);  // units a second

    // From where he stands, through all points.
    void walk(std::vector<Vec2> way, std::function<void()> arrived = {});
    void rest(Seconds time, std::function<void()> goOn);
    void setSpeed(float speed) { speed_ = speed; }
    bool isWalking() const { return !way_.empty(); }

private:
    void step(Seconds time);

    std::vector<Vec2> way_;  // what lies ahead, the next point last
    std::function<void()> arrived_;
    Listener rest_;
    float speed_;
};

enum class AnimeType { people = 1, animal, duilie };

// A townsman, a beast or a soldier who walks to and fro between two points, rests at each, and answers a tap.
class MainCityAnime final : public Walker {
public:
    struct Way {
        Vec2 startPos;
        Vec2 endPos;
        AnimeType animeType = AnimeType::people;
    };
    explicit MainCityAnime(const Way& way);

private:
    struct Kind;
    static Kind choose(AnimeType type);
    MainCityAnime(const Way& way, const Kind& kind);
    void goTo(Vec2 goal, Vec2 back);
};

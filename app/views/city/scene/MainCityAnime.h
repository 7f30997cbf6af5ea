#pragma once

#include "app/core/Walker.h"

// Somebody who walks between the city's buildings.
class Townsman : public Walker {
public:
    Townsman(std::string_view figure, float speed);

protected:
    void moved() override;
};

enum class AnimeType { people = 1, animal, duilie };

// A townsman, a beast or a soldier who walks to and fro between two points, rests at each, and answers a tap.
class MainCityAnime final : public Townsman {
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

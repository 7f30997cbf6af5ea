#pragma once

#include "app/constant/ObjectId.h"

#include <span>
#include <string_view>
#include <vector>

class CityItem;

// Which facts there are about each kind of building, how they are reckoned, and where they are shown.
namespace BuildingFacts {

// What is asked about: one level of a kind, or with `city` a building that stands there.
struct Subject {
    int kind;
    int lv;
    const CityItem* city = nullptr;
    ObjectId building{};
};

// None: the level doesn't have it. Two: so many of so many.
using Numbers = std::vector<double>;
using Figure = Numbers (*)(const Subject&, int id);

enum class Form { Grouped, Short, Plain, Percent, Hours, Words };

// Where a fact is shown. With WhenAny it is left out there while the level has nothing of it.
enum Place : unsigned {
    Upgrade = 1,
    Details = 2,
    Table = 4,
    UpgradeWhenAny = 8,
    DetailsWhenAny = 16,
    Home = 32,        // the screens of fields and stores
    HomeWhenAny = 64,
    FairyTable = 128,  // in a city of elves
    UpKeep = 256,
    Yield = 512,
    Now = Details | Home,
    NowWhenAny = DetailsWhenAny | HomeWhenAny,
    Level = Upgrade | Details | Table,
    LevelWhenAny = UpgradeWhenAny | DetailsWhenAny,
};

struct Fact {
    std::string_view name;  // a text; empty: the name of the object `id`
    Figure figure;
    int id = 0;
    Form form = Form::Grouped;
    unsigned places = Level;
    std::string_view head{};  // what tables call it, if they do it otherwise
    int icon = 0;             // beside that, the picture of a resource
};

std::span<const Fact> factsOf(int kind);

}

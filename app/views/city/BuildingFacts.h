#pragma once

#include "app/constant/ObjectId.h"

#include <string>
#include <string_view>
#include <vector>

struct ShopRow;

// Facts about a building: what it brings, in numbers. There is one list of facts for each kind; the upgrade screen, the details
// and the tables of all levels show the same ones. All peoples share it.
namespace BuildingFacts {

struct Line {
    std::string name;
    std::string now;
    std::string next{};      // at the next level, or the same at the highest
    bool isUpKeep = false;   // what it takes; there is more to say about that
    bool isYield = false;    // suffers when the city does badly
    bool isLack = false;     // the name alone says what isn't there
    std::string explanation{};
};
std::vector<Line> upgradeLines(ObjectId building);  // now and after the upgrade
std::vector<Line> detailLines(ObjectId building);   // what it does at this moment
std::vector<Line> homeLines(ObjectId building);     // what a field or store yields or keeps
std::vector<Line> damageLines(ObjectId building);   // now and once it is mended

// A table of all levels of a kind.
struct Column {
    std::string name;
    int resource = 0;  // whose picture stands beside the name
};
std::vector<Column> tableColumns(int kind);
std::vector<std::string> tableRow(int kind, int lv);  // one cell for each column
std::string benefitText(double share);                // 0.125 is "12.5%"

// An unlock beside the numbers, when a building reaches this level.
struct Unlock {
    std::string text;
    std::string picture{};
};
std::vector<Unlock> unlocksAt(int kind, int lv);
const ShopRow* giftOf(int castleLevel);  // what the castle's new level brings

}

#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <string>
#include <vector>

// People on a piece of ground, the nearest before all others. They are never mirrored.
class People final : public Node {
public:
    struct Person {
        std::string figure;  // a troop's number
        Vec2 foot;           // from the upper left
        bool looksLeft = false;
        float scale = 1.9f;
        bool isThing = false;  // a trap lies there as its picture
        friend bool operator==(const Person&, const Person&) = default;
    };

    People() { setUpright(true); }
    void show(std::vector<Person> people);  // made anew only when others stand there

private:
    std::vector<Person> shown_;
};

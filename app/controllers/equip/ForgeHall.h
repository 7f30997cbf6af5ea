#pragma once

#include "app/constant/WholeDefineHero.h"
#include "engine/effect/Figure.h"
#include "engine/using.h"

// The hall of the smithy with its burning hearth. On the anvil lies the piece that a page is about, and the smith strikes it.
//
//     {"name": "hall", "kind": "forge"}
class ForgeHall final : public Node {
public:
    ForgeHall();

    void lay(int object, Colors colour);  // without a frame, but in the light of its colour; 0: nothing lies there
    void setWorking(bool isWorking);      // as long as something is being made
    void strike();                        // a few blows, for what is made at once

    std::string_view kind() const override { return "forge"; }

private:
    void rest();

    Figure* smith = nullptr;
    bool isWorking_ = false;
};

#pragma once

#include "engine/using.h"
#include "engine/widget/Label.h"

// Soldiers of a kind alive in their yard, in the frame of their colour, with their level. Traps lie in it as a picture.
//
//     {"name": "portrait", "kind": "troop", "left": 0, "top": 0, "width": 204, "height": 204}
class TroopPortrait final : public Node {
public:
    TroopPortrait();

    void show(int troop, int level);
    void setLocked(bool isLocked);

    std::string_view kind() const override { return "troop"; }

private:
    Node* figure_ = nullptr;
    Label* lab_lv = nullptr;
};

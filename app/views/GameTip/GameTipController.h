#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/using.h"
#include "engine/node/Node.h"

#include <cstdint>
#include <string>
#include <vector>

// An opponent of the arena, as the tip about him tells it.
struct ArenaOpponent {
    struct Hero {
        ObjectId heroID{};
        int pveLv = 1;
        int pveLayer = 0;
        int pveStar = 1;
    };
    std::string playerName{};
    int icon = 0;
    std::int64_t playerRank = 0;
    std::int64_t victoryNum = 0;
    std::string allianceName{};  // none if empty
    std::int64_t formationPower = 0;
    std::vector<Hero> heroData{};
};

// A small panel beside the finger with what there is to read. It goes at the next touch beside it, which is felt below
// all the same, at the second one on it, and by the back key.
class GameTipController final : public Node {
public:
    static void show(Vec2 point, int objectID, int level = 0, const std::string& name = {});
    static void show(Vec2 point, const PveEquipCell::Cell& cell, int level);  // with its colour and stars
    static void show(Vec2 point, const ArenaOpponent& opponent);

    explicit GameTipController(NodePtr<> panel, Vec2 point);

private:
    void place(Vec2 point);

    Node& panel_;
};

#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <string_view>
#include <vector>

// The company that marches when a player has sent an army: riders, carts, craftsmen, by the look that he has chosen for his
// marches. Behind the leader, who stands on its position, somebody carries the look's banner.
//
//     MarchCompany& army = map.add<MarchCompany>(lord.marchicon(), isForeign, 1.1f);
//     army.head({1, 0});
//     army.play("walk");
class MarchCompany final : public Node {
public:
    MarchCompany(int look, bool isForeign, float scale);

    void head(Vec2 way);  // everybody looks there, the leader first
    void play(std::string_view action);

private:
    float scale_;
    std::vector<Figure*> figures_;
    Node* banner_ = nullptr;
};

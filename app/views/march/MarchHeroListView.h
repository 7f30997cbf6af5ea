#pragma once

#include "app/constant/ObjectId.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>
#include <vector>

class HeroItem;

// Heroes for a march, one below the other: each tap sets the mark or takes it away, and then tells who was tapped.
class MarchHeroListView final : public Node {
public:
    struct Choice {
        ObjectId heroID;
        bool isSelect;
    };
    struct Param {
        std::vector<const HeroItem*> heroList;
        std::function<void(const Choice&)> callback;
        Size viewSize;
    };
    explicit MarchHeroListView(Param param);

private:
    void show();
    void toggle(std::size_t place);

    Param param_;
    std::vector<Choice> choices_;
};

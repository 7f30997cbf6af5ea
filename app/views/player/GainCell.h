#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/MoreInformation.h"
#include "engine/using.h"
#include "engine/widget/Arrange.h"

#include <vector>

// One table of bonuses on vellum: name, value and, for an army, what its leader adds.
NodePtr<> gainTable(const MoreInformation::Section& section);

// Gains of an army under one hero, with arrows to the next: under the city's commanders, or for one kind of troops
// under everybody who has a post.
class GainCell final : public Arrange {
public:
    explicit GainCell(int troop = 0);

private:
    void turn(int step);
    void refresh();

    int troop_;
    std::vector<ObjectId> heroes_;
    std::size_t index_ = 0;
    Node* head = nullptr;
    Arrange* table = nullptr;
};

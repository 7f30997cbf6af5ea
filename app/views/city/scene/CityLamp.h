#pragma once

#include "app/views/city/scene/CityBlocks.h"

#include <vector>

// Night falls over the city, and only one house stands in golden light, with its signs: the one that the ring is about.
class CityLamp final : public Node {
public:
    CityLamp(Node& ground, CityBlocks& blocks, CityBlocks::Block& block);

    void goOut();
    void end();  // at once

private:
    CityBlocks& blocks_;
    int tag_;
    std::vector<NodeRef<>> lifted_;
    NodeRef<> signs_;
};

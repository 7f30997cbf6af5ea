#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

// Every building of the city with its level, those outside of the wall first.
class MainOverviewLayer final : public Node {
public:
    MainOverviewLayer();
};

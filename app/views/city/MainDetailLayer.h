#pragma once

#include "app/constant/ObjectId.h"
#include "engine/using.h"

class CityItem;

// The city at a glance: its castle, name and place, its army, and how full the store of each resource is.
class MainDetailLayer final : public Node {
public:
    explicit MainDetailLayer(ObjectId castle);

private:
    void fit();
    void refresh();
    void showCity();
    void showArmy();
    void showGood(const CityItem& city, int resource);
};

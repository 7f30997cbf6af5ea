#pragma once

#include "app/config/PairList.h"
#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <functional>

class CountChooser;

// How many wounded of one kind are healed, with what others have left of the resources.
class SelectHealCountLayer final : public WindowBase {
public:
    SelectHealCountLayer(int troop, const PairList& reserved, std::function<void(std::int64_t count)> chosen);

private:
    void refresh();

    int troopID;
    PairList reserved_;
    CountChooser* chooser = nullptr;
};

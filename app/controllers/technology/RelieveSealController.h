#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"

struct TechnologyEvent;

// Breaks the seal on a technology for a price. Who waits gets it broken for nothing.
class RelieveSealController final : public SimpleControllerBasebrown {
public:
    RelieveSealController(int technology, int lv);

private:
    void viewDidLoad() override;
    void showRequirements();
    void requireSealTechnologyRelieve();
    void updateTimeQueue(const TechnologyEvent& event);

    int technology_;
    int lv_;
    int stateAtOpening_;
    Button* btn_relieve = nullptr;
};

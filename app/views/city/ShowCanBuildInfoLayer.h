#pragma once

#include "app/views/WindowView/WindowBase.h"

// A monster is beaten: what may be built from now on.
class ShowCanBuildInfoLayer final : public WindowBase {
public:
    explicit ShowCanBuildInfoLayer(int monster);

private:
    void onExit() override;
};

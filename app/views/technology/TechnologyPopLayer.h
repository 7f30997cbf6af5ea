#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"

// A technology's gains now and at its next level, and the way to research it.
class TechnologyPopLayer final : public WindowBase {
public:
    explicit TechnologyPopLayer(ObjectId technology);

private:
    void showState();
    void showEffects();
    void btnStudyCallback();

    ObjectId technology_;
    bool isResearching_ = false;
    Button* btn_study = nullptr;
};

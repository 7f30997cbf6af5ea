#pragma once

#include "app/controllers/technology/TechCommonViewController.h"
#include "engine/widget/ListView.h"

// All technologies under a seal.
class RealedViewController final : public TechBg {
public:
    RealedViewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

// How the player's armies look on the map: all looks there are, what each brings, and how to get it.
class MarchViewController final : public SimpleControllerBase {
public:
    MarchViewController();

    void viewDidLoad() override;
    void btnMoreInfoCallback() override;

private:
    void choose(int look);
    void refresh();
    void showMarch();
    void btnCallback();

    int look_;
    ListView* list = nullptr;
    Button* btn_lock = nullptr;
};

#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"

// How well the city does: its prosperity, the fire that an enemy has left, and what brings people back.
class CityWallBoomController final : public SimpleControllerBase {
public:
    explicit CityWallBoomController(ObjectId wall);

private:
    void viewDidLoad() override;
    void btnMoreInfoCallback() override;
    void refresh();
    void showTimes();

    ObjectId wall_;
    std::size_t fires_ = 0;  // that burn in the picture
    Button* btn_get_all = nullptr;
    Button* btn_out_fire = nullptr;
    Button* btn_recovery = nullptr;
};

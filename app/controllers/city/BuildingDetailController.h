#pragma once

#include "app/constant/StateDefine.h"
#include "app/controllers/city/BuildingViewBaseController.h"
#include "engine/widget/ListView.h"

// A building's details: what it is, what it does at this moment, and the way to get rid of it. While it is being worked on, the
// same button calls the builders back.
class BuildingDetailController final : public BuildingViewBaseController {
public:
    explicit BuildingDetailController(ObjectId building);

private:
    void viewDidLoad() override;
    void btnMoreInfoCallback() override { moreBuildCallBack(); }

    void refreshBuildingData();
    void updateDeconstructButtonState();
    void btnDeconstructCallback();
    void sureCancle();
    void moreBuildCallBack();

    ObjectId building_;
    BlockState buildState = BlockState::Normal_State;  // what the button ends; Normal_State: the building itself
    ListView* listview = nullptr;
    Button* btn_delete = nullptr;
    Button* btn_more = nullptr;
    Listener altarSchedule;
};

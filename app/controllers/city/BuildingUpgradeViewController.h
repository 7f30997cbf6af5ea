#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/controllers/base/SimpleControllerBase.h"

class ResourceRewardLayer;

// Raises a building by a level: its head, and below it all that this takes and brings. In play a building is raised on
// BuildingFastUpgradeController; here one comes from the head of its own screen.
class BuildingUpgradeViewController final : public SimpleControllerBase {
public:
    explicit BuildingUpgradeViewController(ObjectId building);

private:
    void viewDidLoad() override;
    void btnMoreInfoCallback() override;
    void refresh();
    void start(ProductionMode mode);
    void upgradeJumpTo();

    ObjectId building_;
    ResourceRewardLayer* conditions_ = nullptr;
};

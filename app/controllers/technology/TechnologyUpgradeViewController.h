#pragma once

#include "app/controllers/city/BuildingUpgradeBaseController.h"

// Researches the next level of a technology: with goods and time, or at once for gold.
class TechnologyUpgradeViewController final : public BuildingUpgradeBaseController {
public:
    explicit TechnologyUpgradeViewController(ObjectId technology);

private:
    BuildingLogic::UpgradeCheck check() const override;
    void start(ProductionMode mode) override;
    void showJob() override;
    std::string purpose() const override;
    void btnMoreInfoCallback() override;
    void showEffects(int lv);
    const std::vector<double>* resultOf(int lv) const;  // nothing where a level opens troops

    ObjectId technology_;
};

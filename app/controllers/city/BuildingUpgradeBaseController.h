#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/controllers/city/BuildingViewBaseController.h"
#include "app/logic/city/BuildingLogic.h"

// The one screen for every job that takes goods and time. It asks what the job needs, shows that, and starts it in one
// of two ways: with goods, then it takes its time, or at once for gold. A job of its own kind derives from it:
//
//     TechnologyUpgradeViewController::check()  what it takes
//     TechnologyUpgradeViewController::start()  sends the request
//     TechnologyUpgradeViewController::showJob()  title, picture, level, and what it brings
class BuildingUpgradeBaseController : public BuildingViewBaseController {
public:
    // Ways to upgrade at this moment, for both buttons.
    struct Ways {
        bool canWait = false;
        bool canPayGold = false;
        bool isFree = false;
        ProductionMode goldMode = ProductionMode::PM_Instant;
    };
    static Ways waysOf(const BuildingLogic::UpgradeCheck& check, bool mayBeFree);

    void btnNormalCallback();
    void btnNowCallback();

protected:
    explicit BuildingUpgradeBaseController(BuildingUpgradeBaseEnum kind);

    virtual BuildingLogic::UpgradeCheck check() const = 0;
    virtual void start(ProductionMode mode) = 0;
    virtual void showJob() = 0;
    virtual std::string purpose() const { return {}; }  // told above the costs, unless the page shows it anyway

    void viewDidLoad() override;
    void refresh();

    Button* btn_upgrade = nullptr;
    Button* btn_upgrade_now = nullptr;

private:
    struct Kind;
    static const Kind& kindOf(BuildingUpgradeBaseEnum kind);

    void showButtons(const BuildingLogic::UpgradeCheck& check);  // with times and price
    void refreshButtonsLater();

    const Kind& kind_;
    Ways ways_;
    Listener buttonsRefresh_;
};

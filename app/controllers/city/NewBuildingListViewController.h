#pragma once

#include "app/controllers/base/UIViewController.h"
#include "app/views/city/BuildPlan.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"

#include <vector>

class ChoiceTile;

// New buildings for a block of the city. It shows there how the chosen one would look.
class NewBuildingListViewController final : public UIViewController {
public:
    // `wanted` is the kind that a task asks for, or 0.
    NewBuildingListViewController(bool isInner, int block, int wanted = 0);
    explicit NewBuildingListViewController(const BuildPlan& rebuild);  // only this one can take the place of the old one
    ~NewBuildingListViewController() override;

private:
    void viewDidLoad() override;
    void onCleanup() override;

    Node& showKinds();
    std::size_t startEntry() const;
    void select(std::size_t index);
    void showChosen();  // however many there are
    void refresh();
    void showCosts(const BuildingLogic::UpgradeCheck& check);
    void btnBuildCallback();
    void btnInstallCallback();

    int wanted_ = 0;
    BuildPlan plan_;  // of the selected kind
    std::vector<int> kinds_;
    std::vector<ChoiceTile*> cells_;
    ScrollView* scrollView = nullptr;
    Button* btn_build = nullptr;
    Button* btn_install = nullptr;
};

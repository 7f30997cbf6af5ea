#pragma once

#include "app/controllers/base/UIViewController.h"
#include "app/views/city/BuildPlan.h"
#include "engine/node/Action.h"
#include "engine/widget/Button.h"
#include "engine/widget/ScrollView.h"

#include <vector>

class NewBuildingCell;

// What to put on a block of the city: a wheel of buildings beside it. The one in the middle is the choice; the city shows
// on the block how it would look.
class NewBuildingListViewController final : public UIViewController {
public:
    // `wanted` is the kind that a task asks for, or 0.
    NewBuildingListViewController(bool isInner, int block, int wanted = 0);
    explicit NewBuildingListViewController(const BuildPlan& rebuild);  // only this one can take the place of the old one
    ~NewBuildingListViewController() override;

    // The wheel of kinds goes to the other side if it would hide what is built there, so far from the left.
    void standClearOf(float place);

private:
    void viewDidLoad() override;
    void onCleanup() override;

    Node& fillWheel();
    std::size_t startEntry() const;
    void fitWheel();
    void showWheel();      // those farther from the middle are smaller and fainter
    void selectNearest();
    void select(std::size_t index, Seconds time = Seconds{0.15});
    void refresh();
    void btnBuildCallback();
    void btnInstallCallback();

    int wanted_ = 0;
    BuildPlan plan_;  // of the selected kind
    std::vector<int> kinds_;
    std::vector<NewBuildingCell*> cells_;
    ScrollView* scrollView = nullptr;
    Button* btn_build = nullptr;
    Button* btn_install = nullptr;
};

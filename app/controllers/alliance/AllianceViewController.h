#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"

class BuildingPlace;

// The home of those who belong together: who they are, and a large button for everything they do. Features add their own
// with AllianceEntry.
class AllianceViewController final : public SimpleControllerBase {
public:
    AllianceViewController();
    void setBuildingID(ObjectId) {}

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showHeader();
    void showMenu();
    void showPlace();
    void showCounts();

    BuildingPlace* place = nullptr;
    Node* menu = nullptr;
    int shownFor_ = 0;  // the rank that the menu was made for
};

#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"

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
    void showCounts();

    Node* menu = nullptr;
    int shownFor_ = 0;  // the rank that the menu was made for
};

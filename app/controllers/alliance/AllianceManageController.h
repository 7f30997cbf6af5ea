#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/alliance/AllianceBaseMgr.h"

#include <string_view>

// Settings of the alliance that the player's rank lets him change.
class AllianceManageController final : public SimpleControllerBase {
public:
    AllianceManageController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showMenu();
    void showDoor(Node& row);
    void showValues(const AllianceBaseMgr::Alliance& own);

    int shownFor_ = 0;
};

// The form of the founding, for an alliance that exists: name and tag, badge, language.
class AllianceRenameController final : public SimpleControllerBase {
public:
    explicit AllianceRenameController(std::string_view what = "alliance_right_5");  // its title
};

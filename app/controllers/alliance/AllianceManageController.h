#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// What the player's rank lets him change about the alliance.
class AllianceManageController final : public SimpleControllerBase {
public:
    AllianceManageController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    int shownFor_ = 0;
};

// The form of the founding, for an alliance that exists: name and tag, badge, language.
class AllianceRenameController final : public SimpleControllerBase {
public:
    AllianceRenameController();
};
using AllianceLanguageController = AllianceRenameController;
using AllianceSignController = AllianceRenameController;

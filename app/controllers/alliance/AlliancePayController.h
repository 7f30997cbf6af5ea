#pragma once

#include "app/config/alliance/AllianceLT.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/alliance/AlliancePayMgr.h"
#include "app/views/WindowView/WindowBase.h"

#include <vector>

class AlliancePayBar;
class AlliancePayCell;

// The alliance's day at a glance: chests for what its members do and for how many came by, and the deeds that count.
class AlliancePayController final : public SimpleControllerBase {
public:
    AlliancePayController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showNextChest();

    AlliancePayBar* deeds_ = nullptr;
    AlliancePayBar* logins_ = nullptr;
    std::vector<AlliancePayCell*> rows_;
    Node* column_ = nullptr;
};

// The contents of a chest.
class AlliancePayWindow final : public WindowBase {
public:
    AlliancePayWindow(const AllianceChest& chest, alliancePayType bar, int number);
};

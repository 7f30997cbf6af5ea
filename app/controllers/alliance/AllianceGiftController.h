#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "engine/widget/ListView.h"

class Place;

// Gifts that other members have brought the player, and what it teaches the alliance to open them.
class AllianceGiftController final : public SimpleControllerBase {
public:
    AllianceGiftController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void refreshGiftInfo();

    Place* place = nullptr;
    ListView* list = nullptr;
};

class AllianceGiftCell final : public engine::Row {
public:
    AllianceGiftCell();

    static int rowId(const AllianceExtMgr::Gift& gift) { return gift.index; }
    void setData(const AllianceExtMgr::Gift& gift);

private:
    int index_ = 0;
};

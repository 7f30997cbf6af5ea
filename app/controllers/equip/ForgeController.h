#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/controllers/equip/GoodsPage.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/CheckBox.h"

namespace tutorial {
class BreakEquipLargeData;
}

// The smithy: jewels and materials are joined here, and everything that leaders wear can be looked at.
class ForgeController final : public BuildingBaseController {
public:
    explicit ForgeController(ObjectId building);

    void refreshViewdata() override;

private:
    void viewDidLoad() override;
};

// All that the player owns of one kind. Pieces that nobody wears may be melted down.
class ObjListController final : public GoodsPage {
public:
    explicit ObjListController(int cate);

private:
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;

    int cate_;
};

// Many pieces at once, chosen by kind, colour and level.
class EquipDecomposeController final : public SimpleControllerBase {
public:
    EquipDecomposeController();

private:
    struct Box {
        int group;
        int value;
        CheckBox* box;
    };
    void refresh();
    tutorial::BreakEquipLargeData choice() const;
    void melt();

    std::vector<Box> boxes_;
};

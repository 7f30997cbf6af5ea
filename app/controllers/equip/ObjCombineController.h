#pragma once

#include "app/controllers/equip/GoodsPage.h"
#include "app/views/widget/CountChooser.h"

// Four jewels of a kind make one of the next level, four materials one of the next colour. Whoever has many joins them at
// once.
class ObjCombineController final : public GoodsPage {
public:
    explicit ObjCombineController(int cate, int chosen = 0);  // objectCateID::GEM or MATERIAL

private:
    std::vector<PveEquipCell::Cell> goods() const override { return goods_(); }
    void show() override;

    int cate_;
    std::function<std::vector<PveEquipCell::Cell>()> goods_;
    int shown_ = 0;  // what the count belongs to
    int joining_ = 0;  // what is being made, and how many there were before
    std::int64_t before_ = 0;
    CountChooser* count_ = nullptr;
};

void buyMaterials();

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/widget/ListView.h"
#include "proto/ShopPB.pb.h"

// What the arena's coins buy.
class ArenaShopController final : public SimpleControllerBase {
public:
    ArenaShopController();

    void viewDidLoad() override;

private:
    void refresh();
    void refreshTime();
    void renew();

    ListView* list;
    Label *lab_money, *lab_time;
    Button* btn_refresh;
};

class ArenaShopCell final : public engine::Row {
public:
    ArenaShopCell();

    static int rowId(const tutorial::ShopItemPB& good) { return good.shopid(); }
    void setData(const tutorial::ShopItemPB& good);

private:
    void buy() const;

    tutorial::ShopItemPB good_;
    PveEquipCell* icon = nullptr;
};

/*
 * Puts the goods, the coin count and a timed renewal on one screen; its pointers are valid only
 * once the constructor has bound them.
 */
#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// The shop for the arena's coins.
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

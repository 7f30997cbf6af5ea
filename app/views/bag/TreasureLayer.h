#pragma once

#include "app/models/bag/ItemMgr.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"

#include <vector>

// Holiday boxes: one large, the others in a row, those first that will be gone first. Opening one costs gold.
class TreasureLayer final : public WindowBase {
public:
    TreasureLayer();

private:
    void refresh();
    void select(std::size_t index);
    void showTime();
    void open();

    std::vector<OwnedItem> dataList;
    std::size_t selected_ = 0;
    engine::Listener tick_;

    ItemIcon* img_chest = nullptr;
    Label* lab_box = nullptr;
    Label* lab_instruction = nullptr;
    Label* lab_time = nullptr;
    Label* lab_money = nullptr;
    Button* btn_money = nullptr;
    Button* btn_next = nullptr;
    Button* btn_last = nullptr;
    Node* panel_contents = nullptr;
    Node* panel_row = nullptr;
};

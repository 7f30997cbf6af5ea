#pragma once

#include "app/models/buff/BuffMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/widget/ListView.h"

#include <span>

class TimeLoadingBarBase;

// Every kind of bonus that a city can have, from the top of the list down.
struct BuffKind {
    int addition;
    int picture;  // the item whose picture it has
    int house;    // where it works
};
std::span<const BuffKind> buffKinds();

// A kind of bonus: what it does, and how long it still works.
class BuffShopCell final : public engine::Row {
public:
    BuffShopCell();

    static int rowId(const BuffKind& kind) { return kind.addition; }
    static Buff runningOf(int addition);  // nothing while none works
    void setData(const BuffKind& kind);

private:
    void setBuffValue(const Buff& buff);
    void refreshTime(const Buff& buff);

    BuffKind kind_{};
    TimeLoadingBarBase* bar_ = nullptr;
    Node* panel = nullptr;
    Node* panel_time = nullptr;
    ItemIcon* icon = nullptr;
    Label* lab_name = nullptr;
    Label* lab_desc = nullptr;
    Label* lab_value = nullptr;
    Node* img_to = nullptr;
};

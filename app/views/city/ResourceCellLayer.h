#pragma once

#include "app/views/city/Condition.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <string>

// One condition or reward of a job: whether it is met, and where a shortfall can be mended. It follows what the player
// owns by itself.
class ResourceCellLayer final : public Row {
public:
    ResourceCellLayer();

    void setData(const Condition& condition);
    static std::string rowId(const Condition& condition);
    void setBkState(int index);  // every second row is darker
    // Hears of every change of a cost, for a button that waits until all are covered.
    void whenChanged(std::function<void(ResourceCellLayer&)> callback);

    bool isEnought = false;

private:
    void follow();
    void show();
    void showCounts();
    void showState(bool isMet, std::string_view remedy);
    std::string_view remedyTitle() const;
    void btnGetResourceCallback();
    void speedUpBuilder();

    Condition condition_{};
    std::function<void(ResourceCellLayer&)> changed_;
    Image* img_bk = nullptr;
    Image* img_icon = nullptr;
    Image* img_yes = nullptr;
    Node* panel_text = nullptr;
    Label* lab_name = nullptr;
    Label* lab_count = nullptr;
    Button* btn_getresource = nullptr;
    Listener owned_;
};

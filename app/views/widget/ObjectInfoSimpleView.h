#pragma once

#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Button.h"

#include <functional>
#include <string>

// An object's icon with what it's called and good for, and a button where something can be done with it.
class ObjectInfoSimpleView final : public Node {
public:
    struct Param {
        int oid = 0;
        bool isShowBtn = false;
        std::function<void()> callback{};
        std::string btnTitle{};  // "Take off" if not given
    };
    explicit ObjectInfoSimpleView(const Param& param);

    void refreshView(int oid);

    Button* btn_down = nullptr;

private:
    ItemIcon* icon = nullptr;
    Label* lab_object_name = nullptr;
    Label* lab_desc = nullptr;
};

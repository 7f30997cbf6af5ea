#pragma once

#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <string>

// A setting that the player switches on and off.
struct Setting {
    std::string name;
    std::function<bool()> isOn;
    std::function<void(bool on)> set;
};

Setting pushSetting(int kind, std::string name);  // a PushType; the host keeps it, so the switch follows its answer
Setting musicSetting();
Setting soundSetting();

class NewSettingCell final : public Row {
public:
    NewSettingCell();
    explicit NewSettingCell(Setting setting);

    void setData(Setting setting);
    void refresh();

private:
    Setting setting_;
};

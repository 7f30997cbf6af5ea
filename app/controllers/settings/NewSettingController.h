#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

struct Setting;

// Music, sounds, and what the device may tell while the game isn't open.
class NewSettingController final : public SimpleControllerBase {
public:
    NewSettingController();

private:
    void add(std::string_view heading, const std::vector<Setting>& settings);
};

// The older one had five of these switches.
using SettingController = NewSettingController;

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// The language of the game. A new one begins at once, on a main screen that is built anew.
class SettingLanguageController final : public SimpleControllerBase {
public:
    SettingLanguageController();
};

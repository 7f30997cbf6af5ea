#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Everything that strengthens the player at the moment: his city, then each commander's army.
class GainViewController final : public SimpleControllerBase {
public:
    GainViewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
};

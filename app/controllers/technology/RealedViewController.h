/*
 * Declares the screen of sealed technologies, which fills its list again from the manager at each
 * refresh.
 */
#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// All technologies under a seal.
class RealedViewController final : public SimpleControllerBase {
public:
    RealedViewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};

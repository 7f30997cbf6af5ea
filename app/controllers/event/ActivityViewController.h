#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/shop/BannerRow.h"

// Everything that is going on in the kingdom for a while, each with its time and how far the player is.
class ActivityViewController final : public SimpleControllerBase {
public:
    ActivityViewController();

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    ListView* list = nullptr;
};
using ActivityTypeCell = BannerRow;

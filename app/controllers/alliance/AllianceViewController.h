#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// Alliances to join; for a member his own, with everybody in it and the way out.
class AllianceViewController final : public SimpleControllerBase {
public:
    AllianceViewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void leave();

    ListView* list = nullptr;
    ListView* members = nullptr;
};
using AllianceCreateController = AllianceViewController;

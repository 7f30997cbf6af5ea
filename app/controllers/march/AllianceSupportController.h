#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// The members of the alliance, the nearest first: who could use some soldiers.
class AllianceSupportController final : public SimpleControllerBase {
public:
    AllianceSupportController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <vector>

class AllianceTechCell;

// What the alliance has learnt, and what its members can still give for. Open classes stand unfolded.
class AllianceTechController final : public SimpleControllerBase {
public:
    AllianceTechController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    std::vector<AllianceTechCell*> classes_;
};

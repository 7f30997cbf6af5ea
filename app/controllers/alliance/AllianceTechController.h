#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ScrollView.h"

#include <vector>

class AllianceTechCell;
class Place;

// Technologies that the alliance has learnt, and those for which its members can still give. Open classes stand unfolded.
class AllianceTechController final : public SimpleControllerBase {
public:
    AllianceTechController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void shareRoom();

    std::vector<AllianceTechCell*> classes_;
    Place* place = nullptr;
    ScrollView* scroll = nullptr;
    float unfolded_ = 0;  // the classes' height
};

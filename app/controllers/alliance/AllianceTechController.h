#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ScrollView.h"

#include <vector>

class AllianceTechCell;
class Place;

// What the alliance has learnt, and what its members can still give for. Open classes stand unfolded.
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

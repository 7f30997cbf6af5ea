#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/logic/troop/TroopView.h"
#include "engine/widget/ListView.h"

#include <string>
#include <vector>

class BuildingPlace;

// Where a part of the army is, and who belongs to it.
struct TroopSection {
    std::string name;  // "section_home"
    std::string title;
    std::string total;
    Color color;
    Soldiers soldiers;
    bool takesOrders = false;  // it can be called back
};

// The whole army: one bar, then everybody by place.
class TroopDetailViewController final : public SimpleControllerBase {
public:
    TroopDetailViewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();
    std::vector<TroopSection> sections() const;

    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/logic/troop/HospitalLogic.h"
#include "engine/widget/ListView.h"

class BuildingPlace;

// The hospital: who lies there, who is chosen to be healed, and what that costs.
class HospitalViewController final : public BuildingBaseController {
public:
    explicit HospitalViewController(ObjectId hospital);

    void addTroopList(int troop, std::int64_t count);  // the heal window's choice; 0 takes the kind out

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();
    void shareRoom(std::size_t cards);
    void showCosts();
    void choose(int troop);
    void heal(ProductionMode proMode);

    void onCleanup() override
    {
        opening_.end();
        BuildingBaseController::onCleanup();
    }

    HospitalLogic::CureInfo chosen_;
    Listener opening_;
    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
    Button* btn_heal = nullptr;
    Button* btn_instant_heal = nullptr;
};

#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "engine/widget/ListView.h"

#include <array>
#include <vector>

class BarrackTroopsSelectButton;
class BuildingPlace;

// The barracks: every kind that the city can train, and who is being trained.
class BarrackViewController final : public BuildingBaseController {
public:
    explicit BarrackViewController(ObjectId barracks);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void refresh();
    void addFilters();
    std::vector<int> kinds() const;  // those that the city may have at all

    std::array<BarrackTroopsSelectButton*, 3> filters_{};  // colour, arm, open or locked
    int returnsTo_ = 0;  // whose training waits for what the player is getting
    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/views/march/MarchTroopRow.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "engine/widget/Button.h"

#include <vector>

// Who defends the city from its wall: soldiers and traps, and who leads them. It opens with those who would fight now.
class CityWallDefendController final : public SimpleControllerBase, private MarchBoard {
public:
    CityWallDefendController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    std::int64_t roomFor(int troop) const override;
    std::vector<int> kinds() const override;
    void choose(int troop, std::int64_t count) override;
    void changeLeader(int troop, int step) override;
    void chooseLeader(int troop) override;

    void take(const DefenceLogic::Posts& posts);
    void fillList();
    void refresh();
    void send();
    DefenceLogic::Places taken() const;

    std::vector<MarchTroop> lines_;  // everybody at home, also whom a filter hides
    BarrackTroopsSelectButton* cate_ = nullptr;
    BarrackTroopsSelectButton* colour_ = nullptr;
    ListView* list = nullptr;
    Button* btn_deploy_max = nullptr;
    Button* btn_arrange = nullptr;
};
using CityWallArrangementController = CityWallDefendController;
using CityWallArrangementLayer = CityWallDefendController;
using CityWallDefendLayer = MarchTroopRow;

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/march/ArmyChoice.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "engine/widget/Button.h"

#include <vector>

// Defenders of the city on its wall: soldiers and traps, and who leads them. It opens with those who would fight now.
class CityWallDefendController final : public SimpleControllerBase, private ArmyChoice {
public:
    CityWallDefendController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    std::int64_t roomFor(int troop) const override;

    void take(const DefenceLogic::Posts& posts);
    void fillList() override;
    void refresh() override;
    void send();
    DefenceLogic::Places taken() const;

    BarrackTroopsSelectButton* cate_ = nullptr;
    BarrackTroopsSelectButton* colour_ = nullptr;
    ListView* list = nullptr;
    Button* btn_deploy_max = nullptr;
    Button* btn_arrange = nullptr;
};

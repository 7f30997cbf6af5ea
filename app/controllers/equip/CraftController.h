#pragma once

#include "app/controllers/equip/GoodsPage.h"
#include "app/logic/equip/EquipGemLogic.h"

// Up to four materials on the anvil. What they make shows above them, with its odds, its time and its price.
class CraftController final : public GoodsPage {
public:
    explicit CraftController(Craft kind = Craft::Ordinary);

    void lay(EquipGemLogic::Materials materials);  // in place of what lies there

private:
    void viewDidLoad() override;
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;
    void chosenNow(ObjectId good) override;
    void take(std::size_t place);
    void handOver(ObjectId piece);
    void btnMoreInfoCallback() override;
    EquipGemLogic::Materials onAnvil() const;
    void offerWork(int recipe, bool isFree);

    Craft kind_;
    EquipGemLogic::Materials laid_;
};

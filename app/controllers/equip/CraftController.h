#pragma once

#include "app/controllers/equip/GoodsPage.h"
#include "app/logic/equip/EquipGemLogic.h"

// Up to four materials on the anvil. What they make shows above them, with its odds, its time and its price.
class CraftController final : public GoodsPage {
public:
    CraftController();

    void lay(EquipGemLogic::Materials materials);  // in place of what lies there

private:
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;
    void chosenNow(ObjectId good) override;
    void take(std::size_t place);

    EquipGemLogic::Materials laid_;
};

// What the smith can make, of single pieces or of sets. The choice lies on the anvil at once.
class EquipRecipesController final : public GoodsPage {
public:
    explicit EquipRecipesController(bool ofSets);

private:
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;

    bool ofSets_;
};

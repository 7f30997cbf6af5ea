#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

class BuildingPlace;
struct ItemOffer;
struct ShopRow;

void buyAndUse(const ShopRow& good);  // asks first where that would end another bonus

// The items that give one kind of bonus. Those for the harvest aren't sold: they come from the alliance's shop.
class BuffItemController final : public SimpleControllerBase {
public:
    explicit BuffItemController(int addition);

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();
    std::vector<ItemOffer> offered() const;
    std::vector<ItemOffer> owned() const;

    int addition_;
    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
    Node* panel_alliance = nullptr;
};

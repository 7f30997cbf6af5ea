#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/bag/EmptyPlaces.h"
#include "engine/widget/ListView.h"

#include <vector>

class TabBar;
struct ItemOffer;

// The player's bag and the item shop, each on shelves.
class ShopBagviewController final : public SimpleControllerBase {
public:
    enum Side : int { Shop = 1, Bag = 2 };
    explicit ShopBagviewController(int shopType = Bag);

private:
    void viewDidLoad() override;
    void twoBtnListener(int side);
    void addItemCell();
    std::vector<ItemOffer> bagItems() const;
    std::vector<ItemOffer> shopItems() const;

    EmptyPlaces emptyPlaces_{[this] { addItemCell(); }};
    int shopType;
    int itemType;  // the shelf, a number of DetailTabs
    TabBar* sides_ = nullptr;
    TabBar* bagShelves_ = nullptr;
    TabBar* shopShelves_ = nullptr;
    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/bag/EmptyPlaces.h"
#include "engine/widget/ListView.h"

class TabBar;

// Ways to get more of a resource: packages that the player has, and what the shop sells.
class ResourceGetController final : public SimpleControllerBase {
public:
    explicit ResourceGetController(int resource);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void refreshPlayerProperty();
    void addItemCell();

    int resource_;
    std::vector<int> places_;  // of its packages
    EmptyPlaces emptyPlaces_{[this] { addItemCell(); }};
    TabBar* tabs_ = nullptr;
    ListView* list = nullptr;
};

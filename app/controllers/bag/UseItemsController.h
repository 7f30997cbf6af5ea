#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/base/Wishes.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

class BuildingPlace;
struct ItemOffer;
struct QueueEvent;
class TimeLoadingBarBase;

// Shortens one running countdown with the items that the player has for it. It closes when there is nothing left to
// shorten.
class UseItemsController final : public SimpleControllerBase {
public:
    explicit UseItemsController(SpeedUpWish job);

private:
    void viewDidLoad() override;
    void updateQueue(const QueueEvent& event);
    void followMarch();
    void addItemCell();
    void showWork();
    void showArmy();
    void showFree();
    std::int64_t timeToShorten() const;
    int fittingItem() const;
    std::int64_t needed(int item) const;
    void use(int item);
    void buy(const ItemOffer& offer);
    void hurryMarch(int item, int shopID);
    void QueueFinish();

    SpeedUpWish job_;
    TimeLoadingBarBase* bar_ = nullptr;
    ListView* list = nullptr;
    Button* btn_free = nullptr;
    BuildingPlace* place = nullptr;
    std::vector<int> places_;  // of the items
    std::vector<int> owned_;   // those that the player has
    int fitting_ = 0;          // the one whose button is green
    NodeRef<> asking_;  // how many
    int way_ = 0;  // what the army marches for: who has turned home isn't hurried any more
    bool isOver_ = false;
};

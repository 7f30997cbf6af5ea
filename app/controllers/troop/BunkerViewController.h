#pragma once

#include "app/config/PairList.h"
#include "app/controllers/city/BuildingBaseController.h"
#include "app/logic/troop/TroopView.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <vector>

class BuildingPlace;
class CountChooser;
class TimeLoadingBarBase;

// The bunker: who shall hide there and for how long, or who does, until when.
class BunkerViewController final : public BuildingBaseController {
public:
    explicit BunkerViewController(ObjectId bunker);

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();
    void showCards(const Soldiers& hidden);  // who could hide, when nobody does
    void showRoom(const Soldiers& inside);
    void showTime();
    void showScene(const Soldiers& soldiers);
    void choose(int troop);
    void hide(int offer);
    void send(int offer, const PairList& price);
    std::int64_t people(const Soldiers& soldiers) const;
    std::int64_t room() const;
    Soldiers best() const;

    Soldiers chosen_;
    bool wasProtected_ = false;
    BuildingPlace* place = nullptr;
    ListView* list = nullptr;
    TimeLoadingBarBase* time_ = nullptr;
};

// How many of one kind hide.
class HideCountLayer final : public WindowBase {
public:
    HideCountLayer(int troop, std::int64_t chosen, std::int64_t most, std::function<void(std::int64_t count)> done);
};

// The keeper takes any goods, as long as the sum is right. It opens with those of which there is most.
class BunkerResourcesController final : public WindowBase {
public:
    BunkerResourcesController(std::int64_t price, std::function<void(const PairList&)> pay);

private:
    void refresh();
    std::int64_t sum() const;

    std::int64_t price_;
    std::vector<std::pair<int, CountChooser*>> choosers_;
};

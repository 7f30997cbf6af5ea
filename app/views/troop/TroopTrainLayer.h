#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <optional>

class CountChooser;
class BuildingPlace;

// How many of one kind are trained or built, and what they cost. A kind that is still locked says what opens it instead.
class TroopTrainLayer final : public WindowBase {
public:
    // Never more than maxCount, where the opener knows better than the barracks.
    explicit TroopTrainLayer(int troop, std::optional<std::int64_t> maxCount = {});

    void closeWindow() override;
    void openUpgrade();

private:
    void onEnter() override;
    void onCleanup() override;

    void read();       // the kind is another than before: opened, raised, or just shown
    void showFacts();
    void showStep();   // what the next level asks for
    void showLock();
    void refresh();    // the count is another
    void showCosts(std::int64_t count);
    void showMen();    // the yard fills with those who are ordered
    void showFood(std::int64_t count);
    void train(ProductionMode proMode);
    void getMore(int resource);
    void goToLock();

    const int troopID;
    const std::optional<std::int64_t> maxCount_;
    bool isOnChains_ = false;      // as it comes when the kind is locked
    std::int64_t affordable_ = 0;  // with the resources in the stores
    Listener opening_;

    BuildingPlace* place = nullptr;
    CountChooser* chooser = nullptr;
    Label* lab_train_time = nullptr;
    Button* btn_train = nullptr;
    Button* btn_instant_train = nullptr;
    Button* btn_stats = nullptr;
};

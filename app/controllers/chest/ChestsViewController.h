#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <vector>

class ChestCell;

// The free chest, the points chest, what was brought home from outside, and what still waits for a place.
class ChestsViewController final : public SimpleControllerBase {
public:
    ChestsViewController();

    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;

private:
    void showFree();
    void showPoints();
    void showPlace(int number);
    void showTemp(int number);

    void tapFree();
    void tapPoints();
    void tapPlace(int number);
    void openChest(int number);
    void openTempWindow(int number);
    void leaveTemp(int number);
    void playOpenAction(int chest);  // what comes out of it lies in it

    ChestCell* free_ = nullptr;
    ChestCell* points_ = nullptr;
    std::vector<ChestCell*> places_;
    std::vector<ChestCell*> temps_;
};

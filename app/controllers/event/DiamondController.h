#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/widget/CountChooser.h"

#include <cstdint>

// A player among the generous: his diamonds and ranks. One's own page tells what the best get, another's has diamonds to
// give him.
class DiamondController final : public SimpleControllerBase {
public:
    explicit DiamondController(std::int64_t player);

    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;

private:
    void showTime();
    void showPrizes();
    void showGifts();
    void shareRoom(float wanted);
    void give(int item, std::int64_t number, int shopID);
    void showRecords();
    bool isOwn() const;

    std::int64_t player_;
    bool isOpen_ = false;
    CountChooser* count = nullptr;
    ListView* list = nullptr;
};

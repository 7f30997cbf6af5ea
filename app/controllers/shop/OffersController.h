#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/shop/OfferCell.h"
#include "app/views/widget/Place.h"

#include <string>
#include <string_view>
#include <vector>

// A screen of offers: who sells them and where, how long he stays, and what he has. A shop of its own says what that is.
//
//     class ExchangeShopController final : public OffersController {
//         std::vector<Offer> offers() const override;
//         std::int64_t timeLeft() const override;
class OffersController : public SimpleControllerBase {
public:
    OffersController(std::string heading, const std::string& about, std::string_view picture);  // of the place

    void viewDidLoad() override;
    void refreshViewdata() override;

protected:
    virtual std::vector<Offer> offers() const = 0;
    virtual std::int64_t timeLeft() const { return 0; }  // seconds; nothing is shown for 0
    virtual std::string whyEmpty() const { return {}; }

    void beginAt(float top);  // below tabs of the shop's own

private:
    void shareRoom();
    void showTime();

    std::string picture_;
    Place* place = nullptr;
    ListView* list = nullptr;
    Label* lab_empty = nullptr;
    Label* lab_countdown = nullptr;
};

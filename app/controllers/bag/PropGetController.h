#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <functional>

struct ItemOffer;
struct ShopRow;

// The shop for those who are short of something: plans, cards, gems, experience, looks of a march.
class PropGetController final : public SimpleControllerBase {
public:
    struct Param {
        int managerid;          // the shop
        std::string title{};    // usually what is missing
        bool isCanUse = false;  // what the player has is used here, and what is bought at once
        std::string_view noneOwned{};  // a text; with one nothing is sold here, and it tells where to find some
        // Where the player isn't the one who is helped: who it is, told above the goods, and what a good does for him.
        std::function<engine::NodePtr<>()> header{};
        std::function<void()> moreInfo{};
        std::function<void()> find{};  // leads to where some are, while there are none
        std::function<void(const ItemOffer&)> take{};
        int sought = 0;  // a look of a march: the list begins there
    };
    explicit PropGetController(Param param);

private:
    void viewDidLoad() override;
    void btnMoreInfoCallback() override { param_.moreInfo(); }
    void addPropCell();
    ItemOffer offerOf(const ShopRow& row) const;
    void take(const ItemOffer& offer, int object) const;
    bool sellsLooks() const;

    Param param_;
    ListView* list = nullptr;
    Node* panel_header = nullptr;
};

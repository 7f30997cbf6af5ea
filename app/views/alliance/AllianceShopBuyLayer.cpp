/*
 * Shows goods that are sold for special currencies, and the window in which one of them is bought
 * or wished for. showSections cuts the sections into headings and shelves of three cells, and the
 * list makes and fills these as rows. A tap on a cell hands its ShopOffer to AllianceShopBuyLayer,
 * which works through the offer's own buy and mark callbacks and so needn't know which shop it
 * serves. While it is open, events about purses, players and purchases keep its numbers and names
 * up to date or close it.
 */
#include "app/views/alliance/AllianceShopBuyLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/alliance/AllianceShopMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"

#include <algorithm>

namespace {

// Two names lead to the same window with different sample offers: the first can be wished for, the
// second can't but states how many are left.
const ListedScreens allianceShopBuy{[](ScreenList& list) {
    list.add<AllianceShopBuyLayer>("AllianceShopBuyLayer", [] {
        return std::make_unique<AllianceShopBuyLayer>(ShopOffer{
            .good = 124000,
            .object = 42000,
            .price = 20000,
            .currency = objectCateID::ALLIANCE_FUND,
            .buy = [](std::int64_t) {},
            .mark = [](bool) {}});
    });
    list.add<AllianceShopBuyLayer>("AllianceLoyaltyShopBuyView", [] {
        return std::make_unique<AllianceShopBuyLayer>(
            ShopOffer{.good = 121005, .object = 42000, .price = 20000, .currency = objectCateID::LOYAL_POINT, .left = 3, .buy = [](std::int64_t) {}});
    });
}};

std::int64_t purse(int currency)
{
    return playerMgr().GetGoodsCount(currency);
}

std::int64_t affordable(const ShopOffer& offer)
{
    // With 70000 in the purse and a price of 20000 this gives 3, as long as the offer's own limit
    // isn't lower. A price of 0 gives 0 instead of dividing by it, so such an offer can't be
    // bought.
    return offer.price > 0 ? std::min(offer.most, purse(offer.currency) / offer.price) : 0;
}

void showGood(ItemIcon& icon, const ShopOffer& offer)
{
    icon.setIconByOid(offer.object);
    if (offer.amount > 1)
        icon.setAmount(functionCommon::convertNumberToK(double(offer.amount)));
}

}

AllianceShopCell::AllianceShopCell() : Row("alliance_shop_cell")
{
    // The cell's own offer is read at the tap, so a cell that has been filled again opens what it
    // shows now.
    onTap([this] { openWindow<AllianceShopBuyLayer>(offer_); });
}

void AllianceShopCell::setData(const ShopOffer& offer)
{
    offer_ = offer;
    // A mark callback is what makes an offer one to wish for. The plate then counts the wishes and
    // not the stock, and an owned good shows a check there instead of a number.
    const bool isWish = offer.mark != nullptr;
    showGood(get<ItemIcon>("icon"), offer);
    get("plate").setVisible(isWish || offer.isOwned || offer.left);
    get<Image>("img_star").setVisible(isWish || offer.isOwned);
    get<Image>("img_star").setPicture(offer.isOwned ? "sign_check_green" : offer.isWantedByMe ? "sign_star" : "sign_star_empty");
    auto& lab_plate = get<Label>("lab_plate");
    // Without a stock this would read as 0, but then the plate is hidden. An offer that states a
    // stock of 0 does show it, because the test for the plate asks whether there is a value, not
    // whether it is above 0.
    lab_plate.setText(offer.isOwned ? ""
                      : isWish      ? std::to_string(offer.wantedBy.size())
                                    : "× " + functionCommon::convertkDecimalStyle(offer.left.value_or(0)));
    // An absent stock doesn't equal 0, so only goods that are really used up get the warning
    // style.
    applyStyle(lab_plate, !isWish && offer.left == 0 ? "label.small.missing" : "label.level");
    get<Label>("lab_name").setText(DescriptionLT::GetName(offer.object));
    get<ItemIcon>("icon_price").setIconByOid(offer.currency);
    auto& lab_price = get<Label>("lab_price");
    lab_price.setText(functionCommon::convertkDecimalStyle(offer.price));
    applyStyle(lab_price, purse(offer.currency) < offer.price ? "label.missing" : "label.gold");
}

namespace {

// Three cells of 200 and two gaps of 8 make up 616; a change to one of these numbers needs a
// change to the others.
constexpr std::size_t columns = 3;
constexpr float gap = 8, cellWidth = 200;  // of the 616 that lists are wide

class Shelf final : public Arrange {
public:
    Shelf() : Arrange(Kind::Grid)
    {
        setColumns(columns);
        setGap(gap);
    }

    void setData(const std::vector<ShopOffer>& offers)
    {
        // The cells are made at the first filling and used again later. The shelf's node owns
        // them, and these pointers only look them up.
        while (cells_.size() < columns)
            cells_.emplace_back(&add<AllianceShopCell>())->setWidth(cellWidth);
        for (std::size_t i = 0; i < columns; ++i) {
            const bool isFilled = i < offers.size();
            cells_[i]->setVisible(isFilled);
            // A cell without an offer is hidden and loses its row name, so that a good shown there
            // earlier isn't found under it any more.
            cells_[i]->setName(isFilled ? "row_" + std::to_string(offers[i].good) : "empty");
            if (isFilled)
                cells_[i]->setData(offers[i]);
        }
    }

private:
    std::vector<AllianceShopCell*> cells_;
};

class Shelves final : public engine::ListSource {
public:
    explicit Shelves(const std::vector<ShopSection>& sections)
    {
        for (const ShopSection& section : sections) {
            // A section without offers gets no heading either. It also keeps lines without offers
            // free to mean headings, which rowKind relies on.
            if (section.offers.empty())
                continue;
            if (!section.title.empty())
                lines_.push_back({section.title, {}});
            // Seven offers become lines of 3, 3 and 1; the min keeps the last slice from running
            // past the end.
            for (std::size_t first = 0; first < section.offers.size(); first += columns)
                lines_.push_back({{},
                                  {section.offers.begin() + std::ptrdiff_t(first),
                                   section.offers.begin() + std::ptrdiff_t(std::min(first + columns, section.offers.size()))}});
        }
    }

    std::size_t count() const override { return lines_.size(); }
    int rowKind(std::size_t index) const override { return lines_[index].offers.empty() ? 0 : 1; }
    NodePtr<> makeRow(std::size_t index) override
    {
        if (rowKind(index) == 0)
            return loadLayout("heading");
        return std::make_unique<Shelf>();
    }
    void fillRow(Node& row, std::size_t index, bool) override
    {
        // The cast below holds because makeRow picks the row by the same rowKind: 1 is a Shelf, 0
        // the heading layout.
        if (rowKind(index) == 0)
            row.get<Label>("lab_title").setText(lines_[index].title);
        else
            static_cast<Shelf&>(row).setData(lines_[index].offers);
    }

private:
    std::vector<ShopSection> lines_;
};

}

void showSections(ListView& list, const std::vector<ShopSection>& sections)
{
    // The new source replaces the rows, so the place is read before and restored after, and the
    // list doesn't jump when its offers are refreshed.
    const Vec2 place = list.offset();
    list.setSource(std::make_unique<Shelves>(sections));
    list.scrollTo(place);
}

AllianceShopBuyLayer::AllianceShopBuyLayer(ShopOffer offer) : WindowBase(textOf("recharge_buy")), offer_(std::move(offer))
{
    addToWindow(loadLayout("alliance_shop_buy"));
    // This fills in count, which the listeners and refresh below use without a check for null.
    bindNodes(*this, {{"count", count}});
    showGood(setThing(std::make_unique<ItemIcon>()), offer_);
    get<Label>("lab_name").setText(DescriptionLT::GetName(offer_.object));
    get<Label>("lab_describe").setText(DescriptionLT::GetDes(offer_.object));
    get<Label>("lab_have_num")
        .setText(offer_.isOwned ? textOf("props_all_owned")
                 : offer_.left  ? textOf("items_lab_alliance_own", {{"num", functionCommon::convertkDecimalStyle(*offer_.left)}})
                                : "");
    get<Label>("lab_buy").setText(offer_.verb.empty() ? textOf("items_lab_buy") : offer_.verb);
    get<ItemIcon>("icon_price").setIconByOid(offer_.currency);
    get("wishes").setVisible(offer_.mark != nullptr);
    // Owned goods and offers without a buy callback show no purchase panel, but they can still be
    // looked at and wished for.
    const bool isForSale = offer_.buy && !offer_.isOwned;
    get("purchase").setVisible(isForSale);
    settle();
    constexpr float wishes = 156, purchase = 188, belowAbout = 14;
    // The height of the description depends on its text, so it is measured after settle. The
    // wishes go below it, and the window grows by 156 for them and by 188 for the purchase, thus
    // by 344 with both.
    const float about = get("panel_about").height() + belowAbout;
    get("wishes").setPlacement({.left = 0, .right = 0, .top = about});
    fitTo(about + (offer_.mark ? wishes : 0) + (isForSale ? purchase : 0));

    get<Button>("btn_mark").setTitle(textOf(offer_.isWantedByMe ? "alliance_unmark" : "alliance_mark"));
    get<Button>("btn_mark").onTap([this] {
        // The wish is turned round: marked becomes unmarked and the other way about. The window
        // closes at once, so isWantedByMe needn't be updated here.
        offer_.mark(!offer_.isWantedByMe);
        closeWindow();
    });
    get<Button>("btn_buy").onTap([this] {
        // An offer that waits for the answer shows the waiting on its button and stays open until
        // the shop reports a purchase; any other closes right after the request.
        WaitingView::startWaiting(offer_.closesAtOnce ? nullptr : &get<Button>("btn_buy"));
        offer_.buy(count->count());
        if (offer_.closesAtOnce)
            closeWindow();
    });
    keep(count->changed().connect([this](std::int64_t) { refresh(); }));
    keep(allianceShopMgr().addModuleEventListener([this](const AllianceShopEvent& event) {
        if (event.isBought && !offer_.closesAtOnce)
            closeWindow();
    }));
    // A change in the purses alters how many he can pay for, so the limit, the price and the
    // button are worked out again.
    keep(allianceExtMgr().addModuleEventListener([this](const AllianceExtEvent& event) {
        if (event.kind == AllianceExtEvent::Purses)
            refresh();
    }));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent&) { refreshNames(); }));
    refresh();
    refreshNames();
}

void AllianceShopBuyLayer::refresh()
{
    // The limit is set before the count is looked at, since a count of 1 is only possible once the
    // limit allows it.
    const std::int64_t most = affordable(offer_);
    count->setMost(most);
    if (count->count() == 0)
        count->setCount(1);  // stays 0 if he can't pay for one
    auto& number = get<Label>("lab_buy_num");
    const bool isShort = purse(offer_.currency) < offer_.price;
    number.setText(
        isShort ? valueText(DescriptionLT::GetName(offer_.currency),
                            functionCommon::convertkDecimalStyle(purse(offer_.currency)) + " / " + functionCommon::convertkDecimalStyle(offer_.price))
                : std::to_string(count->count()) + " / " + std::to_string(most));
    applyStyle(number, isShort ? "label.missing" : "label.rank");
    number.setFontSize(26);
    // The price shown is for at least one: at 20000 each, a count of 3 shows 60000 and a count of
    // 0 still shows 20000, so he sees what he lacks.
    functionCommon::setPrice(get("btn_buy"), offer_.currency, offer_.price * std::max<std::int64_t>(1, count->count()), "lab_buy_take");
    get<Button>("btn_buy").setEnabled(count->count() > 0);
}

void AllianceShopBuyLayer::refreshNames()
{
    std::vector<std::string> names;
    // Players who aren't known yet are left out, while the number above counts all who want it.
    // The listener for player events calls this again, and the missing names can then join the
    // list.
    for (const std::int64_t member : offer_.wantedBy)
        if (const auto known = otherMgr().GetPlayerData(member); known.found)
            names.push_back(known.player->playername());
    get<Label>("lab_star_num").setText(textOf("star_member_num", {{"num", offer_.wantedBy.size()}}));
    get<Label>("lab_names").setText(listText(names));
    get<Image>("img_star").setPicture(offer_.isWantedByMe ? "sign_star" : "sign_star_empty");
}

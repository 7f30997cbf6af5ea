/*
 * Fills a list row from an Offer: setData does the texts, the goods and the height, then showPrice
 * the price and the button. Each visibility is set both ways, so a row that is given another offer
 * shows no part of the former one. Of the two buttons, btn_get serves offers without a price and
 * btn_buy the others.
 */
#include "app/views/shop/OfferCell.h"

#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/layout/Layout.h"

#include <algorithm>

OfferCell::OfferCell() : Row("offer_cell")
{
    bindNodes(*this,
              {{"heading", heading},
               {"lab_name", lab_name},
               {"lab_about", lab_about},
               {"goods", goods},
               {"tag", tag},
               {"lab_tag", lab_tag},
               {"lab_left", lab_left},
               {"lab_old", lab_old},
               {"btn_buy", btn_buy},
               {"btn_get", btn_get},
               {"img_price", img_price},
               {"lab_price", lab_price}});
}

void OfferCell::setData(const Offer& offer)
{
    heading->setVisible(!offer.heading.empty());
    heading->get<Label>("lab_title").setText(offer.heading);
    get("head").setVisible(!offer.name.empty());
    lab_name->setText(offer.name);
    lab_about->setText(offer.about);
    lab_about->setVisible(!offer.about.empty());
    goods->show(offer.goods);
    lab_left->setText(offer.left);
    Node& column = get("column");
    // The column has to settle with its new texts and goods before its height is read. A column of
    // 120 gives a panel of 156, the least; one of 200 gives 216.
    column.settle();
    constexpr float least = 156, edges = 16;
    get("panel").setHeight(std::max(least, column.height() + edges));
    showPrice(offer);
}

void OfferCell::showPrice(const Offer& offer)
{
    const std::int64_t price = offer.price.count;
    const bool isBargain = price > 0 && offer.oldPrice > price;
    tag->setVisible(isBargain);
    lab_old->setVisible(isBargain);
    if (isBargain) {
        // A price of 75 instead of 100 reads 25%. The division drops the fraction, so the discount
        // rounds up: 2 instead of 3 gives 100 - 66, or 34%. As the price is below the old one, it
        // is at least 1%.
        lab_tag->setText("\u2212" + std::to_string(100 - price * 100 / offer.oldPrice) + "%");
        lab_old->setText(functionCommon::convertkDecimalStyle(offer.oldPrice));
    }

    const bool isFree = price == 0;
    Button& button = isFree ? *btn_get : *btn_buy;
    btn_get->setVisible(isFree);
    btn_buy->setVisible(!isFree);
    btn_get->setTitle(offer.act);
    const bool canPay = isFree || playerMgr().GetGoodsCount(offer.price.objectid) >= price;
    if (!isFree) {
        functionCommon::setPrice(*btn_buy, offer.price.objectid, price);
        img_price->setPicture(lookOf(offer.price.objectid).picture);
        applyStyle(*lab_price, canPay ? "label.price" : "label.price.missing");
    }
    // An offer that isn't open can't be tapped, whatever the player owns. leadsToGold keeps the
    // button alive only for a lack of means.
    button.setEnabled(offer.isOpen && (canPay || offer.leadsToGold));
    button.onTap(offer.buy);
}

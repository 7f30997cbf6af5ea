/*
 * Asks once more before a purchase for gold. The constructor fills in the text and the price and
 * puts the whole decision into one tap: too little gold leads to the recharge, otherwise callBack
 * runs if there is one, and either way the window closes.
 */
#include "app/views/shop/TrialsTopWindow.h"

#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/config/Text.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"

#include <utility>

namespace {

const ListedScreens trialsTop{[](ScreenList& list) {
    list.add<TrialsTopWindow>("TrialsTopWindow", [] {
        return std::make_unique<TrialsTopWindow>(TrialsTopWindow::Param{
            .titleDes = textOf("lab_pve_buy_vitality"), .text = textOf("pve_trials_vitality_buy", {{"number", 90}, {"times", 2}}), .money = 1000});
    });
}};

}

TrialsTopWindow::TrialsTopWindow(Param param) : WindowBase(param.titleDes)
{
    setSpeaker(WhoSpeaks::herbalist);
    Node& layout = addToWindow(loadLayout("trials_coin_button"));
    fitTo(layout.height());
    layout.get<Label>("lab_text").setText(param.text);
    functionCommon::setPrice(layout.get("btn_buy"), objectCateID::GOLD, param.money, "lab_money");
    // param is moved only here, after its text and price have been read above.
    layout.get<Button>("btn_buy").onTap([this, param = std::move(param)] {
        // The gold is counted at the tap, not at opening. For a price of 1000, 999 leads to the
        // recharge and 1000 is enough.
        if (playerMgr().GetGoodsCount(objectCateID::GOLD) < param.money)
            ErrHandle::PopGoToRecharge();
        else if (param.callBack)
            param.callBack();
        closeWindow();
    });
}

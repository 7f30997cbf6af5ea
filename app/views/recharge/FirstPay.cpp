/*
 * Offers a product that the player has never bought, and draws his level as a buyer. The window
 * asks the recharge manager for the product anew on each refresh and each tap, and keeps none
 * itself. showRechargeLevel() needs only a layout with the right nodes, so other screens can use
 * it too.
 */
#include "app/views/recharge/FirstPay.h"

#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/recharge/RechargeRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/recharge/FirstPayCell.h"
#include "app/views/recharge/RechargeCell.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

using functionCommon::convertkDecimalStyle;

namespace {

// The first thing that somebody may buy, beside what it does for his level.
class FirstPay final : public WindowBase {
public:
    FirstPay() : WindowBase(textOf("recharge_title"), "Small")
    {
        setSpeaker(WhoSpeaks::goblin);
        addToWindowCenter(loadLayout("first_pay_panel"));
        // Where playMoney() is empty, lab_tip keeps the text of the layout.
        if (const std::string note = playMoney(); !note.empty())
            get<Label>("lab_tip").setText(textOf("recharge_first") + "\n" + note);
        get("btn_more").onTap([] {
            // Asked at the moment of the tap, since a purchase may have changed the answer after
            // the window was drawn; with null the tap does nothing.
            if (const RechargeProduct* const product = rechargeMgr().neverBought())
                openWindow<RechargeCell>(*product);
        });
        get("btn_pay").onTap([] {
            if (const RechargeProduct* const product = rechargeMgr().neverBought())
                rechargeMgr().Recharge(*product);
        });
        keep(rechargeMgr().addModuleEventListener([this] { refresh(); }));
        refresh();
    }

private:
    void refresh()
    {
        // Null once there is nothing left to offer: both buttons hide and the price is emptied,
        // but the level is still shown.
        const RechargeProduct* const product = rechargeMgr().neverBought();
        for (const std::string_view button : {"btn_more", "btn_pay"})
            get(button).setVisible(product != nullptr);
        get<Label>("bmf_pay").setText(product ? product->priceStr : std::string{});
        showRechargeLevel(*this);
    }
};

const ListedScreens firstPay{[](ScreenList& list) { list.add<FirstPay>("FirstPay"); }};

}

void showRechargeLevel(Node& layout)
{
    // Nothing missing is taken as the highest level, which then replaces the remaining amount, the
    // percentage and the text of the bar.
    const std::int64_t missing = rechargeMgr().GetUpgradeLastExp();
    const std::int64_t needed = ShopLT::GetEXP(rechargeMgr().GetRechargeLv());
    const bool isTop = missing <= 0;
    layout.get<Label>("lab_lv").setText(textOf("recharge_lv", {{"lv", rechargeMgr().GetRechargeLv()}}));
    layout.get<Label>("lab_needgold")
        .setText(isTop ? textOf("recharge_maxlv") : textOf("recharge_needGold", {{"count", convertkDecimalStyle(missing * goldForAPoint)}}));
    auto& bar = layout.get<ProgressBar>("bar_level");
    // The division is made only below the highest level, where needed must not be 0. With 30 of
    // 120 points the bar stands at 25. The texts multiply points by goldForAPoint and so speak of
    // gold, while the bar can use the points as they are.
    bar.setPercent(isTop ? 100 : 100 * float(rechargeMgr().GetRechargeExp()) / float(needed));
    bar.setText(isTop ? textOf("recharge_max")
                      : convertkDecimalStyle(rechargeMgr().GetRechargeExp() * goldForAPoint) + " / " + convertkDecimalStyle(needed * goldForAPoint));
}

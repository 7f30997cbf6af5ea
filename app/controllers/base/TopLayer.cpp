/*
 * The bar above all screens, with its buttons, the title and the gold. Taps go to the navigation
 * or to the screen on top, which is asked for anew at each tap. showButtonsFor() fits the buttons
 * to that screen and then has placeTitle() divide the width that is left. The gold follows the
 * player's goods through listeners that the bar keeps.
 */
#include "app/controllers/base/TopLayer.h"

#include "app/component/Screens.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

TopLayer::TopLayer(UINavigationController& navigation) : navigation_(navigation)
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("shouhang"));
    // Fills the member pointers from the layout, so it must come before the first onTap().
    bindNodes(layout, {{"btn_return", btn_return},
                       {"btn_info", btn_info},
                       {"btn_close", btn_close},
                       {"btn_option", btn_option},
                       {"btn_recharge", btn_recharge},
                       {"panel_gold", panel_gold},
                       {"lab_title", lab_title},
                       {"lab_gold", lab_gold},
                       {"img_gold", img_gold}});

    btn_return->onTap([this] { backButtonCallback(); });
    btn_info->onTap([this] { btnInfoCallback(); });
    btn_option->onTap([this] { btnOptionCallback(); });
    btn_close->onTap([this] { closeAll(); });
    btn_recharge->onTap([] { screens().openRecharge(); });

    keep(playerMgr().addObjectIDEventListener(objectCateID::GOLD, 0, [this] { lab_gold->refresh(playerMgr().GetGoodsCount(objectCateID::GOLD)); }));
    keep(gViewEvent.addEventListener<event_huodejinbi_tiaodong>([this] { showGoldAction(); }));
}

// The bar outlives the main screen, and a new login brings all goods at once.
void TopLayer::onEnter()
{
    lab_gold->setNumber(playerMgr().GetGoodsCount(objectCateID::GOLD));
}

void TopLayer::setTitle(const std::string& title)
{
    lab_title->setText(title);
    placeTitle();
}

// In the middle, a little smaller if need be; a long one wherever the buttons leave room, or instead of the gold.
void TopLayer::placeTitle()
{
    constexpr float besideReturn = 88, besideGold = 184, eachButton = 78, smallest = 0.75f;
    // The return button is not counted, as besideReturn already leaves room for it. Visibility
    // must be up to date by now.
    const auto buttons = std::ranges::count_if(std::array{btn_info, btn_option, btn_close}, &Node::isVisible);
    const float left = besideReturn + eachButton * float(buttons);
    const float sides = std::max(left, besideGold);
    // A label of its own gives the width of the whole text, whatever room lab_title has at the
    // moment.
    Label whole(lab_title->text());
    whole.setTextStyle(lab_title->textStyle());
    const float needed = whole.width() * smallest;
    // With a width of 640 and one button, left is 166 and sides is 184, which leaves 272 in the
    // middle. A title of 300 needs 225 and is centred. One of 380 needs 285 and moves to the left,
    // beside the gold. One of 400 needs 300, more than the 290 there, and takes the place of the
    // gold.
    const bool fits = needed <= width() - 2 * sides;
    panel_gold->setVisible(needed <= width() - left - besideGold);
    Placement place = *lab_title->placement();
    place.left = fits ? sides : left;
    place.right = fits ? sides : panel_gold->isVisible() ? besideGold : 12;
    lab_title->setPlacement(place);
    constexpr float longestRule = 200;
    lab_title->get("img_rule").setWidth(std::min(longestRule, width() - place.left - place.right));
}

void TopLayer::showButtonsFor(const UIViewController* top)
{
    const bool hasInfo = top && (top->needShowManagementList || top->hasMoreInfo);
    const bool hasOthersBelow = navigation_.GetLayerLength() > 1;
    if (hasInfo)
        btn_info->get<Image>("img_info").setPicture(top->needShowManagementList ? "sign_list" : "sign_info");
    btn_info->setVisible(hasInfo);
    const bool hasOption = top && top->isShowOption && !top->ownButton.picture.empty();
    if (hasOption)
        btn_option->get<Image>("img_option").setPicture(top->ownButton.picture);
    btn_option->setVisible(hasOption);
    // The info button goes before this one: a screen that has it shows no close button, even with
    // others below.
    btn_close->setVisible(!hasInfo && hasOthersBelow);
    placeTitle();
}

void TopLayer::backButtonCallback()
{
    navigation_.popViewControllerAnimated();
}

void TopLayer::closeAll()
{
    const auto close = [this] { navigation_.popToRootViewControllerAnimated(); };
    UIViewController* const top = navigation_.topViewController();
    // A screen that wants to be asked gets the closing as a function and decides whether it
    // happens; otherwise all are closed at once.
    if (top && top->isConfirmExit)
        top->popConfirmExitWin(close);
    else
        close();
}

void TopLayer::btnInfoCallback()
{
    if (UIViewController* const top = navigation_.topViewController())
        top->btnMoreInfoCallback();
}

void TopLayer::btnOptionCallback()
{
    const UIViewController* const top = navigation_.topViewController();
    // The function is copied, so it outlives its screen if the tap closes that. Without a screen
    // or a function nothing happens.
    if (const auto tap = top ? top->ownButton.tap : nullptr)
        tap();
}

// Gold that was on its way has arrived; the number counts by itself.
void TopLayer::showGoldAction()
{
    // Grows for half a second and shrinks for another, back to the plain scale of 1.
    img_gold->run(sequence(scaleTo(500ms, 1.3f), scaleTo(500ms, 1)));
    playEffect(*img_gold, "UI_Gold");
}

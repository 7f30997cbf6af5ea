/*
 * Shows one kind of troops in a framed portrait, as a standing figure or, for a trap, as an icon.
 * show() replaces what an earlier call put in the yard, while setLocked() changes only the grey
 * and the lock.
 */
#include "app/views/troop/TroopPortrait.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/core/FigureHeight.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

// Set while the program starts, which is what makes "kind": "troop" usable in a layout; the value
// itself only carries the call.
const bool isKnownToLayouts = (addKind<TroopPortrait>("troop"), true);

constexpr float figureScale = 2.4f, widest = 160, tallest = 138;
constexpr float foot = 26;  // above the level
constexpr float trapSide = 130;

}

TroopPortrait::TroopPortrait()
{
    setAnchor({0.5f, 0.5f});
    Node& layout = addChild(loadLayout("troop_portrait"));
    bindNodes(layout, {{"lab_lv", lab_lv}});
}

void TroopPortrait::show(int troop, int level)
{
    get<Image>("img_barrack_colour").setPicture(qualityPicture("frame", BarracksLogic::colourOf(troop)));
    lab_lv->setText(textOf("recharge_lv", {{"lv", level}}));
    Node& yard = get("panel_yard");
    // A portrait is filled again after a raise, so the last figure leaves first, and the pointer
    // is cleared before its node goes.
    if (figure_)
        std::exchange(figure_, nullptr)->remove();
    if (ItemLibClassify::GetCateIDOID(troop) == objectCateID::TRAP_ARMY) {
        auto& trap = yard.add<ItemIcon>(troop, trapSide);
        trap.setBkVisible(false);
        trap.closeTip();
        trap.setPlacement({.middleX = true, .middleY = true});
        figure_ = &trap;
        return;
    }
    const std::string name = std::to_string(troop);
    // The tightest limit wins: a figure 100 wide and 60 high gets min(2.4, 1.6, 2.3) = 1.6. The 1
    // in max() keeps an unmeasured width or height from dividing by zero.
    const float scale = std::min({figureScale, widest / std::max(1.f, widthOf(name)), tallest / std::max(1.f, headOf(name))});
    Node& ground = yard.add<Node>();
    ground.setPlacement({.bottom = foot, .middleX = true});
    auto& soldier = ground.add<Figure>(name);
    soldier.setScale(scale);
    // The offset shrinks with the figure, or its middle would miss the middle of the yard.
    soldier.setPosition({-middleOf(name) * scale, 0});
    soldier.play("stand");
    figure_ = &ground;
}

void TroopPortrait::setLocked(bool isLocked)
{
    get("panel_yard").setGrey(isLocked);
    get("img_lock").setVisible(isLocked);
}

/*
 * Fills a cell from its layout and shows the waiting work as a badge or, in one case, as an
 * effect. The constructor leaves the badge alone; setNewTrialSize sets it and can be called
 * repeatedly, as it empties img_new first.
 */
#include "app/views/widget/MoreHelpCell.h"

#include "app/constant/WholeDefineTask.h"
#include "app/util/Taps.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"

MoreHelpCell::MoreHelpCell(const Param& param) : name(param.name), todocate_(param.tag)
{
    Node& layout = addChild(loadLayout("geng_duo_bang_zu"));
    setSize(layout.size());
    bindNodes(layout, {{"img_icon", img_icon}, {"img_new", img_new}});
    layout.get("img_bg").setVisible(param.needbk);
    layout.get<Label>("lab_name").setText(name);
    initIcon(param.icon);
}

void MoreHelpCell::initIcon(std::string_view picture)
{
    img_icon->setPicture(picture);
}

void MoreHelpCell::setListener(std::function<void()> listener)
{
    functionCommon::addUIWidgetTouchEventListener(*this, std::move(listener));
}

void MoreHelpCell::setNewTrialSize(std::optional<int> waiting)
{
    img_new->removeChildren();
    setVisible(waiting.has_value());
    constexpr int bothBuildersIdle = 2;
    // A missing number never equals 2, so it takes the badge's way with 0, in a cell already
    // hidden. A waiting count of 0 leaves the cell visible.
    if (todocate_ == todoCate::buildadditional && waiting == bothBuildersIdle)
        img_new->add<Effect>("UI_Sleep").loop().setPlacement({.middleX = true, .middleY = true});
    else
        BadgeLayer::show(*img_new, waiting.value_or(0));
}

/*
 * Sets up a window with no cross and no closing tap beside it, as high as the given content
 * height. When action is wanted, its own entrance replaces the base's pop; otherwise the base
 * opens it.
 */
#include "app/views/WindowView/TrialsWindowBase.h"

#include "app/config/Text.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

TrialsWindowBase::TrialsWindowBase(const std::string& title, float height, bool needAction)
    : WindowBase(title.empty() ? textOf("get_reward_title") : title), needAction_(needAction)
{
    HideCloseBtn();
    forbidEdgeClose();
    fitTo(height);
}

void TrialsWindowBase::SetColorBackListener()
{
    close_view->onTap([this] { closeWindow(); });
}

void TrialsWindowBase::SetBottomTip()
{
    auto& tip = panel_window->add<Label>(textOf("get_reward_tip"));
    applyStyle(tip, "label.caption");
    tip.setPlacement({.bottom = -44, .middleX = true});
}

void TrialsWindowBase::onEnter()
{
    if (!needAction_)
        return WindowBase::onEnter();
    // The panel starts with no height, waits 100 ms and unfolds within 300 ms. The effect comes
    // last in the sequence, so it plays on a panel of full size.
    panel_window->setScale(Vec2{1, 0});
    panel_window->run(
        sequence(delay(100ms), scaleTo(300ms, Vec2{1, 1}), call([this] { playEffect(*panel_window, "zhanlitisheng_KIV2", "Animation1"); })));
}

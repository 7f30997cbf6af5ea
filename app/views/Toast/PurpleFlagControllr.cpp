/*
 * Covers the whole screen with a node that carries a looping banner, and shows a change of power
 * as a passing label. The banner starts at the foot of the screen and moves into the layout's own
 * place, if there is one, when the node enters. Closing is left to btnCloseCheck, which the back
 * event reaches.
 */
#include "app/views/Toast/PurpleFlagControllr.h"

#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/util/Keys.h"
#include "app/util/NumberTexts.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

PurpleFlagControllr::PurpleFlagControllr()
{
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    banner_ = &add<Effect>("ziqi").loop("move");
    banner_->setPlacement({.bottom = 140, .middleX = true});
    keep(gViewEvent.addBackSecondEventView([this] { btnCloseCheck(); }));
    functionCommon::tapOnReturn(*this, [this] { return functionCommon::questionOf(*this); });
}

void PurpleFlagControllr::onEnter()
{
    Node* const place = find("banner_place");
    // Testing the parent makes the move happen once, however often the node enters.
    if (place && banner_->parent() == this)
        place->addChild(banner_->detach()).setPlacement({.top = 0, .middleX = true});
}

PowerLabelChange::PowerLabelChange(std::int64_t change)
{
    Node& layout = addChild(loadLayout("power_lab"));
    const std::string power = functionCommon::convertkDecimalStyle(std::abs(change));
    // The sign is carried by the choice of text, so the number itself is written without it.
    layout.get<Label>("lab").setText(textOf(change < 0 ? "power_change" : "power_change_add", {{"power", power}}));
    layout.setOpacity(0);
    layout.run(sequence(fadeIn(1s), fadeOut(1s), call([this] { remove(); })));
}

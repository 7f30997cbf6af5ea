/*
 * Draws one chest, or the empty place for one, from a Look that the owner fills. show() sets the
 * parts anew from that Look, so a cell can be used again for another chest without traces of the
 * last one. The single thing it remembers is whether the picture hops, which lets hop() leave a
 * running movement alone.
 */
#include "app/views/chest/ChestCell.h"

#include "app/logic/chest/ChestLogic.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int hopping = 1;  // tag of the action

}

std::string chestPicture(int chest, bool isOpen)
{
    static constexpr std::string_view metals[]{"copper", "silver", "gold", "platinum"};
    // Qualities count from 1, the list from 0: quality 3 gives \"chest_gold\", and opened
    // \"chest_gold_open\". A quality outside 1 to 4 would read past the list.
    return "chest_" + std::string(metals[ChestLogic::qualityOf(chest) - 1]) + (isOpen ? "_open" : "");
}

ChestCell::ChestCell(std::string_view layout, std::function<void()> tap, std::function<void()> act) : layout_(addChild(loadLayout(layout)))
{
    setSize(layout_.size());
    layout_.get("panel").onTap(std::move(tap));
    // `act` may be left out. Then the Look's own `act` should stay empty too, as that is what
    // hides this button.
    layout_.get("btn_act").onTap(std::move(act));
}

void ChestCell::show(const Look& look)
{
    auto& picture = layout_.get<Image>("img_chest");
    const bool isEmpty = look.picture.empty();
    // An empty place shows a copper chest as a shadow, grey and at a quarter of its opacity. Grey
    // and opacity are set for a real chest as well, or it would inherit the shadow.
    picture.setPicture(isEmpty ? "chest_copper" : look.picture);
    picture.setGrey(isEmpty);
    picture.setOpacity(isEmpty ? 0.25f : 1);
    layout_.get("img_lock").setVisible(look.isLocked);
    // Not every layout needs an hourglass, so it is looked for and may be null. onHourglass()
    // takes it for granted and suits only layouts that have one.
    if (Node* const hourglass = layout_.find("img_hourglass"))
        hourglass->setVisible(look.isForATime);
    layout_.get("img_ready").setVisible(look.isReady);
    layout_.get<Label>("lab_title").setText(look.title);
    layout_.get<Label>("lab_text").setText(look.text);
    layout_.get("panel_price").setVisible(look.price > 0);
    layout_.get<Label>("lab_price").setText(functionCommon::convertkDecimalStyle(look.price));
    auto& bar = layout_.get<ProgressBar>("bar");
    bar.setVisible(look.pointsNeeded > 0);
    // Without points to reach there is no bar, and no division by 0. With 30 points of 20 the bar
    // stops at 100 percent, but its text still reads \"30 / 20\".
    if (look.pointsNeeded > 0) {
        bar.setPercent(100 * float(std::min(look.points, look.pointsNeeded)) / float(look.pointsNeeded));
        bar.setText(std::to_string(look.points) + " / " + std::to_string(look.pointsNeeded));
    }
    auto& button = layout_.get<Button>("btn_act");
    button.setVisible(!look.act.empty());
    button.setTitle(look.act);
    hop(look.isReady);
}

void ChestCell::hop(bool isHopping)
{
    // Stores the new state and compares it with the old one. Without this, each show() of a ready
    // chest would start its hop from the beginning.
    if (isHopping == std::exchange(isHopping_, isHopping))
        return;
    auto& picture = layout_.get("img_chest");
    // A hop may be cut off in the middle of a stretch, so the picture gets its own shape back
    // before anything else.
    picture.stopActions(hopping);
    picture.setScale(1);
    // One round takes 1650 ms: three steps of 150 ms, tall, broad and back to normal, then a rest
    // of 1200 ms.
    if (isHopping)
        picture.run(forever(sequence(scaleTo(150ms, Vec2{0.97f, 1.06f}), scaleTo(150ms, Vec2{1.03f, 0.96f}), scaleTo(150ms, 1), delay(1200ms))),
                    hopping);
}

/*
 * Lets the icon of something gained pop up near the middle of the screen, rest and fly to the
 * place that counts it. show() builds the icon, asks targetOf() for the goal and runs the whole
 * movement as one sequence; arrive() gives the sound and the hop at its end. Nothing is kept
 * between calls, so the caller spreads several icons by slot.
 */
#include "app/views/Toast/BottomPopCompleteLayer.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

using namespace std::chrono_literals;

namespace BottomPopCompleteLayer {

namespace {

constexpr Seconds delayTime = 400ms;  // long enough to read what it is, and how much

bool isResource(int object)
{
    switch (object) {
    case objectCateID::SILVER:
    case objectCateID::FOOD:
    case objectCateID::WOOD:
    case objectCateID::STONE:
    case objectCateID::ORE: return true;
    default: return false;
    }
}

// Empty if there is no main view, no target in it or one that isn't running; show() then flies to
// a fixed point near a corner.
NodeRef<> targetOf(const Gain& gain)
{
    MainView* const main = gNavigationController ? gNavigationController->mainLayer : nullptr;
    Node* const target = main ? main->gainTarget(gain) : nullptr;
    return target && target->isRunning() ? NodeRef<>(*target) : NodeRef<>();
}

void arrive(const Gain& gain, const NodeRef<>& target)
{
    if (gain.objectid == objectCateID::GOLD && !gain.liesInLetter) {
        gViewEvent.dispatchEvent(event_huodejinbi_tiaodong{});  // whoever shows the gold lets it hop
        functionCommon::playSoundDeffect(Sound::GetGold);
        return;
    }
    // Resources that don't lie in a letter make no sound here, only the target hops. Gold in a
    // letter comes this far and sounds like goods.
    if (gain.liesInLetter || !isResource(gain.objectid))
        functionCommon::playSoundDeffect(Sound::PutIntoBag);
    if (target)
        target->run(sequence(scaleTo(scale_time, 1.2f), scaleTo(scale_time, 1)));
}

// Slots are 50 apart and odd ones shifted by 50. On a 640 x 960 screen slot 0 is at (220, 480),
// slot 1 at (270, 430) and slot 4 at (420, 480).
Vec2 placeOf(int slot)
{
    const Size size = screen().size();
    return {size.width / 2 - 100 + 50 * float(slot), size.height / 2 - (slot % 2 ? 50 : 0)};
}

}

void show(const Gain& gain, int slot)
{
    // Whoever holds a layout lays it out anew whenever he likes, so a node of its own carries it.
    Node& icon = functionCommon::addWidgetToCurWindow(std::make_unique<Node>(), SceneOrder::Order_Window2);
    icon.addChild(loadLayout("task_complete_cell"));
    icon.get<ItemIcon>("icon").setIconByOid(gain.objectid);
    icon.get<Label>("label_number").setText("X" + functionCommon::convertNumberWithUnit(double(gain.count)));
    functionCommon::playSoundDeffect(Sound::ShowGood);

    const NodeRef<> target = targetOf(gain);
    // Taken once: a target that moves during the flight isn't followed.
    const Vec2 goal = target ? target->worldBox().middle() : Vec2{screen().size().width - 40, screen().size().height - 80};
    const Vec2 place = placeOf(slot);
    icon.setPosition(place);
    icon.setScale(0);
    // arrive() runs after 150 + 100 + 100 + 400 + 250 = 1000 ms, long after show() has returned,
    // so gain and target are captured by value.
    icon.run(sequence(together(scaleTo(150ms, 1), moveTo(150ms, place + Vec2{0, 20})), scaleTo(100ms, 1.3f), scaleTo(100ms, 1), delay(delayTime),
                      together(moveTo(250ms, goal), scaleTo(250ms, 0.2f)), call([gain, target] { arrive(gain, target); }), removeSelf()));
}

}

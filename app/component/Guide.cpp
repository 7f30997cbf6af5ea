#include "app/component/Guide.h"

#include "engine/effect/Timeline.h"

namespace {

Guide noGuide;
Guide* current = &noGuide;

} // namespace

Guide& guide()
{
    return *current;
}

void useGuide(Guide* guide)
{
    current = guide ? guide : &noGuide;
}

engine::Node& Guide::pointAt(engine::Node& target)
{
    engine::Effect& hand = target.add<engine::Effect>("hand");
    hand.setPlacement({.middleX = true, .middleY = true});
    hand.setOrder(99);
    return hand.loop();
}

bool Guide::letsWindowsPopUp() const
{
    return GuideIsFinish(guideID::op_Taskbar) && !isUnderWay(guideID::op_Gather) && !isUnderWay(guideID::op_PVEHeroZone1);
}

/*
 * Slides two cloud halves together to hide a change of view, and apart again. CloudLayer::show
 * takes the shared layer, or makes it if there is none, and closes it; hide lets go of it, after
 * which it opens and removes itself. NewCloudLayer starts closed, so it needs only stop.
 */
#include "app/views/overlay/CloudLayer.h"

#include "app/component/gViewEvent.h"
#include "app/util/Windows.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

namespace {

constexpr auto moveTime = 300ms;
constexpr float overlap = 90;  // the soft edges of the halves lie over each other

NodeRef<CloudLayer> shownClouds;

} // namespace

CloudCurtain::CloudCurtain(bool isClosed)
{
    upper_ = &add<Image>("cloud_curtain");
    lower_ = &add<Image>("cloud_curtain");
    lower_->setScale(Vec2{-1, -1});
    cover(isClosed);
    keep(screen().resized().connect([this] { cover(isClosed_); }));
}

void CloudCurtain::cover(bool isClosed)
{
    isClosed_ = isClosed;
    const Size area = screen().size();
    setSize(area);
    for (Image* const half : {upper_, lower_}) {
        half->stopActions();
        half->setSize({area.width, area.height / 2 + overlap});
        half->setPosition(place(half == upper_, isClosed));
    }
}

Vec2 CloudCurtain::place(bool isUpper, bool isClosed) const
{
    const Size area = size();
    // In an area 1000 high a half measures 590. Its centre lies 295 inside the edge when closed,
    // so the halves overlap by 180, and 295 outside when open, just out of sight.
    const float half = (area.height / 2 + overlap) / 2;
    const float fromEdge = isClosed ? half : -half;
    return {area.width / 2, isUpper ? area.height - fromEdge : fromEdge};
}

void CloudCurtain::move(bool toClosed)
{
    // Set before the movement ends, so a resize on the way puts the halves straight where they
    // were heading.
    isClosed_ = toClosed;
    for (Image* half : {upper_, lower_}) {
        half->stopActions();
        half->run(moveTo(moveTime, place(half == upper_, toClosed)));
    }
}

CloudLayer::CloudLayer() : CloudCurtain(false)
{
    setTouchable(true);
    setSwallows(true);
    keep(gViewEvent.addBackSecondEventView([] {}));  // the back key, too, would meet what nobody sees any more
}

void CloudLayer::show(std::function<void()> finished)
{
    if (!shownClouds)
        shownClouds = NodeRef<CloudLayer>(functionCommon::addWidgetToCurWindow(std::make_unique<CloudLayer>(), SceneOrder::Order_Cloud));
    shownClouds->close(std::move(finished));
}

void CloudLayer::close(std::function<void()> finished)
{
    move(true);
    if (finished)
        run(sequence(delay(moveTime), call(std::move(finished))));
}

void CloudLayer::hide()
{
    // The shared reference is emptied first, so a show during the opening makes a new layer
    // instead of closing one that is about to remove itself.
    if (const NodeRef<CloudLayer> opening = std::exchange(shownClouds, {}))
        opening->open();
}

void CloudLayer::open()
{
    move(false);
    run(sequence(delay(moveTime), removeSelf()));
}

CloudLayer* CloudLayer::getCloudLayer()
{
    return shownClouds.get();
}

void NewCloudLayer::stop()
{
    move(false);
    run(sequence(delay(moveTime), removeSelf()));
}

#include "app/views/city/scene/CityCamera.h"

#include "engine/Preferences.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr float overshoot = 0.1f;  // a pinch may go so far beyond the limit, and springs back

}

CityCamera::CityCamera(ScrollView& ground, float covered) : ground_(ground), covered_(covered)
{
    ground_.setZoomLimits(0.1f, scaleMax + overshoot);
    zoomed_ = ground_.zoomed().connect([this] { keepLimits(); });
    scrolled_ = ground_.scrolled().connect([this] { seen_ = seenPoint(); });
    resized_ = screen().resized().connect([this] { keepMiddle(); });
    ground_.whenEntered([this] {  // it may have happened while the player was on the map
        if (isOutOfDate_)
            keepMiddle();
    });
}

float CityCamera::scaleMin() const
{
    const Size view = ground_.size();
    const Size map = ground_.content().size();
    return std::max({0.5f, view.width / map.width, view.height / map.height});
}

// Nothing may be seen beside the ground, so the lower limit stands at once; the upper one waits for the fingers.
void CityCamera::keepLimits()
{
    if (ground_.zoom() < scaleMin())
        ground_.setZoom(scaleMin());
    if (ground_.zoom() <= scaleMax) {
        springsBack_ = false;
        return back_.end();
    }
    if (back_ || springsBack_)
        return;
    back_ = scheduler().every(100ms, [this] {
        if (ground_.isDragged())
            return;
        back_.end();
        springsBack_ = true;
        setMapScale(scaleMax, true);
    });
}

// On a taller or lower display the player looks at the same place, as he will after the next start.
void CityCamera::keepMiddle()
{
    isOutOfDate_ = !ground_.isRunning();
    if (isOutOfDate_)
        return;
    const Vec2 seen = seen_;
    screen().root().settle();
    keepLimits();
    mapScaleTo({}, ground_.zoom(), seen);
}

void CityCamera::setMapScale(float scale, bool animated)
{
    normalScale_ = scale;
    if (animated)
        ground_.showPoint(ground_.shownPoint(), 200ms, scale);
    else
        ground_.setZoom(scale);
}

void CityCamera::setMapScaleAndPosition(int steps)
{
    setMapScale(ground_.zoom() * std::pow(scaleBase, float(steps)));
}

void CityCamera::mapScaleTo(Seconds time, float scale, Vec2 point)
{
    scale = std::clamp(scale, scaleMin(), scaleMax);
    ground_.showPoint(point + Vec2{0, covered_ / 2 / scale}, time, scale);
}

void CityCamera::focusOnPoint(Vec2 point)
{
    isFocused_ = true;
    mapScaleTo(200ms, scaleMax, point);
}

void CityCamera::lookAt(Vec2 point)
{
    isFocused_ = true;
    mapScaleTo(300ms, ground_.zoom(), point);
}

void CityCamera::focusOnBack(Vec2 point)
{
    if (std::exchange(isFocused_, false))
        mapScaleTo(100ms, normalScale_, point);
}

void CityCamera::moveToPos(Vec2 percent, Seconds time)
{
    const Vec2 most = ground_.largestOffset();
    ground_.scrollTo({most.x * percent.x / 100, most.y * percent.y / 100}, time);
}

Vec2 CityCamera::seenPoint() const
{
    return ground_.shownPoint() - Vec2{0, covered_ / 2 / ground_.zoom()};
}

void CityCamera::recordLocation() const
{
    const Vec2 seen = seenPoint();
    preferences().set("city_located_x", std::lround(seen.x));
    preferences().set("city_located_y", std::lround(seen.y));
}

void CityCamera::setLocation(Vec2 home)
{
    const auto remembered = [](std::string_view key, float otherwise) { return float(preferences().integer(key, std::lround(otherwise))); };
    mapScaleTo({}, ground_.zoom(), {remembered("city_located_x", home.x), remembered("city_located_y", home.y)});
}

#include "engine/effect/Figure.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Attributes.h"

#include <algorithm>
#include <array>
#include <utility>

namespace engine {
namespace {

constexpr auto beat = std::chrono::microseconds{66'666};

std::string_view plainAction(std::string_view action)
{
    static constexpr std::array<std::pair<std::string_view, std::string_view>, 11> names{{
        {"idle", "stand"}, {"move", "walk"}, {"run", "walk"}, {"attacked", "hit"}, {"death", "die"}, {"skillQ", "cast"},
        {"skillR", "cast"}, {"skill", "cast"}, {"win", "cast"}, {"victory", "cast"}, {"show", "cast"},
    }};
    const auto known = std::ranges::find(names, action, [](const auto& name) { return name.first; });
    return known == names.end() ? action : known->second;
}

}  // namespace

Listener onBeat(std::function<void(Seconds)> call)
{
    static Signal<Seconds> beats;
    static Listener timer;
    if (!beats.hasListeners()) {
        timer = scheduler().every(beat, [] {
            beats.dispatch(beat);
            if (!beats.hasListeners())
                timer.end();
        });
    }
    return beats.connect(std::move(call));
}

Figure::Figure(std::string_view figure)
{
    setFigure(figure);
}

void Figure::setFigure(std::string_view figure)
{
    if (figure == figure_)
        return;
    figure_ = figure;
    action_.clear();
    motion_ = nullptr;
    frame_ = nullptr;
    if (!play("stand") && !play("play"))
        frame_ = figure_.empty() ? nullptr : &pictures().frame(figure_);  // a single picture will do
    placeFoot();
    invalidateSize();
}

bool Figure::canDo(std::string_view action) const
{
    return pictures().motion(figure_, plainAction(action)) != nullptr;
}

Seconds Figure::duration(std::string_view action) const
{
    const Motion* motion = pictures().motion(figure_, plainAction(action));
    return motion ? Seconds(motion->frameTime) * double(motion->frames.size()) / speed_ : Seconds{};
}

bool Figure::play(std::string_view action, bool repeat, std::function<void()> done)
{
    if (action == action_ && motion_ && repeat && repeat_)
        return true;
    const Motion* motion = pictures().motion(figure_, plainAction(action));
    if (!motion || motion->frames.empty()) {
        // Whoever waits for the end must not wait for ever. Not at once, since the caller may not be ready for it.
        if (done)
            keep(scheduler().after({}, std::move(done)));
        return false;
    }
    motion_ = motion;
    action_ = action;
    repeat_ = repeat;
    done_ = std::move(done);
    time_ = {};
    frame_ = motion->frames.front();
    redraw();
    return true;
}

void Figure::onEnter()
{
    beats_ = onBeat([this](Seconds time) { step(time); });
}

void Figure::onExit()
{
    beats_.end();
}

void Figure::step(Seconds time)
{
    if (!motion_ || paused_)
        return;
    time_ += time * speed_;
    const auto count = motion_->frames.size();
    auto number = std::size_t(time_ / motion_->frameTime);
    if (number >= count && !repeat_) {
        number = count - 1;
        if (done_)
            return std::exchange(done_, {})();
    }
    const Frame* frame = motion_->frames[number % count];
    if (frame == frame_)
        return;
    frame_ = frame;
    redraw();
}

void Figure::lookLeft(bool left)
{
    if (left == left_)
        return;
    left_ = left;
    placeFoot();
    redraw();
}

void Figure::lookTo(Vec2 direction)
{
    if (std::abs(direction.x) > 0.01f)
        lookLeft(direction.x < 0);
}

void Figure::placeFoot()
{
    if (!frame_ || frame_->size.width <= 0 || frame_->size.height <= 0)
        return;
    const float x = frame_->foot.x / frame_->size.width;
    setAnchor({left_ ? 1 - x : x, frame_->foot.y / frame_->size.height});
}

Size Figure::measure(Size given)
{
    if (!frame_)
        return given;
    return {given.width > 0 ? given.width : frame_->size.width, given.height > 0 ? given.height : frame_->size.height};
}

void Figure::draw(Canvas& canvas, const Paint& paint)
{
    if (!frame_)
        return;
    const Size size = this->size();
    Paint turned = paint;
    if (left_)
        turned.transform = paint.transform * Transform{-1, 0, 0, 1, size.width, 0};
    canvas.picture(*frame_, {0, 0, size.width, size.height}, turned);
}

void Figure::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (std::string text; attributes.read("figure", text))
        setFigure(text);
    if (std::string text; attributes.read("action", text))
        play(text);
    attributes.read("speed", speed_);
    if (bool left = false; attributes.read("looks_left", left))
        lookLeft(left);
}

}  // namespace engine

/*
 * Shows a figure by picking a frame from the motion of its current action; where a gesture's
 * motion has just one frame, that frame is tilted and shifted instead. Between onEnter and onExit
 * a beat shared by all figures calls step, which moves the figure's own time on and asks for a
 * redraw only when the picture or pose may change. play and playOnce both start through begin and
 * differ in what step does at the motion's end.
 */
#include "engine/effect/Figure.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Attributes.h"
#include "engine/node/Pace.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>
#include <utility>

namespace engine {
namespace {

constexpr auto beat = std::chrono::microseconds{66'666};

std::string_view plainAction(std::string_view action)
{
    static constexpr std::pair<std::string_view, std::string_view> names[]{
        {"idle", "stand"},         {"move", "walk"},          {"run", "walk"},
        {"walk_slow", "walk"},     {"fly", "walk"},           {"glide", "walk"},
        {"attack2", "attack"},     {"attackClose", "attack"}, {"attacked", "hit"},
        {"death", "die"},          {"skillQ", "cast"},        {"skillE", "cast"},
        {"skillR", "cast"},        {"skill", "cast"},         {"win", "cast"},
        {"victory", "cast"},       {"show", "cast"},          {"fly_idle", "stand"},
        {"fly_idle_new", "stand"}, {"fly_attack", "attack"},  {"fly_attack_new", "attack"},
    };
    const auto known = std::ranges::find(names, action, [](const auto& name) { return name.first; });
    return known == std::end(names) ? action : known->second;
}

}  // namespace

Listener onBeat(std::function<void(Seconds)> call)
{
    static Signal<Seconds> beats;
    static Listener timer;
    // The timer starts with the first listener and ends at a beat that leaves none. Assigning it
    // drops the old handle, so two never run side by side.
    if (!beats.hasListeners()) {
        timer = scheduler().every(beat, [] {
            // Each beat counts as one fixed length, and beats skipped at rest aren't made up:
            // figures go on where they stood.
            if (rest() != Rest::Still)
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
    // Without this, play("stand") could take the old figure's motion for the one asked for and
    // just let it go on.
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
    return motion ? timeOf(*motion, gestureFor(action, *motion)) / speed_ : Seconds{};
}

Figure::Gesture Figure::gestureFor(std::string_view action, const Motion& motion)
{
    static constexpr std::pair<std::string_view, Gesture> gestures[]{
        {"walk", Gesture::Step}, {"attack", Gesture::Strike}, {"cast", Gesture::Strike}, {"hit", Gesture::Flinch}, {"die", Gesture::Fall}};
    if (motion.frames.size() != 1)
        return Gesture::None;
    const auto known = std::ranges::find(gestures, plainAction(action), [](const auto& gesture) { return gesture.first; });
    return known == std::end(gestures) ? Gesture::None : known->second;
}

Seconds Figure::timeOf(const Motion& motion, Gesture gesture)
{
    switch (gesture) {
    case Gesture::None: break;
    case Gesture::Step:
    case Gesture::Fall: return Seconds{0.5};
    case Gesture::Strike: return Seconds{0.4};
    case Gesture::Flinch: return Seconds{0.25};
    }
    return Seconds(motion.frameTime) * double(motion.frames.size());
}

// Moves the picture round its foot.
Transform Figure::pose() const
{
    const auto round = float(time_ / timeOf(*motion_, gesture_));
    // A walk lasts 0.5 seconds, so at 1.25 seconds round is 2.5 and a repeated one is at part 0.5.
    // Played once, it stops at part 1.
    const float part = repeat_ ? round - std::floor(round) : std::min(1.0f, round);
    // Goes from 0 to 1 and back, so a strike or flinch ends upright as it began; a fall doesn't
    // use it and, played once, stays down.
    const float swing = std::sin(std::numbers::pi_v<float> * part);
    float lean = 0;  // forwards, degrees
    Vec2 way;
    switch (gesture_) {
    case Gesture::None: return {};
    case Gesture::Step: {
        const float turn = 2 * std::numbers::pi_v<float> * part;
        way.y = 2.5f * std::abs(std::sin(turn));
        lean = 3 * std::sin(turn);
        break;
    }
    case Gesture::Strike:
        way.x = 9 * swing;
        lean = 10 * swing;
        break;
    case Gesture::Flinch:
        way.x = -4 * swing;
        lean = -12 * swing;
        break;
    case Gesture::Fall:
        lean = -86 * part * part;
        way.y = 5 * part;
        break;
    }
    const Vec2 foot{frame_->foot.x, frame_->foot.y};
    const float angle = -lean * std::numbers::pi_v<float> / 180;
    const float cosine = std::cos(angle);
    const float sine = std::sin(angle);
    // Read from the right: the foot goes to the origin, the picture turns there, then it goes
    // back, shifted by `way`.
    return Transform{1, 0, 0, 1, foot.x + way.x, foot.y + way.y} * Transform{cosine, sine, -sine, cosine, 0, 0} *
           Transform{1, 0, 0, 1, -foot.x, -foot.y};
}

bool Figure::play(std::string_view action)
{
    // Asking again and again doesn't restart the motion; after playOnce the same name does begin
    // anew.
    if (action == action_ && motion_ && repeat_)
        return true;
    if (!begin(action))
        return false;
    repeat_ = true;
    // A callback still waiting from playOnce is dropped uncalled.
    done_ = nullptr;
    return true;
}

bool Figure::playOnce(std::string_view action, std::function<void()> done)
{
    if (!begin(action)) {
        // Whoever waits for the end must not wait for ever. Not at once, since the caller may not be ready for it.
        if (done)
            keep(scheduler().after({}, std::move(done)));
        return false;
    }
    repeat_ = false;
    done_ = std::move(done);
    return true;
}

// Changes nothing unless the figure has the motion, so after a failure the running one goes on,
// with its callback.
bool Figure::begin(std::string_view action)
{
    const Motion* motion = pictures().motion(figure_, plainAction(action));
    if (!motion || motion->frames.empty())
        return false;
    motion_ = motion;
    gesture_ = gestureFor(action, *motion);
    action_ = action;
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
    time_ += time * double(speed_ * paceOf(*this));
    const auto count = motion_->frames.size();
    const Seconds length = timeOf(*motion_, gesture_);
    // With 4 frames in 0.4 seconds, a time of 0.25 gives 2.5 and so the frame at index 2.
    auto number = std::size_t(time_ / length * double(count));
    if (number >= count && !repeat_) {
        number = count - 1;
        // done_ is emptied before the call, as the callback may set a new one through playOnce. No
        // member is touched afterwards, since the callback may have changed them.
        if (done_)
            return std::exchange(done_, {})();
    }
    const Frame* frame = motion_->frames[number % count];
    // The beat that calls done_ returns without drawing, so the margin lets a later one draw the
    // final pose. At normal speed and pace a strike of 0.4 seconds ends at the seventh beat and is
    // drawn at the eighth, just inside the margin.
    const bool isMoving = gesture_ != Gesture::None && (repeat_ || time_ < length + 2 * Seconds(beat));
    if (frame == frame_ && !isMoving)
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
    // The anchor is a share of the frame: a foot at 30 of 100 gives 0.3, and 0.7 when mirrored.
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
    // Mirrors x within the width. The pose is multiplied in on the right, so it acts first and
    // leaning forwards turns with the figure.
    if (left_)
        turned.transform = paint.transform * Transform{-1, 0, 0, 1, size.width, 0};
    if (gesture_ != Gesture::None)
        turned.transform = turned.transform * pose();
    canvas.picture(*frame_, {0, 0, size.width, size.height}, turned);
}

void Figure::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // The figure comes before the action: setting a new one starts "stand" and would undo the
    // action.
    if (std::string text; attributes.read("figure", text))
        setFigure(text);
    if (std::string text; attributes.read("action", text))
        play(text);
    attributes.read("speed", speed_);
    if (bool left = false; attributes.read("looks_left", left))
        lookLeft(left);
}

}  // namespace engine

/*
 * Builds the things a node can do over time: each factory returns an object that is begun with
 * start() and then fed with step() until it hands back the time it didn't need. Timed turns passed
 * time into a part from 0 to 1, bends it with the easing and gives it to update(), where moves,
 * paths and tints do their work. Sequence, Together and Repeat own other actions and share the
 * time out among them, so what one leaves over can be spent by the next in the same frame.
 * Starting values are read in start(), which must therefore come before step().
 */
#include "engine/node/Action.h"

#include "engine/node/Node.h"
#include "engine/node/Pace.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace engine {

namespace ease {

// clang-format off
float in(float part) { return part * part; }
float out(float part) { return part * (2 - part); }
// Two parabolas that meet halfway: 0.25 gives 0.125, 0.5 gives 0.5 and 0.75 gives 0.875.
float inOut(float part) { return part < 0.5f ? 2 * part * part : 1 - 2 * (1 - part) * (1 - part); }
// The power is still about 0.001 at the end, so 1 is returned by hand to arrive exactly.
float exponentialOut(float part) { return part >= 1 ? 1 : 1 - std::pow(2.0f, -10 * part); }
// The bracket is negative until about 0.63, so 0.5 gives about -0.088. What takes the result must
// bear parts outside 0 to 1.
float backIn(float part) { return part * part * (2.70158f * part - 1.70158f); }
float backOut(float part) { return 1 - backIn(1 - part); }
// clang-format on
float elasticOut(float part)
{
    // At 1 the wave below would stand at about 1.0005, so the ends are returned as they are.
    if (part <= 0 || part >= 1)
        return part;
    // A wave around 1 with a period of 0.3, which loses half its height with each 0.1 of the time.
    // The shift of 0.075 is a quarter of a period, so the sine begins at -1 and the result at 0.
    return std::pow(2.0f, -10 * part) * std::sin((part - 0.075f) * 2 * std::numbers::pi_v<float> / 0.3f) + 1;
}
float bounceOut(float part)
{
    // This is 2.75 squared, so the first arc climbs from 0 to 1 just when part reaches 1 / 2.75.
    constexpr float steepness = 7.5625f;
    // Each row is one arc: where it ends, where its lowest point lies and how high that is. The
    // second sinks to 0.75 and is back at 1 half a unit of 1 / 2.75 later, since steepness times
    // that half squared is 0.25.
    for (const auto& [until, middle, floor] :
         {std::array{1 / 2.75f, 0.0f, 0.0f}, std::array{2 / 2.75f, 1.5f / 2.75f, 0.75f}, std::array{2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}}) {
        if (part < until)
            return steepness * (part - middle) * (part - middle) + floor;
    }
    // The last arc: at part 1 it adds 0.015625 to its floor of 0.984375, which makes 1.
    part -= 2.625f / 2.75f;
    return steepness * part * part + 0.984375f;
}

}  // namespace ease

namespace {

float between(float from, float to, float part)
{
    // A part below 0 or above 1 leads beyond the ends, and that is how backIn, backOut and
    // elasticOut overshoot.
    return from + (to - from) * part;
}
Vec2 between(Vec2 from, Vec2 to, float part)
{
    return from + (to - from) * part;
}

// Something that goes from its beginning to its end in a given time.
class Timed : public Action {
public:
    explicit Timed(Seconds time) : time_(time) {}

    void start(Node& node) override
    {
        // Repeat starts the same object again, so nothing of the last round may remain.
        passed_ = {};
        begin(node);
    }
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        passed_ += time;
        // However far a frame overshoots, the easing gets exactly 1 at the end. A time of zero is
        // over at its first step and so never becomes a divisor.
        const bool over = passed_ >= time_;
        const float part = over ? 1 : float(passed_ / time_);
        update(node, easing_ ? easing_(part) : part);
        // With a time of 100 ms, 90 ms passed and a step of 16 ms, 6 ms are left over.
        return over ? std::optional(passed_ - time_) : std::nullopt;
    }
    Seconds duration() const override { return time_; }
    void setEasing(Easing easing) override { easing_ = easing; }

protected:
    virtual void begin(Node&) {}
    virtual void update(Node& node, float part) = 0;

private:
    Seconds time_;
    Seconds passed_{};
    Easing easing_ = nullptr;
};

// Most actions lead one property from where it is to a goal, which may depend on where it began.
template <class Value>
class Lead final : public Timed {
public:
    using Read = Value (*)(const Node&);
    using Write = void (*)(Node&, Value);
    using Goal = std::function<Value(Value from)>;

    Lead(Seconds time, Read read, Write write, Goal goal) : Timed(time), read_(read), write_(write), goal_(std::move(goal)) {}

private:
    // Read at the start and not when the action is built: in a sequence it begins where the one
    // before has ended, and a repeated rotateBy by 360 goes from 0 to 360, then from 360 to 720.
    void begin(Node& node) override
    {
        from_ = read_(node);
        to_ = goal_(from_);
    }
    // The goal itself is written at the end, so rounding in between() can't add up over many
    // rounds.
    void update(Node& node, float part) override { write_(node, part == 1 ? to_ : between(from_, to_, part)); }

    Read read_;
    Write write_;
    Goal goal_;
    Value from_{};
    Value to_{};
};

// The type_identity_t keeps `goal` out of the deduction of Value, so a lambda can be passed where
// a std::function is expected.
template <class Value>
ActionPtr lead(Seconds time, Value (*read)(const Node&), void (*write)(Node&, Value), std::type_identity_t<std::function<Value(Value)>> goal)
{
    return std::make_unique<Lead<Value>>(time, read, write, std::move(goal));
}

// clang-format off
Vec2 readPosition(const Node& node) { return node.position(); }
void writePosition(Node& node, Vec2 position) { node.setPosition(position); }
Vec2 readScale(const Node& node) { return node.scale(); }
void writeScale(Node& node, Vec2 scale) { node.setScale(scale); }
float readRotation(const Node& node) { return node.rotation(); }
void writeRotation(Node& node, float degrees) { node.setRotation(degrees); }
float readOpacity(const Node& node) { return node.opacity(); }
void writeOpacity(Node& node, float opacity) { node.setOpacity(opacity); }
// clang-format on

// Any way that isn't straight; it may depend on where the node stood.
class Path final : public Timed {
public:
    using Way = std::function<Vec2(Vec2 start, float part)>;
    Path(Seconds time, Way way) : Timed(time), way_(std::move(way)) {}

private:
    void begin(Node& node) override { start_ = last_ = node.position(); }
    // A position other than the one written last becomes the new start, while the part runs on. If
    // a jump to x = 100 is put at x = 20 on its way, it stands at 20 + 80 * 0.6 = 68 when the part
    // is 0.6.
    void update(Node& node, float part) override
    {
        if (node.position() != last_)  // it has got its place only now, or another one
            start_ = node.position();
        last_ = way_(start_, part);
        node.setPosition(last_);
    }

    Way way_;
    Vec2 start_, last_;
};

class Tint final : public Timed {
public:
    Tint(Seconds time, Color to) : Timed(time), to_(to) {}

private:
    void begin(Node& node) override { from_ = node.tint(); }
    void update(Node& node, float part) override
    {
        // An easing may overshoot, and 277 would wrap round to 21 in eight bits; hence the clamp
        // before the cast.
        const auto mix = [part](int from, int to) { return std::uint8_t(std::clamp(std::lround(between(float(from), float(to), part)), 0l, 255l)); };
        // The alpha is taken from the node at each step, so a change made to it meanwhile
        // survives.
        node.setTint({mix(from_.r, to_.r), mix(from_.g, to_.g), mix(from_.b, to_.b), node.tint().a});
    }

    Color from_;
    Color to_;
};

// Hands the eased part to a function; without an easing of its own state to read, it needs no
// begin().
class EachPart final : public Timed {
public:
    EachPart(Seconds time, std::function<void(Node&, float)> step) : Timed(time), step_(std::move(step)) {}

private:
    void update(Node& node, float part) override { step_(node, part); }

    std::function<void(Node&, float)> step_;
};

// Takes no time: it calls its function at the first step and returns the whole step, so the next
// action begins in the same frame.
class Call final : public Action {
public:
    explicit Call(std::function<void(Node&)> function) : function_(std::move(function)) {}
    void start(Node&) override {}
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        function_(node);
        return time;
    }
    void setEasing(Easing) override {}

private:
    std::function<void(Node&)> function_;
};

class Sequence final : public Action {
public:
    explicit Sequence(std::vector<ActionPtr> actions) : actions_(std::move(actions)) {}

    void start(Node& node) override
    {
        current_ = 0;
        passed_ = {};
        reached_ = {};
        // Only the first is started here. The others wait for their turn, as they read their
        // starting values from what the earlier ones leave behind.
        if (!actions_.empty())
            actions_.front()->start(node);
    }
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        if (!easing_)
            return go(node, time);
        // The whole sequence runs faster and slower; it can't run backwards.
        passed_ += time;
        const Seconds whole = duration();
        if (passed_ >= whole) {
            // The extra nanosecond keeps rounding from leaving the last action just short of its
            // end. The time left over is then counted from the real time, not from what go()
            // returns.
            go(node, std::max(whole - reached_, Seconds{}) + Seconds{1e-9});
            return passed_ - whole;
        }
        // The easing is applied to the clock of the whole sequence and held between what is
        // reached and the end. With backIn nothing moves until about 0.63 of the time; with
        // backOut the end is reached early and the rest is waiting.
        const Seconds goal = std::clamp(whole * double(easing_(float(passed_ / whole))), reached_, whole);
        const Seconds way = goal - reached_;
        reached_ = goal;
        go(node, way);
        return std::nullopt;
    }
    Seconds duration() const override
    {
        Seconds sum{};
        for (const auto& action : actions_)
            sum += action->duration();
        return sum;
    }
    void setEasing(Easing easing) override { easing_ = easing; }

private:
    // Spends the time on one action after another: if a step of 50 ms leaves 20 ms after the
    // first, the second gets those 20. An empty or finished list gives the time back untouched.
    std::optional<Seconds> go(Node& node, Seconds time)
    {
        while (current_ < actions_.size()) {
            const auto left = actions_[current_]->step(node, time);
            if (!left)
                return std::nullopt;
            time = *left;
            if (++current_ < actions_.size())
                actions_[current_]->start(node);
            // What has just ended may have changed the node's state, so the node is asked before
            // the next one moves. That one is already started and goes on with the next step.
            if (!node.actionMayGoOn())
                return std::nullopt;
        }
        return time;
    }

    std::vector<ActionPtr> actions_;
    std::size_t current_ = 0;
    Easing easing_ = nullptr;
    Seconds passed_{};
    // How much of the actions' own time has been handed out, as against passed_, which counts real
    // time. They differ only under an easing.
    Seconds reached_{};
};

class Together final : public Action {
public:
    explicit Together(std::vector<ActionPtr> actions) : actions_(std::move(actions)) {}

    void start(Node& node) override
    {
        // An action that has ended must not be stepped again while the others still run.
        over_.assign(actions_.size(), false);
        for (const auto& action : actions_)
            action->start(node);
    }
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        std::optional<Seconds> left = time;
        for (std::size_t i = 0; i < actions_.size(); ++i) {
            if (over_[i])
                continue;
            const auto mine = actions_[i]->step(node, time);
            over_[i] = mine.has_value();
            // One that still runs makes the result empty for this step. If two end in it with 40
            // ms and 10 ms to spare, the later one counts and 10 ms are left.
            left = left && mine ? std::optional(std::min(*left, *mine)) : std::nullopt;
        }
        return left;
    }
    Seconds duration() const override
    {
        Seconds longest{};
        for (const auto& action : actions_)
            longest = std::max(longest, action->duration());
        return longest;
    }
    // Each action is eased over its own duration, unlike in Sequence, where the easing bends the
    // whole.
    void setEasing(Easing easing) override
    {
        for (const auto& action : actions_)
            action->setEasing(easing);
    }

private:
    std::vector<ActionPtr> actions_;
    std::vector<bool> over_;
};

class Repeat final : public Action {
public:
    static constexpr int endless = -1;

    Repeat(int times, ActionPtr action) : times_(times), action_(std::move(action)) {}

    void start(Node& node) override
    {
        done_ = 0;
        action_->start(node);
    }
    std::optional<Seconds> step(Node& node, Seconds time) override
    {
        if (times_ == 0)
            return time;
        // Only endless ones stand still here; counted ones go on, so whatever follows them still
        // gets its turn. The time of such a step is dropped, and the action resumes where it
        // stood.
        if (times_ == endless && rest() == Rest::Still)  // rays behind a window, a hand that beckons
            return std::nullopt;
        // A long frame may hold several rounds: with an endless action of 100 ms, a fresh step of
        // 250 ms plays two and puts 50 ms into the third.
        while (true) {
            const auto left = action_->step(node, time);
            if (!left)
                return std::nullopt;
            // An endless one doesn't count its rounds, so done_ can't overflow.
            if (times_ != endless && ++done_ == times_)
                return left;
            action_->start(node);
            if (!node.actionMayGoOn())
                return std::nullopt;
            // An action without any duration would repeat for ever within this very frame.
            if (*left >= time && times_ == endless)
                return std::nullopt;
            time = *left;
        }
    }
    // For an endless action this is the length of a single round.
    Seconds duration() const override { return action_->duration() * std::max(times_, 1); }
    void setEasing(Easing easing) override { action_->setEasing(easing); }

private:
    int times_;
    ActionPtr action_;
    int done_ = 0;
};

}  // namespace

ActionPtr moveTo(Seconds time, Vec2 position)
{
    return lead<Vec2>(time, readPosition, writePosition, [position](Vec2) { return position; });
}

// The way is added to where the node stands at the start, so repeating it carries the node further
// each time.
ActionPtr moveBy(Seconds time, Vec2 way)
{
    return lead<Vec2>(time, readPosition, writePosition, [way](Vec2 from) { return from + way; });
}

static Vec2 onJump(Vec2 start, Vec2 goal, float height, int jumps, float part)
{
    const float hop = part == 1 ? 0 : std::fmod(part * float(jumps), 1.0f);
    // The product 4 * hop * (1 - hop) is 0 at both ends of a hop and 1 in its middle. With two
    // jumps, a part of 0.25 is the top of the first one, a quarter of the way along.
    return between(start, goal, part) + Vec2{0, height * 4 * hop * (1 - hop)};
}

ActionPtr jumpTo(Seconds time, Vec2 position, float height, int jumps)
{
    return std::make_unique<Path>(time, [=](Vec2 start, float part) { return onJump(start, position, height, jumps, part); });
}

// The goal is worked out from the start that Path passes in: if the node is put elsewhere on its
// way, the goal shifts along, while that of jumpTo stays.
ActionPtr jumpBy(Seconds time, Vec2 way, float height, int jumps)
{
    return std::make_unique<Path>(time, [=](Vec2 start, float part) { return onJump(start, start + way, height, jumps, part); });
}

// A cubic curve whose control points are positions, not offsets from the start. Halfway the four
// points weigh 1/8, 3/8, 3/8 and 1/8.
ActionPtr bezierTo(Seconds time, Vec2 control1, Vec2 control2, Vec2 position)
{
    return std::make_unique<Path>(time, [=](Vec2 start, float part) {
        const float rest = 1 - part;
        return start * (rest * rest * rest) + control1 * (3 * rest * rest * part) + control2 * (3 * rest * part * part) +
               position * (part * part * part);
    });
}

ActionPtr scaleTo(Seconds time, float scale)
{
    return scaleTo(time, Vec2{scale, scale});
}

ActionPtr scaleTo(Seconds time, Vec2 scale)
{
    return lead<Vec2>(time, readScale, writeScale, [scale](Vec2) { return scale; });
}

ActionPtr scaleBy(Seconds time, float factor)
{
    return lead<Vec2>(time, readScale, writeScale, [factor](Vec2 from) { return from * factor; });
}

// Runs straight through the numbers and looks for no shorter way: from 350 to 10 it turns back by
// 340 degrees.
ActionPtr rotateTo(Seconds time, float degrees)
{
    return lead<float>(time, readRotation, writeRotation, [degrees](float) { return degrees; });
}

ActionPtr rotateBy(Seconds time, float degrees)
{
    return lead<float>(time, readRotation, writeRotation, [degrees](float from) { return from + degrees; });
}

ActionPtr fadeTo(Seconds time, float opacity)
{
    return lead<float>(time, readOpacity, writeOpacity, [opacity](float) { return opacity; });
}

// Begins at the present opacity; a node that is to appear from nothing must be at 0 beforehand.
ActionPtr fadeIn(Seconds time)
{
    return fadeTo(time, 1);
}
ActionPtr fadeOut(Seconds time)
{
    return fadeTo(time, 0);
}
ActionPtr tintTo(Seconds time, Color color)
{
    return std::make_unique<Tint>(time, color);
}

// Each turn is hidden first and then shown: with two, the node is hidden up to 0.25 and visible up
// to 0.5. The end needs its own test, as the remainder there is 0 and would hide it.
ActionPtr blink(Seconds time, int times)
{
    return std::make_unique<EachPart>(time, [times](Node& node, float part) {
        node.setVisible(part == 1 || std::fmod(part * float(times), 1.0f) >= 0.5f);
    });
}

ActionPtr eachPart(Seconds time, std::function<void(float part)> step)
{
    return std::make_unique<EachPart>(time, [step = std::move(step)](Node&, float part) { step(part); });
}

// A Timed that changes nothing, so it hands on its leftover time like the others.
ActionPtr delay(Seconds time)
{
    return std::make_unique<EachPart>(time, [](Node&, float) {});
}

ActionPtr call(std::function<void()> function)
{
    return std::make_unique<Call>([function = std::move(function)](Node&) { function(); });
}

ActionPtr show()
{
    return std::make_unique<Call>([](Node& node) { node.setVisible(true); });
}

ActionPtr hide()
{
    return std::make_unique<Call>([](Node& node) { node.setVisible(false); });
}

ActionPtr removeSelf()
{
    return std::make_unique<Call>([](Node& node) { node.remove(); });
}

ActionPtr sequence(std::vector<ActionPtr> actions)
{
    return std::make_unique<Sequence>(std::move(actions));
}
ActionPtr together(std::vector<ActionPtr> actions)
{
    return std::make_unique<Together>(std::move(actions));
}
ActionPtr repeat(int times, ActionPtr action)
{
    return std::make_unique<Repeat>(times, std::move(action));
}
ActionPtr forever(ActionPtr action)
{
    return std::make_unique<Repeat>(Repeat::endless, std::move(action));
}

// Sets the easing on the action itself, so a second call replaces the first. The actions inside a
// sequence keep theirs, and both take effect; a call, show or hide ignores it.
ActionPtr eased(Easing easing, ActionPtr action)
{
    action->setEasing(easing);
    return action;
}

}  // namespace engine

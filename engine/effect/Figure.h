#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Action.h"
#include "engine/node/Node.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine {

// A person, a beast or a machine that does something: its pictures follow each other by the names of its actions. It
// stands with its foot on its position and looks to the right.
//
//     Figure& knight = field.add<Figure>("human_cavalry");
//     knight.playOnce("attack", [&] { knight.play("stand"); });
class Figure : public Node {
public:
    explicit Figure(std::string_view figure = {});

    void setFigure(std::string_view figure);
    const std::string& figure() const { return figure_; }

    // Also understands the battle's names: "idle", "attacked", "death", "skillQ", "victory"... An action that the figure
    // doesn't have is over at once, and it goes on as it was.
    bool play(std::string_view action);  // again and again; what is already being played just goes on
    bool playOnce(std::string_view action, std::function<void()> done = {});
    const std::string& action() const { return action_; }
    bool canDo(std::string_view action) const;
    Seconds duration(std::string_view action) const;
    void setSpeed(float factor) { speed_ = factor; }
    void setPaused(bool paused) { paused_ = paused; }

    void lookLeft(bool left);
    void lookTo(Vec2 direction);  // upright movement leaves the side as it is
    bool looksLeft() const { return left_; }

    std::string_view kind() const override { return "figure"; }
    void apply(const Attributes& attributes) override;

protected:
    void onEnter() override;
    void onExit() override;
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;

private:
    // Gestures of the whole body, for a figure that has only one picture for them.
    enum class Gesture : unsigned char { None, Step, Strike, Flinch, Fall };

    bool begin(std::string_view action);
    void step(Seconds time);
    void placeFoot();
    static Gesture gestureFor(std::string_view action, const Motion& motion);
    static Seconds timeOf(const Motion& motion, Gesture gesture);
    Transform pose() const;

    std::string figure_;
    std::string action_;
    const Motion* motion_ = nullptr;
    const Frame* frame_ = nullptr;
    std::function<void()> done_;
    Seconds time_{};
    Listener beats_;
    float speed_ = 1;
    Gesture gesture_ = Gesture::None;
    bool repeat_ = true;
    bool paused_ = false;
    bool left_ = false;
};

// Calls fifteen times a second. All figures step together, so that the screen is drawn once for all of them.
Listener onBeat(std::function<void(Seconds sinceLast)> call);  // none while the scene rests

}  // namespace engine

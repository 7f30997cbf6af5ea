#pragma once

#include "engine/base/Signal.h"
#include "engine/node/Action.h"
#include "engine/node/Node.h"

#include <deque>

namespace engine {

// The trail that something fast leaves behind. It follows a node of the same parent, and fades.
class Streak : public Node {
public:
    Streak(Seconds fade, float width, std::string_view picture = {});

    void follow(Node& node) { target_ = NodeRef<>(node); }
    void addPoint(Vec2 point);  // or draw it by hand
    void clear();

    std::string_view kind() const override { return "streak"; }

protected:
    void onEnter() override;
    void onExit() override;
    void draw(Canvas& canvas, const Paint& paint) override;

private:
    struct Point {
        Vec2 place;
        float age = 0;
    };

    void step(float time);

    std::deque<Point> points_;  // newest first
    NodeRef<> target_;
    const Frame* frame_ = nullptr;
    Listener frames_;
    float fade_;
    float width_;
};

}  // namespace engine

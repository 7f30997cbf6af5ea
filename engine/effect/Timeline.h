#pragma once

#include "engine/node/Node.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

struct TimelineSheet;

// Moves the named nodes of a tree by a table of key frames, 30 a second: res/effect/NAME.json, described in
// docs/effects.md. It ends with the tree.
//
//     auto timeline = Timeline::of(layout, "zhuangbei");
//     timeline->play(0, 15, [=] { timeline->loop(15, 175); });
class Timeline : public std::enable_shared_from_this<Timeline> {
public:
    static constexpr int framesPerSecond = 30;

    // Without such a file it has no frames: everything plays, and is over, at once.
    static std::shared_ptr<Timeline> of(Node& root, std::string_view name);

    void play(int first, int last, std::function<void()> done = {});
    void play(std::string_view movement = {}, std::function<void()> done = {});  // empty or unknown: from end to end
    void loop(int first, int last);
    void loop(std::string_view movement = {});
    void stop();
    void showFrame(float frame);

    // Each time this frame is reached.
    void atFrame(int frame, std::function<void()> call) { calls_.emplace(frame, std::move(call)); }
    int length() const;

private:
    friend class Effect;
    Timeline(Node& root, std::shared_ptr<const TimelineSheet> sheet) : root_(root), sheet_(std::move(sheet)) {}
    enum class Times : std::uint8_t { Once, Forever };
    void run(int first, int last, Times times, std::function<void()> done = {});
    std::pair<int, int> rangeOf(std::string_view movement) const;
    void reach(float frame);

    NodeRef<> root_;
    std::shared_ptr<const TimelineSheet> sheet_;
    std::multimap<int, std::function<void()>> calls_;
    std::map<std::string, Vec2> homes_;  // where the moved nodes stand of themselves
    float frame_ = -1;
};

// A small animation of its own, by name: rays behind a reward, a banner that unrolls, a sleeping person's breath. What
// the names mean lies in res/effect; a name that nobody has drawn yet shows a short glow, and ends like any other.
class Effect : public Node {
public:
    explicit Effect(std::string_view name);

    Effect& play(std::string_view movement = {}, std::function<void()> done = {});
    Effect& loop(std::string_view movement = {});
    Timeline& timeline() { return *timeline_; }

    std::string_view kind() const override { return "effect"; }

private:
    std::shared_ptr<Timeline> timeline_;
};

// Plays it once in the middle of `parent`, then it's gone.
Effect& playEffect(Node& parent, std::string_view name, std::string_view movement = {}, std::function<void()> done = {});

}  // namespace engine

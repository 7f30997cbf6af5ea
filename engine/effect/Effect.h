#pragma once

#include "engine/node/Node.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

struct EffectSheet;

// A small animation of its own, by name: rays behind a reward, a banner that unrolls, a sleeping person's breath. What
// the names mean lies in res/effect, described in docs/effects.md; a name that nobody has drawn yet shows a short glow, and
// ends like any other.
class Effect : public Node {
public:
    explicit Effect(std::string_view name);

    // A movement that is empty or unknown goes from end to end.
    Effect& play(std::string_view movement = {}, std::function<void()> done = {});
    Effect& loop(std::string_view movement = {});

    std::string_view kind() const override { return "effect"; }

private:
    std::unique_ptr<Action> actionOf(std::string_view movement);
    void showFrame(float frame);

    std::shared_ptr<const EffectSheet> sheet_;
    std::map<std::string, Vec2> homes_;  // where the moved nodes stand of themselves
};

// Plays it once in the middle of `parent`, then it's gone.
Effect& playEffect(Node& parent, std::string_view name, std::string_view movement = {}, std::function<void()> done = {});

}  // namespace engine

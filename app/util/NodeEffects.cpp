/*
 * Builds short actions and hands them to nodes, which run them on their own. The two highlights
 * share addGlow, which starts a black and therefore invisible picture; one fades out and removes
 * itself, the other stays and is returned. addEffect and randomIndex draw from one generator,
 * seeded once at its first use. The last functions only calculate with points.
 */
#include "app/util/NodeEffects.h"

#include "app/util/Windows.h"
#include "engine/widget/FrameAnimation.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

using namespace std::chrono_literals;

namespace functionCommon {

namespace {

std::minstd_rand& chance()
{
    static std::minstd_rand generator{std::random_device{}()};
    return generator;
}

// Added to what lies below, black is invisible.
Image& addGlow(Node& widget, std::string_view picture)
{
    Image& glow = widget.add<Image>(picture);
    glow.setPlacement({.middleX = true, .middleY = true});
    glow.setBlend(Blend::Add);
    glow.setTint(Color::hex(0x000000));
    return glow;
}

constexpr Color lit = Color::hex(0xF4F4F4);

}

void runMoveAndBackAction(Node& node, Vec2 target, Seconds moveTime, Seconds pause, std::function<void()> mid)
{
    // Calling an empty function would throw.
    if (!mid)
        mid = [] {};
    // The way back leads to where the node stands now, since its position is read before the
    // sequence starts. Called in the middle of a move, it returns to that point.
    node.run(sequence(moveTo(moveTime, target), delay(pause / 2), call(std::move(mid)), delay(pause / 2), moveTo(moveTime, node.position())));
}

void runScaleAndBackAction(Node& node)
{
    // The end is measured from the present scale, so calls add up: 1 becomes 1.1, then 1.2.
    const float scale = node.scale().x;
    node.run(sequence(scaleTo(100ms, scale + 0.15f), scaleTo(100ms, scale + 0.05f), scaleTo(100ms, scale + 0.1f)));
}

void addHighLightSprite(Node& widget, std::string_view picture)
{
    addGlow(widget, picture).run(sequence(tintTo(200ms, lit), tintTo(200ms, Color::hex(0x000000)), removeSelf()));
}

Image& addHighLightSpriteForever(Node& widget, std::string_view picture)
{
    Image& glow = addGlow(widget, picture);
    glow.run(tintTo(200ms, lit));
    return glow;
}

void setButtonLook(Button& button, const std::string& picture)
{
    // The disabled picture depends on the size alone, not on the colour.
    button.setPictures(picture, picture + "_pressed", picture.ends_with("_small") ? "button_off_small" : "button_off");
}

void addFrameEndCallFunc(Node* owner, int frames, std::function<void()> function)
{
    (owner ? *owner : currentWindowLayer()).run(sequence(delay(frames * 1s / 30.0), call(std::move(function))));
}

Image& addEffect(Node& layer, const std::string& name, Vec2 position, float scale)
{
    std::vector<const Frame*> frames;
    // The first gap in the numbers ends the list: without "_03", "_04" is never reached.
    for (int number = 1; pictures().has(fmt::format("{}_{:02}", name, number)); ++number)
        frames.push_back(&pictures().frame(fmt::format("{}_{:02}", name, number)));
    Image& effect = layer.add<Image>();
    effect.setPosition(position);
    effect.setScale(scale);
    if (!frames.empty()) {
        // Turning the list keeps its order and only changes where it begins. The check above also
        // keeps the remainder from dividing by zero.
        std::rotate(frames.begin(), frames.begin() + std::ptrdiff_t(chance()() % frames.size()), frames.end());
        effect.setFrame(frames.front());
        effect.run(forever(showFrames(std::move(frames), 100ms)));
    }
    return effect;
}

std::vector<int> randomIndex(int count, int chosen)
{
    std::vector<int> numbers(std::size_t(std::max(count, 0)));
    std::iota(numbers.begin(), numbers.end(), 1);
    std::ranges::shuffle(numbers, chance());
    // Cutting after the shuffle leaves a random choice. A chosen count of 0, or one not below
    // count, keeps all numbers.
    if (chosen > 0 && chosen < count)
        numbers.resize(std::size_t(chosen));
    return numbers;
}

int getPosDistance(Vec2 a, Vec2 b)
{
    // The fraction is cut off: (1, 1) from the origin gives 1.
    return static_cast<int>((b - a).length());
}

Direction getDirectionOfTwoPoints(Vec2 from, Vec2 to)
{
    const Vec2 way = to - from;
    const float length = way.length();
    // Two equal points have no direction; slope 0 makes them "up".
    const float slope = length > 0 ? way.x / length : 0;  // 1 is straight to the right
    if (std::abs(slope) < 0.4f)
        return {way.y < 0 ? "down" : "up", false};
    if (std::abs(slope) >= 0.95f)
        return {"right", slope < 0};
    // For example (3, 4) has slope 0.6 and gives "right_up"; (-3, 4) gives the same, flipped.
    return {way.y > 0 ? "right_up" : "right_down", slope < 0};
}

}

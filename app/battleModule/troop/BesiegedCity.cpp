/*
 * Shows the city wall behind the defenders, lets it fall once and sets roofs on fire as the losses
 * grow. The wall, the smoke and the fires are children of the world, while the delays run on the
 * field, outside the world's own pace. Both nodes and the view are kept as references and must
 * outlive the city.
 */
#include "app/battleModule/troop/BesiegedCity.h"

#include "app/battleModule/BattleSounds.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "engine/effect/Particles.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr float cityFrom = 510, cityScale = 1.45f;

}

// A wall that is broken from the start counts as hit, so it can't fall again.
BesiegedCity::BesiegedCity(Node& field, Node& world, TroopBattleView& view, Wall wall)
    : field_(field), world_(world), view_(view), wall_(world.add<Image>()), isHit_(wall == Wall::Broken)
{
    wall_.setOrder(-90'000);
    wall_.setScale(cityScale);
    wall_.setTint(Color::hex(0xB0B3C0));  // or the roofs outshine the soldiers
    show(wall);
}

void BesiegedCity::placeAt(float height)
{
    wall_.setPosition({wall_.position().x, height});
}

// Both pictures stand on one foot; the broken wall has fallen outwards.
void BesiegedCity::show(Wall wall)
{
    // The anchor is the foot as a part of the picture's size, so it must be read after the picture
    // is set. Either wall then has its foot at x 772.45, which is 510 + 181 × 1.45.
    constexpr float footOfWhole = 181;
    wall_.setPicture(wall == Wall::Whole ? "SecenBackGroundCityWall" : "SecenDamagedCityWall");
    const Frame& frame = *wall_.frame();
    wall_.setAnchor({frame.foot.x / std::max(1.f, frame.size.width), frame.foot.y / std::max(1.f, frame.size.height)});
    wall_.setPosition({cityFrom + footOfWhole * cityScale, wall_.position().y});
}

void BesiegedCity::breakWall()
{
    if (!std::exchange(isHit_, true))
        fall();
}

void BesiegedCity::breakWallAfter(Seconds time)
{
    // Marked as hit when the wait begins, not when it ends: later blows neither start a second
    // fall nor shorten this one.
    if (!std::exchange(isHit_, true))
        field_.run(sequence(delay(time), call([this] { fall(); })));
}

void BesiegedCity::fall()
{
    constexpr float gap = 582;
    Node& smoke = CreatureFactory::add(world_, "effect", CreatureVO::get("effect"), nullptr, "WALLSMOKE");
    smoke.setPosition({gap, wall_.position().y});
    smoke.setOrder(49'000);
    smoke.run(sequence(delay(1s), removeSelf()));
    view_.shake(2.5f);
    playBattleSound("battle_wall");
    // The picture changes a moment after the smoke has started, which covers the exchange.
    field_.run(sequence(delay(120ms), call([this] { show(Wall::Broken); })));
}

void BesiegedCity::burn(double lost)
{
    static constexpr std::array<Vec2, 6> roofs{Vec2{-30, 150}, {66, -40}, {-24, -130}, {70, 250}, {-16, 20}, {60, -250}};
    constexpr double each = 0.15;
    // One more roof for every 0.15 lost, six at most: at 0.5 three are burning. fires_ remembers
    // how many are lit, so a call with the same loss adds none.
    const auto due = std::min(std::size_t(lost / each), roofs.size());
    for (; fires_ < due; ++fires_) {
        for (const std::string_view what : {"roof_smoke", "roof_fire"}) {
            auto& fire = world_.add<Particles>(what);
            fire.setPosition(wall_.position() + roofs[fires_] * cityScale);
            fire.setOrder(-85'000);
        }
        playBattleSound("battle_fire");
        view_.shake(0.6f);
    }
}

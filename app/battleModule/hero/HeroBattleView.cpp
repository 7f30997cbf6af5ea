#include "app/battleModule/hero/HeroBattleView.h"

#include "app/constant/BattleViewDefine.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr Seconds descent = 2s;
constexpr float closest = 1.45f, widest = 0.7f;
constexpr float headRoom = 176, footRoom = 16, sideRoom = 12;  // what stays free above them, below and beside, on the screen

constexpr float rowOnStage = 140, waveOnStage = 600;
constexpr Vec3 beginning{BattleConfigPVP::BATTLE_OFFSET_X, BattleConfigPVP::BATTLE_OFFSET_Y + 300, BattleConfigPVP::BATTLE_OFFSET_Z};
constexpr Camera3 resting{.position = {BattleConfigPVP::BATTLE_OFFSET_X, BattleConfigPVP::BATTLE_OFFSET_Y, BattleConfigPVP::BATTLE_OFFSET_Z},
                          .target = {BattleConfigPVP::BATTLE_OFFSET_X + 600, 0, 0}};
// In a view of this height a unit of the stage is as large as one of the field, where the resting camera looks.
constexpr Size trueToScale{0, 954};

Vec2 asSeen(Vec3 way)
{
    const Camera3::Seen seen = resting.see(resting.target + way, trueToScale);
    return (seen.place - Vec2{0, trueToScale.height / 2}) * (1 / seen.scale);
}

Vec2 within(Vec2 way, Vec2 most)
{
    return {std::clamp(way.x, -most.x, most.x), std::clamp(way.y, -most.y, most.y)};
}

// In the middle, if there is no room between both.
float between(float from, float at, float to)
{
    return from > to ? (from + to) / 2 : std::clamp(at, from, to);
}

float smooth(float part)
{
    return part * part * (3 - 2 * part);
}

}

HeroBattleView::HeroBattleView(Node& field, Node& world, Rect land)
    : field_(field),
      world_(world),
      land_(land),
      sight_(field.add<Stage>()),
      camera_(sight_, {.pos = beginning, .target = resting.target}),
      controller_(field.add<CameraController>(camera_))
{}

void HeroBattleView::begin()
{
    if (eye_ == Vec2{})
        eye_ = {field_.width() / 2, field_.height() / 2};
}

void HeroBattleView::comeDown()
{
    if (home_)
        return;
    home_ = camera_.getCameraInfo().target;
    controller_.showCameraEffect3(descent);
    controller_.setStartMoving();
}

void HeroBattleView::goAlong(int rows)
{
    constexpr int furthest = 1;
    if (std::abs(rowsAlong_ + rows) > furthest)
        return;
    rowsAlong_ += rows;
    controller_.showCameraEffect4({rowOnStage * float(rows), 0, 0});
}

void HeroBattleView::lungeAt(Vec2 place)
{
    constexpr float closer = -100;
    moment_ = place;
    if (attention_ <= 0)
        attended_ = place;
    controller_.showCameraEffect2(closer);
}

void HeroBattleView::goOn(Seconds time)
{
    const Vec3 way{waveOnStage, 0, 0};
    origin_ = origin_ + asSeen(way);
    rowsAlong_ = 0;
    wayToWave_ = time;
    controller_.PVEMoveForwardNew(camera_.getCameraInfo().pos + way, time);
    controller_.setStartMoving();
}

void HeroBattleView::look(Seconds passed, std::span<const Fighter> fighters)
{
    const auto seconds = float(passed.count());
    const Vec2 middle{field_.width() / 2, field_.height() / 2};
    wayToWave_ -= passed;

    const Seen seen = this->seen();
    const std::optional<Box> all = everybody(fighters);
    const auto stands = [fighters](bool isOwn) {
        return std::ranges::any_of(fighters, [isOwn](const Fighter& fighter) { return fighter.stands && fighter.isOwn == isOwn; });
    };
    const bool hasOwn = stands(true), hasFoes = stands(false);
    if (isOver_ ? hasOwn || hasFoes : hasOwn && hasFoes)
        glideTo(*all, seen, seconds);
    float scale = zoom_ * seen.nearness;
    Vec2 shown = eye_ + seen.middle - seen.aside;
    attend(seen.nearness, seconds, shown);
    if (all) {
        keepInView(*all, seen.middle, seconds, scale, shown);
        if (wayToWave_ > 0s)
            keepVictors(fighters, scale, shown);
    }
    const Vec2 half = middle * (1 / scale);
    shown = {between(land_.x + half.x, shown.x, land_.right() - half.x), between(land_.y + half.y, shown.y, land_.top() - half.y)};
    world_.setScale(scale);
    world_.setPosition(middle - shown * scale);
}

HeroBattleView::Seen HeroBattleView::seen() const
{
    const Vec3 target = camera_.getCameraInfo().target;
    const Camera3::Seen seen = sight_.camera().see(target, trueToScale);
    return {asSeen(target - home_.value_or(target)), (seen.place - Vec2{0, trueToScale.height / 2}) * (1 / seen.scale), seen.scale};
}

// As they are painted, from the middle of this wave's places.
std::optional<HeroBattleView::Box> HeroBattleView::everybody(std::span<const Fighter> fighters) const
{
    std::optional<Box> all;
    for (const Fighter& fighter : fighters) {
        const Vec2 low = fighter.goal - origin_ + fighter.painted.low, high = fighter.goal - origin_ + fighter.painted.high;
        all = all ? Box{{std::min(all->low.x, low.x), std::min(all->low.y, low.y)}, {std::max(all->high.x, high.x), std::max(all->high.y, high.y)}}
                  : Box{low, high};
    }
    return all;
}

// To the middle of those who stand, and closer when they stand together.
void HeroBattleView::glideTo(const Box& all, const Seen& seen, float seconds)
{
    constexpr float edges = 72;  // of both sides together
    constexpr Vec2 sway{14, 14};  // so much of the camera's drift is seen; more would leave somebody behind
    Vec2 eye = (all.low + all.high) * 0.5f + Vec2{0, (headRoom - footRoom) / (2 * zoom_)};
    if (!controller_.isLunging())
        eye = eye + seen.aside - within(seen.aside, sway);
    const float zoom =
        std::clamp(std::min(field_.width() / (all.high.x - all.low.x + edges), (field_.height() - headRoom - footRoom) / (all.high.y - all.low.y)),
                   widest, closest);
    const float part = std::min(1.f, 2.2f * seconds);
    eye_ = eye_ + (eye - eye_) * part;
    zoom_ += (zoom - zoom_) * part;
}

// A lunge goes to whoever has his moment.
void HeroBattleView::attend(float nearness, float seconds, Vec2& shown)
{
    constexpr float turning = 3;  // a third of a second
    const float wish = controller_.isLunging() ? 1.f : 0.f;
    attention_ += std::clamp(wish - attention_, -turning * seconds, turning * seconds);
    if (attention_ <= 0)
        return;
    attended_ = attended_ + (moment_ - attended_) * std::min(1.f, 6 * seconds);
    shown = shown + (attended_ - shown) * (smooth(attention_) * std::max(0.f, 2 - 2 / nearness));
}

// Whatever the camera wishes, nobody is cut, nor hidden behind the band that names whoever has his moment.
void HeroBattleView::keepInView(const Box& all, Vec2 camera, float seconds, float& scale, Vec2& shown)
{
    // The next wave's places lie far ahead at once; the camera goes there with the victors, and is never more than a row aside.
    const Vec2 row = asSeen({rowOnStage, 0, 0});
    drift_ = drift_ + (within(origin_ - camera, {std::abs(row.x), std::abs(row.y)}) - drift_) * std::min(1.f, 3 * seconds);
    if (!kept_)
        kept_ = all;
    const auto follow = [seconds](float& kept, float at, bool isOutwards) {
        kept += (at - kept) * std::min(1.f, (isOutwards ? 7.f : 2.f) * seconds);
    };
    follow(kept_->low.x, all.low.x, all.low.x < kept_->low.x);
    follow(kept_->low.y, all.low.y, all.low.y < kept_->low.y);
    follow(kept_->high.x, all.high.x, all.high.x > kept_->high.x);
    follow(kept_->high.y, all.high.y, all.high.y > kept_->high.y);
    const Vec2 low = kept_->low + camera + drift_, high = kept_->high + camera + drift_;

    const float top = headRoom + std::max(0.f, band_ - headRoom) * smooth(attention_);
    scale = std::min({scale, (field_.width() - 2 * sideRoom) / (high.x - low.x), (field_.height() - top - footRoom) / (high.y - low.y)});
    const Vec2 half = Vec2{field_.width(), field_.height()} * (0.5f / scale);
    shown = {between(high.x + sideRoom / scale - half.x, shown.x, low.x - sideRoom / scale + half.x),
             between(high.y + top / scale - half.y, shown.y, low.y - footRoom / scale + half.y)};
}

// On the way to another wave it leaves none of them behind.
void HeroBattleView::keepVictors(std::span<const Fighter> fighters, float scale, Vec2& shown) const
{
    const Vec2 half = Vec2{field_.width(), field_.height()} * (0.5f / scale);
    for (const Fighter& fighter : fighters)
        if (fighter.isOwn && fighter.stands) {
            const Vec2 rear = fighter.place + fighter.painted.low - Vec2{sideRoom, footRoom} * (1 / scale) + half;
            shown = {std::min(shown.x, rear.x), std::min(shown.y, rear.y)};
        }
}

#include "app/battleModule/troop/TroopBattleView.h"

#include "app/constant/BattleViewDefine.h"

#include <algorithm>

namespace {

constexpr float closest = 1.9f;
constexpr float edge = 22, sway = 12;  // room beside the outermost, and how much of it the camera may take
constexpr float landFrom = -40, landWidth = 960, landHeight = 1.25f;  // the last of the field's
constexpr float along = 0.7f;  // so much of the front's way: who runs ahead comes to the middle, and the others aren't left behind

// Who comes into sight is seen at once; whoever is no longer there leaves it slowly.
TroopBattleView::Reach followed(const TroopBattleView::Reach& before, const TroopBattleView::Reach& all, float seconds)
{
    const float part = std::min(1.f, 1.2f * seconds);
    const auto follow = [part](float from, float wish, bool isWider) { return isWider ? wish : from + (wish - from) * part; };
    return {follow(before.left, all.left, all.left < before.left), follow(before.right, all.right, all.right > before.right),
            follow(before.low, all.low, all.low < before.low), follow(before.high, all.high, all.high > before.high)};
}

}

TroopBattleView::TroopBattleView(Node& field, Node& world, float way)
    : field_(field),
      world_(world),
      perUnit_(way / BattleConfig::BATTLE_LENGHT),
      sight_(field.add<Stage>()),
      camera_(sight_, {.pos = {-1500, 1200, 600}, .target = {-900, 0, 0}}),
      controller_(field.add<CameraController>(camera_))
{}

// On the camera's stage the attackers begin at half of its length before the middle.
void TroopBattleView::followFront(std::function<float()> advance)
{
    controller_.followFront([this, advance = std::move(advance)] { return CameraController::noFront + advance() / perUnit_; });
}

void TroopBattleView::look(float seconds, const Reach& all)
{
    seen_ = followed(seen_.value_or(all), all, seconds);
    const auto [left, right, low, high] = *seen_;
    const Vec2 middle{field_.width() / 2, field_.height() / 2};
    zoom_ = std::clamp(std::min(field_.width() / (right - left + 2 * edge), (field_.height() - headRoom - footRoom) / (high - low)), widest, closest);
    // The front draws the view to its side, but those behind it don't end up at the edge.
    constexpr float leaning = 0.4f;
    const float free = middle.x / zoom_ - (right - left) / 2 - edge + sway, centre = (left + right) / 2;
    const float mostAside = std::max(0.f, free * leaning);
    const Vec2 wish = wished();
    const Vec2 whole{std::clamp(wish.x, centre - mostAside, centre + mostAside),
                     (low + high + (headRoom - footRoom) / zoom_) / 2 + wish.y - middle.y};
    eye_ = onLand(isDragged_ ? wish : whole);
    world_.setScale(zoom_);
    world_.setPosition(middle - eye_ * zoom_);
}

void TroopBattleView::drag(Vec2 way)
{
    const Vec2 moved = (onLand(eye_ - way * (1 / zoom_)) - wished()) * (1 / (along * perUnit_));
    camera_.push({moved.x, 0, -moved.y});
    isDragged_ = true;
}

void TroopBattleView::shake(float strength)
{
    constexpr float farAway = 6;  // where the camera stands
    controller_.shake(strength * farAway);
}

float TroopBattleView::mostLength() const
{
    return field_.width() / widest - 2 * edge;
}

Rect TroopBattleView::land() const
{
    const float height = field_.height() * landHeight;
    return {landFrom, (field_.height() - height) / 2, landWidth, height};
}

// As the camera goes.
Vec2 TroopBattleView::wished() const
{
    const Vec3 way = camera_.position() - camera_.getCameraInfo().pos;
    return Vec2{field_.width() / 2, field_.height() / 2} + Vec2{way.x, -way.z - way.y} * (along * perUnit_);
}

// The land's edges stay out of sight, whatever the camera wishes.
Vec2 TroopBattleView::onLand(Vec2 eye) const
{
    const Rect land = this->land();
    const Vec2 half = Vec2{field_.width(), field_.height()} * (0.5f / zoom_);
    const float room = std::max(0.f, land.height / 2 - half.y);
    return {std::clamp(eye.x, land.x + half.x, land.right() - half.x), std::clamp(eye.y, land.middle().y - room, land.middle().y + room)};
}

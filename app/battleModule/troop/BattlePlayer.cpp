#include "app/battleModule/troop/BattlePlayer.h"

#include "app/battleModule/BattleSounds.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/Text.h"
#include "app/constant/BattleViewDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineSound.h"
#include "app/core/Chance.h"
#include "app/util/NumberTexts.h"
#include "engine/Canvas.h"
#include "engine/effect/Particles.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Pace.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>
#include <fmt/core.h>
#include <set>
#include <utility>

using namespace std::chrono_literals;
using BattleAction = BattleDirector::Action;

namespace {

constexpr int attackers = 0, defenders = 1;
constexpr float lines = 200;
constexpr float firstLine = 250, lastLine = 560, toTheFront = 30;
constexpr float landFrom = -40, landWidth = 960;  // as far as the view may go
constexpr float widest = 0.8f, closest = 1.9f;
constexpr float edge = 22, sway = 12;  // room beside the outermost, and how much of it the camera may take
constexpr float landHeight = 1.25f;  // of the field's
constexpr float belowField = 90 / widest;  // land behind the bar at the foot, which comes last, from as far as the view may go
constexpr float perUnit = (lastLine - firstLine) / BattleConfig::BATTLE_LENGHT;  // of the camera's stage
constexpr float viewPerUnit = 0.7f * perUnit;  // whoever runs ahead comes to the middle, and the others aren't left behind
constexpr float headRoom = 150, footRoom = 24;
constexpr float tallestLane = 1.25f;  // how much larger than painted
constexpr float tremor = 6;  // of the camera, which stands far away
constexpr Seconds blowFalls = 1100ms;
constexpr Seconds aftermath = 500ms;
constexpr float slowMotion = 0.3f, fastest = 6, gathering = 4, settingOut = 2;  // of the pace, the last two in a second
constexpr std::size_t mostLanes = 8;
constexpr float cityFrom = 510, cityScale = 1.45f;
constexpr int noiseTag = 1, actTag = 2;
constexpr std::string_view lossName = "loss";

std::string_view noiseOf(int troopType)
{
    switch (troopType) {
    case TroopType::Infantry: return SoundFile::Battle_Infantry;
    case TroopType::Cavalry: return SoundFile::Battle_Cavalry;
    case TroopType::Ranged: return SoundFile::Battle_Ranged;
    case TroopType::Siege: return SoundFile::Battle_Siege;
    case TroopType::Flight: return SoundFile::Battle_Flight;
    default: return {};
    }
}

std::shared_ptr<CreatureVO> voOf(const BattleDirector::Creature& creature, int ownCamp, int rows, int defender)
{
    auto vo = CreatureVO::get("creature");
    vo->index = creature.index;
    vo->id = creature.id;
    vo->hp = creature.hp;
    vo->speed = creature.speed;
    vo->camp = creature.camp;
    vo->isFoe = creature.camp != ownCamp;
    vo->troopLv = creature.troopLv;
    vo->troopType = creature.troopType;
    vo->range = creature.range;
    vo->line = creature.line;
    vo->showNum = creature.showNum * rows / BaseLegion::fewestRows;
    vo->rows = rows;
    vo->showHead = creature.showHead;
    vo->leader = creature.camp == defenders ? defender : 0;
    return vo;
}

// A few armies stand as walls of soldiers.
int rowsFor(const std::vector<BattleDirector::Creature>& armies)
{
    const auto attacking = std::ranges::count(armies, attackers, &BattleDirector::Creature::camp);
    const auto most = std::max(attacking, std::ssize(armies) - attacking);
    return most <= 1 ? 7 : most == 2 ? 5 : BaseLegion::fewestRows;
}

}

BattlePlayer::BattlePlayer(BattleDirector::Script script, int ownCamp, int defender)
    : script_(std::move(script)),
      ownCamp_(ownCamp),
      world_(add<Node>()),
      land_(world_.add<Image>()),
      grounds_(world_.add<Node>()),
      sight_(add<Stage>()),
      camera_(sight_, {.pos = {-1500, 1200, 600}, .target = {-900, 0, 0}}),
      controller_(add<CameraController>(camera_)),
      rows_(rowsFor(script_.creatures))
{
    setName("troop_field");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setUpright(true);
    land_.setOrder(-100'000);
    grounds_.setOrder(-80'000);
    for (const auto& creature : script_.creatures) {
        Army& army = armies_.emplace_back(Army{.creature = creature, .left = creature.hp});
        army.block =
            &dynamic_cast<BaseLegion&>(addCreature(CreatureFactory::createCreature("legion", voOf(creature, ownCamp_, rows_, defender), this)));
        army.block->setName("army_" + std::to_string(creature.index));
        army.block->layGroundOn(grounds_);
        army.block->charged = [this] {
            controller_.shake(0.5f * tremor);
            playBattleSound("battle_charge");
        };
        if (!creature.showHead)
            army.block->hidePlate();
    }
    controller_.followFront([this] { return getFrontLegionPosX(); });
    keep(scheduler().eachFrame([this](engine::Duration time) {
        const float seconds = std::chrono::duration<float>(time).count() * paceOf(*this);
        passTime(seconds);
        look(seconds);
    }));
}

void BattlePlayer::setLand(std::string_view picture)
{
    land_.setPicture(std::string{picture} + "_plain");
}

void BattlePlayer::buildWall(Wall wall, Seconds stands)
{
    isWallHit_ = wall == Wall::Broken;
    wallStands_ = stands;
    wall_ = &world_.add<Image>();
    wall_->setOrder(-90'000);
    wall_->setScale(cityScale);
    wall_->setTint(Color::hex(0xB0B3C0));  // or the roofs outshine the soldiers
    placeWall(wall == Wall::Whole ? "SecenBackGroundCityWall" : "SecenDamagedCityWall");
}

// Both pictures stand on one foot; the broken wall has fallen outwards.
void BattlePlayer::placeWall(std::string_view picture)
{
    constexpr float footOfWhole = 181;
    wall_->setPicture(std::string{picture});
    const Frame& frame = *wall_->frame();
    wall_->setAnchor({frame.foot.x / std::max(1.f, frame.size.width), frame.foot.y / std::max(1.f, frame.size.height)});
    wall_->setPosition({cityFrom + footOfWhole * cityScale, land_.position().y});
}

void BattlePlayer::layOut()
{
    Node::layOut();
    land_.setSize({landWidth, height() * landHeight + belowField});
    const bool isOther = std::exchange(arrangedFor_, height()) != height();
    if (std::exchange(isArranged_, true) && !isOther)
        return;
    arrange();
    look(0);
}

// Close fighters stand in the middle, where they meet each other. Every arm has a lane before any has a second one, and whoever
// finds none stands behind others of his arm.
std::vector<BattlePlayer::Lane> BattlePlayer::lanesOf(int camp)
{
    std::vector<Army*> side;
    for (Army& army : armies_)
        if (army.creature.camp == camp)
            side.push_back(&army);
    std::ranges::stable_sort(side, {}, [](const Army* army) { return army->block->isShooter(); });
    const auto armOf = [](const Army* army) { return army->creature.troopType; };
    std::set<int> arms;
    std::vector<Army*> others;
    if (side.size() > mostLanes)
        std::erase_if(side, [&](Army* army) { return !arms.insert(armOf(army)).second && (others.push_back(army), true); });
    side.insert(side.end(), others.begin(), others.end());

    std::vector<Lane> lanes;
    for (Army* const army : side) {
        if (lanes.size() < mostLanes) {
            lanes.push_back({army});
            continue;
        }
        const auto worse = [&](const Lane& lane) { return std::pair{armOf(lane.front()) != armOf(army), lane.size()}; };
        std::ranges::min_element(lanes, {}, worse)->push_back(army);
    }
    std::ranges::stable_sort(lanes, {}, [](const Lane& lane) { return lane.front()->block->isShooter(); });
    std::vector<Lane> placed;
    for (std::size_t i = 0; i < lanes.size(); ++i)
        placed.insert(i % 2 == 0 ? placed.end() : placed.begin(), std::move(lanes[i]));
    return placed;
}

// A man is as large on one side as on the other. Each side fills the height, whoever has fewer armies with more room between
// them. Who has set out stays as far as he is.
void BattlePlayer::arrange()
{
    seen_.reset();
    land_.setPosition({landFrom + landWidth / 2, (height() - belowField) / 2});
    if (wall_)
        wall_->setPosition({wall_->position().x, land_.position().y});
    const auto heightOf = [this](const Lane& lane) {
        float most = 0;
        for (const Army* const army : lane)
            most = std::max(most, BaseLegion::heightOf(army->creature.id, rows_));
        return most;
    };
    const float room = height() - headRoom - footRoom;
    const std::array sides{lanesOf(attackers), lanesOf(defenders)};
    std::array<float, 2> wanted{}, deepest{};
    for (std::size_t side = 0; side < sides.size(); ++side)
        for (const Lane& lane : sides[side]) {
            float depth = 0;
            for (const Army* const army : lane)
                depth += army->block->depth() / army->block->scale().x;
            wanted[side] += heightOf(lane);
            deepest[side] = std::max(deepest[side], depth);
        }
    // Before they set out one sees both from back to back.
    const float roomBehind = width() / widest - 2 * edge - (lastLine - firstLine + 2 * toTheFront);
    const float scale = std::min({tallestLane, room / std::max({wanted[attackers], wanted[defenders], 1.f}),
                                  roomBehind / std::max(1.f, deepest[attackers] + deepest[defenders])});
    for (std::size_t side = 0; side < sides.size(); ++side) {
        const float spare = (room - wanted[side] * scale) / float(sides[side].size() + 1);
        float top = height() - headRoom - spare;
        for (std::size_t number = 0; number < sides[side].size(); ++number) {
            const Lane& lane = sides[side][number];
            top -= heightOf(lane) * scale;
            float behind = 0;
            bool isHigher = false;
            for (Army* const army : lane) {
                army->lane = number;
                army->isNumberHigher = std::exchange(isHigher, !isHigher);
                BaseLegion& block = *army->block;
                block.setLegibleScale(scale);
                if (army != lane.front())
                    block.showPlateAtTimes();
                army->behind = std::exchange(behind, behind + block.depth());
                block.setPosition({round_ == 0 ? frontOf(*army, army->creature.line) : block.position().x,
                                   top + BaseLegion::footOf(army->creature.id, rows_) * scale});
                block.setOrder(int(height() - block.position().y));
                block.carryGround();
            }
            top -= spare;
        }
    }
}

float BattlePlayer::frontOf(const Army& army, int line) const
{
    const float at = firstLine + (lastLine - firstLine) * float(line) / lines;
    return army.creature.camp == attackers ? at - toTheFront - army.behind : at + toTheFront + army.behind;
}

// In units of the camera's stage, where the attackers begin at half of its length before the middle.
std::optional<float> BattlePlayer::getFrontLegionPosX() const
{
    float front = CameraController::noFront;
    for (const Army& army : armies_)
        if (army.creature.camp == attackers && army.left > 0)
            front = std::max(front, CameraController::noFront + (army.block->position().x + army.behind - (firstLine - toTheFront)) / perUnit);
    return front;
}

std::optional<BattlePlayer::Reach> BattlePlayer::reach() const
{
    std::optional<Reach> all;
    for (const Army& army : armies_) {
        if (army.left <= 0)
            continue;
        constexpr float ahead = 40, above = 16;  // of the front, for those who strike, and of the lane, for plates
        const Vec2 front = army.block->position();
        const float back = army.block->depth(), scale = army.block->scale().y;
        const float lane = BaseLegion::heightOf(army.creature.id, rows_) * scale, foot = BaseLegion::footOf(army.creature.id, rows_) * scale;
        const bool attacks = army.creature.camp == attackers;
        const Reach one{front.x - (attacks ? back : ahead), front.x + (attacks ? ahead : back), front.y - foot, front.y + lane - foot + above};
        all = all ? Reach{std::min(all->left, one.left), std::max(all->right, one.right), std::min(all->low, one.low), std::max(all->high, one.high)}
                  : one;
    }
    return all;
}

// Blows have their time. What lies between them passes ever faster, and the one that decides it slowly.
void BattlePlayer::passTime(float seconds)
{
    if (isTurning_)
        pace_ = slowMotion;
    else if (time_ < busyUntil_ || round_ == 0)
        pace_ += (1 - pace_) * std::min(1.f, 9 * seconds);
    else
        pace_ = std::min(fastest / std::max(1.f, paceOf(*this)), pace_ + (round_ == 1 ? settingOut : gathering) * seconds);
    setPace(world_, pace_);
    time_ += Seconds{seconds * pace_};
}

// Who comes into sight is seen at once; whoever is no longer there leaves it slowly. Where the last blow has fallen it waits a moment,
// and then goes with the victors.
void BattlePlayer::look(float seconds)
{
    for (const Army& army : armies_)
        army.block->carryGround();
    const std::optional<Reach> now = isTurning_ && seen_ ? seen_ : reach();
    if (!isArranged_ || !now)
        return;
    const float part = std::min(1.f, 1.2f * seconds);
    const auto follow = [part](float before, float wish, bool isWider) { return isWider ? wish : before + (wish - before) * part; };
    const Reach before = seen_.value_or(*now);
    seen_ = Reach{follow(before.left, now->left, now->left < before.left), follow(before.right, now->right, now->right > before.right),
                  follow(before.low, now->low, now->low < before.low), follow(before.high, now->high, now->high > before.high)};
    const auto [left, right, low, high] = *seen_;
    zoom_ = std::clamp(std::min(width() / (right - left + 2 * edge), (height() - headRoom - footRoom) / (high - low)), widest, closest);
    const Vec2 wish = wished(), middle{width() / 2, height() / 2};
    // The front draws the view to its side, but those behind it don't end up at the edge.
    constexpr float leaning = 0.4f;
    const float free = middle.x / zoom_ - (right - left) / 2 - edge + sway, centre = (left + right) / 2;
    const float mostAside = std::max(0.f, free * leaning);
    const Vec2 whole{std::clamp(wish.x, centre - mostAside, centre + mostAside),
                     (low + high + (headRoom - footRoom) / zoom_) / 2 + wish.y - landMiddle()};
    eye_ = onLand(isDragged_ ? wish : whole);
    world_.setScale(zoom_);
    world_.setPosition(middle - eye_ * zoom_);
}

float BattlePlayer::landMiddle() const
{
    return land_.position().y + belowField / 2;
}

// As the camera goes.
Vec2 BattlePlayer::wished() const
{
    const Vec3 way = camera_.position() - camera_.getCameraInfo().pos;
    return Vec2{width() / 2, landMiddle()} + Vec2{way.x, -way.z - way.y} * viewPerUnit;
}

// The land's edges stay out of sight, whatever the camera wishes.
Vec2 BattlePlayer::onLand(Vec2 wished) const
{
    const Vec2 half = Vec2{width(), height()} * (0.5f / zoom_);
    const float room = std::max(0.f, landHeight * height() / 2 - half.y);
    return {std::clamp(wished.x, landFrom + half.x, landFrom + landWidth - half.x), std::clamp(wished.y, landMiddle() - room, landMiddle() + room)};
}

void BattlePlayer::drag(Vec2 way)
{
    const Vec2 moved = (onLand(eye_ - way * (1 / zoom_)) - wished()) * (1 / viewPerUnit);
    camera_.push({moved.x, 0, -moved.y});
    isDragged_ = true;
}

std::int64_t BattlePlayer::troopsLeft(int camp) const
{
    std::int64_t sum = 0;
    for (const Army& army : armies_)
        if (army.creature.camp == camp)
            sum += army.left;
    return sum;
}

std::vector<BattlePlayer::Fate> BattlePlayer::fates(int camp) const
{
    std::vector<Fate> found;
    for (const Army& army : armies_)
        if (army.creature.camp == camp)
            found.push_back({army.creature.id, army.creature.troopLv, army.creature.hp, army.left});
    return found;
}

// Rounds ------------------------------------------------------------------------------------------------------------------

void BattlePlayer::play()
{
    if (!std::exchange(isArranged_, true))  // nothing has been drawn yet
        arrange();
    round_ = 0;
    playBattleSound("battle_begins");
    nextRound();
}

void BattlePlayer::nextRound()
{
    if (round_ == script_.rounds.size())
        return end();
    ++round_;
    if (roundBegan)
        roundBegan(int(round_));
    busy_ = armies_.size();
    for (const auto& actions : script_.rounds[round_ - 1])
        for (const BattleAction& action : actions)
            if (!action.targets.empty())
                blows_.push_back(&action);
    for (std::size_t i = 0; i < armies_.size(); ++i)
        act(i, 0);
}

const BattleDirector::Actions& BattlePlayer::actionsOf(std::size_t army) const
{
    return script_.rounds[round_ - 1][army];
}

void BattlePlayer::act(std::size_t index, std::size_t number)
{
    Army& army = armies_[index];
    const BattleAction& action = actionsOf(index)[number];
    if (action.type == BattleAction::End) {
        if (--busy_ == 0)
            endRound(10ms);  // after everybody's last step
        return;
    }
    if (action.type == BattleAction::Walk) {
        army.deed = army.creature.troopType == TroopType::Cavalry ? Army::Deed::Ride : Army::Deed::None;
        army.block->walkTo(frontOf(army, action.line + action.value), Seconds{action.time});
        beginNoise(army.creature.troopType);
    } else if (action.type == BattleAction::Attack) {
        army.deed = Army::Deed::Strike;
        strike(army, action);
    } else if (army.deed == Army::Deed::Ride) {
        army.deed = Army::Deed::None;
    }
    world_.run(sequence(delay(Seconds{action.time}), call([this, index, number] { act(index, number + 1); })), actTag);
}

void BattlePlayer::endRound(Seconds rest)
{
    busy_ = 0;
    world_.run(sequence(delay(rest), call([this] { nextRound(); })));
}

// Of those who share a lane one shows how many he has: their plates would cover each other.
void BattlePlayer::showPlate(Army& army)
{
    for (const Army& other : armies_)
        if (&other != &army && other.creature.camp == army.creature.camp && other.lane == army.lane)
            other.block->yieldPlate();
    army.block->callForPlate();
}

void BattlePlayer::strike(Army& army, const BattleAction& action)
{
    Army* enemy = action.targets.empty() ? nullptr : &armies_[std::size_t(action.targets.front().first) - 1];
    if (!enemy)  // a blow without a mark goes to whoever stands opposite
        for (Army& other : armies_)
            if (other.creature.camp != army.creature.camp && other.left > 0 &&
                (!enemy ||
                 std::abs(other.block->position().y - army.block->position().y) < std::abs(enemy->block->position().y - army.block->position().y)))
                enemy = &other;
    if (!enemy)
        return;
    showPlate(army);
    if (!action.targets.empty())
        busyUntil_ = time_ + blowFalls + aftermath;
    if (army.left > 0)  // who has fallen since has struck all the same, as the report knows
        army.block->strike(*enemy->block, blowFalls);
    const bool isTrap = army.creature.troopType == TroopType::Trap || enemy->creature.troopType == TroopType::Trap;
    world_.run(sequence(delay(blowFalls), call([this, &army, &action, isTrap] {
                            hearBlow(army);
                            if (army.creature.troopType == TroopType::Siege)
                                playBattleSound("battle_stones");
                            land(action);
                            if (isTrap && !isWallHit_) {
                                isWallHit_ = true;
                                run(sequence(delay(wallStands_), call([this] { breakWall(); })));
                            }
                        })));
}

void BattlePlayer::land(const BattleAction& action)
{
    if (!action.targets.empty() && std::erase(blows_, &action) == 0)
        return;  // it has fallen with the end of its round
    for (const auto& [target, loss] : action.targets)
        lose(armies_[std::size_t(target) - 1], loss);
    const bool isLast = !action.targets.empty() && blows_.empty() && round_ == script_.rounds.size();
    if (busy_ > 0 && (isLast || troopsLeft(attackers) == 0 || troopsLeft(defenders) == 0))
        turn();
    for (const auto& effect : action.result)
        say(armies_[std::size_t(effect.target) - 1], textOf("battle_buff_" + std::to_string(effect.type)));
}

// The blow that decides it is seen slowly, and nobody marches against nobody.
void BattlePlayer::turn()
{
    constexpr Seconds slow = 140ms;
    world_.stopActions(actTag);
    takeRest();
    if (decided)
        decided();
    controller_.shake(1.5f * tremor);
    isTurning_ = true;
    endRound(slow);
}

// A round that is cut short ends as it would have ended.
void BattlePlayer::takeRest()
{
    for (const BattleAction* const action : std::exchange(blows_, {}))
        for (const auto& [target, loss] : action->targets)
            lose(armies_[std::size_t(target) - 1], loss);
}

void BattlePlayer::lose(Army& army, std::int64_t loss)
{
    if (loss <= 0)
        return;
    const float share = float(double(std::min(loss, army.left)) / double(std::max<std::int64_t>(1, army.creature.hp)));
    army.left = std::max<std::int64_t>(0, army.left - loss);
    if (const std::optional<Vec2> where = army.block->setCount(army.left)) {
        clash(*where, share);
        cry(army);
    }
    if (army.left == 0)
        for (const Army& other : armies_)
            if (other.creature.camp != army.creature.camp && other.left > 0)
                other.block->rejoice();
    showPlate(army);
    if (wall_ && army.creature.camp == defenders)
        burn();

    constexpr auto oneBlow = 500ms;
    const auto now = scheduler().now();
    const bool isOne = army.number && now - army.numberTime < oneBlow;
    army.numberSum = isOne ? army.numberSum + loss : loss;
    army.numberTime = now;
    const std::string text = "−" + functionCommon::convertkDecimalStyle(army.numberSum);
    if (isOne) {
        army.number->setText(text);
    } else {
        const bool isOwn = army.creature.camp == ownCamp_;
        Node& tag = world_.add<Node>();
        tag.setName(std::string{lossName});
        tag.addChild(loadLayout("troop_loss")).setPlacement({.middleX = true, .middleY = true});
        tag.get<Image>("img_side").setPicture(isOwn ? "loss_own" : "loss_foe");
        auto& number = tag.get<Label>("lab_loss");
        number.setColor(isOwn ? Color::hex(0xFFB3A2) : Color::hex(0xFFD27A));
        number.setText(text);
        constexpr float numberHeight = 30;
        tag.setPosition(army.block->middle() + Vec2{0, army.isNumberHigher ? numberHeight : 0});
        tag.setOrder(50'000);
        const float size = std::clamp(1.3f * army.block->scale().x, 0.7f, 1.f);  // it covers no neighbours
        tag.setScale(0.6f * size);
        tag.run(sequence(eased(ease::backOut, scaleTo(160ms, size)), eased(ease::out, moveBy(1200ms, Vec2{0, 26})), fadeOut(340ms), removeSelf()));
        army.number = number;
    }
    if (changed)
        changed();
}

void BattlePlayer::say(const Army& over, const std::string& text)
{
    auto& word = world_.add<Label>(text, 22.f);
    applyStyle(word, "label.outlined");
    word.setPosition(over.block->position() + Vec2{0, 70});
    word.setOrder(50'001);
    word.run(sequence(eased(ease::out, moveBy(900ms, Vec2{0, 24})), fadeOut(250ms), removeSelf()));
}

// Where somebody falls light flashes and dust flies, and a heavy loss shakes the ground.
void BattlePlayer::clash(Vec2 where, float share)
{
    constexpr float heavy = 0.08f;
    constexpr int belowArmies = -70'000, aboveArmies = 40'000;
    auto& flash = world_.add<Image>("fx_glow");
    flash.setBlend(Blend::Add);
    flash.setSize({200, 110});
    flash.setTint(Color::hex(0xFF9440, 178));
    flash.setPosition(where);
    flash.setOrder(belowArmies);
    flash.run(sequence(fadeOut(320ms), removeSelf()));
    auto& dust = world_.add<Particles>("clash_dust");
    dust.setScale(std::clamp(0.7f + share, 0.7f, 1.5f));
    dust.setPosition(where);
    dust.setOrder(aboveArmies);
    dust.run(sequence(delay(2s), removeSelf()));
    if (share >= heavy)
        controller_.shake(std::min(1.f, 0.3f + share) * tremor);
}

// The more defenders fall, the more roofs burn.
void BattlePlayer::burn()
{
    static constexpr std::array<Vec2, 6> roofs{Vec2{-30, 150}, {66, -40}, {-24, -130}, {70, 250}, {-16, 20}, {60, -250}};
    constexpr double untilItBreaks = 0.1, each = 0.15;
    double all = 0;
    for (const Army& army : armies_)
        all += army.creature.camp == defenders ? double(army.creature.hp) : 0;
    const double lost = 1 - double(troopsLeft(defenders)) / std::max(1.0, all);
    const bool hasTraps = std::ranges::any_of(armies_, [](const Army& army) { return army.creature.troopType == TroopType::Trap; });
    if (!hasTraps && lost >= untilItBreaks && !std::exchange(isWallHit_, true))
        breakWall();
    const auto due = std::size_t(lost / each);
    for (; fires_ < std::min(due, roofs.size()); ++fires_) {
        for (const std::string_view what : {"roof_smoke", "roof_fire"}) {
            auto& fire = world_.add<Particles>(what);
            fire.setPosition(wall_->position() + roofs[fires_] * cityScale);
            fire.setOrder(-85'000);
        }
        playBattleSound("battle_fire");
        controller_.shake(0.6f * tremor);
    }
}

void BattlePlayer::breakWall()
{
    if (!wall_)
        return;
    constexpr float gap = 582;
    Node& smoke = CreatureFactory::add(world_, "effect", CreatureVO::get("effect"), nullptr, "WALLSMOKE");
    smoke.setPosition({gap, wall_->position().y});
    smoke.setOrder(49'000);
    smoke.run(sequence(delay(1s), removeSelf()));
    controller_.shake(2.5f * tremor);
    playBattleSound("battle_wall");
    run(sequence(delay(120ms), call([this] { placeWall("SecenDamagedCityWall"); })));
}

// A company strikes as one, but not in one moment. Then its arm goes on as it likes.
void BattlePlayer::hearBlow(const Army& army)
{
    constexpr engine::Duration oneBlow = 400ms;
    const int arm = army.creature.troopType;
    const engine::Duration now = scheduler().now();
    if (const auto last = lastBlows_.find(arm); last != lastBlows_.end() && now - last->second < oneBlow)
        return;
    lastBlows_[arm] = now;
    playNoise(army, 0);
    for (int i = 1; i < 3; ++i)
        run(sequence(delay(std::chrono::milliseconds{110 * i + drawNumber(0, 60)}), call([this, &army, i] { playNoise(army, -2.f * float(i)); })),
            noiseTag);
    run(sequence(delay(std::chrono::milliseconds{drawNumber(450, 1100)}), call([this, arm] { beginNoise(arm); })), noiseTag);
}

void BattlePlayer::beginNoise(int arm)
{
    if (loudArms_.insert(arm).second)
        makeNoise(arm);
}

// As long as an arm strikes, it is heard, and riders also on their way. All its armies together make one noise, and no arm keeps
// time with another.
void BattlePlayer::makeNoise(int arm)
{
    constexpr float betweenBlows = -4;
    std::vector<const Army*> loud;
    for (const Army& army : armies_)
        if (army.creature.troopType == arm && army.deed != Army::Deed::None && army.left > 0)
            loud.push_back(&army);
    if (loud.empty() || noiseOf(arm).empty()) {
        loudArms_.erase(arm);
        return;
    }
    const Army& one = *loud[std::size_t(drawNumber(0, int(loud.size()) - 1))];
    if (one.deed == Army::Deed::Ride)
        playBattleSound("battle_gallop");
    else
        playNoise(one, betweenBlows);
    run(sequence(delay(std::chrono::milliseconds{drawNumber(450, 1100)}), call([this, arm] { makeNoise(arm); })), noiseTag);
}

void BattlePlayer::playNoise(const Army& army, float louder)
{
    if (const std::string_view noise = noiseOf(army.creature.troopType); !noise.empty())
        playBattleSound(fmt::format("{}_{}", noise, army.creature.id), louder);
}

// Of all who fall, one a second is heard.
void BattlePlayer::cry(const Army& army)
{
    constexpr float softer = -3;  // than heroes
    const engine::Duration now = scheduler().now();
    if (army.creature.troopType == TroopType::Trap || now - lastCry_ < 1s)
        return;
    lastCry_ = now;
    playBattleSound(cryOf(army.creature.id), softer);
}

void BattlePlayer::end()
{
    stopActions(noiseTag);
    controller_.stopFollowing();
    isTurning_ = false;
    busyUntil_ = Seconds::max();
    for (const Army& army : armies_)
        army.block->fadeFallen();
    for (const auto& child : world_.children())
        if (child->name() == lossName)
            child->run(fadeOut(400ms));
    // On to where the enemy stood, but not beyond.
    const auto wayOf = [](const Army& army) {
        constexpr float furthest = 170, room = 60;
        const float at = army.block->position().x;
        return army.creature.camp == attackers ? std::clamp(lastLine - army.behind - at, 0.f, furthest)
                                               : -std::clamp(at - army.behind - firstLine - room, 0.f, furthest);
    };
    if (script_.winArmy) {
        const auto cheers = [this](const Army& army) {
            return army.creature.camp == *script_.winArmy && army.left > 0 && army.creature.troopType != TroopType::Trap;
        };
        if (std::ranges::any_of(armies_, cheers))
            playCheers(*this, 700ms, 500ms);
        for (const Army& army : armies_)
            if (army.left > 0) {
                if (army.creature.camp == *script_.winArmy)
                    army.block->triumph(wayOf(army));
                else
                    army.block->flee();
            }
    }
    run(sequence(delay(1900ms), call([this] {
                     if (ended)
                         ended();
                 })));
}

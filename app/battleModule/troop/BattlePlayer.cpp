/*
 * Plays a battle whose course is already fixed in the script: nothing here works out who wins. In
 * each round every army follows its own chain of actions, each starting the next by a delay on
 * world_, and a blow takes soldiers only some time after it was struck. The round is over when all
 * chains have reached their End or a blow decides the battle, and after the last round the victors
 * march on. Beside the chains, a callback once a frame sets the pace of world_ and guides the
 * view.
 */
#include "app/battleModule/troop/BattlePlayer.h"

#include "app/battleModule/BattleSounds.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineCity.h"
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
#include <set>
#include <utility>

using namespace std::chrono_literals;
using BattleAction = BattleDirector::Action;

namespace {

// Camps as the script numbers them. They are also the indices of the two sides in arrange(), so
// they must stay 0 and 1.
constexpr int attackers = 0, defenders = 1;
constexpr float lines = 200;
constexpr float firstLine = 250, lastLine = 560, toTheFront = 30;
constexpr float belowField = 90 / TroopBattleView::widest;  // land behind the bar at the foot, also where the view shows most
constexpr float tallestLane = 1.25f;  // how much larger than painted
// Given to the legion as the time of its blow and used as the delay before land(), so that the
// weapons and the losses come down together.
constexpr Seconds blowFalls = 1100ms;
constexpr Seconds aftermath = 500ms;
constexpr float slowMotion = 0.3f, fastest = 6, gathering = 4, settingOut = 2;  // of the pace, the last two in a second
constexpr std::size_t mostLanes = 8;
constexpr int actTag = 1;
constexpr std::string_view lossName = "loss";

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
    // More rows need more figures, or the block would only get thinner: 12 figures for 3 rows
    // become 20 for 5 rows and 28 for 7. It multiplies first because the division drops the
    // remainder.
    vo->showNum = creature.showNum * rows / BaseLegion::fewestRows;
    vo->rows = rows;
    vo->showHead = creature.showHead;
    vo->leader = creature.camp == defenders ? defender : 0;
    return vo;
}

// A few armies stand as walls of soldiers.
int rowsFor(const std::vector<BattleDirector::Creature>& armies)
{
    // The stronger side in number of armies decides for both, so that men and rows are alike on
    // either side: one army against two gives 5 rows to all three.
    const auto attacking = std::ranges::count(armies, attackers, &BattleDirector::Creature::camp);
    const auto most = std::max(attacking, std::ssize(armies) - attacking);
    return most <= 1 ? 7 : most == 2 ? 5 : BaseLegion::fewestRows;
}

}

// script_ is declared before rows_ and noise_, so it is already filled when they read its
// creatures; the parameter has been moved from by then.
BattlePlayer::BattlePlayer(BattleDirector::Script script, int ownCamp, int defender)
    : script_(std::move(script)),
      ownCamp_(ownCamp),
      rows_(rowsFor(script_.creatures)),
      world_(add<Node>()),
      land_(world_.add<Image>()),
      grounds_(world_.add<Node>()),
      view_(*this, world_, lastLine - firstLine),
      noise_(*this, script_.creatures)
{
    setName("troop_field");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setUpright(true);
    // Layers of world_ from the back: land, wall at -90,000, fires at -85,000, the armies' grounds
    // here, flashes at -70,000. The armies follow with small numbers from their height, and above
    // them dust, the wall's smoke, losses and words.
    land_.setOrder(-100'000);
    grounds_.setOrder(-80'000);
    for (const auto& creature : script_.creatures) {
        // The script names an army by its place in this list, counted from 1. The list doesn't
        // grow after this loop, and lanes, delayed blows and others rely on that when they keep
        // pointers or references to its elements.
        Army& army = armies_.emplace_back(Army{.creature = creature, .left = creature.hp});
        army.block =
            &dynamic_cast<BaseLegion&>(addCreature(CreatureFactory::createCreature("legion", voOf(creature, ownCamp_, rows_, defender), this)));
        army.block->setName("army_" + std::to_string(creature.index));
        army.block->layGroundOn(grounds_);
        army.block->charged = [this] {
            view_.shake(0.5f);
            playBattleSound("battle_charge");
        };
        if (!creature.showHead)
            army.block->hidePlate();
    }
    view_.followFront([this] { return advance(); });
    // Time passes before the view looks, so both see the same step. The seconds already contain
    // the pace set on this node from outside; pace_ comes on top of it for world_ alone.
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
    wallStands_ = stands;
    city_.emplace(*this, world_, view_, wall);
    city_->placeAt(land_.position().y);
}

void BattlePlayer::layOut()
{
    Node::layOut();
    const Rect land = view_.land();
    land_.setSize({land.width, land.height + belowField});
    // Only another height moves the lanes; a new width changes just the size of the land. Both
    // exchanges must happen each time. If play() has arranged the armies before the first layout,
    // arrangedFor_ is still 0, and so they are arranged again for the true height.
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
    // Stable, so that armies of the same kind keep the script's order. Close fighters come first
    // and therefore get their lanes first.
    std::ranges::stable_sort(side, {}, [](const Army* army) { return army->block->isShooter(); });
    const auto armOf = [](const Army* army) { return army->creature.troopType; };
    if (side.size() > mostLanes) {
        std::set<int> arms;
        std::vector<Army*> firsts, others;
        // insert() reports true only for the first army of an arm. With cavalry, cavalry, archers
        // the second cavalry moves behind the archers, and so it is the one that may miss a lane.
        for (Army* const army : side)
            (arms.insert(armOf(army)).second ? firsts : others).push_back(army);
        side = std::move(firsts);
        side.insert(side.end(), others.begin(), others.end());
    }

    std::vector<Lane> lanes;
    for (Army* const army : side) {
        if (lanes.size() < mostLanes) {
            lanes.push_back({army});
            continue;
        }
        // Pairs compare their first part first, and false is less than true: a lane led by the
        // same arm beats any other, and among equals the shortest wins. An arm that leads no lane
        // at all joins the shortest one.
        const auto worse = [&](const Lane& lane) { return std::pair{armOf(lane.front()) != armOf(army), lane.size()}; };
        std::ranges::min_element(lanes, {}, worse)->push_back(army);
    }
    // Putting the first of every arm in front has mixed shooters and close fighters again, so the
    // lanes are sorted once more before they are spread from the middle.
    std::ranges::stable_sort(lanes, {}, [](const Lane& lane) { return lane.front()->block->isShooter(); });
    std::vector<Lane> placed;
    // Even lanes go to one end and odd ones to the other, so the first ones end up in the middle:
    // 0, 1, 2, 3 become 3, 1, 0, 2.
    for (std::size_t i = 0; i < lanes.size(); ++i)
        placed.insert(i % 2 == 0 ? placed.end() : placed.begin(), std::move(lanes[i]));
    return placed;
}

// A man is as large on one side as on the other. Each side fills the height, whoever has fewer armies with more room between
// them. Who has set out stays as far as he is.
void BattlePlayer::arrange()
{
    view_.lookAnew();
    // The land is higher than the view by belowField. Moving its middle down by half of that keeps
    // its upper edge in place and puts all the surplus at the foot.
    land_.setPosition(view_.land().middle() - Vec2{0, belowField / 2});
    if (city_)
        city_->placeAt(land_.position().y);
    const auto heightOf = [this](const Lane& lane) {
        float most = 0;
        for (const Army* const army : lane)
            most = std::max(most, BaseLegion::heightOf(army->creature.id, rows_));
        return most;
    };
    const float room = height() - TroopBattleView::headRoom - TroopBattleView::footRoom;
    const std::array sides{lanesOf(attackers), lanesOf(defenders)};
    std::array<float, 2> wanted{}, deepest{};
    for (std::size_t side = 0; side < sides.size(); ++side)
        for (const Lane& lane : sides[side]) {
            // depth() contains the scale of the last arrangement. Dividing it out gives the
            // painted depth, or each new layout would build upon the scale of the one before.
            float depth = 0;
            for (const Army* const army : lane)
                depth += army->block->depth() / army->block->scale().x;
            wanted[side] += heightOf(lane);
            deepest[side] = std::max(deepest[side], depth);
        }
    // Before they set out one sees both from back to back.
    const float roomBehind = view_.mostLength() - (lastLine - firstLine + 2 * toTheFront);
    // The smallest of three limits holds for both sides: the largest allowed size, the height that
    // the fuller side needs, and the length in which both deepest lanes must fit. With a room of
    // 600 and painted heights of 400 and 200 the height would allow 1.5, so 1.25 is taken if the
    // length permits. The ones keep an empty side from dividing by zero.
    const float scale = std::min({tallestLane, room / std::max({wanted[attackers], wanted[defenders], 1.f}),
                                  roomBehind / std::max(1.f, deepest[attackers] + deepest[defenders])});
    for (std::size_t side = 0; side < sides.size(); ++side) {
        // What is left over is shared by the gaps above, between and below the lanes. In a room of
        // 600 at scale 1.25, four lanes of 400 in all leave 20 for each of five gaps, and a single
        // lane of 200 leaves 175 for each of two.
        const float spare = (room - wanted[side] * scale) / float(sides[side].size() + 1);
        float top = height() - TroopBattleView::headRoom - spare;
        for (std::size_t number = 0; number < sides[side].size(); ++number) {
            const Lane& lane = sides[side][number];
            top -= heightOf(lane) * scale;
            float behind = 0;
            bool isHigher = false;
            for (Army* const army : lane) {
                army->lane = number;
                // Those who stand behind each other take turns, so that their losses, which rise
                // close together, don't lie on one another.
                army->isNumberHigher = std::exchange(isHigher, !isHigher);
                BaseLegion& block = *army->block;
                block.setScale(scale);
                if (army != lane.front())
                    block.showPlateAtTimes();
                // The order counts here: the scale must be set before depth() is read, and behind
                // must be set before frontOf() uses it below. The foremost gets 0, the next one
                // the depth of the first, and so on.
                army->behind = std::exchange(behind, behind + block.depth());
                // Before the first round the place comes from the script's line. Later an army may
                // be on its way, so only its height changes.
                block.setPosition({round_ == 0 ? frontOf(*army, army->creature.line) : block.position().x,
                                   top + BaseLegion::footOf(army->creature.id, rows_) * scale});
                // Heights grow upwards, so whoever stands lower gets the larger number and is
                // drawn in front of those above him.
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

// How far the attackers' front has come.
float BattlePlayer::advance() const
{
    float most = 0;
    for (const Army& army : armies_)
        if (army.creature.camp == attackers && army.left > 0)
            most = std::max(most, army.block->position().x + army.behind - (firstLine - toTheFront));
    return most;
}

std::optional<TroopBattleView::Reach> BattlePlayer::reach() const
{
    std::optional<TroopBattleView::Reach> all;
    for (const Army& army : armies_) {
        if (army.left <= 0)
            continue;
        constexpr float ahead = 40, above = 16;  // of the front, for those who strike, and of the lane, for plates
        const Vec2 front = army.block->position();
        const float back = army.block->depth(), scale = army.block->scale().y;
        const float lane = BaseLegion::heightOf(army.creature.id, rows_) * scale, foot = BaseLegion::footOf(army.creature.id, rows_) * scale;
        const bool attacks = army.creature.camp == attackers;
        // An attacker's back is on his left and a defender's on his right, so the depth and the
        // space for weapons change sides with the camp.
        const TroopBattleView::Reach one{
            front.x - (attacks ? back : ahead), front.x + (attacks ? ahead : back), front.y - foot, front.y + lane - foot + above};
        all = all ? TroopBattleView::Reach{std::min(all->left, one.left), std::max(all->right, one.right), std::min(all->low, one.low),
                                           std::max(all->high, one.high)}
                  : one;
    }
    return all;
}

// Blows have their time. What lies between them passes ever faster, and the one that decides it slowly.
void BattlePlayer::passTime(float seconds)
{
    // While a blow is due, pace_ nears 1 by a share of the difference, and the limit of 1 on that
    // share keeps a long frame from overshooting. Otherwise it grows steadily, more gently in the
    // first round. The outer pace is divided out of its limit: at an outer pace of 2, pace_ stops
    // at 3, which is 6 in all.
    if (isTurning_)
        pace_ = slowMotion;
    else if (time_ < busyUntil_ || round_ == 0)
        pace_ += (1 - pace_) * std::min(1.f, 9 * seconds);
    else
        pace_ = std::min(fastest / std::max(1.f, paceOf(*this)), pace_ + (round_ == 1 ? settingOut : gathering) * seconds);
    setPace(world_, pace_);
    // This clock runs at the pace of world_, so busyUntil_ is met at the same moment as the delays
    // there, however fast they go.
    time_ += Seconds{seconds * pace_};
}

// Where the last blow has fallen the view waits a moment, and then goes with the victors.
void BattlePlayer::look(float seconds)
{
    for (const Army& army : armies_)
        army.block->carryGround();
    // While the battle turns, the view holds on to what it saw last. Otherwise it would jump as
    // soon as the fallen drop out of reach(). If nobody stands, it stays where it is.
    const std::optional<TroopBattleView::Reach> all = isTurning_ && view_.seen() ? view_.seen() : reach();
    if (!isArranged_ || !all)
        return;
    view_.look(seconds, *all);
    for (const Army& army : armies_)
        army.block->keepPlateReadable(view_.zoom());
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
    // In the order of the script. The third value is the strength at the beginning, the fourth
    // what remains of it now.
    for (const Army& army : armies_)
        if (army.creature.camp == camp)
            found.push_back({army.creature.id, army.creature.troopLv, army.creature.hp, army.left});
    return found;
}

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
    // round_ counts from 1, so it equals the number of rounds once the last has been played.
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
    // Actions lie in the script in the same order as the armies. It must not be called before the
    // first round, when round_ is 0.
    return script_.rounds[round_ - 1][army];
}

void BattlePlayer::act(std::size_t index, std::size_t number)
{
    Army& army = armies_[index];
    const BattleAction& action = actionsOf(index)[number];
    // Each list has to finish with End: it is what stops the chain, and the army that reaches it
    // last ends the round.
    if (action.type == BattleAction::End) {
        if (--busy_ == 0)
            endRound(10ms);  // after everybody's last step
        return;
    }
    if (action.type == BattleAction::Walk) {
        army.block->walkTo(frontOf(army, action.line + action.value), Seconds{action.time});
        noise_.walk(army.creature);
    } else if (action.type == BattleAction::Attack) {
        noise_.strike(army.creature);
        strike(army, action);
    } else {
        noise_.halt(army.creature);
    }
    // The tag lets turn() stop all these chains at once. Blows and the end of a round run without
    // it and go on.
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
    // A blow on several targets is aimed at the first of them, but land() takes the losses from
    // all.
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
    // Holds the pace near 1 for 1.6 seconds of time_. Blows without targets don't slow the march.
    if (!action.targets.empty())
        busyUntil_ = time_ + blowFalls + aftermath;
    // An army may have fallen since its action began. It then makes no movement, but its blow is
    // still delivered below.
    if (army.left > 0)  // who has fallen since has struck all the same, as the report knows
        army.block->strike(*enemy->block, blowFalls);
    const bool isTrap = army.creature.troopType == TroopType::Trap || enemy->creature.troopType == TroopType::Trap;
    world_.run(sequence(delay(blowFalls), call([this, &army, &action, isTrap] {
                            noise_.blow(army.creature);
                            land(action);
                            if (isTrap && city_)
                                city_->breakWallAfter(wallStands_);
                        })));
}

void BattlePlayer::land(const BattleAction& action)
{
    // A blow that takeRest() has already counted is no longer in the list, and leaving here keeps
    // its losses from being taken twice. Actions without targets were never listed and go on to
    // their effects.
    if (!action.targets.empty() && std::erase(blows_, &action) == 0)
        return;  // it has fallen with the end of its round
    for (const auto& [target, loss] : action.targets)
        lose(armies_[std::size_t(target) - 1], loss);
    const bool isLast = !action.targets.empty() && blows_.empty() && round_ == script_.rounds.size();
    // turn() sets busy_ to 0, so further blows of the same round can't turn the battle again.
    if (busy_ > 0 && (isLast || troopsLeft(attackers) == 0 || troopsLeft(defenders) == 0))
        turn();
    for (const auto& effect : action.result)
        say(armies_[std::size_t(effect.target) - 1], textOf("battle_buff_" + std::to_string(effect.type)));
}

// The blow that decides it is seen slowly, and nobody marches against nobody.
void BattlePlayer::turn()
{
    constexpr Seconds slow = 140ms;
    // First the chains stop, so that none reaches End and counts busy_ down after endRound() has
    // cleared it. Then the open losses are taken, so that decided() already finds the final
    // numbers.
    world_.stopActions(actTag);
    takeRest();
    if (decided)
        decided();
    view_.shake(1.5f);
    isTurning_ = true;
    endRound(slow);
}

// A round that is cut short ends as it would have ended.
void BattlePlayer::takeRest()
{
    // The list is emptied before the losses are taken. Delayed calls of these blows still come,
    // find nothing there and leave.
    for (const BattleAction* const action : std::exchange(blows_, {}))
        for (const auto& [target, loss] : action->targets)
            lose(armies_[std::size_t(target) - 1], loss);
}

void BattlePlayer::lose(Army& army, std::int64_t loss)
{
    if (loss <= 0)
        return;
    // The part of the original strength that falls now, never more than was left: a loss of 300
    // with 200 left of 1,000 gives 0.2. It must be computed before left is lowered.
    const float share = float(double(std::min(loss, army.left)) / double(std::max<std::int64_t>(1, army.creature.hp)));
    army.left = std::max<std::int64_t>(0, army.left - loss);
    // Without a place nobody has visibly fallen, and so there is neither dust nor a cry, though
    // the number still rises.
    if (const std::optional<Vec2> where = army.block->setCount(army.left)) {
        clash(*where, share);
        noise_.cry(army.creature);
    }
    if (army.left == 0) {
        noise_.fall(army.creature);
        for (const Army& other : armies_)
            if (other.creature.camp != army.creature.camp && other.left > 0)
                other.block->rejoice();
    }
    showPlate(army);
    if (city_ && army.creature.camp == defenders)
        besiege();
    showLoss(army, loss);
    if (changed)
        changed();
}

void BattlePlayer::showLoss(Army& army, std::int64_t loss)
{
    constexpr auto oneBlow = 500ms;
    const auto now = scheduler().now();
    // Each loss renews the time, so hits at 0, 400 and 800 ms add up in one number. The label goes
    // with its tag after 1.7 seconds, which is why the reference is checked first.
    const bool isOne = army.number && now - army.numberTime < oneBlow;
    army.numberSum = isOne ? army.numberSum + loss : loss;
    army.numberTime = now;
    const std::string text = "−" + functionCommon::convertkDecimalStyle(army.numberSum);
    if (isOne)
        return army.number->setText(text);
    const bool isOwn = army.creature.camp == ownCamp_;
    Node& tag = world_.add<Node>();
    // end() finds the numbers that are still rising by this name.
    tag.setName(std::string{lossName});
    tag.addChild(loadLayout("troop_loss")).setPlacement({.middleX = true, .middleY = true});
    tag.get<Image>("img_side").setPicture(isOwn ? "loss_own" : "loss_foe");
    auto& number = tag.get<Label>("lab_loss");
    number.setColor(isOwn ? Color::hex(0xFFB3A2) : Color::hex(0xFFD27A));
    number.setText(text);
    constexpr float numberHeight = 30;
    tag.setPosition(army.block->middle() + Vec2{0, army.isNumberHigher ? numberHeight : 0});
    tag.setOrder(50'000);
    // At half scale 0.65 is raised to 0.7, and from about 0.77 on the tag has its full size.
    const float size = std::clamp(1.3f * army.block->scale().x, 0.7f, 1.f);  // it covers no neighbours
    tag.setScale(0.6f * size);
    tag.run(sequence(eased(ease::backOut, scaleTo(160ms, size)), eased(ease::out, moveBy(1200ms, Vec2{0, 26})), fadeOut(340ms), removeSelf()));
    army.number = number;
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
    // Small losses leave the view still. A share of 0.2 shakes it with 0.5, and from 0.7 on it is
    // always 1.
    if (share >= heavy)
        view_.shake(std::min(1.f, 0.3f + share));
}

// Where there are no traps, the wall breaks under the attackers' blows.
void BattlePlayer::besiege()
{
    constexpr double untilItBreaks = 0.1;
    double all = 0;
    for (const Army& army : armies_)
        all += army.creature.camp == defenders ? double(army.creature.hp) : 0;
    // With 880 left of 1,000 this is 0.12: enough for the wall, not yet for the first fire. It is
    // called at every loss of the defenders, and the city itself sees to it that nothing happens
    // twice.
    const double lost = 1 - double(troopsLeft(defenders)) / std::max(1.0, all);
    const bool hasTraps = std::ranges::any_of(armies_, [](const Army& army) { return army.creature.troopType == TroopType::Trap; });
    if (!hasTraps && lost >= untilItBreaks)
        city_->breakWall();
    city_->burn(lost);
}

void BattlePlayer::end()
{
    noise_.end();
    // From here on the camera no longer follows the front, and a time that never comes holds the
    // pace at 1 instead of letting it gather again.
    camera().stopFollowing();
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
        // Nobody goes backwards or farther than 170. An attacker at 450 in front of his lane goes
        // 110, up to the last line; one at 375 would need 185 and goes 170. Defenders get a
        // negative way, as they go to the left.
        return army.creature.camp == attackers ? std::clamp(lastLine - army.behind - at, 0.f, furthest)
                                               : -std::clamp(at - army.behind - firstLine - room, 0.f, furthest);
    };
    // If the script names no winner, nobody cheers, marches or flees, but ended() is still called.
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
    // Runs on this node rather than on world_, so pace_ has no part in it.
    run(sequence(delay(1900ms), call([this] {
                     if (ended)
                         ended();
                 })));
}

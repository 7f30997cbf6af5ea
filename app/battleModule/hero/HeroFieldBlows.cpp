/*
 * Plays out casting, hitting, healing and falling on the field, as the battle's records tell it. A
 * cast first settles the caster's skill and targets; then it either opens a moment in which night
 * falls and further records wait, or has the figure prepare, strike or shoot so that the effect
 * comes on time. Losses, gains and deaths change the Fighter, pass the result on to its HeroFigure
 * and add lights, numbers and sounds. Delayed steps keep a uid and look the stander up again,
 * since he may have left by then.
 */
#include "app/battleModule/hero/HeroField.h"

#include "app/battleModule/BattleSounds.h"
#include "app/config/battle/PVPLT.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/core/Chance.h"
#include "app/core/Shot.h"
#include "app/util/NumberTexts.h"
#include "engine/effect/Blow.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace HBattleWholeDefine;
using namespace std::chrono_literals;

// How blows, shots and skills look, and what they do to those who are hit.
namespace {

// Marks the tint of the land, so that dusk and dawn can break each other off without touching
// other actions of the land.
constexpr int nightTag = 1;
constexpr Color ownLoss = Color::hex(0xFFB3A2), othersLoss = Color::hex(0xFFD27A), gain = Color::hex(0xA9FF9C);
// roomForNumber() tells numbers from the effects, sparks and words in above_ by this name alone.
constexpr std::string_view numberName = "life_change";
constexpr std::string_view leap = "Flurry";  // a great skill for which the close fighters go to their foe

bool fightsCloseBy(const HeroField::Fighter& fighter)
{
    constexpr int closeCombat = 2;
    return PVPLT::getRange(fighter.oid) <= closeCombat;
}

// What somebody does for a skill.
std::string_view actionOf(int skill)
{
    // A skill without an art row falls back to "cast".
    constexpr int attackState = 6;
    const SkillArtRow* const art = PVPLT::getSkillConfig(skill);
    return art && art->actionName == attackState ? "attack" : "cast";
}

// What lies on the ground is lit, not covered.
Image& lightOn(Node& ground, Vec2 place, Size size, Color color)
{
    // Figures take minus their y as order, so this lies beneath them as long as y stays below
    // 10000.
    constexpr int belowAll = -10'000;
    auto& light = ground.add<Image>("fx_glow");
    light.setBlend(Blend::Add);
    light.setSize(size);
    light.setTint(color);
    light.setPosition(place);
    light.setOrder(belowAll);
    return light;
}

} // namespace

// Sets the skill and targets that later steps read from the stander, then chooses one way to show
// the cast: a moment, a prepared action, a blow or a shot. Where none fits, nothing moves yet.
void HeroField::beginCast(const HRecordList& all, const HSingleRecord& record, Stander& caster)
{
    const auto& value = record.skillCastValue;
    caster.skill = value.skillID;
    caster.targets.clear();
    // The first entry that names anybody gives the targets; later entries are passed over.
    for (const RecCastTarget& target : all.recCastTargetVec(record)) {
        const auto uids = all.targetUidVec(target);
        if (caster.targets.empty())
            caster.targets.assign(uids.begin(), uids.end());
    }
    // aimOf() reads caster.skill, so the skill has to be set before this.
    if (caster.targets.empty())
        caster.targets = aimOf(caster);
    if (value.skillType == SkillType_Active)
        return beginMoment(caster);
    const HBattleSkillRow* const row = PVPLT::GetBattleSkillItem(value.skillID);
    const Stander* const target = caster.targets.empty() ? nullptr : stander(caster.targets.front());
    if (!row || row->CastTime <= 0 || !target || target == &caster)
        return;  // seen when it takes effect, in the same moment

    // Skills with art of their own only get the gesture here, timed to the end of the cast;
    // showSkill() brings the effect. A skill without an art row goes on to the plain blow or shot
    // below.
    const SkillArtRow* const art = PVPLT::getSkillConfig(value.skillID);
    if (art && art->FirstName != "SKILL_NORMAL")
        return caster.figure->prepare(actionOf(value.skillID), Seconds{row->CastTime});

    const Seconds until{row->CastTime};
    if (fightsCloseBy(caster.fighter))
        return caster.figure->strike(target->figure->position(), until, HeroFigure::Attack::Blow, [] { playBattleSound("fight_blow"); });
    const Seconds flight = std::chrono::milliseconds{drawNumber(200, 380)};  // or all would shoot by one clock
    const bool isMagic = PVPLT::GetMonsterNormalSkillByModelID(caster.fighter.oid).value_or(std::pair<std::string, int>{}).first == "Bolt";
    // The shot leaves early by its flight time and so lands when the cast ends: with a cast of 1 s
    // and a flight of 300 ms it is released at 700 ms. The uids are captured and not the standers,
    // because either may be gone by then.
    caster.figure->strike(target->figure->position(), until - flight, HeroFigure::Attack::Shot,
                          [this, isMagic, flight, from = caster.fighter.uid, to = target->fighter.uid] {
                              const Stander *const shooter = stander(from), *const aim = stander(to);
                              // Whoever falls before the release neither shoots nor is shot at.
                              if (!shooter || !aim || !shooter->fighter.stands || !aim->fighter.stands)
                                  return;
                              playBattleSound(isMagic ? "fight_magic" : "fight_shot");
                              shoot(above_, {.model = isMagic ? "BaseAnimal_Wizard_Ball" : "Ranged_Arrow",
                                             .from = shooter->figure->chest(),
                                             .to = aim->figure->chest(),
                                             .time = flight,
                                             .height = isMagic ? 0.f : 14.f});
                          });
}

// A skill that fills a part of the field names nobody when it is cast. It comes down on the row that it is meant for.
std::vector<int> HeroField::aimOf(const Stander& caster) const
{
    const HBattleSkillRow* const row = PVPLT::GetBattleSkillItem(caster.skill);
    if (!row || row->CellTargets.empty() || row->CellTargets.front().object != CTO_Enemy)
        return {};
    // fighters() also gives the fallen, so they are struck out before the nearest row is sought.
    std::vector<const Fighter*> foes = fighters(!caster.fighter.isOwn);
    std::erase_if(foes, [](const Fighter* foe) { return !foe->stands; });
    const int aim = row->CellTargets.front().target;
    const bool isFar = aim == CTC_SingleBack || aim == CTC_RowBack || aim == CTC_RowMiddleBack;
    // Counts rows from the middle one, and turns the sign for far aims so that one ascending sort
    // serves both. Places 16 and 28 lie in rows 4 and 6, at distances 3 and 1: row 6 comes first
    // for a near aim, and with -3 and -1 row 4 comes first for a far one.
    const auto distance = [&](const Fighter* foe) { return std::abs(rowOf(foe->pos) - middleRow) * (isFar ? -1 : 1); };
    std::ranges::stable_sort(foes, {}, distance);
    std::vector<int> uids;
    // Keeps everybody in the first one's row. With no foes left the loop doesn't run, so front()
    // isn't asked of an empty list.
    for (const Fighter* const foe : foes)
        if (distance(foe) == distance(foes.front()))
            uids.push_back(foe->uid);
    return uids;
}

// Night falls, he alone stands in light, time stands still, then it breaks loose. Whoever casts right behind him has to do without, or
// five ready heroes would stop the fight five times.
void HeroField::beginMoment(Stander& caster)
{
    const int uid = caster.fighter.uid;
    if (caster.fighter.isOwn)
        view_.lungeAt(caster.figure->chest());
    // Told before the check below, so that listeners hear of great skills that get no night too.
    if (cast)
        cast(caster.fighter, caster.skill);
    constexpr double breath = 1.5;
    // Counted from the end of the last moment: if that was at 20.0, a cast at 21.2 is shown in
    // short, and one at 21.5 gets its own night.
    if (time_ - lastMoment_ < breath) {
        caster.figure->act(actionOf(caster.skill));
        return showSkill(caster, caster.skill, 1.2f);
    }
    // From here isBusy() is true, and it stays so until endMoment() runs.
    isHeld_ = true;
    for (auto& [other, stander] : standers_)
        if (other != uid && stander.fighter.stands)
            stander.figure->setDark(true);
    // A dawn that is still running would pull against the new tint.
    land_.stopActions(nightTag);
    land_.run(tintTo(160ms, Color::hex(0x39414E)), nightTag);
    const Color light = caster.fighter.isOwn ? Color::hex(0xFFDCA0) : Color::hex(0xFF9A78);
    const Vec2 feet = caster.figure->position();
    // One light lies flat at his feet, the other stands tall behind him as a beam.
    lights_ = {NodeRef<>{lightOn(ground_, feet, {420, 190}, light)}, NodeRef<>{lightOn(ground_, feet + Vec2{0, 200}, {190, 620}, light)}};
    constexpr std::array strength{0.75f, 0.4f};
    for (std::size_t i = 0; i < lights_.size(); ++i) {
        lights_[i]->setOpacity(0);
        lights_[i]->run(fadeTo(200ms, strength[i]));
    }
    effectAt(*caster.figure, feet + Vec2{0, 20}, "power_up", 0.8f);
    constexpr Seconds stillness = 420ms, action = 360ms;
    // He acts after 420 ms, and the moment ends 360 ms later, 780 ms in all. The steps run on the
    // field and not on the figure, so the night also ends if he has gone.
    run(sequence(delay(stillness), call([this, uid] {
                     if (const Stander* const acting = stander(uid))
                         acting->figure->act(actionOf(acting->skill));
                 }),
                 delay(action), call([this, uid] { endMoment(uid); })));
}

// Brings back the light, shows the skill at its largest and then catches up on the records that
// waited. Only the skill itself depends on the caster still being there.
void HeroField::endMoment(int uid)
{
    // Has to be cleared before the loop below, which stops as soon as it is set.
    isHeld_ = false;
    // Set before the held records are taken, so that a great skill among them falls within the
    // breath and is shown in short instead of starting another night.
    lastMoment_ = time_;
    for (auto& [other, stander] : standers_)
        if (stander.fighter.stands)
            stander.figure->setDark(false);
    land_.stopActions(nightTag);
    land_.run(tintTo(60ms, Color{}), nightTag);
    for (const NodeRef<>& light : lights_)
        if (light)
            light->run(sequence(fadeOut(420ms), removeSelf()));
    if (Stander* const caster = stander(uid))
        showSkill(*caster, caster->skill, 1.5f);
    camera().shake(1.5f);
    if (slowed)
        slowed(0.3f, 260ms);
    // Each record is copied and taken off the queue before take() sees it, so a change to held_ in
    // there can't pull it away. The list behind all_ must live until this is through.
    while (!held_.empty() && !isHeld_) {
        const HSingleRecord record = held_.front();
        held_.pop_front();
        take(*all_, record);
    }
    if (changed)
        changed();
}

// Shows a skill in one or two parts as its art row says, at the moment when it takes effect. Plain
// attacks and skills without art show nothing here.
void HeroField::showSkill(Stander& caster, int skill, float scale)
{
    const SkillArtRow* const art = PVPLT::getSkillConfig(skill);
    if (!art || art->FirstName == "SKILL_NORMAL")
        return;
    playBattleSound("fight_skill_" + art->FirstName);
    const Stander* const first = caster.targets.empty() ? nullptr : stander(caster.targets.front());
    // Only his own great skill makes him leap, and only with a target other than himself, towards
    // whom he can go.
    if (art->FirstName == leap && skill == caster.fighter.skill && fightsCloseBy(caster.fighter) && first && first != &caster)
        caster.figure->leapAt(first->figure->position());
    const bool isOnEach = art->PlayMulti == 1;
    if (art->FirstName == art->BuffName && PVPLT::GetLastedSkillName(art->BuffName))
        return;  // it comes with its effect, and stays
    // If there is a second part, the first one is shown on a single target and only the second may
    // come down on each.
    showPart(caster, art->FirstName, isOnEach && art->SecondName.empty(), scale);
    if (art->SecondName.empty())
        return;
    // The second part waits until the first has come down. The art row is kept as a pointer, so
    // the table has to outlive the delay, while the caster is looked up anew.
    run(sequence(delay(blowOf(art->FirstName).falls), call([this, uid = caster.fighter.uid, art, isOnEach, scale] {
                     if (const Stander* const still = stander(uid))
                         showPart(*still, art->SecondName, isOnEach, scale);
                 })));
}

// Puts the effect on the first target that still stands, or on each of them. A scale of 1.5 after
// a moment makes 1.05 here, and 1.2 in the short form makes 0.84.
void HeroField::showPart(const Stander& caster, const std::string& effect, bool isOnEach, float scale)
{
    bool isFirst = true;
    for (const int uid : caster.targets) {
        const Stander* const target = stander(uid);
        if (!target || !target->fighter.stands || !(isFirst || isOnEach))
            continue;
        isFirst = false;
        effectAt(*target->figure, target->figure->chest(), effect, 0.7f * scale);
    }
    // Still true if nobody among the targets stands, or if there are none; then the effect appears
    // on the caster himself.
    if (isFirst)
        effectAt(*caster.figure, caster.figure->chest(), effect, 0.7f * scale);
}

// Poison and curses hurt without one.
bool HeroField::isSparkShown(int cell) const
{
    const auto skill = skills_.find(cell);
    const SkillArtRow* const art = skill == skills_.end() ? nullptr : PVPLT::getSkillConfig(skill->second);
    // An unknown cell or a missing art row counts as a spark; only a row with an empty attackEdPu
    // goes without.
    return !art || !art->attackEdPu.empty();
}

// It goes along with him.
void HeroField::effectAt(HeroFigure& figure, Vec2 place, std::string_view effect, float scale)
{
    // The spot hangs in above_ and not in the figure, so it lies over everybody and keeps its
    // place when the figure is removed.
    Node& spot = above_.add<Node>();
    const auto follow = [&spot, him = NodeRef<HeroFigure>{figure}, way = place - figure.position()](float) {
        if (him)
            spot.setPosition(him->position() + way);
    };
    // Puts the spot in place at once, before the first step of the animation.
    follow(0);
    constexpr Seconds longest = 10s;
    // After ten seconds it no longer follows; it is removed when the effect has ended.
    spot.animate(longest, follow);
    spot.setScale(scale);
    playEffect(spot, effect, {}, [&spot] { spot.remove(); });
}

// Lowers the life to no less than 0 and shows the blow. It doesn't let anybody die: that is left
// to die().
void HeroField::hurt(Stander& hurt, std::int64_t loss, bool isCritical, bool hasSpark)
{
    Fighter& fighter = hurt.fighter;
    fighter.life = std::max(0.0, fighter.life - double(loss));
    const double full = std::max(1.0, fighter.fullLife);
    hurt.figure->setLife(float(fighter.life / full));
    // Taken from the whole loss, so it can exceed 1: a loss of 300 from a full life of 200 gives
    // 1.5. What uses it below has its own upper limit.
    const auto share = float(double(loss) / full);
    hurt.figure->flinch(share);

    if (hasSpark) {
        const Vec2 feet = hurt.figure->position();
        lightOn(ground_, feet, {260, 110}, Color::hex(0xFFC070)).run(sequence(fadeOut(300ms), removeSelf()));
        constexpr float heavy = 0.1f;
        if (share > heavy) {
            auto& dust = above_.add<Particles>("hit_dust");
            dust.setPosition(feet);
            dust.run(sequence(delay(2s), removeSelf()));
            // A loss of a fifth of the full life shakes with 1.0; the limit is reached at 0.44.
            camera().shake(std::min(1.6f, 0.5f + 2.5f * share));
        }
        auto& spark = above_.add<Image>("fx_spark");
        spark.setBlend(Blend::Add);
        spark.setPosition(hurt.figure->chest());
        spark.setScale(isCritical ? 1.6f : 0.9f);
        spark.run(sequence(together(eased(ease::out, scaleBy(400ms, 1.8f)), fadeOut(400ms)), removeSelf()));
    }
    addNumber(hurt, -loss, isCritical);
    if (!isCritical)
        return;
    playBattleSound("fight_critical");
    // A pace of 0 lets the battle stand still for an instant.
    if (slowed)
        slowed(0, 70ms);
}

void HeroField::heal(Stander& healed, std::int64_t life)
{
    if (life <= 0)
        return;
    Fighter& fighter = healed.fighter;
    // The number shows what was really gained: with 950 of 1000, a gain of 80 is shown as 50, and
    // nobody who is already whole gets a number.
    const double before = std::exchange(fighter.life, std::min(fighter.fullLife, fighter.life + double(life)));
    healed.figure->setLife(float(fighter.life / std::max(1.0, fighter.fullLife)));
    if (const auto gained = std::int64_t(fighter.life - before); gained > 0)
        addNumber(healed, gained);
}

void HeroField::addNumber(Stander& of, std::int64_t change, bool isCritical)
{
    constexpr double oneBlow = 0.26;
    // A change joins the number still on show if it has the same sign and follows within 0.26 s:
    // 120 lost and then 80 more reads as 200. Each change renews the time, so a quick series keeps
    // adding up, but the label's rise isn't begun again.
    const bool isOne = of.number && time_ - of.numberTime < oneBlow && (of.numberSum < 0) == (change < 0);
    of.numberSum = isOne ? of.numberSum + change : change;
    of.numberTime = time_;
    const std::string text = (of.numberSum < 0 ? "−" : "+") + functionCommon::convertkDecimalStyle(std::abs(of.numberSum));
    if (isOne) {
        of.number->setText(text);
        // A critical blow enlarges the shared number; a lesser one after it doesn't shrink it.
        if (isCritical)
            of.number->setFontSize(48);
        return;
    }
    auto& number = above_.add<Label>(text, isCritical ? 48.f : 32.f);
    number.setName(std::string{numberName});
    applyStyle(number, "label.battle");
    // Set again after the style, so that the style can't decide the size, and before textSize() is
    // asked below.
    number.setFontSize(isCritical ? 48 : 32);
    number.setColor(change > 0 ? gain : of.fighter.isOwn ? ownLoss : othersLoss);
    // Goes through -40, 0 and 40 in turn.
    const float aside = float(of.numbers++ % 3 - 1) * 40;  // blows in quick succession don't cover each other
    number.setPosition(roomForNumber(of.figure->head() + Vec2{aside + (of.fighter.isOwn ? -12.f : 12.f), -8}, number.textSize().width));
    number.setOrder(5);
    number.setScale(0.6f);
    number.run(sequence(eased(ease::backOut, scaleTo(140ms, 1)), eased(ease::out, moveBy(650ms, Vec2{0, 34})),
                        together(moveBy(250ms, Vec2{0, 10}), fadeOut(250ms)), removeSelf()));
    of.number = number;
}

// Above the numbers that still stand there, also those of neighbours, and within the display.
Vec2 HeroField::roomForNumber(Vec2 place, float length) const
{
    constexpr float wide = 90, high = 30;
    const float edge = length * world_.scale().x / 2 + 44;  // and the view may come nearer
    constexpr int mostSteps = 3;
    const auto isInTheWay = [&](const auto& other) {
        const Vec2 between = other->position() - place;
        return other->name() == numberName && std::abs(between.x) < wide && std::abs(between.y) < high;
    };
    // Moves up by 30 at most three times; in a greater crowd numbers may still overlap.
    for (int step = 0; step < mostSteps && std::ranges::any_of(above_.children(), isInTheWay); ++step)
        place.y += high;
    // From the display to the field: with the world at -100 and twice its size, 300 on the display
    // is 200 on the field.
    const auto onField = [this](float x) { return (x - world_.position().x) / world_.scale().x; };
    // A label 100 long at scale 1.2 keeps its middle 104 from either border, 60 for its half and
    // 44 to spare.
    place.x = std::clamp(place.x, onField(edge), onField(width() - edge));
    return place;
}

void HeroField::say(Vec2 place, const std::string& text, Color color)
{
    auto& word = above_.add<Label>(text, 22.f);
    applyStyle(word, "label.outlined");
    word.setColor(color);
    word.setPosition(place - Vec2{0, 58});  // numbers rise above the head
    word.run(sequence(eased(ease::out, moveBy(600ms, Vec2{0, 12})), fadeOut(200ms), removeSelf()));
}

void HeroField::die(Stander& dying)
{
    // Has to come before the search for the last one, or he would count himself among the
    // standing.
    dying.fighter.stands = false;
    dying.fighter.life = 0;
    dying.fellOn = dying.figure->goal();
    // These match the times after which HeroFigure::fall() has faded him out, so change them
    // together.
    dying.liesUntil = time_ + (dying.figure->breaksDown() ? 2.2 : 1.2);
    const float lying = dying.figure->breaksDown() ? 0 : dying.figure->height();  // on his back
    // His own side falls to the left, the others to the right. With a height of 130, a low edge of
    // -50 becomes -130; one that breaks down sinks where he stands and needs no more room.
    float& back = dying.fighter.isOwn ? dying.painted.low.x : dying.painted.high.x;
    back = dying.fighter.isOwn ? std::min(back, -lying) : std::max(back, lying);
    dying.figure->fall([figure = NodeRef<HeroFigure>{*dying.figure}] {
        if (figure)
            figure->remove();
    });
    // The trembling is followed by 240 ms of sinking, so the shake comes just before he is down.
    if (dying.figure->breaksDown())
        run(sequence(delay(HeroFigure::trembles + 200ms), call([this] { camera().shake(2.2f); })));
    const bool isLast = std::ranges::none_of(standers_, [&](const auto& other) {
        return other.second.fighter.isOwn == dying.fighter.isOwn && other.second.fighter.stands;
    });
    if (isLast) {
        if (slowed)
            slowed(0.3f, dying.fighter.isCaptain ? 900ms : 450ms);
        // Nobody of his side stands any more, so those who rejoice are the others.
        for (auto& [uid, stander] : standers_)
            if (stander.fighter.stands)
                stander.figure->rejoice();
        playCheers(*this, 650ms, 340ms);
    }
    // Told last, when life, standing and the figure are already settled.
    if (fell)
        fell(dying.fighter);
}

#include "app/battleModule/hero/HeroField.h"

#include "app/battleModule/BattleSounds.h"
#include "app/config/battle/PVPLT.h"
#include "app/config/Text.h"
#include "app/constant/HBattleRules.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/core/Shot.h"
#include "app/util/NumberTexts.h"
#include "engine/effect/Timeline.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

using namespace HBattleWholeDefine;
using namespace std::chrono_literals;

namespace {

constexpr int linesOfRow = 5, middleRow = 7, middleLine = 3;
constexpr Seconds step{1.0 / HBATTLE_STEP_PER_SEC};
constexpr Seconds timeOfRow = 16 * step;
constexpr Seconds wayToTheFight = 1200ms;  // of whoever comes, and of the victors of the wave before
constexpr Seconds flight = 260ms;  // of a shot
constexpr float closest = 1.16f;
constexpr float landShare = 1.3f, landHeight = 1.65f;  // of the field

constexpr Color ownLoss = Color::hex(0xFFB3A2), othersLoss = Color::hex(0xFFD27A), gain = Color::hex(0xA9FF9C);

Vec2 placeOf(int pos)
{
    const int row = (pos - 1) / linesOfRow + 1, line = (pos - 1) % linesOfRow + 1;
    const float side = row < middleRow ? -1 : row > middleRow ? 1 : 0;
    return Vec2{326, 306} + Vec2{42, 27} * float(row - middleRow) + Vec2{-38, 102} * float(middleLine - line) + Vec2{13, 8} * side;
}

std::string_view spellOf(int key)
{
    switch (key) {
    case ResultKey_Sleep: return "sleep";
    case ResultKey_Confuse: return "confusion";
    case ResultKey_Freeze: return "freeze";
    case ResultKey_Coma: return "stun";
    case ResultKey_Silent: return "silence";
    case ResultKey_Disarm: return "disarm";
    case ResultKey_Confusion: return "confusion";
    case ResultKey_Poison:
    case ResultKey_Poison_Per: return "poison";
    case ResultKey_Bleed:
    case ResultKey_Bleed_Per: return "bleed";
    case ResultKey_Burn:
    case ResultKey_Burn_Per: return "burn";
    case ResultKey_Shield:
    case ResultKey_PhyShield:
    case ResultKey_EnergyShield: return "shield";
    default: return {};
    }
}

} // namespace

HeroField::HeroField()
    : world_(add<Node>()), land_(world_.add<Image>()), ground_(world_.add<Node>()), above_(world_.add<Node>())
{
    setName("hero_field");
    setUpright(true);
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

void HeroField::setLand(std::string_view picture)
{
    land_.setPicture(picture);
}

void HeroField::layOut()
{
    Node::layOut();
    land_.setSize({width() * landShare, height() * landHeight});
    land_.setPosition({width() / 2, height() / 2});
    if (eye_ == Vec2{})
        eye_ = {width() / 2, height() / 2};
}

// The view glides to the middle of those who stand, and closer when they stand together.
void HeroField::look(double seconds)
{
    time_ += seconds;
    Vec2 low{1e6f, 1e6f}, high{-1e6f, -1e6f};
    for (const auto& [uid, stander] : standers_) {
        if (!stander.fighter.stands)
            continue;
        const Vec2 goal = stander.figure->goal();
        low = {std::min(low.x, goal.x), std::min(low.y, goal.y)};
        high = {std::max(high.x, goal.x), std::max(high.y, goal.y)};
    }
    const Vec2 middle{width() / 2, height() / 2};
    Vec2 eye = middle;
    float zoom = 1;
    if (low.x < high.x || low.y < high.y) {
        constexpr float headRoom = 160, edge = 170;
        eye = (low + high) * 0.5f + Vec2{0, headRoom};
        zoom = std::clamp(std::min(width() / (high.x - low.x + edge), height() / (high.y - low.y + 2 * edge)), 1.f, closest);
    }
    const float part = std::min(1.f, 2.2f * float(seconds));
    eye_ = eye_ + (eye - eye_) * part;
    zoom_ += (zoom - zoom_) * part;
    // The land's edge stays out of sight.
    const Vec2 room{(width() * landShare - width() / zoom_) / 2, (height() * landHeight - height() / zoom_) / 2};
    eye_ = {std::clamp(eye_.x, middle.x - room.x, middle.x + room.x), std::clamp(eye_.y, middle.y - room.y, middle.y + room.y)};
    world_.setScale(zoom_);
    world_.setPosition(middle - eye_ * zoom_);
}

HeroField::Stander* HeroField::stander(int uid)
{
    const auto found = standers_.find(uid);
    return found == standers_.end() ? nullptr : &found->second;
}

const HeroField::Fighter* HeroField::find(int uid) const
{
    const auto found = standers_.find(uid);
    return found == standers_.end() ? nullptr : &found->second.fighter;
}

std::vector<const HeroField::Fighter*> HeroField::fighters(bool isOwn) const
{
    std::vector<const Fighter*> found;
    for (const auto& [uid, stander] : standers_)
        if (stander.fighter.isOwn == isOwn)
            found.push_back(&stander.fighter);
    return found;
}

Vec2 HeroField::placeOf(int uid) const
{
    const auto found = standers_.find(uid);
    return found == standers_.end() ? Vec2{} : ground_.convertToWorld(found->second.figure->chest());
}

void HeroField::cheer()
{
    for (auto& [uid, stander] : standers_)
        if (stander.fighter.stands)
            stander.figure->cheer();
}

// Records -----------------------------------------------------------------------------------------------------------------

void HeroField::show(const HRecordList& all, std::span<const HSingleRecord> records)
{
    all_ = &all;
    for (const HSingleRecord& record : records) {
        if (isHeld_)
            held_.push_back(record);
        else
            take(all, record);
    }
    if (changed)
        changed();
}

void HeroField::take(const HRecordList& all, const HSingleRecord& record)
{
    if (record.cate == HA_FightPerInit)
        return enter(all, record);
    if (record.cate == HA_FightPerLeave)
        return leave(record.uid);
    Stander* const who = stander(record.uid);
    if (!who || !who->fighter.stands)
        return;
    switch (record.cate) {
    case HA_SkillCasting: return beginCast(all, record, *who);
    case HA_InterruptCasting: return who->figure->stopStrike();
    case HA_ActionSkill:
        if (record.iValue == who->skill && who->skill != who->fighter.skill)
            showSkill(*who, who->skill, 1);
        return;
    case HA_MovePos:
    case HA_Displace: return move(*who, int(record.iValue), record.step);
    case HA_NorDamage:
    case HA_ReboundDamage: return hurt(*who, record.damageHPValue.damageHP, false);
    case HA_CritDamage: return hurt(*who, record.damageHPValue.damageHP, true);
    case HA_NorAddHP:
    case HA_BloodAddHP: return heal(*who, record.addHPValue.addHP);
    case HA_Dodge: playBattleSound("fight_miss"); return say(who->figure->head(), textOf("battle_miss"), Color::hex(0xD8D8D0));
    case HA_Parry: return say(who->figure->head(), textOf("battle_parry"), Color::hex(0xD8D8D0));
    case HA_ModifyMorale:
        who->fighter.morale = std::clamp(who->fighter.morale + record.changeMoraleValue.changeValue, 0.0, 100.0);
        return;
    case HA_ModifyProp:
        if (record.modifyPropValue.propCate == P_MaxHP)
            who->fighter.fullLife += record.modifyPropValue.propValue;
        return;
    case HA_AddResultKey: return who->figure->hold(record.resultKeyValue.cellUid, spellOf(record.resultKeyValue.key));
    case HA_DelResultKey: return who->figure->release(record.resultKeyValue.cellUid);
    case HA_PersonDie: return die(*who);
    default: return;
    }
}

void HeroField::enter(const HRecordList& all, const HSingleRecord& record)
{
    const RecFightPer& per = all.fightPer(record);
    leave(per.uid);
    Stander& entering = standers_[per.uid];
    Fighter& fighter = entering.fighter;
    fighter = {.uid = per.uid,
               .oid = per.oid,
               .isOwn = per.armyCate == int{HArmyCate::HAtkArmy},
               .isCaptain = per.personCate == PerCate_MonsterBoss,
               .isHero = per.personCate == PerCate_Hero,
               .skill = per.activeSkillId,
               .life = double(per.curHP),
               .fullLife = double(per.curHP),
               .morale = per.curMorale,
               .pos = per.pos};
    for (const KeyValue& property : all.propertyVec(per))
        if (property.key == P_MaxHP)
            fighter.fullLife = std::max(fighter.life, std::floor(property.value));
    const auto kind = fighter.isHero      ? HeroFigure::Kind::Hero
                      : fighter.isCaptain ? HeroFigure::Kind::Captain
                                          : HeroFigure::Kind::Creature;
    const auto disguise = disguises_.find(per.oid);
    entering.figure = &ground_.add<HeroFigure>(disguise == disguises_.end() ? std::to_string(per.oid) : disguise->second, kind, fighter.isOwn);
    entering.figure->setName("fighter_" + std::to_string(per.uid));
    entering.figure->setLife(float(fighter.life / std::max(1.0, fighter.fullLife)));
    const Vec2 place = placeFor(entering, per.pos);
    const bool isCalled = record.step > 0;
    if (isCalled) {
        entering.figure->walkTo(place, {});
        return effectAt(entering.figure->chest(), "summon", 0.8f);
    }
    entering.figure->walkTo(place + Vec2{210, 135} * (fighter.isOwn ? -1.f : 1.f), {});
    entering.figure->setOpacity(0);
    entering.figure->run(fadeIn(300ms));
    entering.figure->walkTo(place, wayToTheFight);
}

void HeroField::leave(int uid)
{
    if (auto gone = standers_.extract(uid); gone && gone.mapped().fighter.stands)
        gone.mapped().figure->remove();
}

// Two who share a place stand beside each other.
Vec2 HeroField::placeFor(const Stander& stander, int pos) const
{
    Vec2 place = ::placeOf(pos);
    for (const auto& [uid, other] : standers_)
        if (&other != &stander && other.fighter.stands && other.fighter.pos == pos && uid < stander.fighter.uid)
            place = place + Vec2{34, -20};
    return place;
}

void HeroField::move(Stander& stander, int pos, int stepOfWave)
{
    stander.fighter.pos = pos;
    stander.figure->walkTo(placeFor(stander, pos), stepOfWave == 0 ? wayToTheFight : timeOfRow);
}

// Blows and skills --------------------------------------------------------------------------------------------------------

void HeroField::beginCast(const HRecordList& all, const HSingleRecord& record, Stander& caster)
{
    const auto& value = record.skillCastValue;
    caster.skill = value.skillID;
    caster.targets.clear();
    for (const RecCastTarget& target : all.recCastTargetVec(record)) {
        const auto uids = all.targetUidVec(target);
        if (caster.targets.empty())
            caster.targets.assign(uids.begin(), uids.end());
    }
    if (value.skillType == SkillType_Active)
        return beginMoment(caster);
    const HBattleSkillRow* const row = PVPLT::GetBattleSkillItem(value.skillID);
    const Stander* const target = caster.targets.empty() ? nullptr : stander(caster.targets.front());
    if (!row || row->CastTime <= 0 || !target || target == &caster)
        return;  // seen when it takes effect, in the same moment

    constexpr int closeCombat = 2;
    const bool isShot = PVPLT::getRange(caster.fighter.oid) > closeCombat;
    const Seconds until{row->CastTime};
    if (!isShot)
        return caster.figure->strike(target->figure->position(), until, false, [] { playBattleSound("fight_blow"); });
    const bool isMagic = PVPLT::GetMonsterNormalSkillByModelID(caster.fighter.oid).value_or(std::pair<std::string, int>{}).first == "Bolt";
    caster.figure->strike(target->figure->position(), until - flight, true, [this, isMagic, from = caster.fighter.uid, to = target->fighter.uid] {
        const Stander *const shooter = stander(from), *const aim = stander(to);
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

// Everybody else goes dark, time stands still, then it breaks loose. Whoever casts right behind him has to do without, or
// five ready heroes would stop the fight five times.
void HeroField::beginMoment(Stander& caster)
{
    const int uid = caster.fighter.uid;
    if (cast)
        cast(caster.fighter, caster.skill);
    constexpr double breath = 1.5;
    if (time_ - lastMoment_ < breath) {
        caster.figure->act("cast");
        return showSkill(caster, caster.skill, 1.2f);
    }
    isHeld_ = true;
    for (auto& [other, stander] : standers_)
        if (other != uid && stander.fighter.stands)
            stander.figure->setDark(true);
    effectAt(caster.figure->position() + Vec2{0, 20}, "power_up", 0.8f);
    constexpr Seconds stillness = 420ms, action = 360ms;
    run(sequence(delay(stillness), call([this, uid] {
                     if (const Stander* const acting = stander(uid))
                         acting->figure->act("cast");
                 }),
                 delay(action), call([this, uid] { endMoment(uid); })));
}

void HeroField::endMoment(int uid)
{
    isHeld_ = false;
    lastMoment_ = time_;
    for (auto& [other, stander] : standers_)
        if (stander.fighter.stands)
            stander.figure->setDark(false);
    if (Stander* const caster = stander(uid))
        showSkill(*caster, caster->skill, 1.5f);
    if (shaken)
        shaken(1);
    while (!held_.empty() && !isHeld_) {
        const HSingleRecord record = held_.front();
        held_.pop_front();
        take(*all_, record);
    }
    if (changed)
        changed();
}

void HeroField::showSkill(Stander& caster, int skill, float scale)
{
    const SkillArtRow* const art = PVPLT::getSkillConfig(skill);
    if (!art || art->FirstName == "SKILL_NORMAL")
        return;
    playBattleSound("fight_skill_" + art->FirstName);
    bool isFirst = true;
    for (const int uid : caster.targets) {
        const Stander* const target = stander(uid);
        if (!target || !target->fighter.stands || !(isFirst || art->PlayMulti == 1))
            continue;
        isFirst = false;
        effectAt(target->figure->chest(), art->FirstName, 0.7f * scale);
    }
    if (isFirst)
        effectAt(caster.figure->chest(), art->FirstName, 0.7f * scale);
}

void HeroField::effectAt(Vec2 place, std::string_view effect, float scale)
{
    Node& spot = above_.add<Node>();
    spot.setPosition(place);
    spot.setScale(scale);
    playEffect(spot, effect, {}, [&spot] { spot.remove(); });
}

// Life --------------------------------------------------------------------------------------------------------------------

void HeroField::hurt(Stander& hurt, std::int64_t loss, bool isCritical)
{
    Fighter& fighter = hurt.fighter;
    fighter.life = std::max(0.0, fighter.life - double(loss));
    const double full = std::max(1.0, fighter.fullLife);
    hurt.figure->setLife(float(fighter.life / full));
    hurt.figure->flinch(float(double(loss) / full));

    auto& spark = above_.add<Image>("fx_spark");
    spark.setBlend(Blend::Add);
    spark.setPosition(hurt.figure->chest());
    spark.setScale(isCritical ? 1.6f : 0.9f);
    spark.run(sequence(together(eased(ease::out, scaleBy(400ms, 1.8f)), fadeOut(400ms)), removeSelf()));
    addNumber(hurt, -loss, isCritical);
    if (!isCritical)
        return;
    playBattleSound("fight_critical");
    if (slowed)
        slowed(0, 70ms);
}

void HeroField::heal(Stander& healed, std::int64_t life)
{
    if (life <= 0)
        return;
    Fighter& fighter = healed.fighter;
    fighter.life = std::min(fighter.fullLife, fighter.life + double(life));
    healed.figure->setLife(float(fighter.life / std::max(1.0, fighter.fullLife)));
    addNumber(healed, life, false);
}

void HeroField::addNumber(Stander& of, std::int64_t change, bool isCritical)
{
    constexpr double oneBlow = 0.26;
    const bool isOne = of.number && time_ - of.numberTime < oneBlow && (of.numberSum < 0) == (change < 0);
    of.numberSum = isOne ? of.numberSum + change : change;
    of.numberTime = time_;
    const std::string text = (of.numberSum < 0 ? "−" : "+") + functionCommon::convertkDecimalStyle(std::abs(of.numberSum));
    if (isOne) {
        of.number->setText(text);
        if (isCritical)
            of.number->setFontSize(48);
        return;
    }
    auto& number = above_.add<Label>(text, isCritical ? 48.f : 32.f);
    applyStyle(number, "label.battle");
    number.setFontSize(isCritical ? 48 : 32);
    number.setColor(change > 0 ? gain : of.fighter.isOwn ? ownLoss : othersLoss);
    const float aside = float(of.numbers++ % 3 - 1) * 40;  // blows in quick succession don't cover each other
    number.setPosition(of.figure->head() + Vec2{aside + (of.fighter.isOwn ? -12.f : 12.f), -8});
    number.setOrder(5);
    number.setScale(0.6f);
    number.run(sequence(eased(ease::backOut, scaleTo(140ms, 1)), eased(ease::out, moveBy(650ms, Vec2{0, 34})),
                        together(moveBy(250ms, Vec2{0, 10}), fadeOut(250ms)), removeSelf()));
    of.number = number;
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
    dying.fighter.stands = false;
    dying.fighter.life = 0;
    dying.figure->fall([figure = NodeRef<HeroFigure>{*dying.figure}] {
        if (figure)
            figure->remove();
    });
    const bool isLast = std::ranges::none_of(standers_, [&](const auto& other) {
        return other.second.fighter.isOwn == dying.fighter.isOwn && other.second.fighter.stands;
    });
    if (isLast && slowed)
        slowed(0.3f, dying.fighter.isCaptain ? 900ms : 450ms);
    if (fell)
        fell(dying.fighter);
}

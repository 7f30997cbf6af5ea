#include "app/battleModule/hero/HeroField.h"

#include "app/battleModule/BattleSounds.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "app/config/Text.h"
#include "app/config/battle/PVPLT.h"
#include "app/constant/BattleViewDefine.h"
#include "app/constant/HBattleRules.h"
#include "app/constant/HBattleWholeDefine.h"
#include "engine/effect/Timeline.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

using namespace HBattleWholeDefine;
using namespace std::chrono_literals;

namespace {

constexpr int middleLine = 3;
constexpr Seconds step{1.0 / HBATTLE_STEP_PER_SEC};
constexpr Seconds timeOfRow = 16 * step;
constexpr Seconds wayToTheFight = 1500ms;  // of whoever comes, and of victors from wave to wave: they are there when the next blows fall
constexpr Seconds descent = 2s;
constexpr float closest = 1.45f, widest = 0.7f;
constexpr float highest = 176, lowest = 16;  // what stays free above them and below, on the screen

// The land reaches from the first wave to the third.
constexpr Vec2 landFrom{-130, -360};
constexpr Size landSize{1660, 1880};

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

// In the middle, if there is no room between both.
float within(float at, float from, float to)
{
    return from > to ? (from + to) / 2 : std::clamp(at, from, to);
}

float smooth(float part)
{
    return part * part * (3 - 2 * part);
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
    : world_(add<Node>()),
      land_(world_.add<Image>()),
      ground_(world_.add<Node>()),
      above_(world_.add<Node>()),
      sight_(add<Stage>()),
      camera_(sight_, {.pos = beginning, .target = resting.target}),
      controller_(add<CameraController>(camera_))
{
    setName("hero_field");
    setUpright(true);
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

void HeroField::setLand(std::string_view picture)
{
    land_.setPicture(std::string{picture} + "_way");  // woods stand closer around a few heroes than around armies
    land_.setName("land");
    land_.setSize(landSize);
    land_.setPosition(landFrom + Vec2{landSize.width, landSize.height} * 0.5f);
}

void HeroField::layOut()
{
    Node::layOut();
    if (eye_ == Vec2{})
        eye_ = {width() / 2, height() / 2};
}

HeroField::View HeroField::view() const
{
    const Vec3 target = camera_.getCameraInfo().target;
    const Camera3::Seen seen = sight_.camera().see(target, trueToScale);
    return {asSeen(target - home_.value_or(target)), seen.place - Vec2{0, trueToScale.height / 2}, seen.scale};
}

// The view glides to the middle of those who stand, and closer when they stand together.
void HeroField::look(double seconds)
{
    time_ += seconds;
    const auto stands = [this](bool isOwn) { return std::ranges::any_of(fighters(isOwn), &Fighter::stands); };
    const bool hasOwn = stands(true), hasFoes = stands(false);
    const std::optional<Box> all = everybody();
    const Vec2 middle{width() / 2, height() / 2};
    const View seen = view();
    const Vec2 aside = seen.aside * (1 / seen.nearness);
    Vec2 eye = eye_;
    float zoom = zoom_;
    if (all && ((hasOwn && hasFoes) || (isCheering_ && hasOwn != hasFoes))) {  // between two waves it stays where they have won
        constexpr float edges = 72;  // of both sides together
        eye = (all->low + all->high) * 0.5f + Vec2{0, (highest - lowest) / (2 * zoom_)};
        constexpr float sway = 14;  // so much of the camera's drift is seen; more would leave somebody behind
        if (!controller_.isLunging())
            eye = eye + aside - Vec2{std::clamp(aside.x, -sway, sway), std::clamp(aside.y, -sway, sway)};
        zoom = std::clamp(std::min(width() / (all->high.x - all->low.x + edges), (height() - highest - lowest) / (all->high.y - all->low.y)), widest,
                          closest);
    }
    const float part = std::min(1.f, 2.2f * float(seconds));
    eye_ = eye_ + (eye - eye_) * part;
    zoom_ += (zoom - zoom_) * part;
    float scale = zoom_ * seen.nearness;
    Vec2 shown = eye_ + seen.middle - aside;
    attend(float(seconds), seen.nearness, shown);
    keepInView(float(seconds), seen.middle, scale, shown);
    // The land's edge stays out of sight.
    const Vec2 half = middle * (1 / scale);
    shown = {within(shown.x, landFrom.x + half.x, landFrom.x + landSize.width - half.x),
             within(shown.y, landFrom.y + half.y, landFrom.y + landSize.height - half.y)};
    world_.setScale(scale);
    world_.setPosition(middle - shown * scale);
}

// A lunge goes to whoever has his moment.
void HeroField::attend(float seconds, float nearness, Vec2& shown)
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
void HeroField::keepInView(float seconds, Vec2 camera, float& scale, Vec2& shown)
{
    const std::optional<Box> now = everybody();
    if (!now)
        return;
    // The next wave's places lie far ahead at once; the camera goes there with the victors, and is never more than a row aside.
    const Vec2 ahead = origin_ - camera, row = asSeen({rowOnStage, 0, 0});
    const Vec2 drift{std::clamp(ahead.x, -std::abs(row.x), std::abs(row.x)), std::clamp(ahead.y, -std::abs(row.y), std::abs(row.y))};
    drift_ = drift_ + (drift - drift_) * std::min(1.f, 3 * seconds);
    if (!kept_)
        kept_ = now;
    const auto follow = [seconds](float& kept, float at, bool isOutwards) {
        kept += (at - kept) * std::min(1.f, (isOutwards ? 7.f : 2.f) * seconds);
    };
    follow(kept_->low.x, now->low.x, now->low.x < kept_->low.x);
    follow(kept_->low.y, now->low.y, now->low.y < kept_->low.y);
    follow(kept_->high.x, now->high.x, now->high.x > kept_->high.x);
    follow(kept_->high.y, now->high.y, now->high.y > kept_->high.y);
    const Vec2 low = kept_->low + camera + drift_, high = kept_->high + camera + drift_;

    constexpr float side = 12;
    const float top = highest + std::max(0.f, bandFoot_ - highest) * smooth(attention_);
    scale = std::min({scale, (width() - 2 * side) / (high.x - low.x), (height() - top - lowest) / (high.y - low.y)});
    const Vec2 half = Vec2{width(), height()} * (0.5f / scale);
    shown = {within(shown.x, high.x + side / scale - half.x, low.x - side / scale + half.x),
             within(shown.y, high.y + top / scale - half.y, low.y - lowest / scale + half.y)};
    // On the way to another wave it leaves none of the victors behind.
    if (time_ - wentOnAt_ > wayToTheFight.count())
        return;
    for (const auto& [uid, stander] : standers_)
        if (stander.fighter.isOwn && stander.fighter.stands) {
            const Vec2 rear = stander.figure->position() + stander.painted.low - Vec2{side, lowest} * (1 / scale) + half;
            shown = {std::min(shown.x, rear.x), std::min(shown.y, rear.y)};
        }
}

std::optional<Vec2> HeroField::lookedAt(const Stander& stander) const
{
    if (stander.fighter.stands)
        return stander.figure->goal();
    return time_ < stander.liesUntil ? std::optional{stander.fellOn} : std::nullopt;
}

std::optional<HeroField::Box> HeroField::everybody() const
{
    std::optional<Box> box;
    for (const auto& [uid, stander] : standers_) {
        const auto place = lookedAt(stander);
        if (!place)
            continue;
        const Vec2 low = *place - origin_ + stander.painted.low, high = *place - origin_ + stander.painted.high;
        box = box ? Box{{std::min(box->low.x, low.x), std::min(box->low.y, low.y)}, {std::max(box->high.x, high.x), std::max(box->high.y, high.y)}}
                  : Box{low, high};
    }
    return box;
}

Vec2 HeroField::placeAt(int pos) const
{
    const int row = rowOf(pos), line = (pos - 1) % linesOfRow + 1;
    const float side = row < middleRow ? -1 : row > middleRow ? 1 : 0;
    // On a higher display they stand further apart, and more on top of each other.
    constexpr float lowDisplay = 960, leastApart = 106, mostApart = 150, aside = 38;  // further apart the last would stand in the woods
    const float apart = std::clamp(leastApart + (screen().size().height - lowDisplay) / 4, leastApart, mostApart);
    const Vec2 toNextLine{(apart - leastApart) / 4 - aside, apart};
    return origin_ + Vec2{326, 306} + Vec2{42, 27} * float(row - middleRow) + toNextLine * float(middleLine - line) + Vec2{13, 8} * side;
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
    isCheering_ = true;
    for (auto& [uid, stander] : standers_)
        if (stander.fighter.stands)
            stander.figure->cheer();
}

void HeroField::flyAway(int oid)
{
    for (auto& [uid, stander] : standers_)
        if (stander.fighter.oid == oid && stander.fighter.stands) {
            stander.fighter.stands = false;
            stander.figure->flyAway();
            controller_.shake(2);
        }
    cheer();
}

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
    if (record.cate == HA_SingleBattleEnd) {
        isWaveOver_ = true;
        controller_.setStopMoving();
    } else if (isWaveOver_ && record.step == 0) {
        goOn();
    }
    if (record.cate == HA_FightPerInit)
        return enter(all, record);
    if (record.cate == HA_FightPerLeave)
        return leave(record.uid);
    if (record.cate == HA_SkillCellTri)
        skills_[record.cellTriValue.cellUid] = record.cellTriValue.skillID;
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
    case HA_ReboundDamage: return hurt(*who, record.damageHPValue.damageHP, false, isSparkShown(record.damageHPValue.cellUid));
    case HA_CritDamage: return hurt(*who, record.damageHPValue.damageHP, true, isSparkShown(record.damageHPValue.cellUid));
    case HA_NorAddHP:
    case HA_BloodAddHP: return heal(*who, record.addHPValue.addHP);
    case HA_Dodge: playBattleSound("fight_miss"); return say(who->figure->head(), textOf("battle_miss"), Color::hex(0xD8D8D0));
    case HA_Parry: return say(who->figure->head(), textOf("battle_parry"), Color::hex(0xD8D8D0));
    case HA_ModifyMorale: who->fighter.morale = std::clamp(who->fighter.morale + record.changeMoraleValue.changeValue, 0.0, 100.0); return;
    case HA_ModifyProp:
        if (record.modifyPropValue.propCate == P_MaxHP)
            who->fighter.fullLife += record.modifyPropValue.propValue;
        else if (record.modifyPropValue.propCate == P_Armor && who->fighter.isHero)
            who->fighter.fullLife += record.modifyPropValue.propValue * ADD_MAXHP_PER_ARMOR;
        return;
    case HA_AddResultKey: return hold(*who, record.resultKeyValue.cellUid, record.resultKeyValue.key);
    case HA_DelResultKey: return who->figure->release(record.resultKeyValue.cellUid);
    case HA_PersonDie: return die(*who);
    default: return;
    }
}

// What the skill shows on whoever it has struck: as long as it works, or once. Few skills leave that to what it does.
void HeroField::hold(Stander& who, int effect, int key)
{
    const auto skill = skills_.find(effect);
    const auto sign = skill == skills_.end() ? std::nullopt : PVPLT::GetBuffNameBySkillID(skill->second);
    if (!sign)
        return who.figure->hold(effect, spellOf(key));
    if (PVPLT::GetLastedSkillName(sign->first))
        return who.figure->hold(effect, sign->first);
    Node& place = above_.add<Node>();
    place.setPosition(who.figure->head() - Vec2{0, 60});
    playEffect(place, sign->first, {}, [&place] { place.remove(); });
}

// The next wave waits further on.
void HeroField::goOn()
{
    isWaveOver_ = false;
    rowsAlong_ = 0;
    wentOnAt_ = time_;
    const Vec3 way{waveOnStage, 0, 0};
    origin_ = origin_ + asSeen(way);
    controller_.PVEMoveForwardNew(camera_.getCameraInfo().pos + way, wayToTheFight);
    controller_.setStartMoving();
}

void HeroField::enter(const HRecordList& all, const HSingleRecord& record)
{
    if (!home_) {
        home_ = camera_.getCameraInfo().target;
        controller_.showCameraEffect3(descent);
        controller_.setStartMoving();
    }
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
    const auto vo = CreatureVO::get("hero");
    vo->uid = per.uid;
    vo->oid = vo->modelID = per.oid;
    vo->pos = per.pos;
    vo->armyCate = per.armyCate;
    vo->curHP = per.curHP;
    vo->curMorale = per.curMorale;
    vo->personCate = per.personCate;
    vo->times = per.times;
    const Disguise* const disguise = disguiseOf(per.oid);
    const std::string figure = disguise ? disguise->figure : std::to_string(per.oid);
    entering.figure = &dynamic_cast<HeroFigure&>(addCreature(CreatureFactory::createCreature("hero", vo, this, figure)));
    entering.figure->setName("fighter_" + std::to_string(per.uid));
    entering.figure->setLife(float(fighter.life / std::max(1.0, fighter.fullLife)));
    constexpr float below = 20, bar = 20;
    entering.painted = {{-entering.figure->reach(-1), -below}, {entering.figure->reach(1), entering.figure->height() + bar}};
    const Vec2 place = placeFor(entering, per.pos);
    const bool isCalled = record.step > 0;
    if (isCalled) {
        entering.figure->walkTo(place, {});
        return effectAt(*entering.figure, entering.figure->chest(), "summon", 0.8f);
    }
    entering.figure->walkTo(place + Vec2{210, 135} * (fighter.isOwn ? -1.f : 1.f), {});
    entering.figure->setOpacity(0);
    entering.figure->run(fadeIn(300ms));
    entering.figure->walkTo(place, wayToTheFight);
}

const HeroField::Disguise* HeroField::disguiseOf(int oid) const
{
    const auto disguise = disguises_.find(oid);
    return disguise == disguises_.end() ? nullptr : &disguise->second;
}

void HeroField::leave(int uid)
{
    if (auto gone = standers_.extract(uid); gone && gone.mapped().fighter.stands)
        gone.mapped().figure->remove();
}

// Two who share a place stand beside each other.
Vec2 HeroField::placeFor(const Stander& stander, int pos) const
{
    Vec2 place = placeAt(pos);
    for (const auto& [uid, other] : standers_)
        if (&other != &stander && other.fighter.stands && other.fighter.pos == pos && uid < stander.fighter.uid)
            place = place + Vec2{34, -20};
    return place;
}

// Whoever leads his side takes the view along a little, but never away from the others.
void HeroField::move(Stander& stander, int pos, int stepOfWave)
{
    const int rows = rowOf(pos) - rowOf(std::exchange(stander.fighter.pos, pos));
    stander.figure->walkTo(placeFor(stander, pos), stepOfWave == 0 ? wayToTheFight : timeOfRow);
    constexpr int furthest = 1;
    if (stepOfWave == 0 || rows == 0 || std::abs(rowsAlong_ + rows) > furthest || !isFirst(stander))
        return;
    rowsAlong_ += rows;
    controller_.showCameraEffect4({rowOnStage * float(rows), 0, 0});
}

bool HeroField::isFirst(const Stander& stander) const
{
    const auto ahead = [](const Fighter& fighter) { return rowOf(fighter.pos) * (fighter.isOwn ? 1 : -1); };
    return std::ranges::all_of(fighters(stander.fighter.isOwn), [&](const Fighter* other) {
        return !other->stands || other->uid == stander.fighter.uid || ahead(*other) < ahead(stander.fighter);
    });
}

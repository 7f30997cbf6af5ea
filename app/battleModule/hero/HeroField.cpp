/*
 * Plays the records of a hero battle on a field. show() takes them in order, or queues them while
 * the field is held; take() first settles where a wave ends or begins, then lets fighters enter or
 * leave, and hands the rest to the fighter that the record names. Each fighter is kept by his uid
 * together with his figure and his numbers. Every look() tells the view where they stand, and the
 * view in turn owns the origin from which all places are counted.
 */
#include "app/battleModule/hero/HeroField.h"

#include "app/battleModule/BattleSounds.h"
#include "app/battleModule/creature/CreatureFactory.h"
#include "app/config/Text.h"
#include "app/config/battle/PVPLT.h"
#include "app/constant/HBattleRules.h"
#include "app/constant/HBattleWholeDefine.h"
#include "engine/effect/Effect.h"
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
// Derived from the step, so that walks keep pace with the records if the step rate changes.
constexpr Seconds timeOfRow = 16 * step;
constexpr Seconds wayToTheFight = 1500ms;  // of whoever comes, and of victors from wave to wave: they are there when the next blows fall
constexpr Rect wholeLand{-130, -360, 1660, 1880};  // from the first wave to the third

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

// Full life starts as the current life, and the property for the maximum may only raise it: with
// 500 left, a maximum of 800.7 gives 800, and one of 400 leaves 500.
HeroField::Fighter fighterOf(const HRecordList& all, const RecFightPer& per)
{
    HeroField::Fighter fighter{
        .uid = per.uid,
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
    return fighter;
}

// The "hero" template sets no camp, so armyCate is what decides in wearsRed() about the colour.
std::shared_ptr<CreatureVO> creatureOf(const RecFightPer& per)
{
    auto vo = CreatureVO::get("hero");
    vo->uid = per.uid;
    vo->oid = vo->modelID = per.oid;
    vo->pos = per.pos;
    vo->armyCate = per.armyCate;
    vo->curHP = per.curHP;
    vo->curMorale = per.curMorale;
    vo->personCate = per.personCate;
    vo->times = per.times;
    return vo;
}

} // namespace

HeroField::HeroField()
    : world_(add<Node>()), land_(world_.add<Image>()), ground_(world_.add<Node>()), above_(world_.add<Node>()), view_(*this, world_, wholeLand)
{
    setName("hero_field");
    setUpright(true);
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

void HeroField::setLand(std::string_view picture)
{
    land_.setPicture(std::string{picture} + "_way");  // woods stand closer around a few heroes than around armies
    land_.setName("land");
    // The view is bounded by the same rectangle, so the picture has to fill it exactly.
    land_.setSize({wholeLand.width, wholeLand.height});
    land_.setPosition(wholeLand.middle());
}

void HeroField::layOut()
{
    Node::layOut();
    // begin() halves the size of this field, so the base class has to lay it out first.
    view_.begin();
}

void HeroField::look(double seconds)
{
    time_ += seconds;
    std::vector<HeroBattleView::Fighter> seen;
    for (const auto& [uid, stander] : standers_) {
        // Whoever has fallen stays in view until liesUntil. For him only fellOn is read, not the
        // figure.
        const bool stands = stander.fighter.stands;
        if (stands || time_ < stander.liesUntil)
            seen.push_back({.place = stands ? stander.figure->position() : stander.fellOn,
                            .goal = stands ? stander.figure->goal() : stander.fellOn,
                            .painted = stander.painted,
                            .isOwn = stander.fighter.isOwn,
                            .stands = stands});
    }
    view_.look(Seconds{seconds}, seen);
}

Vec2 HeroField::placeAt(int pos) const
{
    // Positions count from 1 and fill a row line by line, so the last line of a row is linesOfRow,
    // not 0.
    const int row = rowOf(pos), line = (pos - 1) % linesOfRow + 1;
    const float side = row < middleRow ? -1 : row > middleRow ? 1 : 0;
    // On a higher display they stand further apart, and more on top of each other.
    constexpr float lowDisplay = 960, leastApart = 106, mostApart = 150, aside = 38;  // further apart the last would stand in the woods
    // A height of 1000 gives 106 + 40 / 4 = 116; up to 960 it stays 106, and from 1136 on it stays
    // 150.
    const float apart = std::clamp(leastApart + (screen().size().height - lowDisplay) / 4, leastApart, mostApart);
    // The further apart, the smaller the shift to the side: -38 at 106, but 11 - 38 = -27 at 150.
    // The middle line has no shift, and those after it go the other way.
    const Vec2 toNextLine{(apart - leastApart) / 4 - aside, apart};
    return view_.origin() + Vec2{326, 306} + Vec2{42, 27} * float(row - middleRow) + toNextLine * float(middleLine - line) + Vec2{13, 8} * side;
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

// The pointers reach into standers_ and hold only until that fighter leaves or enters anew.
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
    // Somebody unknown gives {0, 0}, which can't be told from a real place; find() tells whether
    // he is there.
    return found == standers_.end() ? Vec2{} : ground_.convertToWorld(found->second.figure->chest());
}

void HeroField::cheer()
{
    // With only one side left standing, the view would no longer glide to anybody unless it knows
    // that the battle is over.
    view_.showVictors();
    for (auto& [uid, stander] : standers_)
        if (stander.fighter.stands)
            stander.figure->cheer();
}

void HeroField::flyAway(int oid)
{
    for (auto& [uid, stander] : standers_)
        if (stander.fighter.oid == oid && stander.fighter.stands) {
            // Marked before cheer() runs below, so that those who fly away don't cheer with the
            // others. The search is by oid, so several may go at once.
            stander.fighter.stands = false;
            stander.figure->flyAway();
            camera().shake(2);
        }
    cheer();
}

void HeroField::show(const HRecordList& all, std::span<const HSingleRecord> records)
{
    // Only the address is kept, so the list has to outlive its use here.
    all_ = &all;
    for (const HSingleRecord& record : records) {
        // Asked anew for each record: if playing one of them holds the field, the rest of the
        // batch queues up behind it in order.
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
    // Settled before the record itself is played, because goOn() moves the origin that placeAt()
    // counts from; otherwise whoever enters or moves with this record would be sent to the last
    // wave's places. The flag lets only the first record of step 0 after an end open the next
    // wave.
    if (record.cate == HA_SingleBattleEnd) {
        isWaveOver_ = true;
        view_.rest();
    } else if (isWaveOver_ && record.step == 0) {
        isWaveOver_ = false;
        view_.goOn(wayToTheFight);
    }
    // Handled before the search for a stander, since whoever enters has none yet.
    if (record.cate == HA_FightPerInit)
        return enter(all, record);
    if (record.cate == HA_FightPerLeave)
        return leave(record.uid);
    // Noted whether or not the record's fighter still stands, because hold() later looks up the
    // skill by this number for somebody else's sake too.
    if (record.cate == HA_SkillCellTri)
        skills_[record.cellTriValue.cellUid] = record.cellTriValue.skillID;
    // From here on each case needs a standing figure, so records for the fallen and the unknown
    // end here.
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
    case HA_ReboundDamage:
    case HA_CritDamage: return hurt(*who, record.damageHPValue.damageHP, record.cate == HA_CritDamage, isSparkShown(record.damageHPValue.cellUid));
    case HA_NorAddHP:
    case HA_BloodAddHP: return heal(*who, record.addHPValue.addHP);
    case HA_Dodge: playBattleSound("fight_miss"); return say(who->figure->head(), textOf("battle_miss"), Color::hex(0xD8D8D0));
    case HA_Parry: return say(who->figure->head(), textOf("battle_parry"), Color::hex(0xD8D8D0));
    // Kept from 0 to 100: 90 and a gain of 20 make 100.
    case HA_ModifyMorale: who->fighter.morale = std::clamp(who->fighter.morale + record.changeMoraleValue.changeValue, 0.0, 100.0); return;
    // Only full life changes here, not what is left of it. Armor counts towards it for heroes
    // alone.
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
    // Without a noted skill, or with one that has no sign of its own, the key alone picks the
    // look.
    if (!sign)
        return who.figure->hold(effect, spellOf(key));
    // Held under the number of the effect, by which HA_DelResultKey releases it again.
    if (PVPLT::GetLastedSkillName(sign->first))
        return who.figure->hold(effect, sign->first);
    // The sign gets a node of its own above the ground, so it stays where the blow fell when the
    // figure walks on, and takes that node away when it is over.
    Node& place = above_.add<Node>();
    place.setPosition(who.figure->head() - Vec2{0, 60});
    playEffect(place, sign->first, {}, [&place] { place.remove(); });
}

void HeroField::enter(const HRecordList& all, const HSingleRecord& record)
{
    // Does its work for the first fighter only, so every entry may call it.
    view_.comeDown();
    const RecFightPer& per = all.fightPer(record);
    // The same uid may enter again. His old figure has to go first, or it would stay on the ground
    // with nobody pointing to it.
    leave(per.uid);
    Stander& entering = standers_[per.uid];
    entering.fighter = fighterOf(all, per);
    const Fighter& fighter = entering.fighter;
    const Disguise* const disguise = disguiseOf(per.oid);
    const std::string figure = disguise ? disguise->figure : std::to_string(per.oid);
    entering.figure = &dynamic_cast<HeroFigure&>(addCreature(CreatureFactory::createCreature("hero", creatureOf(per), this, figure)));
    entering.figure->setName("fighter_" + std::to_string(per.uid));
    // The divisor is at least 1, so a full life of 0 gives an empty bar instead of a division by
    // zero.
    entering.figure->setLife(float(fighter.life / std::max(1.0, fighter.fullLife)));
    constexpr float below = 20, bar = 20;
    // Measured from the foot: 20 below it, as far as the figure reaches to either side, and 20
    // above its height for the bar.
    entering.painted = {{-entering.figure->reach(-1), -below}, {entering.figure->reach(1), entering.figure->height() + bar}};
    // Needs the fighter filled in above, as placeFor() compares his uid with the others'.
    const Vec2 place = placeFor(entering, per.pos);
    // Whoever comes after step 0 joins a running fight: he appears on his place at once instead of
    // walking in.
    const bool isCalled = record.step > 0;
    if (isCalled) {
        entering.figure->walkTo(place, {});
        return effectAt(*entering.figure, entering.figure->chest(), "summon", 0.8f);
    }
    // This first walk takes no time and only sets him outside, his own side by {-210, -135} and
    // foes by {210, 135}; the second one then leads him in while he fades in.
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
    // Taken out of the map first, so nobody finds him any more. The figure is removed only if he
    // still stands; that of a fallen one isn't touched.
    if (auto gone = standers_.extract(uid); gone && gone.mapped().fighter.stands)
        gone.mapped().figure->remove();
}

// Two who share a place stand beside each other.
Vec2 HeroField::placeFor(const Stander& stander, int pos) const
{
    // Each standing fighter with a lower uid on the same place shifts him once: of 5, 8 and 9
    // together, 5 keeps the place, 8 moves by {34, -20} and 9 by {68, -40}.
    Vec2 place = placeAt(pos);
    for (const auto& [uid, other] : standers_)
        if (&other != &stander && other.fighter.stands && other.fighter.pos == pos && uid < stander.fighter.uid)
            place = place + Vec2{34, -20};
    return place;
}

// Whoever leads his side takes the view along.
void HeroField::move(Stander& stander, int pos, int stepOfWave)
{
    // The new position is stored while the old one is compared, since isFirst() below already has
    // to see the new one. From row 2 to row 3 this gives 1, backwards -1.
    const int rows = rowOf(pos) - rowOf(std::exchange(stander.fighter.pos, pos));
    // Step 0 is the way from wave to wave, which gets the longer time.
    stander.figure->walkTo(placeFor(stander, pos), stepOfWave == 0 ? wayToTheFight : timeOfRow);
    if (stepOfWave > 0 && rows != 0 && isFirst(stander))
        view_.goAlong(rows);
}

bool HeroField::isFirst(const Stander& stander) const
{
    // The two sides advance in opposite directions, so the row of a foe is negated: one in row 4
    // counts -4 and is ahead of one in row 5 with -5.
    const auto ahead = [](const Fighter& fighter) { return rowOf(fighter.pos) * (fighter.isOwn ? 1 : -1); };
    return std::ranges::all_of(fighters(stander.fighter.isOwn), [&](const Fighter* other) {
        // Strictly ahead: if two share the foremost row, neither leads and the view stays. The
        // fallen don't count.
        return !other->stands || other->uid == stander.fighter.uid || ahead(*other) < ahead(stander.fighter);
    });
}

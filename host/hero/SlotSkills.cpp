/*
 * Handles the skills in a leader's slots: opening a slot, drawing another skill for it, taking
 * that one over, raising its level, and running the live skill through work and rest. The handlers
 * load a copy of the hero, take the price, change the copy and hand it to heroes::update(), which
 * keeps it. asked() finds the slot that a wish names, drawn() picks a skill, and rolled() gives it
 * a value. The live skill runs on timers: begin() starts one for a phase that lasts, and
 * nextPhase() goes on from there when it has run out.
 */
#include "host/hero/SlotSkills.h"

#include "app/config/Certain.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/hero/HeroMagic.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

using HeroLogic::SlotKind;
using tutorial::HeroData;

constexpr int liveSlot = 1;

// The value is drawn in steps between the bounds of the level.
tutorial::HeroSkillDataPB rolled(int skill, int lv)
{
    tutorial::HeroSkillDataPB data;
    data.set_skillid(skill);
    data.set_lv(lv);
    data.set_explorecont(0);
    const SkillDataRow* const row = HeroLT::GetSkillData(skill, lv);
    // BuffList holds the buff's id, the lower bound, the upper bound and the step, in this order.
    // With bounds 10 and 20 and a step of 2.5 there are 4 steps, and a draw of 3 gives 17.5.
    // Without a row, or with a shorter list, the skill gets no buff.
    if (row && row->BuffList.size() >= 4) {
        const double low = row->BuffList[1];
        const double step = row->BuffList[3];
        // Rounding is needed because the division may fall just short: 0.3 / 0.1 is slightly less
        // than 3 in doubles, and a plain cast would lose the last step. A step of 0 leaves the
        // lower bound as the one value.
        const int steps = step > 0 ? static_cast<int>(std::lround((row->BuffList[2] - low) / step)) : 0;
        auto* const buff = data.mutable_battledata()->add_bufflist();
        buff->set_buffid(static_cast<int>(row->BuffList[0]));
        buff->set_value(low + step * chance::between(0, steps));
    }
    return data;
}

std::set<int> skillsOf(const HeroData& hero)
{
    std::set<int> skills;
    for (const auto* slots : {&hero.skillsoltdatalist(), &hero.liveskillsoltdatalist()})
        for (const auto& slot : *slots)
            skills.insert(slot.skilldata().skillid());
    return skills;
}

// One that he hasn't yet.
int drawn(const HeroData& hero, int slot, SlotKind kind)
{
    const std::set<int> known = skillsOf(hero);
    const auto pool = HeroLT::GetHeroSkillRandomListByIndex(slot, int(kind));
    std::vector<double> weights;
    // Known skills stay in the list with weight 0 instead of being left out, because the drawn
    // index must fit the pool as well. The skill now in the slot counts as known, so a new roll is
    // meant to bring a different one.
    for (const SkillRandomRow& row : pool)
        weights.push_back(known.contains(row.SkillID) ? 0 : row.Rate);
    return pool[chance::drawn(weights)].SkillID;
}

void open(Hero& hero, int slot, SlotKind kind)
{
    auto* const entry = kind == SlotKind::Live ? hero.data.add_liveskillsoltdatalist() : hero.data.add_skillsoltdatalist();
    entry->set_index(slot);
    *entry->mutable_skilldata() = rolled(drawn(hero.data, slot, kind), 1);
}

struct Asked {
    Hero hero;
    int slot;
    SlotKind kind;
    // Points into hero.data above, so it is of use only as long as that hero stays in place: a
    // copy of this struct would still point into the old hero, and after the hero has been moved
    // to heroes::update() it must not be touched.
    tutorial::HeroSkillSoltPB* entry;
};

bool isBusy(const tutorial::HeroSkillDataPB& skill)
{
    // Busy means at work, or still resting with time left on the timer.
    return skill.alive() || skill.timeinfo().remaining() > 0;
}

Asked asked(const Request& request, const HeroData& wish)
{
    Asked asked{.hero = heroes::asked(request, wish.object(), wish),
                .slot = 0,
                .kind = wish.liveskillsoltdatalist_size() > 0 ? SlotKind::Live : SlotKind::Passive,
                .entry = nullptr};
    const auto& slots = asked.kind == SlotKind::Live ? wish.liveskillsoltdatalist() : wish.skillsoltdatalist();
    // The wish names its slot by the first entry of the list it fills. Without an entry the slot
    // is 0, which is refused below together with the skill that the hero brought along, as that
    // one sits at index 0.
    asked.slot = slots.empty() ? 0 : slots.Get(0).index();
    // The pointer has to come from the copy in this struct, since that is the hero who will be
    // changed and kept. The copy is not const, so the cast is allowed.
    asked.entry = const_cast<tutorial::HeroSkillSoltPB*>(HeroLogic::slotOf(asked.hero.data, asked.slot, asked.kind));
    if (asked.slot < 1 || !asked.entry)
        request.refuse(wish, ErrDefine::Err_Hero_Level);
    return asked;
}

void openNext(Request& request, const HeroData& wish)
{
    Hero hero = heroes::asked(request, wish.object(), wish);
    if (const int err = heroes::pay(request, hero, HeroLogic::nextSlot(hero.data)))
        request.refuse(wish, err);
    // The size before adding is the index of the new slot: with only the skill he brought along,
    // the size is 1 and slot 1 opens.
    open(hero, hero.data.skillsoltdatalist_size(), SlotKind::Passive);
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

void rollAgain(Request& request, const HeroData& wish)
{
    Asked it = asked(request, wish);
    if (const int err = heroes::pay(request, it.hero, HeroLogic::reroll(it.hero.id.ObjectID, it.slot, it.kind)))
        request.refuse(wish, err);
    *it.entry->mutable_replaceskilldata() = rolled(drawn(it.hero.data, it.slot, it.kind), it.entry->skilldata().lv());
    // The new skill only waits beside the old one, at the same level, until replace() takes it
    // over. Another roll before that overwrites it.
    heroes::update(request, std::move(it.hero));
    request.reply(wish);
}

void replace(Request& request, const HeroData& wish)
{
    Asked it = asked(request, wish);
    if (it.entry->replaceskilldata().skillid() == 0)
        request.refuse(wish, ErrDefine::Err_Not_Enough);
    // Taking over the new skill overwrites the whole entry, with the alive flag and the timer, so
    // the old one must be neither working nor resting. A skill rolled at level 2 for a slot that
    // is now at level 3 stays the same skill, but its value is drawn anew for level 3.
    if (isBusy(it.entry->skilldata()))
        request.refuse(wish, ErrDefine::Err_HeroIsNotIdle);
    // It may have been rolled before the last improvement.
    const int lv = it.entry->skilldata().lv();
    *it.entry->mutable_skilldata() =
        it.entry->replaceskilldata().lv() == lv ? it.entry->replaceskilldata() : rolled(it.entry->replaceskilldata().skillid(), lv);
    it.entry->clear_replaceskilldata();
    heroes::update(request, std::move(it.hero));
    request.reply(wish);
}

void improve(Request& request, const HeroData& wish)
{
    Asked it = asked(request, wish);
    if (const int err = heroes::pay(request, it.hero, HeroLogic::nextSlotSkill(it.hero.data, it.slot, it.kind)))
        request.refuse(wish, err);
    auto& skill = *it.entry->mutable_skilldata();
    const tutorial::HeroSkillDataPB better = rolled(skill.skillid(), skill.lv() + 1);
    // Level and buff are copied one by one instead of the whole skill, so that a live skill at
    // work or at rest keeps its flag and its timer. The value is drawn anew between the bounds of
    // the next level.
    skill.set_lv(better.lv());
    *skill.mutable_battledata() = better.battledata();
    heroes::update(request, std::move(it.hero));
    request.reply(wish);
}

enum class Phase : std::uint8_t { Work, Rest };

void begin(Request& request, Hero& hero, Phase phase)
{
    // Needs a hero with a live slot; there is just one, so it is entry 0 here, although its index
    // is liveSlot.
    auto& skill = *hero.data.mutable_liveskillsoltdatalist(0)->mutable_skilldata();
    skill.set_alive(phase == Phase::Work);
    skill.clear_timeinfo();
    const SkillDataRow* const row = HeroLT::GetSkillData(skill.skillid(), skill.lv());
    const auto time = row ? phase == Phase::Work ? row->AliveTime : row->CdTime : std::chrono::seconds{0};
    // A phase without time gets no timer. A rest of 0 seconds thus leaves the skill ready at once,
    // and work of 0 seconds goes on until stop() ends it.
    if (time.count() > 0) {
        // The private id is the timer's subject, by which nextPhase() finds the hero again.
        const auto timeID = due::begin(request, HostDueKind::LiveSkill, time, hero.id.PrivateID);
        *skill.mutable_timeinfo() = certain(due::find(request, timeID)).info(request.now);
    }
    heroes::update(request, hero);
}

std::int64_t secondsOf(const Request& request)
{
    return std::chrono::floor<std::chrono::seconds>(request.now).count();
}

void activate(Request& request, const HeroData& wish)
{
    Asked it = asked(request, wish);
    if (it.kind != SlotKind::Live || isBusy(it.entry->skilldata()))
        request.refuse(wish, ErrDefine::Err_HeroIsNotIdle);
    const std::int64_t cost = HeroMagic::costOf(it.entry->skilldata());
    if (HeroMagic::owned(it.hero.base(), secondsOf(request)) < cost)
        request.refuse(wish, ErrDefine::Err_Not_Enough);
    // The magic is taken from the copy only; begin() then keeps the hero with both changes in one
    // go.
    HeroMagic::use(it.hero.base(), cost, secondsOf(request));
    begin(request, it.hero, Phase::Work);
    request.reply(wish);
}

void buyMagic(Request& request, const HeroData& wish)
{
    Hero hero = heroes::asked(request, wish.object(), wish);
    std::int64_t bought = 0;
    // The price depends on what all heroes of the player have bought together, not just this one.
    // It is worked out before buy() adds the new purchase.
    for (const Hero& one : heroes::all(request))
        bought += HeroMagic::bought(one.base(), secondsOf(request));
    if (!Goods{request}.pay(objectCateID::GOLD, static_cast<double>(HeroMagic::price(bought))))
        request.refuse(wish, ErrDefine::Err_Gold);
    HeroMagic::buy(hero.base(), secondsOf(request));
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

void stop(Request& request, const HeroData& wish)
{
    Asked it = asked(request, wish);
    if (!it.entry->skilldata().alive())
        request.refuse(wish, ErrDefine::Err_HeroIsNotIdle);
    // The work timer must go before the rest begins, or it would still run out and nextPhase()
    // would end the rest early. Its id has to be read now, as begin() clears it.
    due::drop(request, it.entry->skilldata().timeinfo().timeid());
    begin(request, it.hero, Phase::Rest);
    request.reply(wish);
}

// First it works, then it rests; also while the player is away.
void nextPhase(Request& request, const Due& due)
{
    for (Hero& hero : heroes::all(request)) {
        if (hero.id.PrivateID != due.subject || hero.data.liveskillsoltdatalist_size() == 0)
            continue;
        auto& skill = *hero.data.mutable_liveskillsoltdatalist(0)->mutable_skilldata();
        // With 600 seconds of work and 3600 of rest, the first call comes after 600 seconds and
        // starts the rest, and the second comes 3600 seconds later and clears the timer, so that
        // activate() is possible again. If the hero is gone, nothing happens.
        if (skill.alive())
            return begin(request, hero, Phase::Rest);
        skill.clear_timeinfo();
        return heroes::update(request, hero);
    }
}
const DueKind phase{HostDueKind::LiveSkill, nextPhase};

const Feature slotSkillFeature{
    "",
    {{{CMD_HERO_MODULE, CTS_UNLOCK_SKILL_SLOT}, handle(openNext)},
     {{CMD_HERO_MODULE, CTS_REFRESH_SKILL}, handle(rollAgain)},
     {{CMD_HERO_MODULE, CTS_REPLACE_SKILL}, handle(replace)},
     {{CMD_HERO_MODULE, CTS_UP_SKILL}, handle(improve)},
     {{CMD_HERO_MODULE, CTS_ALIVE_SKILL}, handle(activate)},
     {{CMD_HERO_MODULE, CTS_BUY_MAGIC}, handle(buyMagic)},
     {{CMD_HERO_MODULE, CTS_CANCEL_SKILL}, handle(stop)}}};

} // namespace

namespace slotSkills {

void bringAlong(Hero& hero)
{
    // Does nothing once there is a slot, so it may be called again, but it has to come before
    // other slots are opened. The caller keeps the hero.
    if (hero.data.skillsoltdatalist_size() > 0)
        return;
    if (const auto skill = HeroLT::GetHeroAdventureSkill(hero.id.ObjectID)) {
        auto* const entry = hero.data.add_skillsoltdatalist();
        entry->set_index(0);
        *entry->mutable_skilldata() = rolled(*skill, 1);
    }
}

void openLive(Hero& hero)
{
    const auto cond = HeroLT::GetHeroAliveUnlockCond(hero.id.ObjectID, liveSlot);
    // The check for an existing live slot makes repeated calls harmless, for instance one at each
    // new level.
    if (cond && hero.lv() >= cond->value && hero.data.liveskillsoltdatalist_size() == 0)
        open(hero, liveSlot, SlotKind::Live);
}

}

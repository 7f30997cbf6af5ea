/*
 * Looks up in the tables what the next step of a hero, a skill, a slot or a piece asks for, and
 * gives it as one list, or nothing when there is no step. Means then answers for each key how much
 * there is, from the hero himself or from the goods, and isMet has GeneralLogic compare the two.
 * The hero is only read here; taking the step and paying for it happen elsewhere.
 */
#include "app/logic/hero/HeroLogic.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"

#include <algorithm>

namespace {

HeroLogic::Cond unlessEmpty(const PairList& cond)
{
    return cond.empty() ? std::nullopt : std::optional(cond);
}

HeroLogic::Cond fromNumbers(const std::vector<int>& objectAndNumber)
{
    if (objectAndNumber.size() < 2)
        return std::nullopt;
    return PairList{{objectAndNumber[0], static_cast<double>(objectAndNumber[1])}};
}

bool isTreeSkill(int key)
{
    return ItemLibClassify::GetCateIDOID(key) == objectCateID::HERO_TECH;
}

} // namespace

namespace HeroLogic {

Cond nextLayer(const HeroData& hero)
{
    const int next = hero.baseproperty().pvelayer() + 1;
    const OrderLevelRow* const order = HeroLT::GetOrderLevelInfo(next);
    PairList cond = HeroLT::GetPveLayerCond(hero.object().objectid(), next);
    // This must be asked before the level is set below, as the list would not be empty afterwards.
    if (cond.empty() || !order)
        return std::nullopt;
    cond.set(objectCateID::PVE_HERO_LV, order->MinLv);
    return cond;
}

Cond nextStar(const HeroData& hero)
{
    return unlessEmpty(HeroLT::GetPveStarCond(hero.object().objectid(), hero.baseproperty().pvestar() + 1));
}

Cond nextTrialSkill(const HeroData& hero, int skill)
{
    const int lv = learned(hero.pveskilllist(), skill);
    const auto slot = HeroLT::GetPveHeroSkillSlotId(hero.object().objectid(), skill);
    // A skill that he has not learned has no next level here; it must stand at 1 or more first.
    const PVEHeroSkillRow* const next = lv > 0 && slot ? HeroLT::GetPveHeroSkill(*slot, lv + 1) : nullptr;
    if (!next)
        return std::nullopt;
    PairList cond = next->UpgradeCond;
    cond.add(next->LimitCond);
    cond.set(objectCateID::PVE_HERO_SKILL_POINT, next->NeedPoint);
    return cond;
}

Cond nextPieceLayer(int piece, int layer)
{
    // Whether the layer exists is told by its properties, not by its cost. One without a cost is
    // still a step, held back by the hero's level alone, which is 1 when the table has no limit.
    if (HeroLT::GetPveEquipmentProperty(piece, layer + 1).empty())
        return std::nullopt;
    PairList cond = HeroLT::GetPveEquipmentLayerUpCond(piece, layer + 1);
    cond.set(objectCateID::PVE_HERO_LV, HeroLT::GetPveEquipmentLayerLimitHeroLv(piece, layer + 1).value_or(1));
    return cond;
}

Cond nextTreeSkill(const HeroData& hero, int skill)
{
    PairList cond;
    // Lines of 0 are dropped, so that a row of nothing but zeros counts as no further step.
    for (const Pair& pair : HeroLT::GetHeroSkillResearchCond(skill, learned(hero.skilllist(), skill)))
        if (pair.value > 0)
            cond.set(pair.key, pair.value);
    return unlessEmpty(cond);
}

// The first slot holds the skill that every hero brings along.
Cond nextSlot(const HeroData& hero)
{
    // Slots count from 0, so the size is the index of the next one: with 0 or 1 entries it is 1,
    // with 3 it is 3.
    const int next = std::max(1, hero.skillsoltdatalist_size());
    return fromNumbers(HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(hero.object().objectid(), next, "UnlockCond"));
}

Cond nextSlotSkill(const HeroData& hero, int slot, SlotKind kind)
{
    const tutorial::HeroSkillSoltPB* const entry = slotOf(hero, slot, kind);
    // Slot 0 is never raised this way. The entry is tested first, since the rest reads from it.
    if (!entry || slot < 1 || entry->skilldata().lv() >= HeroLT::GetPubHeroMaxLv(entry->skilldata().skillid()))
        return std::nullopt;
    const auto cond = HeroLT::GetSkillUpCond(hero.object().objectid(), slot, entry->skilldata().lv() + 1, int(kind));
    return cond ? fromNumbers(*cond) : std::nullopt;
}

Cond reroll(int hero, int slot, SlotKind kind)
{
    return fromNumbers(kind == SlotKind::Live ? HeroLT::GetHeroAliveSkillSlotConfigByHeroID(hero, slot)
                                              : HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(hero, slot));
}

Cond nextLeaderPiece(int piece, int colour)
{
    const PVPEquipLvRow* const row = EquipGemLT::GetHeroPVPEquipLv(piece);
    return row && row->NextEquipmentID != 0 ? unlessEmpty(row->NeedCond(colour)) : std::nullopt;
}

Cond nextLeaderColour(int piece, int colour)
{
    if (colour >= Colors::ORANGE)
        return std::nullopt;
    const PVPEquipLayerRow* const row = EquipGemLT::GetHeroPVPLayerEquip(piece, colour);
    return row ? unlessEmpty(row->NeedCond) : std::nullopt;
}

// It costs the same at every colour.
Cond polish(const tutorial::EquipPB& piece)
{
    constexpr int leastLevel = 30;
    const int id = piece.equipid().objectid();
    if (piece.layer() < Colors::PURPLE || piece.lv() < leastLevel || !EquipGemLT::GetHeroPVPLayerEquip(id, piece.layer()))
        return std::nullopt;
    return unlessEmpty(EquipGemLT::GetHeroPVPLayerEquip(id, Colors::GREEN)->NeedCond);
}

bool mayGrow(const HeroData& hero)
{
    const int state = hero.baseproperty().state();
    return state != HeroState::BeCaptured && state != HeroState::Dead;
}

const tutorial::HeroSkillSoltPB* slotOf(const HeroData& hero, int slot, SlotKind kind)
{
    // Slots are found by their index, not by their place in the list. The pointer leads into the
    // hero and holds only until he or this list changes.
    for (const auto& entry : kind == SlotKind::Live ? hero.liveskillsoltdatalist() : hero.skillsoltdatalist())
        if (entry.index() == slot)
            return &entry;
    return nullptr;
}

int learned(const tutorial::HeroSkillListPB& skills, int skill)
{
    for (const auto& entry : skills.skilldata())
        if (entry.key() == skill)
            return static_cast<int>(entry.value());
    return 0;
}

double Means::ownedCount(ObjectId object) const
{
    switch (object.ObjectID) {
    case objectCateID::HERO_LV: return hero_.baseproperty().lv();
    case objectCateID::PVE_HERO_LV: return hero_.baseproperty().pvelv();
    case objectCateID::PVE_HERO_LAYER: return hero_.baseproperty().pvelayer();
    case objectCateID::SKILL_POINT: return static_cast<double>(hero_.skilllist().skillpoint());
    case objectCateID::PVE_HERO_SKILL_POINT: return trialPoints_;
    // Tree skills are known by the class of their id, so a condition may ask for the level of
    // another skill; what is left goes to the goods.
    default: return isTreeSkill(object.ObjectID) ? learned(hero_.skilllist(), object.ObjectID) : goods_.ownedCount(object);
    }
}

bool Means::isReached(int key)
{
    // Both kinds of skill points are left out, although ownedCount reads them too, because they
    // are spent.
    return key == objectCateID::HERO_LV || key == objectCateID::PVE_HERO_LV || key == objectCateID::PVE_HERO_LAYER || isTreeSkill(key);
}

bool isMet(const Means& means, const Cond& cond)
{
    return cond && GeneralLogic::CheckCond(means, *cond).met;
}

}

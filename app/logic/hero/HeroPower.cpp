/*
 * Reckons a hero's strength for the trials, from his base row, star, level, layers and worn
 * pieces, and as a leader, from the pieces and gems that he wears. trialHero and leaderPiece first
 * copy what counts out of the messages into plain structs. The sums need only these and the
 * tables, so a caller can change a struct and ask again for a preview.
 */
#include "app/logic/hero/HeroPower.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/logic/equip/EquipGemLogic.h"

#include <cmath>

using namespace hero_property;

namespace {

constexpr int firstLayer = ObjectNewColor::NEW_WHITE;

// The battle rows keep the properties side by side, in the order of their ids.
double baseOf(const HBattleHeroRow& row, int property)
{
    // The three ids from P_Armor on take the places 0 to 2, and P_MaxHP starts at 3.
    const int place = property >= P_MaxHP ? property - P_MaxHP + 3 : property - P_Armor;
    return row.property.value.at(static_cast<std::size_t>(place));
}

// The white layer adds nothing: every hero begins with it.
double fromLayers(const HeroPower::TrialHero& hero, int property)
{
    double total = 0;
    for (int layer = firstLayer + 1; layer <= hero.layer; ++layer) {
        const PairList& added = HeroLT::GetPveUpgradeLayerAddProperty(hero.id, layer);
        if (added.empty())
            break;  // no table goes on for ever, but a stranger's number may
        total += added.value(property);
    }
    return total;
}

template <class PropertyOf>
double weighed(PropertyOf propertyOf)
{
    double total = 0;
    for (int property = P_PhyAtk; property <= P_EnergyCrit; ++property)
        total += propertyOf(property);
    // Health counts once and the summed properties ten times: a sum of 200 with 3000 health gives
    // 10 * 200 + 3000 = 5000. Heroes and pieces are weighed alike.
    return 10 * total + propertyOf(P_MaxHP);
}

} // namespace

namespace HeroPower {

TrialHero trialHero(const tutorial::HeroData& hero, const std::function<int(const tutorial::ObjectID&)>& layerOf)
{
    const auto& base = hero.baseproperty();
    TrialHero result{.id = hero.object().objectid(), .lv = base.pvelv(), .layer = base.pvelayer(), .star = base.pvestar()};
    // An empty slot has the id 0 and never reaches layerOf.
    for (const auto& slot : hero.pveequipslot())
        if (slot.object().objectid() != 0)
            result.worn.push_back({slot.object().objectid(), layerOf(slot.object())});
    return result;
}

double property(const TrialHero& hero, int property)
{
    const PVEHeroStarRow* const star = HeroLT::GetPveStarInfo(hero.id, hero.star);
    const HBattleHeroRow* const base = HeroLT::GetPveHeroPropertyBase(hero.id);
    // An unknown hero or star has no properties, so his power is 0 as well.
    if (!star || !base)
        return 0;
    const double lv = hero.lv;
    // Growth begins after level 1: with ArmorUp 2 and a base of 20 he has 2 * 10 + 20 = 40 at
    // level 11. Layers and pieces do not touch these three.
    const double armor = star->ArmorUp * (lv - 1) + baseOf(*base, P_Armor);
    const double fire = star->FireUp * (lv - 1) + baseOf(*base, P_Fire);
    const double tech = star->TechUp * (lv - 1) + baseOf(*base, P_Tech);
    if (property == P_Armor)
        return armor;
    if (property == P_Fire)
        return fire;
    if (property == P_Tech)
        return tech;

    double value = baseOf(*base, property) + fromLayers(hero, property);
    for (const Piece piece : hero.worn)
        value += pieceProperty(piece, property);
    // Armour, fire and tech work on through the other properties: 40 armour give 13 * 40 = 520
    // health. The level is a double here, so a third of it keeps its fraction.
    switch (property) {
    case P_MaxHP: return value + 13 * armor;
    case P_PhyAtk: return value + fire + lv / 3;
    case P_EnergyAtk: return value + tech - lv / 2;
    // Only T_fire heroes defend by fire: at level 30, 100 fire give 250 + 10 = 260, where 100
    // armour give the others 300 + 30 = 330.
    case P_PhyDef: return value + (base->PropType == HeroPropertyType::T_fire ? 2.5 * fire + lv / 3 : 3 * armor + lv);
    case P_EnergyDef: return value + 2 * tech;
    case P_PhyCrit: return value + fire / 10;
    case P_EnergyCrit: return value + tech / 10;
    default: return value;
    }
}

double power(const TrialHero& hero)
{
    return weighed([&](int id) { return property(hero, id); });
}

double pieceProperty(Piece piece, int property)
{
    double total = 0;
    // A property may stand in several groups of one piece, and they add up.
    for (const PairList& group : HeroLT::GetPveEquipmentProperty(piece.id, piece.layer))
        total += group.value(property);
    return total;
}

double piecePower(Piece piece)
{
    return weighed([&](int id) { return pieceProperty(piece, id); });
}

std::set<int> propertiesOf(Piece piece)
{
    std::set<int> all;
    for (const PairList& group : HeroLT::GetPveEquipmentProperty(piece.id, piece.layer))
        for (const Pair& property : group)
            all.insert(property.key);
    return all;
}

LeaderPiece leaderPiece(const tutorial::EquipPB& piece)
{
    LeaderPiece result{piece.equipid().objectid(), piece.layer(), {}};
    for (const auto& slot : piece.gemslot())
        if (slot.gemid() != 0)
            result.gems.push_back(slot.gemid());
    return result;
}

// What the smith has forged counts like a leader's own piece of its level and colour.
static const PVPEquipLayerRow* ownLike(const LeaderPiece& piece)
{
    if (const PVPEquipLayerRow* const own = EquipGemLT::GetHeroPVPLayerEquip(piece.id, piece.colour))
        return own;
    constexpr int anyHero = 10000, anySlot = 1;
    const int lv = EquipGemLT::GetEquipLV(piece.id).value_or(0);
    int like = 0;
    // Walks the chain of one fixed kind of piece and keeps the last whose level is not above that
    // of the forged one. With levels 1, 10 and 20 in the chain, a piece of level 15 counts like
    // that of 10. The colour is then read from the id, not from piece.colour.
    for (const auto* row = EquipGemLT::GetHeroPVPEquipLv(EquipGemLT::GetHeroSoltEquip(anyHero, anySlot)->front()); row && row->Lv <= lv;
         row = EquipGemLT::GetHeroPVPEquipLv(row->NextEquipmentID))
        like = row->EquipmentID;
    return EquipGemLT::GetHeroPVPLayerEquip(like, EquipGemLogic::GetColor(piece.id));
}

std::int64_t equipmentPower(const std::vector<LeaderPiece>& worn)
{
    std::int64_t total = 0;
    for (const LeaderPiece& piece : worn) {
        // A piece that matches no row still counts with its gems.
        if (const PVPEquipLayerRow* const row = ownLike(piece))
            total += row->Power;
        for (const int gem : piece.gems)
            total += EquipGemLT::GetGemPower(gem);
    }
    return total;
}

std::int64_t leaderPower(std::int64_t equipmentPower, int lv)
{
    // Each level adds a tenth: 1000 at level 5 give 1000 * 1.5 = 1500. Fractions are cut off.
    return static_cast<std::int64_t>(std::floor(static_cast<double>(equipmentPower) * (lv * 0.1 + 1)));
}

}

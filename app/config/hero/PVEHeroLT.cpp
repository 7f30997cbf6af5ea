// How heroes grow in the trials, and their equipment there.

#include "app/config/hero/HeroLT.h"
#include "app/constant/objectCateID.h"
#include "engine/base/Log.h"

namespace {

// The layer that GetPveHeroOrderByMinLv falls back to when no row fits the level.
constexpr int whiteLayer = 310;

const Table<PVEHeroExpLvRow>& levels()
{
    static const Table<PVEHeroExpLvRow> table{"L_PVEHeroExpLv", &PVEHeroExpLvRow::PVEHeroLv};
    return table;
}

const Table<OrderLevelRow>& orderLevels()
{
    static const Table<OrderLevelRow> table{"L_OrderLevel", &OrderLevelRow::Index};
    return table;
}

const PVEHeroLayerRow* findLayer(int hero, int layer)
{
    static const Table<PVEHeroLayerRow> table{"L_PVEHeroLayer", &PVEHeroLayerRow::HeroID, &PVEHeroLayerRow::PVELayer};
    return table.find(hero, layer);
}

const Table<PVEHeroSkillRow>& skillLevels()
{
    static const Table<PVEHeroSkillRow> table{"L_PVEHeroSkill", &PVEHeroSkillRow::Index, &PVEHeroSkillRow::Lv};
    return table;
}

// The settings for skill points are a single record: only the first row is read, and the table
// must have at least one.
const PVEHeroPointRow& points()
{
    static const Table<PVEHeroPointRow> table{"L_PVEHeroPointData"};
    return table.rows().front();
}

const PveEquipmentRow* findPiece(int equip, int layer)
{
    static const Table<PveEquipmentRow> table{"L_PveEquipmentInfo", &PveEquipmentRow::EquitpmentID, &PveEquipmentRow::PVELayer};
    return table.find(equip, layer);
}

// Adds a warning to GetPveHeroPropertyBase, which is silent itself. Callers that treat a missing
// hero as an ordinary case use that one directly.
const HBattleHeroRow* findFighter(int hero)
{
    const HBattleHeroRow* row = HeroLT::GetPveHeroPropertyBase(hero);
    if (!row)
        engine::logWarning("hero {} does not fight in the trials", hero);
    return row;
}

} // namespace

const PVEHeroExpLvRow* HeroLT::GetPveExpLvData(int lv)
{
    return levels().find(lv);
}

// A level outside the table needs 0, while a level that is there without PVEExp returns no value.
std::optional<int> HeroLT::GetPveHeroExpByLv(int lv)
{
    const PVEHeroExpLvRow* row = levels().find(lv);
    return row ? row->PVEExp : std::optional(0);
}

// Finds the level at which a hero has to stop with this castle. With castle 5, that is the first
// level whose LimitCond asks for castle 6.
std::optional<int> HeroLT::GetPveHeroMaxLevelByBuildLv(int castleLv)
{
    // Climbs from level 1 and ends at the first missing row, so levels must be numbered without
    // gaps. A level without a limit also ends the search. The comparison is for equality, so a
    // level that asks for some other castle is passed over.
    for (int lv = 1; const PVEHeroExpLvRow* row = levels().find(lv); ++lv)
        if (row->LimitCond.empty() || row->LimitCond.front().value == castleLv + 1)
            return lv;
    return std::nullopt;
}

// Adds up the experience from first to last, both included. If levels 3, 4 and 5 hold 100, 120 and
// nothing, the total is 220. A reversed range returns no value, which differs from a total of 0.
std::optional<int> HeroLT::GetCurMaxLvNeedExp(int first, int last)
{
    if (last < first)
        return std::nullopt;
    int total = 0;
    for (int lv = first; lv <= last; ++lv)
        total += GetPveHeroExpByLv(lv).value_or(0);
    return total;
}

// Counts upward from level 1 until a row is missing, so rows 1, 2, 3 and 5 give 3. Without a level
// 1 the result is 0.
int HeroLT::GetPveHeroMaxTopLevel()
{
    int lv = 0;
    while (levels().find(lv + 1))
        ++lv;
    return lv;
}

const OrderLevelRow* HeroLT::GetOrderLevelInfo(int layer)
{
    return orderLevels().find(layer);
}

std::optional<int> HeroLT::GetPveHeroMaxLevel(int layer)
{
    const OrderLevelRow* row = GetOrderLevelInfo(layer);
    return row ? std::optional(row->MaxLv) : std::nullopt;
}

// Looks at every row and keeps the largest Index whose MinLv has been reached, so the order of
// rows does not matter. If layer 320 starts at level 20, level 25 gives at least 320, but level 19
// does not reach it.
int HeroLT::GetPveHeroOrderByMinLv(int lv)
{
    int highest = whiteLayer;
    for (const OrderLevelRow& row : orderLevels().rows())
        if (row.MinLv <= lv)
            highest = std::max(highest, row.Index);
    return highest;
}

// A missing row and a row without conditions look the same to the caller. The same goes for the
// other getters here that fall back to PairList::none.
const PairList& HeroLT::GetPveLayerCond(int hero, int layer)
{
    const PVEHeroLayerRow* row = findLayer(hero, layer);
    return row ? row->Cond : PairList::none;
}

const PairList& HeroLT::GetPveUpgradeLayerAddProperty(int hero, int layer)
{
    const PVEHeroLayerRow* row = findLayer(hero, layer);
    return row ? row->AddProperty : PairList::none;
}

const std::vector<int>& HeroLT::GetPveUpgradeLayerUnlockSkill(int hero, int layer)
{
    // Static because a reference to it is returned and must outlive the call.
    static const std::vector<int> none;
    const PVEHeroLayerRow* row = findLayer(hero, layer);
    return row ? row->UnlockSkill : none;
}

const PVEHeroStarRow* HeroLT::GetPveStarInfo(int hero, int star)
{
    static const Table<PVEHeroStarRow> table{"L_PVEHeroStar", &PVEHeroStarRow::HeroID, &PVEHeroStarRow::PVEStar};
    return table.find(hero, star);
}

const PairList& HeroLT::GetPveStarCond(int hero, int star)
{
    const PVEHeroStarRow* row = GetPveStarInfo(hero, star);
    return row ? row->Cond : PairList::none;
}

// The first key is the slot and not the skill's ID, so heroes share the costs and limits of a slot
// whatever skill they have in it.
const PVEHeroSkillRow* HeroLT::GetPveHeroSkill(int slot, int lv)
{
    return skillLevels().find(slot, lv);
}

int HeroLT::GetPveHeroSkillMaxLv(int slot)
{
    return skillLevels().highestLevel(slot);
}

const PairList& HeroLT::GetPveLimitCond(int slot, int lv)
{
    const PVEHeroSkillRow* row = GetPveHeroSkill(slot, lv);
    return row ? row->LimitCond : PairList::none;
}

const PairList& HeroLT::GetPveUpgradeCond(int slot, int lv)
{
    const PVEHeroSkillRow* row = GetPveHeroSkill(slot, lv);
    return row ? row->UpgradeCond : PairList::none;
}

std::optional<int> HeroLT::GetPveSkillUpNeedPoint(int slot, int lv)
{
    const PVEHeroSkillRow* row = GetPveHeroSkill(slot, lv);
    return row ? std::optional(row->NeedPoint) : std::nullopt;
}

// Entries are keyed by skill ID, but the highest level comes from the slot. An unknown hero gives
// an empty map.
std::map<int, HeroSkillEntry> HeroLT::GetPveHeroSkillList(int hero)
{
    std::map<int, HeroSkillEntry> list;
    if (const HBattleHeroRow* row = GetPveHeroPropertyBase(hero))
        for (int slot = 1; slot <= 4; ++slot) {
            // Slots count from 1 and the array from 0. If the same skill stood in two slots, the
            // later one would replace the earlier entry.
            const int skill = row->SkillID[slot - 1];
            list[skill] = {.ObjectID_ = skill, .MaxLv_ = GetPveHeroSkillMaxLv(slot)};
        }
    return list;
}

std::optional<int> HeroLT::GetPveHeroSkillSlotId(int hero, int skill)
{
    const HBattleHeroRow* row = GetPveHeroPropertyBase(hero);
    // Testing row in the loop condition makes an unknown hero fall through to no value. If a skill
    // occurs twice, the lower slot is returned.
    for (int slot = 1; row && slot <= 4; ++slot)
        if (row->SkillID[slot - 1] == skill)
            return slot;
    return std::nullopt;
}

int HeroLT::GetPveHeroPointBuyNum()
{
    return points().BuyNum;
}
std::chrono::seconds HeroLT::GetPveHeroPointRefreshTime()
{
    return points().FreshTime;
}
int HeroLT::GetPveHeroLimitPoint()
{
    return points().LimitPoint;
}
const PairList& HeroLT::GetPveHeroAddPoint()
{
    return points().VIPAdd;
}

int HeroLT::GetPveHeroPointBuyMoney(int purchase)
{
    const PairList& money = points().Money;
    const int priced = static_cast<int>(money.size());
    // Purchases beyond the last price keep costing that price: with five prices, the eighth
    // purchase is looked up as the fifth.
    return static_cast<int>(money.value(std::min(purchase, priced)));
}

// With a LimitPoint of 10 and 5 more for VIP level 3, the limit is 15 while VIP is active and 10
// when it is not, whatever the level.
int HeroLT::GetPveHeroLimitPointAddVip(int vipLv, bool vipActive)
{
    return points().LimitPoint + (vipActive ? static_cast<int>(points().VIPAdd.value(vipLv)) : 0);
}

const HBattleHeroRow* HeroLT::GetPveHeroPropertyBase(int hero)
{
    static const Table<HBattleHeroRow> table{"L_HBattle_Hero", &HBattleHeroRow::HeroID};
    return table.find(hero);
}

int HeroLT::GetPveHeroPosType(int hero)
{
    const HBattleHeroRow* row = findFighter(hero);
    return row ? row->PosType : 0;
}

double HeroLT::GetPveHeroHateType(int hero)
{
    const HBattleHeroRow* row = findFighter(hero);
    return row ? row->Hate : 0;
}

// Null means that the slot has no row, while a row without equipment returns an empty list.
// GetHeroOriEquipId checks for both before it takes the first entry.
const std::vector<int>* HeroLT::GetPveSlotListData(int hero, int slot)
{
    static const Table<PVESlotRow> table{"L_PVESlotData", &PVESlotRow::HeroID, &PVESlotRow::Index};
    const PVESlotRow* row = table.find(hero, slot);
    return row ? &row->EquipList : nullptr;
}

std::optional<int> HeroLT::GetHeroOriEquipId(int hero, int slot)
{
    const std::vector<int>* list = GetPveSlotListData(hero, slot);
    return list && !list->empty() ? std::optional(list->front()) : std::nullopt;
}

// UpCond mixes materials with the hero level needed. This keeps the materials only, and
// GetPveEquipmentLayerLimitHeroLv reads the other part. A condition of hero level 20 and three of
// item 5001 gives just the three items here and 20 there.
PairList HeroLT::GetPveEquipmentLayerUpCond(int equip, int layer)
{
    PairList materials;
    if (const PveEquipmentRow* row = findPiece(equip, layer))
        for (const Pair& pair : row->UpCond)
            if (pair.key != objectCateID::PVE_HERO_LV)
                materials.set(pair.key, pair.value);
    return materials;
}

std::optional<int> HeroLT::GetPveEquipmentLayerLimitHeroLv(int equip, int layer)
{
    const PveEquipmentRow* row = findPiece(equip, layer);
    // Checking contains first keeps a piece without a level condition apart from one whose
    // condition is 0.
    if (!row || !row->UpCond.contains(objectCateID::PVE_HERO_LV))
        return std::nullopt;
    return static_cast<int>(row->UpCond.value(objectCateID::PVE_HERO_LV));
}

int HeroLT::GetPveEquipmentPower(int equip, int layer)
{
    const PveEquipmentRow* row = findPiece(equip, layer);
    return row ? row->Power : 0;
}

const std::vector<PairList>& HeroLT::GetPveEquipmentProperty(int equip, int layer)
{
    static const std::vector<PairList> none;
    const PveEquipmentRow* row = findPiece(equip, layer);
    return row ? row->properties : none;
}

const PairList& HeroLT::GetPveEquipmentBaseProperty(int equip, int layer)
{
    const std::vector<PairList>& groups = GetPveEquipmentProperty(equip, layer);
    // Relies on PveEquipmentRow::read, which tries BaseProperty before the extra columns.
    return groups.empty() ? PairList::none : groups.front();
}

// The first group with the property decides and values are not added up: 50 in the base group and
// 10 in a later one give 50. A property found in none gives 0.
double HeroLT::GetPveEquipmentProValue(int equip, int prop, int layer)
{
    for (const PairList& group : GetPveEquipmentProperty(equip, layer))
        if (group.contains(prop))
            return group.value(prop);
    return 0;
}

// The skills of heroes as leaders of troops and city.

#include <fmt/format.h>

#include "app/config/hero/HeroLT.h"

namespace {

// The table is constructed on the first call and then kept for the rest of the run, which lets
// GetHeroSkill and others hand out pointers to its rows.
const Table<HeroSkillRow>& trees()
{
    static const Table<HeroSkillRow> table{"L_HeroSkill", &HeroSkillRow::Index, &HeroSkillRow::Lv};
    return table;
}

const Table<SkillDataRow>& slotSkills()
{
    static const Table<SkillDataRow> table{"L_SkillData", &SkillDataRow::ID, &SkillDataRow::Lv};
    return table;
}

// What a slot's skill costs to raise, by level. Hero, slot and type are folded into one number
// because the table is looked up by one key and a level.
struct SkillUpRow {
    int skill;  // hero, slot and type in one number
    int Lv;
    PairList UpCond;

    // Hero 1203, slot 2, type 1 gives 120321. Slot and type must each stay within 0 to 9, or keys
    // collide: hero 5 with slot 10 and hero 6 with slot 0 both give 600 for type 0.
    static int key(int hero, int slot, int type) { return (hero * 10 + slot) * 10 + type; }

    static SkillUpRow read(const TableRow& row)
    {
        // Uses the same key function as GetSkillUpCond, so the stored and the requested numbers
        // cannot drift apart.
        return {
            .skill = key(row.integer("Id"), row.integer("Index"), row.integer("Type")),
            .Lv = row.integer("Lv"),
            .UpCond = row.pairsOrNone("UpCond"),
        };
    }
};

// Flattens the first pair into two numbers, so a list that begins with key 7 and value 20 becomes
// {7, 20}. Further pairs are ignored, a fraction in the value is cut off, and an empty list gives
// an empty vector.
std::vector<int> objectAndNumber(const PairList& list)
{
    if (list.empty())
        return {};
    return {list.front().key, static_cast<int>(list.front().value)};
}

std::vector<int> slotCost(const SkillSlotRow* row, std::string_view which)
{
    if (!row)
        return {};
    // Whatever name is passed other than "UnlockCond" selects the refresh cost, a misspelt one
    // included.
    return objectAndNumber(which == "UnlockCond" ? row->UnlockCond : row->RefreshCond);
}

const SkillSlotRow* activeSlot(int hero, int slot)
{
    static const Table<SkillSlotRow> table{"L_SkillSlotAliveConfig", &SkillSlotRow::HeroID, &SkillSlotRow::Index};
    return table.find(hero, slot);
}

} // namespace

const HeroSkillRow* HeroLT::GetHeroSkill(int skill, int lv)
{
    return trees().find(skill, lv);
}

int HeroLT::GetHeroSkillMaxLv(int skill)
{
    return trees().highestLevel(skill);
}

// No value means that there is no such skill or level, which keeps it apart from a Cate of 0.
std::optional<int> HeroLT::GetHeroSkillCate(int skill, int lv)
{
    const HeroSkillRow* row = GetHeroSkill(skill, lv);
    return row ? std::optional(row->Cate) : std::nullopt;
}

// Null stands both for a missing row and for a row without a bonus, so a caller that gets a
// pointer can take the first pair at once.
const PairList* HeroLT::GetHeroSkillResult(int skill, int lv)
{
    const HeroSkillRow* row = GetHeroSkill(skill, lv);
    return row && !row->Result.empty() ? &row->Result : nullptr;
}

const PairList& HeroLT::GetUnlockCond(int skill, int lv)
{
    const HeroSkillRow* row = GetHeroSkill(skill, lv);
    return row ? row->UnlockCond : PairList::none;
}

// The price of going from lv to lv + 1 is spread over two rows: from level 3, ResearchCond comes
// from row 4 and UnlockCond from row 3. At the highest level there is no next row, and the result
// is empty. The list is copied first because the table's own rows must not change.
PairList HeroLT::GetHeroSkillResearchCond(int skill, int lv)
{
    const HeroSkillRow* now = GetHeroSkill(skill, lv);
    const HeroSkillRow* next = GetHeroSkill(skill, lv + 1);
    if (!now || !next)
        return {};
    PairList cond = next->ResearchCond;
    cond.add(now->UnlockCond);
    return cond;
}

std::map<int, HeroSkillEntry> HeroLT::GetHeroSkillList(int)
{
    std::map<int, HeroSkillEntry> list;
    // The level 0 row stands for the whole tree, so each tree is listed once however many levels
    // it has. A tree without such a row is left out.
    for (const HeroSkillRow& row : trees().rows())
        if (row.Lv == 0)
            list[row.Index] = {.ObjectID_ = row.Index, .MaxLv_ = GetHeroSkillMaxLv(row.Index)};
    return list;
}

int HeroLT::GetPubHeroMaxLv(int skill)
{
    return slotSkills().highestLevel(skill);
}

const SkillDataRow* HeroLT::GetSkillData(int skill, int lv)
{
    return slotSkills().find(skill, lv);
}

// Gives the lowest and highest value as text, from the first source that fits: the buff list, then
// the exploration values, then a tree's bonus. If none does, both ends are "0".
std::pair<std::string, std::string> HeroLT::GetSkillRange(int skill, int lv)
{
    const SkillDataRow* row = GetSkillData(skill, lv);
    // Element 0 is not part of the range, hence the need for three. Fractions become percentages,
    // 0.05 and 0.2 giving "5%" and "20%". Fourteen digits hide binary rounding: 0.07 * 100 would
    // otherwise show a stray digit at its end.
    if (row && row->BuffList.size() >= 3)
        return {fmt::format("{:.14g}%", row->BuffList[1] * 100), fmt::format("{:.14g}%", row->BuffList[2] * 100)};
    if (row && row->ExploreCont.size() >= 2) {
        // The two values may stand in either order in the table. minmax returns references, which
        // is fine here because they point into the row and not at temporaries.
        const auto [low, high] = std::minmax(row->ExploreCont[0], row->ExploreCont[1]);
        return {fmt::format("{:.14g}", low), fmt::format("{:.14g}", high)};
    }
    if (const PairList* const result = GetHeroSkillResult(skill, lv); result && !result->empty()) {
        const std::string share = fmt::format("{:.14g}%", result->front().value * 100);  // of a tree
        return {share, share};
    }
    return {"0", "0"};
}

std::pair<std::chrono::seconds, std::optional<int>> HeroLT::GetCdTimeAndLiveCound(int skill, int lv)
{
    const SkillDataRow* row = GetSkillData(skill, lv);
    // An unknown skill costs 0, while a known one without LiveCond returns no value for the cost.
    if (!row)
        return {std::chrono::seconds{0}, 0};
    return {row->CdTime, row->LiveCond};
}

const std::vector<int>& HeroLT::GetSkillDataPosCond(int skill)
{
    static const std::vector<int> none;
    const auto levels = slotSkills().levels(skill);
    // The positions are read from a single level's row, so they apply to the skill as a whole. The
    // static empty vector is there because the function returns a reference.
    return levels.empty() ? none : levels.front()->CityPosition;
}

bool HeroLT::GetSkillDataWhenTheTrigger(int skill)
{
    const auto levels = slotSkills().levels(skill);
    // One level with 0 is enough. An unknown skill has no levels, and any_of over nothing is
    // false.
    return std::any_of(levels.begin(), levels.end(), [](const SkillDataRow* row) { return row->WhenTheTrigger == 0; });
}

std::pair<bool, SpecialSkillCond> HeroLT::GetSpecialSkillCond(int skill)
{
    constexpr int first = 54700;
    constexpr int last = 54771;
    const auto levels = slotSkills().levels(skill);
    // Both bounds belong to the range. The test for empty levels has to come before back() is
    // used.
    if (skill < first || skill > last || levels.empty() || levels.back()->Trigger.empty())
        return {false, {}};
    const PairList& trigger = levels.back()->Trigger;
    // A key that is absent becomes no value instead of a number. A trigger with 1 = 3 and 5 = 100
    // gives troopCate 3, no troopRace and needNum 100.
    const auto part = [&](int key) { return trigger.contains(key) ? std::optional(static_cast<int>(trigger.value(key))) : std::nullopt; };
    return {true, {.troopCate = part(1), .troopRace = part(2), .needNum = part(5)}};
}

// Goes through the whole table, as many rows may share a slot and type, and returns copies. Rates
// are passed on as they stand, without being scaled to a common sum.
std::vector<SkillRandomRow> HeroLT::GetHeroSkillRandomListByIndex(int slot, int type)
{
    static const Table<SkillRandomRow> table{"L_SkillRandomList"};
    std::vector<SkillRandomRow> pool;
    for (const SkillRandomRow& row : table.rows())
        if (row.Index == slot && row.Type == type)
            pool.push_back(row);
    return pool;
}

std::vector<int> HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(int hero, int slot, std::string_view which)
{
    static const Table<SkillSlotRow> table{"L_SkillSlotConfig", &SkillSlotRow::HeroID, &SkillSlotRow::Index};
    return slotCost(table.find(hero, slot), which);
}

std::vector<int> HeroLT::GetHeroAliveSkillSlotConfigByHeroID(int hero, int slot, std::string_view which)
{
    return slotCost(activeSlot(hero, slot), which);
}

std::optional<ObjectCount> HeroLT::GetHeroAliveUnlockCond(int hero, int slot)
{
    const SkillSlotRow* row = activeSlot(hero, slot);
    if (!row)
        return std::nullopt;
    return ObjectCount{row->UnlockCond.front().key, static_cast<int>(row->UnlockCond.front().value)};
}

// There are three outcomes to tell apart: an empty vector if the level has no row, no value if the
// row has no cost, and otherwise the object and its number.
std::optional<std::vector<int>> HeroLT::GetSkillUpCond(int hero, int slot, int lv, int type)
{
    static const Table<SkillUpRow> table{"L_SkillUpCond", &SkillUpRow::skill, &SkillUpRow::Lv};
    const SkillUpRow* row = table.find(SkillUpRow::key(hero, slot, type), lv);
    // The vector is spelt out because a bare {} would make an empty optional, which already means
    // a row without cost.
    if (!row)
        return std::vector<int>{};
    return row->UpCond.empty() ? std::nullopt : std::optional(objectAndNumber(row->UpCond));
}

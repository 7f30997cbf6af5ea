/*
 * Turns ids, levels, layers and skill records into the texts that a player reads. Most functions
 * build a key for textOf or ask DescriptionLT for a name, and they keep no state. Several build on
 * others: needed uses layer, call uses worksFor, and treeSkill and rolled format their value with
 * share. Where a table has no row, the result is mostly an empty text or a zero instead of a
 * failure.
 */
#include "app/views/hero/HeroTexts.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/HeroPropertyID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/hero/SkillValues.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/WrittenTexts.h"

#include <array>

#include <fmt/format.h>

namespace heroTexts {

// The position is the index into the keys, so their order is the numbering. A number outside 0 to
// 3 makes at() throw.
std::string post(int position)
{
    constexpr std::array keys{"position_civilian", "position_commander", "position_aediles", "position_vindicator"};
    return textOf(keys.at(static_cast<std::size_t>(position)));
}

// As in post, the order of the keys is the numbering of the states, and an unknown state throws.
std::string state(int heroState)
{
    constexpr std::array keys{
        "hero_state_idle", "hero_state_inmarch", "hero_state_becaptured", "hero_state_dead", "pray_hero_state", "pub_adventure"};
    return textOf(keys.at(static_cast<std::size_t>(heroState)));
}

std::string colour(int colour)
{
    return DescriptionLT::GetName(colour);
}

namespace {

struct Rank {
    int quality, step;
};
// The first layers run from the highest colour to the lowest while quality counts down beside
// them, so the values in Colors must follow one another in the same order. Two layers above
// NEW_BLUE, for instance, fail the purple test and give PURPLE - 1 with step 2. A layer below
// NEW_WHITE is taken as a colour itself, with step 0.
Rank rankOf(int layer)
{
    constexpr std::array firsts{ObjectNewColor::NEW_PURPLE, ObjectNewColor::NEW_BLUE, ObjectNewColor::NEW_GREEN, ObjectNewColor::NEW_WHITE};
    int quality = Colors::PURPLE;
    for (const int first : firsts) {
        if (layer >= first)
            return {quality, layer - first};
        --quality;
    }
    return {layer, 0};
}

}

int quality(int layer)
{
    return rankOf(layer).quality;
}

std::string layer(int layer)
{
    const Rank rank = rankOf(layer);
    return rank.step > 0 ? fmt::format("{} +{}", colour(rank.quality), rank.step) : colour(rank.quality);
}

std::string stars(int star)
{
    return textOf("hero_stars", {{"num", star}});
}

std::string nature(int hero)
{
    constexpr std::array potentials{"S", "A", "B", "C", "D"};
    const auto* const row = HeroLT::GetPveHeroPropertyBase(hero);
    if (!row)
        return {};
    const std::string name = textOf(fmt::format("hero_type_{}", row->PropType));
    const auto potential = static_cast<std::size_t>(HBattleDataLT::shared().GetBattleHeroPotential(hero));
    // The potential is an index: 0 is "S" and 4 is "D". A negative number became a huge one in the
    // cast, so this one test catches both ends and leaves the name alone.
    return potential < potentials.size() ? name + " " + potentials[potential] : name;
}

std::string property(int id)
{
    return textOf(fmt::format("hero_property_define_{}", id));
}

std::string addition(int addid)
{
    return DescriptionLT::GetName(addid);
}

std::string share(double value)
{
    return functionCommon::convertPercent(value);
}

// A rank is a layer, so its number is turned into a colour name first. Conditions not listed here
// are told by name alone, and lv is dropped.
std::string needed(int level, std::int64_t lv)
{
    switch (level) {
    case objectCateID::HERO_LV:
    case objectCateID::PVE_HERO_LV: return textOf("need_hero_level", {{"level", lv}});
    case objectCateID::PVE_HERO_LAYER: return textOf("need_hero_rank", {{"rank", layer(static_cast<int>(lv))}});
    default: return textOf("skill_lv_cond", {{"name", DescriptionLT::GetName(level)}});
    }
}

std::string natureSign(int hero)
{
    const auto* const row = HeroLT::GetPveHeroPropertyBase(hero);
    // A hero without a row counts as type 0.
    switch (row ? row->PropType : 0) {
    case hero_property_type::T_fire: return "sign_fire";
    case hero_property_type::T_tech: return "sign_gavel";
    default: return "sign_shield";
    }
}

// Ordinary gains are taken as they come for this level. Waves are compared with the level before:
// 3 there and 5 here give "+2", and an equal number gives no entry. The level before must
// therefore list the waves too.
std::vector<std::pair<std::string, std::string>> gainsOf(int skill, int lv)
{
    std::vector<std::pair<std::string, std::string>> gains;
    const auto before = HBattleDataLogic::gainsOf(skill, lv - 1);
    for (const auto& [id, gain] : HBattleDataLogic::gainsOf(skill, lv)) {
        if (id != HeroPropertyText::CustomCellWaves)
            gains.emplace_back(property(id), "+" + gain);
        else if (const int more = std::stoi(gain) - std::stoi(before.at(id)); more > 0)  // waves come as their number, not as a gain
            gains.emplace_back(property(id), "+" + std::to_string(more));
    }
    return gains;
}

std::string trialSkill(int skill, int lv)
{
    const std::vector<std::string> values = HBattleDataLogic::valuesOf(skill, lv);
    const std::string key = fmt::format("skill_{}", skill);
    if (!hasText(key))
        return DescriptionLT::GetDes(skill);
    // A skill with fewer than two values leaves the other places in its text empty.
    return textOf(key, {{"num1", values.empty() ? "" : values[0]}, {"num2", values.size() > 1 ? values[1] : ""}});
}

// Only the first value of the result is written into the description, and a level without a result
// shows 0.
std::string treeSkill(int skill, int lv)
{
    const PairList* const result = HeroLT::GetHeroSkillResult(skill, lv);
    return functionCommon::insertNumberToStr(DescriptionLT::GetDes_(skill), share(result ? result->front().value : 0));
}

// Without a row for this level the cooling time is left out, but the posts are still named.
std::string call(const tutorial::HeroSkillDataPB& skill)
{
    const SkillDataRow* const row = HeroLT::GetSkillData(skill.skillid(), skill.lv());
    const std::string rest =
        row ? textOf("hero_skill_cooling_time", {{"time", functionCommon::getTimeStringBySeconds(row->CdTime.count())}}) : std::string{};
    return worksFor(skill.skillid()) + "   " + rest;
}

std::string worksFor(int skill)
{
    const std::string posts = listText(HeroLT::GetSkillDataPosCond(skill), post);
    // A skill bound to no post gives no text at all, instead of a sentence with a gap.
    return posts.empty() ? std::string{} : textOf("hero_skill_pos", {{"work", posts}});
}

// The value comes from the first buff in the hero's own record, not from the table of levels that
// treeSkill reads.
std::string rolled(const tutorial::HeroSkillDataPB& skill)
{
    const auto& buffs = skill.battledata().bufflist();
    return functionCommon::insertNumberToStr(DescriptionLT::GetDes_(skill.skillid()), share(buffs.empty() ? 0 : buffs.Get(0).value()));
}

}

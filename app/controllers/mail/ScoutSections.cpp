/*
 * Turns what a scout brought back into sections of a report, showing more the further the reader's
 * own research has come. tellScouted picks one row of tiers by the research level, splits the
 * armies into the scouted player's own and those of his helpers, and passes each group on with the
 * row's degree of sight. The helpers below it then choose between a bare presence, rough sizes and
 * exact numbers. Nothing is stored, so the same letter tells more when it is told again after
 * further research.
 */
#include "app/controllers/mail/MailSections.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/mail/MailKinds.h"
#include "app/views/mail/Report.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace {

using Armies = std::vector<const tutorial::InvestigateArmyPB*>;

// How much a scout understood of something.
enum class Sight { Nothing, Presence, Types, TypeSizes, KindSizes, All };
enum class Senders { Hidden, Counted, Named };

// What one level of research reveals: the first four fields say how closely each group is seen,
// and senders whether the helpers' number is kept back, counted or broken down by name.
struct Tier {
    Sight soldiers, traps, heroes, friends;
    Senders senders;
};
using enum Sight;
// Row 0 belongs to level 1. No column falls from one row to the next, so more research never hides
// what was seen before. At level 4 own soldiers show as rough sizes by type, traps merely as
// present or not, heroes not at all, and helpers as types without sizes.
constexpr std::array<Tier, 10> tiers{{
    {Nothing, Presence, Nothing, Nothing, Senders::Hidden},
    {Presence, Presence, Nothing, Nothing, Senders::Hidden},
    {Presence, Presence, Nothing, Presence, Senders::Hidden},
    {TypeSizes, Presence, Nothing, Types, Senders::Hidden},
    {KindSizes, KindSizes, KindSizes, Types, Senders::Hidden},
    {KindSizes, KindSizes, KindSizes, TypeSizes, Senders::Hidden},
    {KindSizes, KindSizes, KindSizes, TypeSizes, Senders::Counted},
    {KindSizes, KindSizes, KindSizes, TypeSizes, Senders::Named},
    {All, All, All, TypeSizes, Senders::Named},
    {All, All, All, All, Senders::Named},
}};

// The order matters: tellOwn takes the first three for own soldiers, so a type moved in among them
// would show up there.
constexpr std::array<int, 5> allTypes{TroopType::Infantry, TroopType::Cavalry, TroopType::Ranged, TroopType::Siege, TroopType::Trap};

std::string presence(std::int64_t count)
{
    return textOf(count > 0 ? "mail_have" : "troop_lab_no_strongvs");
}

// Gives a band in place of the number: 9,999 is few, 10,000 medium, 49,999 still medium and 50,000
// large. Zero or less gets the same text as an absent group in presence().
std::string size(std::int64_t count)
{
    constexpr std::int64_t medium = 10'000, large = 50'000;
    return textOf(count <= 0 ? "troop_lab_no_strongvs" : count < medium ? "mail_army_few" : count < large ? "mail_army_medium" : "mail_army_large");
}

std::string levelText(int level)
{
    return textOf("prison_lv", {{"lv", level}});
}

std::int64_t countOf(const Armies& armies, int category)
{
    std::int64_t count = 0;
    for (const auto* const army : armies)
        for (const auto& troop : army->troop())
            if (ItemLibClassify::GetCateIDOID(static_cast<int>(troop.key())) == category)
                count += troop.value();
    return count;
}

std::int64_t countOfType(const Armies& armies, int type)
{
    std::int64_t count = 0;
    for (const auto* const army : armies)
        for (const auto& troop : army->troop())
            if (TroopLT::GetTroopCate(static_cast<int>(troop.key())) == type)
                count += troop.value();
    return count;
}

// Sums over all the armies given, so several helpers merge into one line for each type. A type
// without troops gets no line. At Types the line itself tells that some are there, while its value
// stays unknown.
void tellTypes(Report& report, const Armies& armies, std::span<const int> types, Sight sight)
{
    std::vector<Report::Line> lines;
    for (const int type : types)
        if (const std::int64_t count = countOfType(armies, type); count > 0)
            lines.push_back({.object = type, .value = sight == Types ? textOf("mail_unknown") : size(count)});
    report.lines(lines);
}

// Levels of traps never show.
void tellKinds(Report& report, const Armies& armies, int category, Sight sight)
{
    // Category 0 takes every troop. Unlike in tellTypes nothing is summed: the same kind in two
    // armies makes two lines.
    std::vector<Report::Line> lines;
    for (const auto* const army : armies)
        for (int i = 0; i < army->troop_size(); ++i) {
            const int troop = static_cast<int>(army->troop(i).key());
            if (category != 0 && ItemLibClassify::GetCateIDOID(troop) != category)
                continue;
            // levellist runs parallel to troop, so i must count the skipped troops too. Where it
            // is shorter than troop, the rest fall back to level 1 instead of reading past its
            // end.
            const bool showsLevel = sight == All && category != objectCateID::TRAP_ARMY && i < army->levellist_size();
            const std::int64_t count = army->troop(i).value();
            lines.push_back({.object = troop,
                             .middle = levelText(showsLevel ? army->levellist(i) : 1),
                             .value = sight == All ? functionCommon::convertNumberWithUnit(double(count)) : size(count)});
        }
    report.lines(lines);
}

// The heading gives a band even at All; exact numbers stand only in the lines. The order of Sight
// decides here: KindSizes and All lie above TypeSizes and list by kind. Types would yield a
// heading alone, but no row gives it to soldiers or traps.
void tellOwn(Report& report, const Armies& armies, int category, const std::string& title, Sight sight)
{
    if (sight == Nothing)
        return;
    const std::int64_t count = countOf(armies, category);
    report.heading(title, sight == Presence ? presence(count) : size(count));
    if (sight == TypeSizes)
        tellTypes(report, armies, std::span{allTypes}.first(3), sight);  // engines stay behind the wall
    else if (sight > TypeSizes)
        tellKinds(report, armies, category, sight);
}

// Inside tellScouted the tellFriends of mailSections hides this one; the call still finds it
// through the Tier argument, whose type lives in this unnamed namespace. Without an argument of
// such a type it would no longer compile.
void tellFriends(Report& report, const Armies& friends, std::int64_t senders, const Tier& tier)
{
    if (tier.friends == Nothing)
        return;
    const std::string heading =
        tier.friends == Presence          ? presence(senders)
        : tier.senders == Senders::Hidden ? textOf("mail_unknown")
                                          : textOf("mail_helparmy_count", {{"count", senders}});
    report.heading(textOf("mail_helparmy"), heading);
    if (tier.friends == Presence)
        return;
    // At level 7 the heading counts the armies and one joint list gives sizes by type; from level
    // 8 the lists stand under each sender's name.
    if (tier.senders != Senders::Named)
        return tellTypes(report, friends, allTypes, tier.friends);
    for (const auto* const army : friends) {
        if (army->troop().empty())
            continue;
        report.note(otherMgr().GetPlayerData(army->playerid()).player->playername());
        if (tier.friends == All)
            tellKinds(report, {army}, 0, All);
        else
            tellTypes(report, {army}, allTypes, tier.friends);
    }
}

std::string stateOf(int state)
{
    switch (state) {
    case HeroState::Idle: return textOf("mail_hero_idle");
    case HeroState::InMarch: return textOf("hero_state_inmarch");
    case HeroState::BeCaptured: return textOf("mail_hero_becaptured");
    case HeroState::Dead: return textOf("mail_hero_dead");
    case HeroState::Pray: return textOf("pray_hero_state");
    case HeroState::Expore: return textOf("pub_adventure");
    default: return {};
    }
}

void tellHeroes(Report& report, const tutorial::InvestigatePB& scouted, Sight sight)
{
    if (sight == Nothing || scouted.herodata().empty())
        return;
    report.heading(textOf("text_moreinfo_castle_hero"));
    std::vector<Report::Line> lines;
    // Below All a hero's level stays unknown, though his name and state already show.
    for (const auto& hero : scouted.herodata())
        lines.push_back({.object = hero.heroid().objectid(),
                         .name = hero.heroname().flag() ? hero.heroname().namestr() : std::string{},
                         .middle = sight == All ? levelText(hero.heroproperty().lv()) : textOf("mail_unknown"),
                         .value = stateOf(hero.heroproperty().state())});
    report.lines(lines);
}

void tellBonuses(Report& report, const tutorial::InvestigatePB& scouted)
{
    if (scouted.buffdata().empty())
        return;
    // The elements must share one type for the array's type to be deduced, hence the int{} around
    // the named constant.
    constexpr std::array hidden{0, 1, 2, 3, 467, int{PropertyAdditionID::GoldGathering}, 469, 470, 471, 480, 490};
    report.heading(textOf("mail_city_buff"));
    for (const auto& bonus : scouted.buffdata())
        if (std::ranges::find(hidden, bonus.addpropertyid()) == hidden.end())
            report.note(DescriptionLT::GetName(bonus.addpropertyid()) + " +" +
                        functionCommon::MailInvestiBuffDataHandle(bonus.addpropertyid(), bonus.value()));
}

}

void mailSections::tellScouted(Report& report, const tutorial::InvestigatePB& scouted)
{
    const int research = researchInstituteMgr().GetTechnologyLevel(WholeDefine::InvestigateTec);
    // Clamping before the cast keeps the index inside the table: level 0 gives row 0, level 4 row
    // 3, and level 12 row 9.
    const std::size_t tier = std::size_t(std::clamp(research, 1, int(tiers.size()))) - 1;
    const Tier& seen = tiers[tier];

    report.note(textOf("mail_investigate_message"));
    if (!scouted.resource().empty()) {
        report.heading(textOf("items_type_resource"));
        std::vector<Report::Thing> goods;
        for (const auto& resource : scouted.resource()) {
            // At the lowest tier silver is still listed, but without its amount.
            const bool isHidden = tier == 0 && resource.key() == objectCateID::SILVER;
            goods.push_back({static_cast<int>(resource.key()),
                             isHidden ? textOf("mail_unknown") : functionCommon::convertNumberWithUnit(double(resource.value()))});
        }
        report.things(goods);
    }
    // Both lists point into scouted, so they are good only as long as it lives.
    Armies own, friends;
    for (const auto& army : scouted.armydata())
        (army.playerid() == scouted.invplayerid() ? own : friends).push_back(&army);
    const int place = scouted.blockdata().blockcate();
    tellOwn(report, own, objectCateID::ARMY, textOf("mail_defarmy"), seen.soldiers);
    if (place == MapBlockCate::Block_City)
        tellOwn(report, own, objectCateID::TRAP_ARMY, textOf("mail_traparmy"), seen.traps);
    else if (place == MapBlockCate::Block_BeStationed && tier == 0)
        report.note(textOf("mail_investigatelv"));
    tellHeroes(report, scouted, seen.heroes);
    if (place == MapBlockCate::Block_City)
        tellFriends(report, friends, std::int64_t(friends.size()), seen);
    // Tied to the last row, so adding a row moves the bonuses up to the new highest level.
    if (tier + 1 == tiers.size())
        tellBonuses(report, scouted);
}

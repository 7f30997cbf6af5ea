/*
 * Turns a hero's data into the entries that his page and his card show, each with a picture,
 * texts, a mark that something can be done now, and what a tap opens. heroEntries::of picks the
 * builder by line and tab, and the builders ask isMet whether the next step is possible. The
 * badges, the main screen's news and the lessons count those same marks, so they agree with the
 * page. Nothing is kept between calls: each one reads the managers afresh and builds whole lists,
 * with their texts. Another player's hero gets entries too, but none that is ready or opens
 * anything.
 */
#include "app/controllers/hero/HeroEntries.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/GrowthPages.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/hero/HeroSkillController.h"
#include "app/controllers/hero/HeroWindows.h"
#include "app/controllers/hero/StepParts.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/HeroPieces.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"

#include <algorithm>

#include <fmt/format.h>

namespace {

// The tabs where something can be ready, in the order in which tabToOpen tries them. The last tab,
// with bonuses or values, only informs, so it is left out.
constexpr std::array growing{HeroPage::Equipment, HeroPage::Skills, HeroPage::Growth};

// Of the player's own heroes only.
bool isMet(const HeroItem& hero, const HeroLogic::Cond& cond)
{
    // This comes first because the city and the points below are the player's own and say nothing
    // about another's hero.
    if (hero.owner() != 0 || !HeroLogic::mayGrow(hero.data()))
        return false;
    // Without a current city nothing counts as met, so no entry is marked ready. The points are
    // those of the trials, one stock for all heroes.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const auto points = static_cast<double>(heroMgr().getPveSkillPointData().count);
    return city && HeroLogic::isMet({*city, hero.data(), points}, cond);
}

std::string level(int lv)
{
    return textOf("prison_lv", {{"lv", lv}});
}

HeroEntry trialPiece(const HeroItem& hero, int slot)
{
    // The slot itself decides which kind of piece belongs here, so the picture and the name are
    // known even while it is empty. A slot without a kind gets 0.
    const int kind = HeroLT::GetHeroOriEquipId(hero.GetObjectID(), slot).value_or(0);
    const ObjectId worn = toObjectId(hero.slots(HeroLine::Trials).Get(slot - 1).object());
    const auto& equipment = equipCardMgr();
    HeroEntry entry{.id = fmt::format("slot_{}", slot), .cell = {.objectID = {kind, 0}}, .name = DescriptionLT::GetName(kind)};
    // The action keeps the hero's number and not the hero, since it may run long after this list
    // was built. The other entries do the same.
    if (hero.owner() == 0)
        entry.open = [id = hero.id(), slot] { growthPages::openTrialPiece(id, slot); };
    if (!worn) {
        // For an empty slot the note offers a piece as soon as the player owns one, but the mark
        // also asks that the hero may grow now. So a hero who may not can show the note without
        // being ready.
        const auto owned = hero.owner() == 0 ? equipment.GetPveEquipCountByObjectID(kind) : 0;
        entry.isMissing = true;
        entry.text = textOf("hero_slot_empty");
        entry.note = owned > 0 ? textOf("hero_wear") : std::string{};
        entry.isReady = owned > 0 && HeroLogic::mayGrow(hero.data());
        return entry;
    }
    const auto piece = equipment.GetEquipInfo(worn, hero.owner());
    // If the piece isn't found among its owner's, it counts as white, the layer its power and its
    // next step are then worked out from.
    const int layer = piece ? piece->equiplayer() : int{ObjectNewColor::NEW_WHITE};
    entry.cell.layer = layer;
    entry.text = DescriptionLT::GetName(objectCateID::POWER) + " " +
                 functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(HeroPower::piecePower({worn.ObjectID, layer})));
    entry.note = heroTexts::layer(layer);
    entry.isReady = isMet(hero, HeroLogic::nextPieceLayer(worn.ObjectID, layer));
    return entry;
}

// An empty place shows what he came with, in grey.
HeroEntry emptyPlace(const HeroItem& hero, int slot)
{
    // The slot's list names the kinds meant for it, and the first one gives the picture; without a
    // list the kind is 0.
    const std::vector<int>* const line = EquipGemLT::GetHeroSoltEquip(hero.GetObjectID(), slot);
    HeroEntry entry{
        .id = fmt::format("slot_{}", slot), .cell = {.objectID = {line && !line->empty() ? line->front() : 0, 0}}, .text = textOf("hero_slot_empty")};
    entry.isMissing = true;
    if (hero.owner() != 0)
        return entry;
    entry.open = [id = hero.id(), slot] { growthPages::openLeaderPiece(id, slot); };
    const auto pieces = equipCardMgr().pieces();
    // Ready if at least one piece belongs to nobody, fits this slot and has its limits met by this
    // hero. A piece without a row of limits can be worn by anyone.
    entry.isReady = HeroLogic::mayGrow(hero.data()) && std::ranges::any_of(pieces, [&](const auto& piece) {
                        const int id = piece->equipid().objectid();
                        const PairList* const limit = EquipGemLT::GetEquipLimit(id);
                        return piece->belonglist().belonglist().empty() && EquipGemLogic::fits(id, slot) && (!limit || isMet(hero, *limit));
                    });
    return entry;
}

HeroEntry leaderPiece(const HeroItem& hero, int slot)
{
    const ObjectId worn = toObjectId(hero.slots(HeroLine::Leader).Get(slot - 1).object());
    const auto piece = equipCardMgr().GetEquipInfo(worn, hero.owner());
    // Covers an empty slot as well as a piece that can't be found, so both look the same.
    if (!piece)
        return emptyPlace(hero, slot);
    HeroEntry entry{.id = fmt::format("slot_{}", slot), .owner = hero.owner()};
    entry.cell = {.objectID = worn, .layer = piece->layer(), .lv = piece->lv()};
    entry.name = DescriptionLT::GetName(worn.ObjectID);
    // Only the first addition fits on the entry; a piece with none keeps an empty text.
    if (const PairList additions = HeroAdditions::allOf(*piece); !additions.empty())
        entry.text = heroTexts::addition(additions.front().key) + " +" + heroTexts::share(additions.front().value);
    entry.note = level(piece->lv());
    const auto* const job = equipCardMgr().GetPVPEquipTimeinfp();
    // Compared by its own number, as there can be several pieces of one kind. The piece that is
    // being worked on isn't ready, whatever the player could pay; the others may still be marked.
    const bool isWorkedOn = job && job->equipID.PrivateID == worn.PrivateID;
    entry.isReady = !isWorkedOn && (isMet(hero, HeroLogic::nextLeaderPiece(worn.ObjectID, piece->layer())) ||
                                    isMet(hero, HeroLogic::nextLeaderColour(worn.ObjectID, piece->layer())));
    if (hero.owner() == 0)
        entry.open = [id = hero.id(), slot] { growthPages::openLeaderPiece(id, slot); };
    return entry;
}

using HeroLogic::SlotKind;

HeroEntry slotSkill(const HeroItem& hero, const tutorial::HeroSkillSoltPB& slot, SlotKind kind)
{
    const auto& skill = slot.skilldata();
    const auto& buffs = skill.battledata().bufflist();  // when and for how long, his skill's page tells
    // The number in the name comes from the slot, so "skill_1" and "live_1" can stand in one list
    // without being mixed up. Only the first buff is told.
    HeroEntry entry{
        .id = fmt::format("{}_{}", kind == SlotKind::Live ? "live" : "skill", slot.index()),
        .cell = {.objectID = {skill.skillid(), 0}, .layer = kind == SlotKind::Live ? Colors::ORANGE : Colors::PURPLE},
        .name = DescriptionLT::GetName(skill.skillid()),
        .text = buffs.empty() ? std::string{} : heroTexts::addition(buffs.Get(0).buffid()) + " +" + heroTexts::share(buffs.Get(0).value()),
        .note = level(skill.lv()) + "   " + heroTexts::worksFor(skill.skillid())};
    // Slot 0 holds the skill he began with. It returns here, before a mark or an action is set,
    // because there is no next step for it.
    if (slot.index() == 0) {
        entry.note = textOf("pub_lab_initial_skills") + "   " + heroTexts::worksFor(skill.skillid());
        return entry;
    }
    // At work, or resting; else it can be called.
    if (const TimeInfoPtr time = kind == SlotKind::Live && hero.owner() == 0 ? hero.liveSkillTime() : nullptr; ::isRunning(time)) {
        const std::string left = functionCommon::getTimeStringBySeconds(time->remaining());
        // One clock serves both phases, and alive() tells which is running: resting if not, else
        // at work. A skill at work while he holds another post keeps losing time, so the note says
        // that he is out of place and still shows what is left.
        entry.note = !skill.alive()             ? textOf("hero_skill_cooling_time", {{"time", left}})
                     : isOnItsPost(hero, skill) ? textOf("goblin_shop_time", {{"time", left}})
                                                : textOf("hero_skill_not_pos") + "   " + left;
    }
    entry.isReady = isMet(hero, HeroLogic::nextSlotSkill(hero.data(), slot.index(), kind));
    if (hero.owner() == 0)
        entry.open = [id = hero.id(), number = slot.index(), kind] { growthPages::openSlotSkill(id, number, kind); };
    return entry;
}

// Where he is, and when he will be back.
std::optional<HeroEntry::Act> adventure(const HeroItem& hero)
{
    const bool isAway = hero.state() == HeroState::Expore;
    // Only an idle commander can be sent, and only if at least one adventure is allowed at a time.
    // One who is away already gets his entry whatever his post is.
    const bool couldGo = hero.state() == HeroState::Idle && hero.post() == City_Position::Commander && heroMgr().adventuresAtOnce() > 0;
    if (hero.owner() != 0 || !(isAway || couldGo))
        return std::nullopt;
    const TimeInfoPtr time = hero.adventure();
    const std::string back = time ? functionCommon::getTimeStringBySeconds(time->remaining()) : std::string{};
    return HeroEntry::Act{isAway ? textOf("hero_back_in", {{"time", back}}) : textOf("pub_adventure_send"),
                          [id = hero.id()] { exploreOrReturn(id); }};
}

std::vector<HeroEntry> leaderSkills(const HeroItem& hero)
{
    constexpr int lastSlot = 3;
    const auto& data = hero.data();
    std::vector<HeroEntry> entries;
    for (const auto& slot : data.skillsoltdatalist())
        entries.push_back(slotSkill(hero, slot, SlotKind::Passive));
    // The open slots count from 0, so their number is also that of the first closed one: with
    // slots 0 and 1 open, 2 and 3 are listed as closed. The 1 keeps slot 0 from being listed when
    // the data has no slots at all.
    for (int slot = std::max(1, data.skillsoltdatalist_size()); slot <= lastSlot; ++slot) {
        // First the kind of goods that opens the slot, then how many are needed. Another player's
        // hero shows only the need, as his stock isn't known here.
        const auto cond = HeroLT::GetHeroSkillSlotConfigByHeroIdAndIndex(hero.GetObjectID(), slot, "UnlockCond");
        // Slots open in order. With 0 and 1 open only slot 2 can be ready, even if the goods for 3
        // are there too.
        const bool isNext = slot == data.skillsoltdatalist_size();
        HeroEntry entry{
            .id = fmt::format("skill_{}", slot),
            .cell = {.objectID = {cond.at(0), 0}, .lock = true},
            .name = textOf("hero_slot_closed"),
            .text = hero.owner() == 0
                        ? textOf("pub_pice_number_notown", {{"pice_number", playerMgr().GetGoodsCount(cond.at(0))}, {"need_number", cond.at(1)}})
                        : textOf("pub_pice_number", {{"pice_number", cond.at(1)}}),
            .isReady = isNext && isMet(hero, HeroLogic::nextSlot(data))};
        if (hero.owner() == 0)
            entry.open = [id = hero.id(), slot, isNext, seals = cond.at(1)] { openSkillSlot(id, slot, isNext, seals); };
        entries.push_back(std::move(entry));
    }
    for (const auto& slot : data.liveskillsoltdatalist())
        entries.push_back(slotSkill(hero, slot, SlotKind::Live));
    // Until he has a live skill, its place tells the level at which it opens. There is nothing to
    // tap, and if no level is set nothing is added.
    if (data.liveskillsoltdatalist().empty())
        if (const auto cond = HeroLT::GetHeroAliveUnlockCond(hero.GetObjectID(), 1))
            entries.push_back({.id = "live_1",
                               .cell = {.objectID = {objectCateID::HERO_LV, 0}, .lock = true},
                               .name = textOf("hero_active_skill"),
                               .text = textOf("hero_unlock_skill", {{"lv", cond->value}})});
    HeroEntry acts{.id = "acts", .adventure = adventure(hero)};
    if (const auto* const skill = hero.owner() == 0 ? hero.liveSkill() : nullptr; skill && !skill->alive()) {
        auto call = liveSkillCall(hero, *skill);
        // An empty action stands for a button that can't be pressed; the title still tells why or
        // what.
        acts.call = HeroEntry::Act{call.title, call.isEnabled ? call.run : nullptr};
        // Calling is of no use while he holds the wrong post, so the choice of a post takes its
        // place. This waits until the clock has run out; while the skill rests, the call with its
        // own title stays.
        if (HeroLogic::mayGrow(hero.data()) && !::isRunning(hero.liveSkillTime()) && !isOnItsPost(hero, *skill))
            acts.call = HeroEntry::Act{textOf("hero_choose_post"), [id = hero.id()] { openWindow<PosSelectLayer>(id); }};
    }
    if (acts.call || acts.adventure)
        entries.push_back(std::move(acts));
    return entries;
}

// They come back one by one, and can be bought.
HeroEntry trialPoints()
{
    // nextIn is 0 or less when no point is on its way, and the text then says that the limit is
    // reached instead of giving a time.
    const auto points = heroMgr().getPveSkillPointData();
    return {.id = "points",
            .cell = {.objectID = {objectCateID::PVE_HERO_SKILL_POINT, 0}},
            .name = textOf("pve_buy_skill_point"),
            .text = textOf("pve_skill_tip",
                           {{"curPoint", points.count},
                            {"limitPoint", points.limit},
                            {"time", points.nextIn > 0 ? functionCommon::getTimeStringBySeconds(points.nextIn) : textOf("pve_skill_limit")}}),
            .open = growthPages::buyTrialPoints};
}

std::vector<HeroEntry> trialSkills(const HeroItem& hero)
{
    std::vector<HeroEntry> entries;
    if (hero.owner() == 0)
        entries.push_back(trialPoints());
    const auto* const row = HeroLT::GetPveHeroPropertyBase(hero.GetObjectID());
    if (!row)
        return entries;
    // The order of the skills in the row matters, for the place also picks the text on what opens
    // it: the third skill, while locked, shows "pve_skill_lock_3".
    for (int slot = 1; const int skill : row->SkillID) {
        // Level 0 means not learned yet. Such a skill is locked and never ready, but its text is
        // that of level 1, so the player sees what he would get.
        const int lv = HeroLogic::learned(hero.data().pveskilllist(), skill);
        HeroEntry entry{.id = fmt::format("skill_{}", slot),
                        .cell = {.objectID = {skill, 0}, .lock = lv == 0, .skillLv = lv},
                        .name = DescriptionLT::GetName(skill),
                        .text = heroTexts::trialSkill(skill, std::max(lv, 1)),
                        .note = lv > 0 ? level(lv) : textOf(fmt::format("pve_skill_lock_{}", slot)),
                        .isReady = lv > 0 && isMet(hero, HeroLogic::nextTrialSkill(hero.data(), skill))};
        if (hero.owner() == 0)
            entry.open = [id = hero.id(), skill, lv] {
                // A locked skill can't be trained, so a tap leads to the rank instead. The level
                // is that of the moment when the list was built.
                if (lv > 0)
                    growthPages::openTrialSkill(id, skill);
                else
                    growthPages::openRank(id);
            };
        entries.push_back(std::move(entry));
        ++slot;
    }
    return entries;
}

std::vector<HeroEntry> trees(const HeroItem& hero)
{
    std::vector<HeroEntry> entries;
    for (const SkillTree& tree : skillTrees()) {
        int points = 0;
        bool isReady = false;
        for (const int skill : tree.skills) {
            // The note adds up levels and not skills: three skills at 3, 0 and 2 give 5.
            points += HeroLogic::learned(hero.data().skilllist(), skill);
            isReady = isReady || isMet(hero, HeroLogic::nextTreeSkill(hero.data(), skill));
        }
        // Needs at least one skill in the tree, as the first gives the picture. The mark is set
        // only for the tree of his present post; what he could learn in another one brings no
        // badge.
        HeroEntry entry{.id = fmt::format("tree_{}", tree.post),
                        .cell = {.objectID = {tree.skills.front(), 0}, .layer = Colors::BLUE},
                        .name = textOf(tree.title),
                        .text = textOf(tree.tip),
                        .note = textOf("hero_tree_learned", {{"num", points}}),
                        .isReady = isReady && hero.post() == tree.post};
        if (hero.owner() == 0)
            entry.open = [id = hero.id(), post = tree.post] { gNavigationController->pushNew<HeroSkillController>(id, post); };
        entries.push_back(std::move(entry));
    }
    return entries;
}

std::vector<HeroEntry> rank(const HeroItem& hero)
{
    using growthPages::RankTab;
    const auto& base = hero.data().baseproperty();
    // Both steps share one form. With no condition left he is at the top and the note says so;
    // else the player's own hero shows what is still lacking, and another's shows nothing.
    const auto entry = [&](std::string id, int object, RankTab tab, std::string name, std::string text, const auto& cond, const char* top) {
        HeroEntry made{.id = std::move(id),
                       .cell = {.objectID = {object, 0}},
                       .name = std::move(name),
                       .text = std::move(text),
                       .note = !cond               ? textOf(top)
                               : hero.owner() == 0 ? stepParts::lacking(stepParts::askedOf(hero, cond))
                                                   : std::string{},
                       .isReady = isMet(hero, cond)};
        if (hero.owner() == 0)
            made.open = [heroID = hero.id(), tab] { growthPages::openRank(heroID, tab); };
        return made;
    };
    constexpr int star = objectCateID::ACTIVATION;  // its picture
    return {entry("rank", heroTexts::quality(base.pvelayer()), growthPages::Layer, textOf("tab_bar_upgrade"), heroTexts::layer(base.pvelayer()),
                  HeroLogic::nextLayer(hero.data()), "pve_hero_intensive_2"),
            entry("stars", star, growthPages::Star, textOf("tab_bar_star"), heroTexts::stars(base.pvestar()), HeroLogic::nextStar(hero.data()),
                  "pve_hero_intensive_1")};
}

std::vector<HeroEntry> bonuses(const HeroItem& hero)
{
    std::vector<HeroEntry> entries;
    const auto add = [&](int addid) {
        // Bonuses of zero or below are left out, so the list can be empty, as it is for a post
        // that isn't named below.
        if (const double value = hero.addition(addid); value > 0)
            entries.push_back({.id = std::to_string(addid),
                               .cell = {.objectID = {addid, 0}},
                               .name = heroTexts::addition(addid),
                               .text = "+" + heroTexts::share(value)});
    };
    // Who holds the wall fights like a commander, and leads nobody anywhere.
    constexpr std::array leading{PropertyAdditionID::MarchSpeed, PropertyAdditionID::MarchAmountAdd, PropertyAdditionID::TroopLoad};
    if (hero.post() == City_Position::Commander) {
        std::ranges::for_each(CommanderAdditionID, add);
        // Gathering isn't part of the shared table, so it is added here alone and the one on the
        // wall doesn't get it.
        add(PropertyAdditionID::GatherSpeed);
    } else if (hero.post() == City_Position::Aediles) {
        std::ranges::for_each(AedilesAdditionID, add);
    } else if (hero.post() == City_Position::Vindicator) {
        for (const int addid : CommanderAdditionID)
            if (std::ranges::count(leading, addid) == 0)
                add(addid);
    }
    return entries;
}

// All 33 values, the least important ones too.
std::vector<HeroEntry> values(const HeroItem& hero)
{
    std::vector<HeroEntry> entries;
    const auto add = [&](const std::string& name, std::string value) {
        // The names are just the places in the list. They shift when a group above is missing, so
        // nothing should look for a value by them.
        entries.push_back({.id = std::to_string(entries.size()), .name = name, .text = std::move(value)});
    };
    const auto figures = hero.figures();
    if (const auto* const row = HeroLT::GetPveHeroPropertyBase(hero.GetObjectID())) {
        add(textOf("lab_career"), textOf(fmt::format("hero_career_define_{}", row->CareerType)));
        add(textOf("lab_posType"), textOf(fmt::format("hero_posType_{}", row->PosType)));
    }
    if (const auto* const star = HeroLT::GetPveStarInfo(hero.GetObjectID(), figures.star)) {
        // Up to 14 digits without trailing zeros: 1.5 stays "1.5" and 2.0 becomes "2".
        add(textOf("property_name_2"), fmt::format("{:.14g}", star->ArmorUp));
        add(textOf("property_name_3"), fmt::format("{:.14g}", star->FireUp));
        add(textOf("property_name_4"), fmt::format("{:.14g}", star->TechUp));
    }
    // The numbers between P_Tech and P_MaxHP are passed over; both ends are shown.
    for (int id = HeroProperty::P_Armor; id <= HeroProperty::P_EnergyPenetration; ++id)
        if (id <= HeroProperty::P_Tech || id >= HeroProperty::P_MaxHP)
            add(heroTexts::property(id), functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(HeroPower::property(figures, id))));
    return entries;
}

bool isFirstReady(int kind, HeroLine line, int tab)
{
    // A hero whom the player hasn't got is not ready. The underscore in "_1" matters, as "slot_11"
    // also ends with a 1.
    const HeroItem* const hero = heroMgr().ofKind(kind);
    return hero &&
           std::ranges::any_of(heroEntries::of(*hero, line, tab), [](const HeroEntry& entry) { return entry.id.ends_with("_1") && entry.isReady; });
}

// The lessons teach on these two.
const GuideCheck firstPiece{guideID::op_WearPVEEquipment, [] { return isFirstReady(10000, HeroLine::Trials, HeroPage::Equipment); }};
const GuideCheck firstSkill{guideID::op_UpgradePVEHeroSkill, [] { return isFirstReady(10004, HeroLine::Trials, HeroPage::Skills); }};
const GuideCheck learning{guideID::op_AddSkill, [] { return heroEntries::learners() > 0; }};
const MainNews::Count toLead{MainPart::Head, heroEntries::learners};
// Counted for each line apart, so one hero with enough pieces for both adds 2.
const MainNews::Count toInvite{MainPart::Head, [] { return heroEntries::newcomers(HeroLine::Leader) + heroEntries::newcomers(HeroLine::Trials); }};
// With a piece in work already this isn't ready, even if the first slot's entry is.
const GuideCheck smith(guideID::op_MergeEquip, [] {
    return !equipCardMgr().GetPVPEquipTimeinfp() && isFirstReady(10000, HeroLine::Leader, HeroPage::Equipment);
});

} // namespace

namespace heroEntries {

HeroEntry ofSlot(const HeroItem& hero, HeroLine line, int slot)
{
    return line == HeroLine::Leader ? leaderPiece(hero, slot) : trialPiece(hero, slot);
}

std::vector<HeroEntry> of(const HeroItem& hero, HeroLine line, int tab)
{
    const bool isLeader = line == HeroLine::Leader;
    // The tabs have the same numbers in both lines but not the same contents. Any number that
    // isn't named gets the last tab's list.
    switch (tab) {
    case HeroPage::Equipment: {
        std::vector<HeroEntry> entries;
        for (int slot = 1; slot <= hero.slots(line).size(); ++slot)
            entries.push_back(ofSlot(hero, line, slot));
        return entries;
    }
    case HeroPage::Skills: return isLeader ? leaderSkills(hero) : trialSkills(hero);
    case HeroPage::Growth: return isLeader ? trees(hero) : rank(hero);
    default: return isLeader ? bonuses(hero) : values(hero);
    }
}

// A piece that is missing is grey, with a plus where it could be put on.
PveEquipCell& addCell(Node& place, const HeroEntry& entry, float side)
{
    auto& cell = place.add<PveEquipCell>(entry.cell, side);
    if (!entry.isMissing)
        return cell;
    cell.setFilterLogo();
    cell.icon->setOpacity(0.45f);
    // The plus needs both marks, missing and ready; a worn piece that could be improved has
    // returned above.
    if (entry.isReady)
        cell.add<Image>("sign_plus").setPlacement({.middleX = true, .middleY = true});
    return cell;
}

int ready(const std::vector<HeroEntry>& entries)
{
    return static_cast<int>(std::ranges::count(entries, true, &HeroEntry::isReady));
}

bool countsDown(const HeroItem& hero, HeroLine line)
{
    if (hero.owner() != 0)
        return false;
    // Follows the entries that tell a time left: a leader's live skill and his adventure, or the
    // next point for the trials. Another player's hero shows none of these.
    return line == HeroLine::Leader ? ::isRunning(hero.liveSkillTime()) || ::isRunning(hero.adventure())
                                    : heroMgr().getPveSkillPointData().nextIn > 0;
}

bool canLearnToLead(const HeroItem& hero)
{
    // For a leader the growth tab holds the trees, so this is true only if the tree of his post
    // has a skill he can learn now.
    return hero.owner() == 0 && ready(of(hero, HeroLine::Leader, HeroPage::Growth)) > 0;
}

int learners()
{
    return int(
        std::ranges::count_if(heroMgr().GetSelfHeroItemListByType(HeroLine::Leader), [](const HeroItem* hero) { return canLearnToLead(*hero); }));
}

int newcomers(HeroLine line)
{
    // Goes through all kinds in the table and counts those the player has no hero of but enough
    // pieces for.
    return int(std::ranges::count_if(HeroLT::GetHeroList(), [line](const auto& hero) {
        return !heroMgr().ofKind(hero.first) && piecesOf(hero.first, line).isEnough();
    }));
}

bool canGrow(const HeroItem& hero, HeroLine line)
{
    // Stops at the first tab with something ready, so the later lists are built only when they are
    // needed.
    return std::ranges::any_of(growing, [&](int tab) { return ready(of(hero, line, tab)) > 0; });
}

bool canAnyGrow(HeroLine line)
{
    return std::ranges::any_of(heroMgr().GetSelfHeroItemListByType(line), [line](const HeroItem* hero) { return canGrow(*hero, line); });
}

int tabToOpen(const HeroItem& hero, HeroLine line)
{
    const auto found = std::ranges::find_if(growing, [&](int tab) { return ready(of(hero, line, tab)) > 0; });
    // With only a skill ready this gives the skills; with nothing ready at all, the equipment.
    return found == growing.end() ? int{HeroPage::Equipment} : int{*found};
}

}

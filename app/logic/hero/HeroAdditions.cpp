/*
 * Sums what a hero adds to one addition id from his skill tree, worn pieces, sets, slot skills and
 * live skill. The post matters to the tree and the slot skills alone. Slots hold just the ids of
 * pieces, so the caller's pieceOf supplies their details, while sets are judged from the ids.
 * visitAdditions walks through a piece once for both ofPiece and allOf, so the two agree.
 * troopBonuses lists effects with their troop conditions and leaves the adding up to its caller.
 */
#include "app/logic/hero/HeroAdditions.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"

#include <algorithm>

namespace {

// Looks at the first live slot alone and gives nothing unless its skill is alive. The pointer
// leads into the hero, so it lasts no longer than he does.
const tutorial::HeroSkillDataPB* workingLiveSkill(const tutorial::HeroData& hero)
{
    if (hero.liveskillsoltdatalist_size() == 0 || !hero.liveskillsoltdatalist(0).skilldata().alive())
        return nullptr;
    return &hero.liveskillsoltdatalist(0).skilldata();
}

double ofTree(const tutorial::HeroData& hero, int post, int addid)
{
    double total = 0;
    for (const auto& skill : hero.skilllist().skilldata()) {
        // The skill's key and value together pick one row, and that row alone counts, on the post
        // that it names.
        const HeroSkillRow* const row = HeroLT::GetHeroSkill(skill.key(), static_cast<int>(skill.value()));
        if (row && row->Cate == post)
            total += row->Result.value(addid);
    }
    return total;
}

// Of a slot skill only the first effect counts, and only on the posts that it names.
double ofSlots(const tutorial::HeroData& hero, int post, int addid)
{
    double total = 0;
    for (const auto& slot : hero.skillsoltdatalist()) {
        const auto& skill = slot.skilldata();
        // The first effect is compared before the tables are asked; a skill without effects is
        // passed over here too.
        if (skill.battledata().bufflist_size() == 0 || skill.battledata().bufflist(0).buffid() != addid)
            continue;
        const auto& posts = HeroLT::GetSkillDataPosCond(skill.skillid());
        if (HeroLT::GetSkillDataWhenTheTrigger(skill.skillid()) && std::find(posts.begin(), posts.end(), post) != posts.end())
            total += skill.battledata().bufflist(0).value();
    }
    return total;
}

double ofSets(const tutorial::HeroData& hero, int addid)
{
    // Each suit is noted once, however many of its pieces are worn. Otherwise its bonuses would be
    // added again for every piece.
    std::vector<int> suits;
    for (const auto& slot : hero.pvpequipslot())
        if (const auto [suit, isSuit] = EquipGemLT::GetSuitId(slot.object().objectid()); isSuit && std::ranges::count(suits, suit) == 0)
            suits.push_back(suit);
    double total = 0;
    // A bonus holds the addition id in its value, the pieces that it asks for in its key and the
    // gain in its rate. Lower steps go on counting: with steps at 2 and 4, four worn pieces give
    // both.
    for (const int suit : suits)
        for (const Result& bonus : EquipGemLT::EquipmentSuit(suit)->Property)
            if (static_cast<int>(bonus.value) == addid && HeroAdditions::wornOf(suit, hero) >= bonus.key)
                total += bonus.rate;
    return total;
}

// Of its own line, polished or not, or as the smith has forged it; then its jewels.
template <class Visit>
void visitAdditions(const tutorial::EquipPB& piece, Visit visit)
{
    const int id = piece.equipid().objectid();
    // Just one of the three sources is used. Properties stored on the piece come before the table
    // row of its layer, and that before the forged properties, so a value is not counted twice.
    if (piece.pvpprop_size() > 0) {
        for (const auto& rolled : piece.pvpprop())
            visit(rolled.key(), rolled.value());
    } else if (const PVPEquipLayerRow* const row = EquipGemLT::GetHeroPVPLayerEquip(id, piece.layer())) {
        for (const Pair& own : row->Property)
            visit(own.key, own.value);
    } else if (const auto forged = EquipGemLT::GetEquipProperty(id)) {
        for (const Pair& own : *forged)
            visit(own.key, own.value);
    }
    // Jewels count on top of whichever source was used. A gem id of 0 is an empty hole.
    for (const auto& slot : piece.gemslot())
        if (const PairList* const jewel = slot.gemid() != 0 ? EquipGemLT::GetGemProperty(slot.gemid()) : nullptr)
            for (const Pair& own : *jewel)
                visit(own.key, own.value);
}

} // namespace

namespace HeroAdditions {

double of(const tutorial::HeroData& hero, int post, int addid, const PieceOf& pieceOf)
{
    double total = ofTree(hero, post, addid);
    for (const auto& slot : hero.pvpequipslot()) {
        const ObjectId id = toObjectId(slot.object());
        // Both halves of the id are needed to find a particular piece, so an empty slot ends here.
        if (id.ObjectID == 0 || id.PrivateID == 0)
            continue;
        // A piece that pieceOf can't find adds nothing of its own, yet ofSets still counts it,
        // since that reads the slots.
        if (const tutorial::EquipPB* const piece = pieceOf(id))
            total += ofPiece(*piece, addid);
    }
    return total + ofSets(hero, addid) + ofSlots(hero, post, addid) + ofLiveSkill(hero, addid);
}

// Unlike a slot skill, a live skill counts with all its effects that carry the id, and on any
// post.
double ofLiveSkill(const tutorial::HeroData& hero, int addid)
{
    double total = 0;
    if (const auto* const skill = workingLiveSkill(hero))
        for (const auto& buff : skill->battledata().bufflist())
            if (buff.buffid() == addid)
                total += buff.value();
    return total;
}

double ofPiece(const tutorial::EquipPB& piece, int addid)
{
    double total = 0;
    // Keys come as different number types from the stored properties and the tables, so they are
    // compared as int.
    visitAdditions(piece, [&](auto key, double value) { total += static_cast<int>(key) == addid ? value : 0; });
    return total;
}

// Gathers in one pass what ofPiece would give id by id; an id that occurs both on the piece and in
// a jewel is summed.
PairList allOf(const tutorial::EquipPB& piece)
{
    PairList all;
    visitAdditions(piece, [&](auto key, double value) { all.add(static_cast<int>(key), value); });
    return all;
}

// Goes through the suit's pieces and not the slots, so the same piece worn twice counts once. An
// unknown suit gives 0.
int wornOf(int suit, const tutorial::HeroData& hero)
{
    const EquipmentSuitRow* const row = EquipGemLT::EquipmentSuit(suit);
    return row ? static_cast<int>(std::ranges::count_if(
                     row->EquipID,
                     [&](int piece) {
                         return std::ranges::any_of(hero.pvpequipslot(), [piece](const auto& slot) { return slot.object().objectid() == piece; });
                     }))
               : 0;
}

std::vector<TroopBonus> troopBonuses(const tutorial::HeroData& hero)
{
    std::vector<TroopBonus> bonuses;
    // Takes up to the given number of effects, but no more than the skill has. Skills without a
    // special condition add nothing to the list.
    const auto add = [&](const tutorial::HeroSkillDataPB& skill, int effects) {
        const auto [isSpecial, cond] = HeroLT::GetSpecialSkillCond(skill.skillid());
        for (int i = 0; isSpecial && i < std::min(effects, skill.battledata().bufflist_size()); ++i) {
            const auto& buff = skill.battledata().bufflist(i);
            bonuses.push_back({cond.troopCate, cond.troopRace, cond.needNum, buff.buffid(), buff.value()});
        }
    };
    // Slot skills give their first effect here as in ofSlots, though the post is not asked.
    for (const auto& slot : hero.skillsoltdatalist())
        add(slot.skilldata(), 1);
    // A working live skill gives all its effects, each as an entry of its own with the same troop
    // condition.
    if (const auto* const skill = workingLiveSkill(hero))
        add(*skill, skill->battledata().bufflist_size());
    return bonuses;
}

}

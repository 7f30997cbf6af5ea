/*
 * Simulates a player's progress without any screen or host: a fight is computed, a win pays out
 * goods, heroes and experience, and grow() spends them before the next fight. Everything won lives
 * in heroes_, goods_ and skillPoints_, and team() picks from it anew for each fight. All chance
 * comes from luck_, for the battles as well as the rewards, so one seed gives one course, and an
 * additional draw anywhere shifts all that follows.
 */
#include "NewcomerStudy.h"

#include "app/config/hero/HeroLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/logic/trials/FightArmy.h"

#include <algorithm>

using namespace HBattleWholeDefine;

namespace {

// Chapters are counted from 0 and lie one after another: chapter 2 begins at 340000 + 2 * 18 =
// 340036.
constexpr int firstZone = 340000, zonesOfChapter = 18, fightsForPoints = 3;

// Rewards list heroes and goods alike by id; an id with a row of hero properties is a hero.
bool isHero(int object)
{
    return HeroLT::GetPveHeroPropertyBase(object) != nullptr;
}

// Starts at the lowest level, star and grade, from which grow() and raise() count upwards.
tutorial::HeroDetailPB newHero(int id)
{
    tutorial::HeroDetailPB hero;
    auto& data = *hero.mutable_herodata();
    data.mutable_object()->set_objectid(id);
    data.mutable_object()->set_privateid(id);
    data.mutable_baseproperty()->set_pvelv(1);
    data.mutable_baseproperty()->set_pvelayer(NewColor_White);
    data.mutable_baseproperty()->set_pvestar(1);
    return hero;
}

int levelOf(const tutorial::HeroDetailPB& hero)
{
    return hero.herodata().baseproperty().pvelv();
}

}

NewcomerStudy::NewcomerStudy(unsigned luck, Care care) : care_(care), battle_(battleTables()), luck_(luck)
{
    battle_.NeedRecord(false);
    for (const int id : {10000, 10003, 10004})
        heroes_.push_back(newHero(id));
    // Spends the first skill points before the first fight.
    grow();
}

// A lost fight changes nothing he owns; it only moves luck_ on.
bool NewcomerStudy::playZone(int zone)
{
    const bool isWon = fight(zone);
    if (isWon)
        win(zone, true);
    return isWon;
}

NewcomerStudy::Chapter NewcomerStudy::playChapter(int chapter)
{
    constexpr int patience = 30;
    Chapter result;
    // The castle limits the heroes' levels in grow(). It follows the chapter, 2 in chapter 0 and 3
    // in chapter 1, and never falls back if an earlier chapter is played.
    castle_ = std::max(castle_, chapter + 2);
    for (int zone = firstZone + chapter * zonesOfChapter; zone < firstZone + (chapter + 1) * zonesOfChapter; ++zone) {
        // This fight without casting is only counted and pays nothing. It has to come before the
        // real one, because GetCurStep() below must still speak of the real fight.
        result.idleWins += fight(zone, false);
        if (fight(zone)) {
            ++result.firstWins;
            result.seconds += battle_.GetCurStep() / double(HBATTLE_STEP_PER_SEC);
            win(zone, true);
            continue;
        }
        // With a zone to repeat, even tries fight that one for its rewards and odd tries go at the
        // lost zone again, so 30 tries hold 15 attempts. Without one, each try is an attempt. All
        // of them count as extra fights.
        for (int tries = 0; tries < patience; ++tries) {
            ++result.extraFights;
            if (again_ && tries % 2 == 0) {
                if (fight(again_))
                    win(again_, false);
            } else if (fight(zone)) {
                break;
            }
        }
        // Reached after a late win and also when patience runs out, so the study goes on to the
        // next zone either way.
        win(zone, true);
    }
    return result;
}

std::vector<tutorial::HeroDetailPB> NewcomerStudy::team() const
{
    auto best = heroes_;
    std::ranges::stable_sort(best, std::greater{}, levelOf);
    // Takes the smaller number, as resize would otherwise fill a small team with empty heroes.
    best.resize(std::min<std::size_t>(best.size(), 5));
    return best;
}

bool NewcomerStudy::fight(int zone, bool casts)
{
    auto members = fightArmy(team(), zone);
    if (casts)
        battle_.AutoBattle(members, luck_());
    else
        battle_.RepeatBattle(members, luck_(), {});
    return battle_.GetWinArmy() == HArmyCate::HAtkArmy;
}

void NewcomerStudy::win(int zone, bool isFirst)
{
    const PVEZoneRow& row = *WorldMapLT::GetPVEZoneInfo(zone);
    // These are copies, so the experience has to be given to the heroes in heroes_, matched by id.
    // It is taken before the rewards, so a hero won now gets no share of it.
    const auto fought = team();
    for (auto& hero : heroes_)
        if (std::ranges::any_of(fought, [&](const auto& each) {
                return each.herodata().object().objectid() == hero.herodata().object().objectid();
            })) {
            auto& grown = *hero.mutable_herodata()->mutable_baseproperty();
            grown.set_pveexp(grown.pveexp() + row.PVEExp);
        }
    const auto take = [&](const ResultList& rewards) {
        for (const Result& reward : rewards) {
            // The draw lies in [0, 1): a rate of 1 is always given, a rate of 0 never, and 0.3 in
            // about three of ten wins.
            if (std::uniform_real_distribution{}(luck_) >= reward.rate)
                continue;
            if (isHero(reward.key))
                heroes_.push_back(newHero(reward.key));
            else
                goods_[reward.key] += reward.value;
        }
    };
    take(row.BaseReward);
    if (isFirst)
        take(row.SpecialReward);
    // The latest zone won that allows it, whatever it yields.
    if (row.AgainAttack)
        again_ = zone;
    skillPoints_ += fightsForPoints;
    grow();
}

void NewcomerStudy::grow()
{
    for (auto& hero : heroes_) {
        auto& grown = *hero.mutable_herodata()->mutable_baseproperty();
        const int highest = HeroLT::GetPveHeroMaxLevelByBuildLv(castle_).value_or(95);
        // Climbs until the table has no further step, the castle's limit is reached or the
        // experience runs short. What is left is kept: with 250 points and steps of 100 and 120,
        // two levels are gained and 30 points stay.
        while (const auto needed = HeroLT::GetPveHeroExpByLv(grown.pvelv())) {
            if (grown.pvelv() >= highest || grown.pveexp() < *needed)
                break;
            grown.set_pveexp(grown.pveexp() - *needed);
            grown.set_pvelv(grown.pvelv() + 1);
        }
    }
    // Returns before the heroes are sorted, so the front is still the first one he was given, and
    // no grade or skill is raised.
    if (care_ == Care::OnlyLessons)
        return dress(heroes_.front(), 1);
    // The highest levels come first and so have first call on goods and skill points.
    std::ranges::stable_sort(heroes_, std::greater{}, levelOf);
    for (auto& hero : heroes_) {
        dress(hero);
        // Goes on until neither the hero nor a piece can be raised. Pieces are tried only when the
        // hero himself can't go further, and every success moves a grade up, so the loop ends
        // where the prices do.
        while (raise(hero) || raisePieces(hero)) {
        }
    }
    for (auto& hero : heroes_)
        teach(hero);
}

// All or nothing: every part is checked before the first is taken, so a price he can't meet costs
// him nothing.
bool NewcomerStudy::pay(const PairList& price)
{
    for (const Pair& part : price)
        if (goods_[part.key] < part.value)
            return false;
    for (const Pair& part : price)
        goods_[part.key] -= part.value;
    return true;
}

void NewcomerStudy::dress(tutorial::HeroDetailPB& hero, int slots)
{
    auto& data = *hero.mutable_herodata();
    for (int slot = 1; slot <= slots; ++slot) {
        const int piece = HeroLT::GetHeroOriEquipId(data.object().objectid(), slot).value_or(0);
        const bool isWorn = std::ranges::any_of(data.pveequipslot(), [&](const auto& worn) { return worn.slottype() == slot; });
        // pay() has to stand last, since it takes the piece as soon as it is asked. A piece of 0
        // means that the hero has none for this slot.
        if (isWorn || !piece || !pay({{piece, 1}}))
            continue;
        auto& worn = *data.add_pveequipslot();
        worn.set_slottype(slot);
        worn.mutable_object()->set_objectid(piece);
        worn.mutable_object()->set_privateid(data.object().objectid());
        // The slot says what is worn, this record holds the piece's grade. Both carry the same
        // ids, and raisePieces() works on the records alone.
        auto& record = *hero.add_pveequipdata();
        *record.mutable_equipid() = worn.object();
        record.set_equiplayer(NewColor_White);
    }
}

bool NewcomerStudy::raise(tutorial::HeroDetailPB& hero)
{
    auto& grown = *hero.mutable_herodata()->mutable_baseproperty();
    const int next = grown.pvelayer() + 1;
    const OrderLevelRow* const level = HeroLT::GetOrderLevelInfo(next);
    const PairList& price = HeroLT::GetPveLayerCond(hero.herodata().object().objectid(), next);
    // The order matters: the row is tested for null before its level is read, and paying comes
    // last, when nothing else can refuse.
    if (!level || price.empty() || grown.pvelv() < level->MinLv || !pay(price))
        return false;
    grown.set_pvelayer(next);
    return true;
}

// Raises one piece by one grade and returns, so that the caller tries the hero again before the
// next piece.
bool NewcomerStudy::raisePieces(tutorial::HeroDetailPB& hero)
{
    for (auto& piece : *hero.mutable_pveequipdata()) {
        const int id = piece.equipid().objectid();
        const int next = piece.equiplayer() + 1;
        const PairList price = HeroLT::GetPveEquipmentLayerUpCond(id, next);
        // A piece without a level limit counts as open from level 1.
        if (price.empty() || HeroLT::GetPveEquipmentLayerLimitHeroLv(id, next).value_or(1) > levelOf(hero) || !pay(price))
            continue;
        piece.set_equiplayer(next);
        return true;
    }
    return false;
}

// A point for whatever is furthest behind. Silver is no matter so early.
void NewcomerStudy::teach(tutorial::HeroDetailPB& hero)
{
    auto& data = *hero.mutable_herodata();
    // The grade at which each skill slot opens. There are four entries, so a hero's row must not
    // list more skills than that.
    constexpr int opens[] = {310, 311, 314, 318};
    const auto& skills = HeroLT::GetPveHeroPropertyBase(data.object().objectid())->SkillID;
    for (std::size_t slot = 0; slot < skills.size(); ++slot) {
        // Skills are added in the order of their slots, so the length of the list tells which are
        // learned. This holds because the grades in opens only rise.
        const bool isLearned = int(slot) < data.pveskilllist().skilldata_size();
        if (isLearned || data.baseproperty().pvelayer() < opens[slot])
            continue;
        auto& learned = *data.mutable_pveskilllist()->add_skilldata();
        learned.set_key(skills[slot]);
        learned.set_value(1);
    }
    // Fills one skill up to the hero's level before the next gets a point. At level 4 with 10
    // points, three new skills take 3 each and one point is left for the next hero.
    for (auto& skill : *data.mutable_pveskilllist()->mutable_skilldata())
        while (skillPoints_ > 0 && skill.value() < data.baseproperty().pvelv()) {
            skill.set_value(skill.value() + 1);
            --skillPoints_;
        }
}

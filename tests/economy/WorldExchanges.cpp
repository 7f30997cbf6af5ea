/*
 * Turns the game's tables into exchanges: records of what a deed takes and what it gives on
 * average, with fractions where luck decides. Four Exchanges objects each hold a function that
 * appends its records to the vector it is handed. The records meet in the goods they share:
 * addChest puts chests among the gains of troop trials and monsters, and the records of opening
 * take such chests again. Time is a good as well, so a day gives hours of armies, of chests and of
 * watching, and fights or waits spend them.
 */
#include "Armies.h"

#include "app/config/GlobalLT.h"
#include "app/config/chest/ChestsLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/objectCateID.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/logic/hero/HeroFates.h"
#include "app/logic/march/MarchLogic.h"
#include "host/player/People.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace objectCateID;

// What is won outside of the city and in the trials, and the chests that victories bring.
namespace {

using Hours = std::chrono::duration<double, std::ratio<3600>>;

// Spreads a number of draws over several award lists by their weights and adds what they bring on
// average. With two draws, a list of weight 30 and an empty lot of weight 70, the list gets 2 * 30
// / 100 = 0.6 draws.
void addLots(Basket& basket, const PairList& lists, int times)
{
    double sum = 0;
    for (const Pair& list : lists)
        sum += list.value;
    // Key 0 is a lot that brings nothing. Its weight has to stay in the sum, or the other lists
    // would seem likelier than they are. Without any lists the loop doesn't run, so nothing is
    // divided by zero.
    for (const Pair& list : lists)
        if (list.key != 0)
            addOneOf(basket, ChestsLT::GetAward(list.key), times * list.value / sum);
}

// Qualities count from 1 and the configured weights from 0. A quality outside the list makes at()
// throw instead of reading past its end.
double shareOf(int quality)
{
    const std::vector<double> qualities = GlobalLT::GetChestsQualities();
    return qualities.at(static_cast<std::size_t>(quality - 1)) / std::accumulate(qualities.begin(), qualities.end(), 0.0);
}

const Exchanges opening{[](std::vector<Exchange>& all) {
    constexpr int usualGrade = 6, usualChests = 5;  // of the zone where he fights
    // Both ways of opening a chest share one basket of contents and differ only in price: gold
    // now, or hours of waiting. Each pair of grade and quality needs its row in the table, as the
    // result is dereferenced at once.
    for (int grade = 1; grade <= ChestsLT::GetChestsAllRankLen(); ++grade)
        for (int quality = ChestLogic::Copper; quality <= ChestLogic::Platinum; ++quality) {
            const int chest = ChestLogic::chestOf(grade, quality);
            const ChestInfoRow& row = *ChestsLT::GetChest(chest);
            // The middle is taken as a double, so a range from 3 to 4 counts as 3.5 gold. The
            // chest points equal the number of the quality.
            Basket inside{{GOLD, std::midpoint<double>(row.gold.low, row.gold.high)}, {time_goods::ChestPoint, quality}};
            for (const Pair& list : row.RegularDrop)
                addOneOf(inside, ChestsLT::GetAward(list.key), std::floor(list.value));
            addLots(inside, row.HeroRandom, row.HRandomTimes);
            addLots(inside, row.MateriaRandom, row.MRandomTimes);
            addLots(inside, row.GemRandom, row.GRandomTimes);
            all.push_back({.what = fmt::format("chest {} opened at once", chest),
                           .takes = {{chest, 1}, {GOLD, double(ChestLogic::openNowPrice(chest, row.UnlockTime.count()))}},
                           .gives = inside});
            all.push_back({.what = fmt::format("chest {} after its time", chest),
                           .takes = {{chest, 1}, {time_goods::ChestHour, Hours{row.UnlockTime}.count()}},
                           .gives = inside,
                           .usual = grade == usualGrade ? usualChests * shareOf(quality) : 0});
        }
    // This supplies the hours that the records with waiting take, so all chests opened that way
    // together share 24 hours a day.
    all.push_back({.what = "a day of chests, one at a time", .gives = {{time_goods::ChestHour, 24}}, .perDay = 1});
    // The points' chest is that of the castle.
    for (int castle = 1; castle <= 30; ++castle)
        all.push_back({.what = fmt::format("points' chest at castle {}", castle),
                       .takes = {{time_goods::ChestPoint, ChestsLT::GetIntegral(castle)}},
                       .gives = {{ChestLogic::chestOf(ChestLogic::gradeOfCastle(castle), ChestLogic::Gold), 1}},
                       .perDay = std::chrono::days{1} / std::chrono::duration<double>{GlobalLT::GetPointsChestCoolWaitTime()},
                       .castle = castle});
    // Only the first row of the table counts, and there must be one.
    const ChestFreeRow& gift = ChestsLT::Boxfreereward().front();
    // Dividing by a duration of doubles keeps fractions: a wait of four hours gives 6 a day, one
    // of five hours 4.8.
    const double perDay = std::chrono::days{1} / std::chrono::duration<double>{GlobalLT::GetChestsFreeCoolWaitTime()};
    all.push_back({.what = "the free chest", .gives = {{gift.key, gift.value}}, .perDay = perDay, .usual = perDay});
}};

// What a victory over such a level brings, by the share of his own that somebody has lost.
void addChest(Basket& basket, int level, double lostShare = 0)
{
    const int grades = ChestsLT::GetChestsAllRankLen();
    int grade = 1;
    // Climbs to the first grade whose range reaches up to the level. Levels above all ranges stay
    // with the last grade.
    while (grade < grades && level > ChestsLT::GetDropout(grade)->PVELv.high)
        ++grade;
    // The numbers come in pairs, a limit of the loss and then the chests for it. With {0.1, 1,
    // 0.3, 0.5} a loss of 0.2 passes the first limit and brings 0.5 chests. A loss equal to a
    // limit still belongs to it, and one beyond the last limit gets the last pair.
    const std::vector<double>& steps = ChestsLT::GetDropout(grade)->PVELost;
    std::size_t step = 0;
    while (step + 2 < steps.size() && lostShare > steps[step])
        step += 2;
    for (int quality = ChestLogic::Copper; quality <= ChestLogic::Platinum; ++quality)
        basket[ChestLogic::chestOf(grade, quality)] += steps.at(step + 1) * shareOf(quality);
}

const Exchanges troopTrials{[](std::vector<Exchange>& all) {
    constexpr int zonesOfCastle = 5, usualZone = 70, usualFights = 50;
    // The castle comes from dividing whole numbers, so level 70 belongs to castle 14 and level 74
    // does too.
    for (const ZoneChapterRow& row : WorldMapLT::L_ZoneChapter()) {
        Exchange fight{
            .what = fmt::format("troop trial {}", row.ZoneID), .castle = row.Lv / zonesOfCastle, .usual = row.Lv == usualZone ? usualFights : 0.0};
        add(fight.takes, row.EnterCond);
        addAll(fight.gives, row.BaseReward);
        // Seven levels of the trials count as one level for the chests, rounded up: 1 to 7 give 1,
        // 8 gives 2 and 70 gives 10.
        addChest(fight.gives, (row.Lv + 6) / 7);
        all.push_back(std::move(fight));
    }
    all.push_back({.what = "stamina of a morning", .gives = {{Vitality, WholeDefine::MAX_Vitality}}, .perDay = 1, .usual = 1});
    // A portion of the troops costs a fifth of what one of the heroes does. The dearest can be had again and again.
    const PairList& prices = WorldMapLT::GetPVEVitalityMoney();
    // The dearest purchase is recognised by its key being equal to the number of prices, which
    // relies on keys that count from 1 without gaps.
    for (const Pair& price : prices)
        all.push_back({.what = fmt::format("stamina, purchase {}", price.key),
                       .takes = {{GOLD, std::floor(price.value / 5)}},
                       .gives = {{Vitality, WorldMapLT::GetBuyValue().value_or(0)}},
                       .perDay = price.key == static_cast<int>(prices.size()) ? asOneLikes : 1});
}};

const Exchanges heroTrials{[](std::vector<Exchange>& all) {
    // The raw table only supplies the numbers of the zones; the typed row is then looked up by
    // number.
    readTable("L_PVEZoneChapter", [&all](const TableRow& cell) {
        const PVEZoneRow& row = *WorldMapLT::GetPVEZoneInfo(cell.integer("ZoneID"));
        const bool isElite = row.Type == PVEZoneType::EliteZone;
        Exchange sweep{.what = fmt::format("hero trial {} swept", row.ZoneID),
                       .perDay = isElite ? WorldMapLT::GetPVEZoneExploreNum(row.ZoneID) : asOneLikes};
        // Leaves the callback for this row alone, so a zone that can't be attacked again adds no
        // record and the reading goes on.
        if (!row.AgainAttack)
            return;
        add(sweep.takes, row.EnterCond);
        addAll(sweep.gives, row.BaseReward);
        addAll(sweep.gives, row.SweepReward);
        all.push_back(std::move(sweep));
    });
    Exchange meals{.what = "meals and rest of heroes", .perDay = 1, .usual = 1};
    for (const FreeVitalityWindow& meal : WorldMapLT::L_FreePVEHeroVitalityReward())
        add(meals.gives, meal.Reward);
    // What grows back by itself is added to the meals, with the interval counted in seconds: 1
    // point every 300 seconds would make 288 a day.
    meals.gives[PVE_HERO_VITALITY] += WorldMapLT::GetPVEVitalityNum() * 86400.0 / WorldMapLT::GetPVEVitalityTimeVal();
    all.push_back(std::move(meals));
    for (const Pair& price : WorldMapLT::GetPVEVitalityMoney()) {
        // Looks for the lowest VIP level that allows this many purchases. If level 0 allows 2 and
        // level 1 allows 4, the third purchase needs level 1. The search ends at 20.
        int vip = 0;
        while (vip < 20 && WorldMapLT::GetPVEVitalityBuyMax().value(vip) < price.key)
            ++vip;
        all.push_back({.what = fmt::format("heroes' stamina, purchase {}", price.key),
                       .takes = {{GOLD, price.value}},
                       .gives = {{PVE_HERO_VITALITY, double(WorldMapLT::GetPVEVitalitySingleNum())}},
                       .perDay = 1,
                       .vip = vip});
    }
}};

std::vector<RoundBattle::Troops> menOf(const MonsterRow& monster)
{
    std::vector<RoundBattle::Troops> men;
    for (const auto& [troop, lv, count] : monster.Troop)
        men.push_back({.troop = troop, .lv = int(lv), .count = std::llround(count)});
    return men;
}

const Exchanges onMap{[](std::vector<Exchange>& all) {
    constexpr double findsAnHour = 0.5;    // of what lies hidden
    constexpr double wayToMonster = 0.5;   // hours, there and back
    constexpr double waitForFriends = 5.0 / 60;
    constexpr int usualField = 4, usualHours = 30, usualGuest = 30900;
    // The first resource of a field names what is gathered. A field of the usual level counts for
    // 30 / 5 = 6 hours, unless it yields gold.
    for (const auto& [block, row] : WorldMapLT::ResourceGather()) {
        const int resource = row.TotalResource.front().key;
        Exchange hour{.what = fmt::format("an army's hour at field {}", block),
                      .takes = {{time_goods::ArmyHour, 1}},
                      .gives = {{resource, row.BaseGatherSpeed}},
                      .usual = row.Lv == usualField && resource != GOLD ? usualHours / 5.0 : 0.0};
        addAll(hour.gives, row.Reward, findsAnHour);
        all.push_back(std::move(hour));
    }
    for (const auto& [block, row] : WorldMapLT::Monster())
        for (const int armies : {1, WholeDefine::BaseHelpSlot, WholeDefine::MaxHelpSlot}) {
            // Armies that can't win leave no record for that number of them.
            const auto won = victoryOver(menOf(row), armies);
            if (!won)
                continue;
            const double hours = wayToMonster + (armies > 1 ? waitForFriends : 0);
            Exchange victory{.what = fmt::format("monster {}, with {} armies", block, armies), .takes = won->losses};
            victory.usual = armies == 1 && block == usualGuest ? 4 : 0;
            // The losses may be joined by hours here because takes began as a copy of them.
            // Several armies need 0.5 + 5 / 60 hours, about 35 minutes.
            victory.takes[time_goods::ArmyHour] += hours;
            // While one army is under way the player looks after the others too, so a victory
            // costs only its part of his attention.
            victory.takes[time_goods::WatchedHour] += wayToMonster / MarchLogic::mostArmies;
            Basket found;
            addOneOf(found, row.Reward);
            addChest(found, row.Lv, won->lostShare);
            // The find is split evenly: 0.6 chests won by three armies count as 0.2 for this one.
            for (const auto& [good, count] : found)
                victory.gives[good] += count / armies;
            all.push_back(std::move(victory));
        }
    // Each lord pays once a week.
    const double ransomsADay = static_cast<double>(people::lordsOf(1).size()) / 7;
    all.push_back({.what = "the ransom of a lord whom nobody plays",
                   .takes = {{time_goods::ArmyHour, wayToMonster}},
                   .gives = {{GOLD, HeroFates::ransom(1)}},
                   .perDay = ransomsADay,
                   .usual = 4});
    all.push_back({.what = "a day of armies", .gives = {{time_goods::ArmyHour, 24 * MarchLogic::mostArmies}}, .perDay = 1});
    all.push_back({.what = "six hours of giving orders", .gives = {{time_goods::WatchedHour, 6}}, .perDay = 1});
}};

}

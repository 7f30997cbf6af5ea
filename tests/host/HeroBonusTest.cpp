/*
 * Checks that bonuses change something the game really computes. The first two tests work by
 * comparison: they take a list of numbers in a plain state, give one bonus, take the list again
 * and demand that it differs, no matter by how much. atWork, inBattle and leading make such lists,
 * and Posts provides the city, the hero stripped of his gear and the lists to compare with. The
 * third test needs no host: it puts fighters into a trial battle and, for ranks and pieces, also
 * compares the amounts with the tables.
 */
#include "TestCity.h"

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/config/DescriptionLT.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/technology/TechnologyLogic.h"
#include "app/logic/trials/FightArmy.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/HospitalLogic.h"
#include "host/buff/Buffs.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Production.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"
#include "host/march/Marches.h"
#include "host/technology/HostResearch.h"
#include "host/troop/Troops.h"

#include <map>
#include <set>

using namespace std::chrono_literals;

namespace {

constexpr int spearman = 80000;
constexpr std::array everyArm{spearman, 80001, 80002, 80003, 82017, 86000};
constexpr std::int64_t outside = 77;  // an army that stands somewhere
// Large enough to show in results that are counted in whole seconds or whole soldiers.
constexpr double much = 0.5;

// What somebody in the city, at the head of an army or on the wall changes, in numbers.
std::vector<double> atWork(Request& request)
{
    const HostCity city{request};
    const HostTroops soldiers{request};
    const HostResearch research{request};
    // The amounts are huge so that a small percentage survives rounding: one percent of 1,000,000
    // seconds is still 10,000. The order of the numbers does not matter, as long as it is the same
    // in both lists that are compared.
    std::vector<double> felt{
        static_cast<double>(BuildingLogic::GetRealTime(city, 1'000'000s).count()),
        static_cast<double>(BarracksLogic::IsCanProductTroop(city, soldiers, spearman, 100'000).RecruitTime),
        static_cast<double>(BarracksLogic::IsCanProductTroop(city, soldiers, everyArm.back(), 100'000).RecruitTime),
        static_cast<double>(HospitalLogic::GetTroopCureInfo(city, soldiers, {{spearman, 100'000}}).RecruitTime),
        static_cast<double>(
            EquipGemLogic::seconds(EquipGemLT::MergeEquip().front().Index, city.additionPercentage(PropertyAdditionID::MergeEquipSpeed))),
        city.troopUpKeep(),
        city.additionPercentage(PropertyAdditionID::RobProtection)};
    // One sum over all technologies is enough, since a change in the time of any of them moves it.
    double learning = 0;
    for (const int technology : TechnologyLT::TechnologyIDList())
        learning += static_cast<double>(TechnologyLogic::IsCanResearchTechnology(city, research, technology).RealTime.count());
    felt.push_back(learning);
    for (const int resource : production::resources())
        felt.push_back(static_cast<double>(BuildingLogic::GetResourceInfo(city, resource).TotalOutPut));
    return felt;
}

// The leader goes with the army and the keeper stands on the wall; an empty id means that there is
// none. Six arms with three values each give 18 numbers.
std::vector<double> inBattle(const Request& request, ObjectId leader, ObjectId keeper)
{
    std::vector<double> felt;
    for (const int troop : everyArm) {
        const auto strength = troops::strength(request, troop, leader, TroopLT::TroopIDList(), keeper);
        felt.insert(felt.end(), {strength.attack, strength.health, strength.defence});
    }
    return felt;
}

// Takes the fighting strength with the hero as leader, then what he does for a march: its time,
// its size, its free load and its gathering.
std::vector<double> leading(Request& request, ObjectId hero)
{
    std::vector<double> felt = inBattle(request, hero, {});
    // This army is only described here and not stored. Its id is that of the place to which Posts
    // has moved the soldiers, which is how the two belong together.
    const Army army{.id = outside, .player = request.player, .leaders = {{spearman, hero}}};
    felt.push_back(static_cast<double>(marches::way(request, {army}, {1, 10, 10}, {1, 300, 300}).count()));
    felt.push_back(marches::peopleLimit(request, army.leaders));
    felt.push_back(marches::freeLoad(request, army));
    felt.push_back(additionPercentage(request, PropertyAdditionID::GatherSpeed, {&hero, 1}));
    return felt;
}

// The order of construction counts: TestCity is there first, then bare is read through its ask(),
// and only the body of the constructor fills before, for which felt() needs bare.
struct Posts : TestCity {
    Posts()
    {
        give(spearman, 1000);
        // Without soldiers at this place the army that leading() describes would have nobody in
        // it.
        host->perform(player.id, [](Request& request) { troops::move(request, {{spearman, 1000}}, troops::home, troops::away(outside)); });
        for (const int post : {City_Position::Commander, City_Position::Aediles, City_Position::Vindicator})
            before[post] = felt(post, {});
    }

    // What his player feels of the hero on a post, with what `change` gives him.
    template <class Change>
    std::vector<double> felt(int post, Change change)
    {
        // Everything happens within one request: empty the posts, appoint the hero, give him the
        // change, store him, and then measure what belongs to the post.
        return ask([&](Request& request) {
            // The hero is to work on one post at a time, or the effect of an earlier one would mix
            // with this one.
            request.db().run("DELETE FROM city_post WHERE player = ?", request.player);
            heroes::appoint(request, bare.id, post);
            // Starting from a copy of bare keeps changes from adding up: the update below
            // overwrites whatever an earlier call stored.
            Hero hero = bare;
            // A callable with other parameters would be passed over without a word, and its caller
            // would find no difference. So a change has to take a Request& and a Hero&.
            if constexpr (std::is_invocable_v<Change, Request&, Hero&>)
                change(request, hero);
            heroes::update(request, hero);
            return post == City_Position::Aediles     ? atWork(request)
                   : post == City_Position::Commander ? leading(request, hero.id)
                                                      : inBattle(request, {}, hero.id);
        });
    }
    // A template cannot deduce its parameter from {}, so felt(post, {}) chooses the plain
    // overload. That one names the template argument explicitly, otherwise it would call itself
    // without end.
    struct Nothing {};
    std::vector<double> felt(int post, Nothing) { return felt<Nothing>(post, {}); }

    // A hero without anything.
    Hero bare = ask([](Request& request) {
                    Hero hero = heroes::all(request).front();
                    // Skills in slots, called skills and pieces worn are taken off, so that the
                    // lists in before owe nothing to them.
                    hero.data.clear_skillsoltdatalist();
                    hero.data.clear_liveskillsoltdatalist();
                    for (auto& slot : *hero.data.mutable_pvpequipslot())
                        setObjectId(slot.mutable_object(), {});
                    return std::optional{hero};
                }).value();
    std::map<int, std::vector<double>> before;
};

} // namespace

TEST_CASE("whatever a leader can learn, wear or call is felt on the post that it is made for")
{
    Posts posts;
    // Compares with the list of the same post, as lists of different posts hold different numbers.
    const auto isFelt = [&](int post, auto change) { return posts.felt(post, change) != posts.before.at(post); };

    // These are the skills of this hero's own kind, tried at their highest level on the post that
    // the table names for them.
    for (const auto& learnt : HeroLT::GetHeroSkillList(posts.bare.id.ObjectID)) {
        const int skill = learnt.first;
        CAPTURE(DescriptionLT::GetName(skill));
        CHECK(isFelt(*HeroLT::GetHeroSkillCate(skill, 1), [&](Request&, Hero& hero) {
            auto* const learned = hero.data.mutable_skilllist()->add_skilldata();
            learned->set_key(skill);
            learned->set_value(learnt.second.MaxLv_);
        }));
    }

    std::map<int, bool> skills;  // and whether they are called
    // The map keeps a skill once however many heroes have it. The loops that follow may overwrite
    // the entry, so the last source decides whether it counts as called.
    for (const auto& [kind, _] : HeroLT::GetHeroList())
        skills[*HeroLT::GetHeroAdventureSkill(kind)] = false;
    for (const int slot : {1, 2, 3})
        for (const bool isLive : {false, true})
            for (const SkillRandomRow& row : HeroLT::GetHeroSkillRandomListByIndex(slot, isLive))
                skills[row.SkillID] = isLive;
    // A skill made for several posts has to be felt on each of them.
    for (const auto& entry : skills)
        for (const int post : HeroLT::GetSkillDataPosCond(entry.first)) {
            const int skill = entry.first;
            const bool isLive = entry.second;
            CAPTURE(DescriptionLT::GetName(skill));
            CHECK(isFelt(post, [&](Request&, Hero& hero) {
                auto& data = *(isLive ? hero.data.add_liveskillsoltdatalist() : hero.data.add_skillsoltdatalist())->mutable_skilldata();
                data.set_skillid(skill);
                data.set_alive(isLive);
                auto* const buff = data.mutable_battledata()->add_bufflist();
                // The first buff of the skill is given the value of much instead of its own, so
                // the check is about whether the buff is heeded, not about its size.
                buff->set_buffid(static_cast<int>(HeroLT::GetSkillData(skill, 1)->BuffList.front()));
                buff->set_value(much);
            }));
        }

    // The addition is captured by value, because the returned function is called after this one
    // has ended.
    const auto wearing = [&](int addition) {
        return [addition](Request& request, Hero& hero) {
            tutorial::EquipPB piece;
            // The piece itself is always the same kind, the first that fits slot 1. Only its one
            // property changes, so an addition can be tried whichever piece really brings it.
            setObjectId(piece.mutable_equipid(), {EquipGemLT::GetHeroSoltEquip(hero.id.ObjectID, 1)->front(), 0});
            piece.set_layer(Colors::WHITE);
            auto* const property = piece.add_pvpprop();
            property->set_key(addition);
            property->set_value(much);
            // Equipment is added first, since the slot needs the id that this returns. Index 0 is
            // slot 1.
            setObjectId(hero.data.mutable_pvpequipslot(0)->mutable_object(), equipment::add(request, piece));
        };
    };
    // Many pieces share their additions; the set leaves one trial for each pair.
    std::set<std::pair<int, int>> worn;  // on a post, an addition
    for (const auto& [kind, _] : HeroLT::GetHeroList())
        for (int slot = 1; slot <= 6; ++slot)
            for (const int piece : *EquipGemLT::GetHeroSoltEquip(kind, slot)) {
                // Both the fixed properties and those that polishing may bring are gathered, for
                // the post of the hero who wears the piece.
                const PVPEquipLayerRow& row = *EquipGemLT::GetHeroPVPLayerEquip(piece, Colors::ORANGE);
                for (const Pair& property : row.Property)
                    worn.insert({*HeroLT::GetHeroPost(kind), property.key});
                for (const Result& polish : row.RefineProp)
                    worn.insert({*HeroLT::GetHeroPost(kind), polish.key});
            }
    for (const auto& entry : worn) {
        CAPTURE(DescriptionLT::GetName(entry.second));
        CAPTURE(entry.first);
        CHECK(isFelt(entry.first, wearing(entry.second)));
    }

    std::set<int> jewels;
    for (const auto& [first, last] : {std::pair{75000, 75012}, std::pair{75050, 75067}})  // the others are better cuts of these
        for (int jewel = first; jewel <= last; ++jewel)
            jewels.insert(EquipGemLT::GetGemProperty(jewel)->front().key);
    for (const int addition : jewels) {
        CAPTURE(DescriptionLT::GetName(addition));
        // A jewel need not serve every post, one is enough. The inner brackets are needed because
        // doctest cannot take apart an expression with ||.
        CHECK((isFelt(City_Position::Commander, wearing(addition)) || isFelt(City_Position::Aediles, wearing(addition)) ||
               isFelt(City_Position::Vindicator, wearing(addition))));
    }
}

TEST_CASE("whatever else a player buys, builds, is given or called by the king is felt")
{
    // Each addition as it is sold: some of the king's titles mock.
    std::map<std::pair<int, bool>, std::pair<double, std::string>> sold;
    // Insert leaves an existing entry alone, so the first seller of an addition sets its value: if
    // 0.1 comes first, a later 0.3 is ignored. Gains and losses have different keys and are both
    // tried.
    const auto sell = [&](const std::string& by, const PairList* additions) {
        if (additions)
            for (const Pair& addition : *additions)
                sold.insert({{addition.key, addition.value < 0}, {addition.value, by}});
    };
    // Items without a duration are passed over, as are those for which there is no buff.
    for (int item = 40000; item <= 45100; ++item)  // all that last, with blessings, powers of deeds and titles
        if (const ResultList* const results = ObjectLT::GetNeedTime(item) ? ObjectLT::GetBuffResult(item) : nullptr)
            for (const Result& addition : *results)
                sold.insert({{addition.key, addition.value < 0}, {addition.value, DescriptionLT::GetName(item)}});
    for (int lv = 1; lv <= 15; ++lv)
        sell("VIP", VIPLT::GetBenefits(lv));
    readTable("L_MonthlyVip", [&](const TableRow& row) {
        const PairList benefits = row.pairs("Benefits");
        sell("monthly VIP", &benefits);
    });
    for (const PlayerLT::MarchView& look : PlayerLT::getAllMarchViewList())
        sell("the look of marches", &look.buff);
    for (const AllianceTechnologyRow& row : AllianceLT::AllianceTechnology().rows())
        if (!row.AddBuffProp.empty() && row.AddBuffProp.front().key != row.Index)  // the others are rules of the alliance
            sell(DescriptionLT::GetName(row.Index), &row.AddBuffProp);
    // Level 30 adds only what level 1 does not have yet, as the first value stays.
    for (const int kind : BuildLT::GetBuildIDList())
        for (const int lv : {1, 30})
            sell(DescriptionLT::GetName(kind), BuildLT::GetBenefits(kind, lv));
    sell("the altar", &BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, 30));
    // Tables that were not read would leave nothing to try, and the test would pass for no reason.
    REQUIRE(sold.size() > 40);

    // These are on or off; who asks for them has tests of his own.
    using namespace PropertyAdditionID;
    // Erasing has to find each of them, so the list cannot name a state that nothing sells any
    // more.
    for (const int state : {VipActiveBuff, WarFreeBuff, StopInvestigateBuff, ShowMoreTroop, ExConstructQue, CityAppearance, Protection,
                            AchievementPower, EmbassyDefense})
        CHECK(sold.erase({state, false}) == 1);

    Posts posts;
    // No army is slower than one without any addition: a lost courier is felt by whoever has some.
    posts.host->db().run("INSERT INTO march_look (player, look, isUsed) VALUES (?, 8003, 1)", posts.player.id);
    // Value 0 asks for the list without a buff. Otherwise the buff is given, measured and removed
    // within the same request, so that nothing is left for the next addition.
    const auto felt = [&](int addition, double value) {
        return posts.ask([&](Request& request) {
            if (value != 0)
                buffs::add(request, buffType::BT_Personal, {{addition, value}}, 1h);
            std::vector<double> all = atWork(request);
            for (const int troop : TroopLT::TroopIDList()) {
                const auto strength = troops::strength(request, troop, {}, TroopLT::TroopIDList());
                all.insert(all.end(), {strength.attack, strength.health, strength.defence});
            }
            const Army army{.id = outside, .player = request.player};
            // Marches that trade are measured besides the others, since an addition may count for
            // only one kind.
            for (const bool trades : {false, true})
                all.push_back(static_cast<double>(marches::way(request, {army}, {1, 10, 10}, {1, 300, 300}, trades).count()));
            all.push_back(marches::peopleLimit(request, {}));
            all.push_back(marches::freeLoad(request, army));
            all.push_back(additionPercentage(request, GatherSpeed));
            // Experience is measured by teaching the hero and reading what was stored. Writing
            // bare back afterwards is essential: his experience would otherwise grow with each
            // call, and every later list would differ.
            heroes::teach(request, posts.bare, 100);
            all.push_back(static_cast<double>(heroes::find(request, posts.bare.id)->base().exp()));
            heroes::update(request, posts.bare);
            buffs::remove(request, addition);
            return all;
        });
    };
    const auto before = felt(0, 0);
    // Measuring twice must give the same, or the checks below would succeed because of the
    // measuring and not because of the addition.
    REQUIRE(felt(0, 0) == before);
    for (const auto& entry : sold) {
        const int addition = entry.first.first;
        const double value = entry.second.first;
        CAPTURE(DescriptionLT::GetName(addition));
        CAPTURE(value);
        CAPTURE(entry.second.second);
        CHECK(felt(addition, value) != before);
    }
}

TEST_CASE("every rank, star, piece and skill of a hero is felt in the trials")
{
    // The defaults describe the plain fighter, so a caller names only what differs. A piece of 0
    // means that none is worn.
    struct Grown {
        int layer = ObjectNewColor::NEW_WHITE, star = 1, piece = 0, pieceLayer = 0;
    };
    const auto fighter = [](int kind, const Grown& grown) {
        tutorial::HeroDetailPB hero;
        auto& data = *hero.mutable_herodata();
        setObjectId(data.mutable_object(), {kind, 1});
        data.mutable_baseproperty()->set_pvelv(50);
        data.mutable_baseproperty()->set_pvelayer(grown.layer);
        data.mutable_baseproperty()->set_pvestar(grown.star);
        if (grown.piece) {
            // The slot only refers to the piece by its id, while its layer is in the equipment
            // data; both have to carry the same id.
            setObjectId(data.add_pveequipslot()->mutable_object(), {grown.piece, 1});
            setObjectId(hero.add_pveequipdata()->mutable_equipid(), {grown.piece, 1});
            hero.mutable_pveequipdata(0)->set_equiplayer(grown.pieceLayer);
        }
        return fighterOf(hero);
    };
    // What the fight makes of somebody.
    const auto values = [&](int kind, const Grown& grown) {
        // The values are read after the battle has begun, so they are those the fight works with
        // and not those written into the hero.
        std::vector members{fighter(kind, grown)};
        HBaseBattlePVE battle{battleTables()};
        battle.BeginBattle(members, 1);
        std::map<int, double> found;
        // Properties strictly between P_Tech and P_MaxHP are left out and are missing from the
        // map, so at() would throw if a table named one of them.
        for (int property = HeroProperty::P_Armor; property <= HeroProperty::P_EnergyPenetration; ++property)
            if (property <= HeroProperty::P_Tech || property >= HeroProperty::P_MaxHP)
                found[property] = members.front().fightPer->GetBaseProperty(static_cast<HBattleWholeDefine::HPropertyCate>(property));
        return found;
    };
    // Has it an effect with something for each level?
    const auto grows = [](int skill) {
        const HBattleDataLT& tables = HBattleDataLT::shared();
        return std::ranges::any_of(tables.GetBattleSkillItem(skill)->CellTargets, [&](const CellTarget& target) {
            // If the target has a custom skill item, that alone decides; the normal effects are
            // not looked at then.
            if (const auto* const scene = tables.GetBattleCustomSkillItem(target.cellID))
                return scene->Data.at(1).value_or(0) != 0;
            constexpr std::array forEachLevel{10100, 11100, 20101, 21100, 21150, 22100, 22150, 33101, 33120, 34100, 35000};
            // It takes both an effect from the list and a value other than zero: a listed effect
            // with 0 does not count.
            return std::ranges::any_of(tables.GetBattleNormalSkillItem(target.cellID)->CellResult, [&](const KeyValue& effect) {
                return effect.value != 0 && std::ranges::count(forEachLevel, effect.key) > 0;
            });
        });
    };
    for (const auto& entry : HeroLT::GetHeroList()) {
        const int kind = entry.first;
        CAPTURE(DescriptionLT::GetName(kind));
        const auto plain = values(kind, {});
        // Here before moves up with each rank, while plain stays as it is for the pieces further
        // down.
        auto before = plain;
        for (int layer = ObjectNewColor::NEW_GREEN; layer <= ObjectNewColor::NEW_PURPLE_IV; ++layer) {
            const auto now = values(kind, {.layer = layer});
            // The table holds what a rank adds to the one below: a property that goes from 40 to
            // 52 needs an entry of 12.
            for (const Pair& property : HeroLT::GetPveUpgradeLayerAddProperty(kind, layer)) {
                CAPTURE(property.key);
                CHECK(now.at(property.key) - before.at(property.key) == doctest::Approx(property.value));
            }
            before = now;
        }
        // For stars no amount is compared, only that each one differs from the star before it.
        for (int star = 2; star <= 5; ++star)
            CHECK(values(kind, {.star = star}) != values(kind, {.star = star - 1}));
        for (int slot = 1; slot <= 6; ++slot) {
            const int piece = *HeroLT::GetHeroOriEquipId(kind, slot);
            // Several groups may raise the same property, and the fight shows only the total: 10
            // in one and 15 in another must appear as 25.
            std::map<int, double> sum;
            for (const PairList& group : HeroLT::GetPveEquipmentProperty(piece, ObjectNewColor::NEW_PURPLE_IV))
                for (const Pair& property : group)
                    sum[property.key] += property.value;
            // One piece at a time is worn, at a hero of the lowest rank, so the difference to
            // plain is due to this piece alone.
            const auto now = values(kind, {.piece = piece, .pieceLayer = ObjectNewColor::NEW_PURPLE_IV});
            for (const auto& raised : sum) {
                CAPTURE(raised.first);
                CHECK(now.at(raised.first) - plain.at(raised.first) == doctest::Approx(raised.second));
            }
        }
        // Skills are judged by their tables without a fight, so this shows that a level has
        // something to act on and not how much it does.
        for (const int skill : HeroLT::GetPveHeroPropertyBase(kind)->SkillID) {
            CAPTURE(DescriptionLT::GetName(skill));
            CHECK(grows(skill));
        }
    }
}

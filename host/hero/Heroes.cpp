/*
 * Stores each player's heroes as serialized records and holds the rules for how they join, learn,
 * pay, die and return. Readers go through all(), find() or has(), which first move heroes from the
 * older table, and they get copies. A changed hero lasts only once update() has written him; it
 * also works out his equipment's power, corrects the player's power and tells the client. Goods of
 * the hero and experience kinds arrive through gain() and gainExperience(). Death starts a
 * countdown whose end sets the hero free again.
 */
#include "host/hero/Heroes.h"

#include "app/config/Certain.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/logic/hero/HeroPower.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/equip/Equipment.h"
#include "host/hero/SlotSkills.h"
#include "host/hero/TrialPoints.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"
#include "host/technology/HostResearch.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {

constexpr int firstLayer = ObjectNewColor::NEW_WHITE;
constexpr int firstStar = 1;
constexpr int equipmentSlots = 6;
// The time until rise() frees a dead hero, unless he is called back sooner.
constexpr HostTime death = std::chrono::hours{72};

// A hero who is new to his player.
Hero newHero(ObjectId id)
{
    Hero hero{.id = id, .data = {}};
    setObjectId(hero.data.mutable_object(), id);
    hero.base().set_lv(1);
    hero.base().set_highestlv(1);
    hero.base().set_exp(0);
    hero.base().set_state(HeroState::Idle);
    hero.base().set_pvelv(1);
    hero.base().set_pveexp(0);
    hero.base().set_pvelayer(firstLayer);
    hero.base().set_pvestar(firstStar);
    // Slots count from 1. Each gets an empty pvp place and an empty pve place, twelve in all.
    for (int slot = 1; slot <= equipmentSlots; ++slot)
        for (auto* place : {hero.data.add_pvpequipslot(), hero.data.add_pveequipslot()}) {
            place->set_slottype(slot);
            setObjectId(place->mutable_object(), {});
        }
    hero.data.mutable_skilllist()->set_skillpoint(0);
    slotSkills::bringAlong(hero);
    // The first layer opens the plain blow and then the first skill.
    if (const auto& opened = HeroLT::GetPveUpgradeLayerUnlockSkill(id.ObjectID, firstLayer); !opened.empty()) {
        auto* skill = hero.data.mutable_pveskilllist()->add_skilldata();
        // Of the skills that the layer opens only the last one is entered as learned.
        skill->set_key(opened.back());
        skill->set_value(1);
    }
    return hero;
}

// Replaces the whole record under player and private number. It changes no power and tells the
// client nothing, so changes to a stored hero go through update().
void keep(const Request& request, const Hero& hero)
{
    request.db().run("INSERT OR REPLACE INTO hero_data (player, private, id, data) VALUES (?, ?, ?, ?)", request.player, hero.id.PrivateID,
                     hero.id.ObjectID, hero.data.SerializeAsString());
    rankings::heroesChanged(request);
}

// Uses the equipment power noted in the record, not the equipment itself, so set_equipmentpow()
// has to come first.
double powerOf(const Hero& hero)
{
    return static_cast<double>(HeroPower::leaderPower(hero.base().equipmentpow(), hero.lv()));
}

// Worlds that are older than the record kept heroes in columns.
void moveOlder(Request request)
{
    std::vector<Hero> older;
    {
        // Deletes and reads in one statement, so each hero is moved once and later calls find
        // nothing. All are gathered before the block ends, and the writing begins only after it.
        auto row = request.db().query("DELETE FROM hero WHERE player = ? RETURNING id, private, lv, exp, skillPoints, state, pveLv, pveExp, "
                                      "pveLayer, pveStar, captor, ransom",
                                      request.player);
        while (row.step()) {
            Hero& hero = older.emplace_back(newHero({row.get<int>(0), row.get<int>(1)}));
            auto& base = hero.base();
            base.set_lv(row.get<int>(2));
            // The old table has no highest level, so the present one is taken. With a lower one,
            // teach() could give points again for levels already passed.
            base.set_highestlv(row.get<int>(2));
            base.set_exp(row.get<std::int64_t>(3));
            hero.data.mutable_skilllist()->set_skillpoint(row.get<std::int64_t>(4));
            base.set_state(row.get<int>(5));
            base.set_pvelv(row.get<int>(6));
            base.set_pveexp(row.get<std::int64_t>(7));
            base.set_pvelayer(row.get<int>(8));
            base.set_pvestar(row.get<int>(9));
            // A captor of 0 means that nobody holds him, and the fields of captivity stay unset.
            if (const auto captor = row.get<PlayerId>(10); captor != 0) {
                base.set_capturedplayerid(captor);
                setObjectId(base.mutable_capturedcityid(), cityID);
                base.set_blackmailmoney(row.get<std::int64_t>(11));
            }
        }
    }
    for (Hero& hero : older) {
        slotSkills::openLive(hero);
        equipment::outfit(request, hero);
        // Comes after outfit() and before keep(), so that the record and the power added below
        // agree with what he wears.
        hero.base().set_equipmentpow(equipment::powerOf(request, hero));
        keep(request, hero);
        Goods{request}.change(objectCateID::POWER, powerOf(hero));
    }
}

// Of a countdown only the number is kept.
void tellTime(const Request& request, tutorial::TimeInfoPB& time)
{
    // Begin and end are worked out again from the countdown at each reading. If it no longer
    // exists the field is emptied, number included.
    if (const auto found = due::find(request, time.timeid()))
        time = found->info(request.now);
    else
        time.Clear();
}

std::vector<Hero> readHeroes(const Request& request, engine::Statement row)
{
    std::vector<Hero> heroes;
    while (row.step()) {
        Hero& hero = heroes.emplace_back(Hero{.id = {row.get<int>(0), row.get<int>(1)}, .data = {}});
        hero.data.ParseFromString(row.get<std::string>(2));
    }
    // A second pass, so that the countdowns are looked up only after the query has been read to
    // its end.
    for (Hero& hero : heroes) {
        if (hero.base().has_revivetime())
            tellTime(request, *hero.base().mutable_revivetime());
        if (hero.base().has_exploretime())
            tellTime(request, *hero.base().mutable_exploretime());
        for (auto& slot : *hero.data.mutable_liveskillsoltdatalist())
            if (slot.skilldata().has_timeinfo())
                tellTime(request, *slot.mutable_skilldata()->mutable_timeinfo());
    }
    return heroes;
}

tutorial::StoreHouseItemPB item(const Hero& hero)
{
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), hero.id);
    item.set_count(1);
    item.set_itemcate(objectCateID::HERO);
    *item.mutable_herodata() = hero.data;
    return item;
}

void join(Request& request, Goods& goods, int kind)
{
    // The first hero gets private number 1, later ones one more than the highest: after 4 comes 5.
    // gain() has called has() before this, so heroes from the older table are already moved and
    // counted.
    Hero hero =
        newHero({kind, request.db().value<int>("SELECT ifnull(max(private), 0) + 1 FROM hero_data WHERE player = ?", request.player).value()});
    equipment::outfit(request, hero);
    hero.base().set_equipmentpow(equipment::powerOf(request, hero));
    keep(request, hero);
    goods.tell(item(hero));
    goods.change(objectCateID::POWER, powerOf(hero));
    // He takes a commander's post if one is open and otherwise stays a civilian.
    heroes::appoint(request, hero.id, heroes::hasRoom(request, City_Position::Commander) ? City_Position::Commander : City_Position::Civilian);
}

// Nobody has a hero twice: the second one leaves as many of his seals as the exchange asks for him.
void gain(Request& request, Goods& goods, ObjectId object, double count)
{
    // The count is cut to a whole number. Of 3 of a hero not yet owned, the first joins and the
    // other two become seals. If there is no seal for him, a further one leaves nothing.
    for (int i = 0; i < static_cast<int>(count); ++i) {
        if (!heroes::has(request, object.ObjectID))
            join(request, goods, object.ObjectID);
        else if (const auto seal = HeroLT::GetHeroPieceIDbyObjectID(object.ObjectID))
            goods.change(*seal, certain(HeroLT::GetHeroPieceByObjectID(object.ObjectID)));
    }
}
const GoodsKind heroGoods{objectCateID::HERO, gain};

// What the city's works teach goes to whoever sees to them, else to the commander. Who knows it all leaves it to the next.
void gainExperience(Request& request, Goods&, ObjectId, double count)
{
    // The first who can still learn gets the whole count and the search ends. If nobody on either
    // post can, the experience is lost.
    for (const int post : {City_Position::Aediles, City_Position::Commander})
        for (const ObjectId id : HostCity{request}.heroesOn(post))
            if (const auto hero = heroes::find(request, id); hero && !heroes::isAtTop(*hero))
                return heroes::teach(request, *hero, count);
}
const GoodsKind experience{objectCateID::HERO_EXP, gainExperience};

void fill(Request& request, tutorial::StoreHouseMsg& library)
{
    for (const Hero& hero : heroes::all(request))
        *library.add_item() = item(hero);
}
const Library library{2, fill};

int highestLevel(const Request& request)
{
    // Stays 0 for a player without heroes.
    int highest = 0;
    for (const Hero& hero : heroes::all(request))
        highest = std::max(highest, hero.lv());
    return highest;
}
const HeroLevel highest{highestLevel};

double additions(const Request& request, int addid, std::span<const ObjectId> heroes)
{
    double total = 0;
    for (const ObjectId id : heroes) {
        const auto hero = heroes::find(request, id);
        // An id that isn't among the player's heroes adds nothing.
        if (!hero)
            continue;
        // Declared outside the lambda because the pointer it returns points in here. That pointer
        // is good only until the next piece is looked up.
        std::optional<tutorial::EquipPB> piece;
        total += HeroAdditions::of(hero->data, heroes::postOf(request, id), addid, [&](ObjectId worn) {
            piece = equipment::find(request, worn);
            return piece ? &*piece : nullptr;
        });
    }
    return total;
}
const AdditionShare share{AdditionSource::Heroes, additions};

void rise(Request& request, const Due& due)
{
    // The countdown carries only the private number, while find() wants the kind as well, so all
    // heroes are searched.
    for (Hero& hero : heroes::all(request))
        if (hero.id.PrivateID == due.subject) {
            heroes::free(hero);
            heroes::update(request, hero);
        }
}
const DueKind rising{HostDueKind::HeroRises, rise};

// New heroes are written to hero_data alone. The older table is still created, because moveOlder()
// runs its DELETE on it before each read and would fail without it.
const Feature heroFeature{R"(
    CREATE TABLE IF NOT EXISTS hero_data (
        player INTEGER NOT NULL,
        private INTEGER NOT NULL,
        id INTEGER NOT NULL,
        data BLOB NOT NULL,
        PRIMARY KEY (player, private)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS hero (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        private INTEGER NOT NULL,
        lv INTEGER NOT NULL DEFAULT 1,
        exp INTEGER NOT NULL DEFAULT 0,
        skillPoints INTEGER NOT NULL DEFAULT 0,
        state INTEGER NOT NULL DEFAULT 0,
        pveLv INTEGER NOT NULL DEFAULT 1,
        pveExp INTEGER NOT NULL DEFAULT 0,
        pveLayer INTEGER NOT NULL,
        pveStar INTEGER NOT NULL,
        captor INTEGER NOT NULL DEFAULT 0,
        ransom INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (player, private)) WITHOUT ROWID;
)",
                          {}};

} // namespace

namespace heroes {

std::vector<Hero> all(const Request& request)
{
    // Without this the heroes of an older world would be missing from the list. The same holds for
    // find() and has().
    moveOlder(request);
    return readHeroes(request, request.db().query("SELECT id, private, data FROM hero_data WHERE player = ?", request.player));
}

// Both the private number and the kind must match. The hero is a copy, and changing him changes
// nothing in the database.
std::optional<Hero> find(const Request& request, ObjectId id)
{
    moveOlder(request);
    auto heroes = readHeroes(request, request.db().query("SELECT id, private, data FROM hero_data WHERE player = ? AND private = ? AND id = ?",
                                                         request.player, id.PrivateID, id.ObjectID));
    return heroes.empty() ? std::nullopt : std::optional(std::move(heroes.front()));
}

void nameOfficer(const Request& owner, Hero& hero)
{
    // Real players' heroes and those already named are left as they are.
    if (!people::isMadeUp(owner.player) || hero.data.heroname().flag())
        return;
    // His place among the owner's heroes by kind: with two of a lower id he gets number 2, counted
    // from 0. The name is set on the hero in hand and not stored here.
    const auto rank = std::ranges::count_if(all(owner), [&](const Hero& other) { return other.id.ObjectID < hero.id.ObjectID; });
    hero.data.mutable_heroname()->set_flag(true);
    hero.data.mutable_heroname()->set_namestr(people::officerOf(owner.player, std::size_t(rank)));
}

// Asks for the kind, whatever the private number, which is how gain() keeps a hero from joining
// twice.
bool has(const Request& request, int kind)
{
    moveOlder(request);
    return request.db().query("SELECT 1 FROM hero_data WHERE player = ? AND id = ?", request.player, kind).step();
}

int refusal(const std::optional<Hero>& hero)
{
    if (!hero)
        return ErrDefine::Err_Not_Hero;
    return HeroLogic::mayGrow(hero->data) ? ErrDefine::Err_None : ErrDefine::Err_HeroIsNotIdle;
}

int pay(Request& request, Hero& hero, const HeroLogic::Cond& cond)
{
    // Without a condition there is no step to pay for, and the level is given as the reason.
    if (!cond)
        return ErrDefine::Err_Hero_Level;
    Goods goods{request};
    const HeroLogic::Means means{goods, hero.data, static_cast<double>(trialPoints::owned(request))};
    PairList price;
    for (const Pair& pair : *cond) {
        // What is owned is rounded up before comparing, so 9.2 is enough for a price of 10.
        const bool isThere = std::ceil(means.ownedCount({pair.key, 0})) >= pair.value;
        // Kinds of this sort, once reached, are only compared and not taken.
        if (HeroLogic::Means::isReached(pair.key)) {
            if (!isThere)
                return ErrDefine::Err_Hero_Level;
        } else if (!isThere) {
            return ErrDefine::Err_Not_Enough;
        } else if (pair.key == objectCateID::SKILL_POINT) {
            // Taken from the hero in hand, so it lasts only if the caller stores him afterwards.
            hero.data.mutable_skilllist()->set_skillpoint(hero.data.skilllist().skillpoint() - std::llround(pair.value));
        } else if (pair.key == objectCateID::PVE_HERO_SKILL_POINT) {
            // Trial points belong to the player and not to the hero, so they are used through the
            // request at once.
            trialPoints::use(request, std::llround(pair.value));
        } else {
            price.add(pair.key, pair.value);
        }
    }
    // All other goods are collected first and paid together.
    return goods.pay(price) ? ErrDefine::Err_None : ErrDefine::Err_Not_Enough;
}

void update(Request& request, Hero hero)
{
    // Read before keep() overwrites the record, as the difference in power needs the old one. A
    // hero who goes from 1200 to 1250 adds 50.
    const auto before = find(request, hero.id);
    hero.base().set_equipmentpow(equipment::powerOf(request, hero));
    keep(request, hero);
    Goods goods{request};
    if (before && powerOf(hero) != powerOf(*before))
        goods.change(objectCateID::POWER, powerOf(hero) - powerOf(*before));
    goods.tellUpdate(item(hero));
}

// Whoever is called back at a lower level has had the skill points of the levels that he learns again.
void teach(Request& request, Hero hero, double exp)
{
    auto& base = hero.base();
    const int before = base.lv();
    // The addition is a share on top: 500 with 0.2 gives 600, rounded once.
    base.set_exp(base.exp() + std::llround(exp * (1 + additionPercentage(request, PropertyAdditionID::HeroExpAdd))));
    // Each level takes its own price, and the rest carries over. With 270 to spend and levels that
    // cost 100 and 150, he rises twice and keeps 20.
    while (base.lv() < WholeDefine::HeroMaxLv && base.exp() >= HeroLT::GetHeroExp(base.lv())) {
        base.set_exp(base.exp() - HeroLT::GetHeroExp(base.lv()));
        // The reward belongs to the level being left, so it is looked up before the level changes.
        const PairList* const reward = HeroLT::GetHeroReward(base.lv());
        base.set_lv(base.lv() + 1);
        // Someone who fell from 20 to 15 gets no points up to 20; the first come again with 21.
        if (base.lv() <= base.highestlv())
            continue;
        base.set_highestlv(base.lv());
        if (reward)
            hero.data.mutable_skilllist()->set_skillpoint(
                hero.data.skilllist().skillpoint() + std::llround(reward->value(objectCateID::SKILL_POINT)));
    }
    // At the top there is nothing more to learn, so what is left over is dropped.
    if (isAtTop(hero))
        base.set_exp(0);
    // Comes after the last level and before update(), so that what it changes is stored with him.
    slotSkills::openLive(hero);
    // Has to be read before the next line: base refers into hero, which is moved away there.
    const bool hasRisen = base.lv() != before;
    update(request, std::move(hero));
    if (hasRisen)
        technology::open(request);
}

bool isAtTop(const Hero& hero)
{
    return hero.lv() >= WholeDefine::HeroMaxLv;
}

int highestTrialLevel(const Request& request, const Hero& hero)
{
    // The lower of two limits counts: a castle that allows 30 and a layer that allows 25 give 25.
    // If the castle has no limit of its own, the highest trial level stands in; if the layer has
    // none, the castle's limit decides.
    const int byCastle = HeroLT::GetPveHeroMaxLevelByBuildLv(HostCity{request}.castleLevel()).value_or(HeroLT::GetPveHeroMaxTopLevel());
    return std::min(byCastle, HeroLT::GetPveHeroMaxLevel(hero.base().pvelayer()).value_or(byCastle));
}

void train(Request& request, Hero hero, double exp)
{
    auto& base = hero.base();
    const int limit = highestTrialLevel(request, hero);
    // Unlike teach(), no addition is applied here.
    base.set_pveexp(base.pveexp() + std::llround(exp));
    while (base.pvelv() < limit) {
        // Without a price for this level he stops and keeps his experience.
        const auto needed = HeroLT::GetPveHeroExpByLv(base.pvelv());
        if (!needed || base.pveexp() < *needed)
            break;
        base.set_pveexp(base.pveexp() - *needed);
        base.set_pvelv(base.pvelv() + 1);
    }
    // At the limit the rest is dropped, so nothing is saved up for the day when castle or layer
    // allows more.
    if (base.pvelv() >= limit)
        base.set_pveexp(0);
    update(request, std::move(hero));
}

int rename(Hero& hero, const std::string& wish)
{
    // An empty result means that the name won't do, and the hero stays as he was. A good one is
    // set on the copy only; paying and storing are left to the caller.
    const std::string name = players::checkedName(wish);
    if (name.empty())
        return ErrDefine::Err_Name_Length;
    hero.data.mutable_heroname()->set_flag(true);
    hero.data.mutable_heroname()->set_namestr(name);
    return ErrDefine::Err_None;
}

void bury(Request& request, Hero& hero)
{
    hero.base().set_state(HeroState::Dead);
    // The private number goes along as the subject, by which rise() finds him again. Only the
    // countdown's number is set here; the next line fills in the times for the client.
    hero.base().mutable_revivetime()->set_timeid(due::begin(request, HostDueKind::HeroRises, death, hero.id.PrivateID));
    tellTime(request, *hero.base().mutable_revivetime());
    update(request, hero);
    // The dead hold no post, so he is put among the civilians once his death is stored.
    appoint(request, hero.id, City_Position::Civilian);
}

// Ends death and captivity alike, but only on the hero in hand: the caller stores him. A countdown
// still running isn't dropped here, so callBack() does that first, while the number is still
// there.
void free(Hero& hero)
{
    hero.base().set_state(HeroState::Idle);
    hero.base().clear_revivetime();
    hero.base().clear_capturedplayerid();
    hero.base().clear_capturedcityid();
}

}

/*
 * Keeps the number, level and history of each player's soldiers. Those at home are goods in the
 * item table, the others are troop_place rows by army and state, and troop_book sums up who was
 * raised, dismissed or died. A change to one place goes through put; move, remove and
 * changeSoldiers wrap it, opening the book first and keeping the lord's power in step with his fit
 * soldiers. Losses in battle enter through fall and returning armies through comeHome, and both
 * leave the question of hospital beds to bedded.
 */
#include "host/troop/Troops.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/technology/HostResearch.h"
#include "host/troop/DeathLetter.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <stdexcept>

namespace {

using troops::Place;

constexpr std::int64_t mostSoldiers = 1'000'000'000;

// Traps count as soldiers here, so code that means marching troops must rule them out itself, as
// check does.
bool isSoldier(int object)
{
    const int cate = ItemLibClassify::GetCateIDOID(object);
    return cate == objectCateID::ARMY || cate == objectCateID::TRAP_ARMY;
}

// This decides who counts for power. Soldiers in any other state, such as the injured, add nothing
// until they are fit again.
bool isFit(Place place)
{
    return place.state == TroopState::Troop_Idle || place.state == TroopState::Troop_Protect;
}

// Everybody fit counts for his lord's power, wherever he is.
void countPower(Request& request, int troop, std::int64_t count)
{
    Goods{request}.change(objectCateID::POWER, static_cast<double>(count * TroopLT::GetPower(troop, troops::level(request, troop)).value_or(0)));
}

enum class Who { All, Fit };

std::int64_t countEverywhere(const Request& request, int troop, Who who)
{
    // The first term is those at home, the query adds the rest. Its last condition switches the
    // state filter off: for All the parameter is 0, so every state passes.
    return troops::count(request, troop) +
           request.db()
               .value<std::int64_t>("SELECT sum(count) FROM troop_place WHERE player = ? AND troop = ? AND (state IN (?, ?) OR ? = 0)",
                                    request.player, troop, int{TroopState::Troop_Idle}, int{TroopState::Troop_Protect}, int{who == Who::Fit})
               .value_or(0);
}

// Whoever served before anybody kept books counts as raised.
void openBook(Request& request, int troop)
{
    if (request.db().query("SELECT 1 FROM troop_book WHERE player = ? AND troop = ?", request.player, troop).step())
        return;
    // The number owned now becomes the raised count, so the book must be opened before soldiers
    // come or go. With 30 at home and 50 arriving, it opens at 30 and changeSoldiers makes it 80;
    // opened after the arrival it would start at 80 and end at 130.
    request.db().run("INSERT INTO troop_book (player, troop, raised, dismissed, dead) VALUES (?, ?, ?, 0, 0)", request.player, troop,
                     countEverywhere(request, troop, Who::All));
    // Power depends on the level, so the kind needs its row before countPower runs. A level that
    // is already there stays.
    request.db().run("INSERT OR IGNORE INTO troop_kind (player, troop, lv) VALUES (?, ?, 1)", request.player, troop);
    countPower(request, troop, countEverywhere(request, troop, Who::Fit));
}

// Adds to one place, or takes away when count is negative. It touches neither book nor power,
// which are the caller's part.
void put(Request& request, int troop, Place place, std::int64_t count)
{
    if (count == 0)
        return;
    if (place == troops::home) {
        Goods{request}.changeUntold({troop, 0}, static_cast<double>(count));
    } else {
        // The new number is added to the row's own: 10 in place and a change of -4 leave 6.
        request.db().run("INSERT INTO troop_place (player, army, state, troop, count) VALUES (?, ?, ?, ?, ?) "
                         "ON CONFLICT DO UPDATE SET count = count + excluded.count",
                         request.player, place.army, int{place.state}, troop, count);
        // Reading the sum back catches both a row that is too small and one that wasn't there: 10
        // in place and -12 give -2, and a missing row shows the bare negative count.
        if (troops::count(request, troop, place) < 0)
            throw std::logic_error{"more of " + std::to_string(troop) + " leave than there are"};
        // Rows that reach zero go, so armiesOf, which lists armies by their rows, no longer finds
        // one that has lost everybody.
        request.db().run("DELETE FROM troop_place WHERE player = ? AND army = ? AND state = ? AND troop = ? AND count = 0", request.player,
                         place.army, int{place.state}, troop);
    }
    // Army 0 is the city itself, which has no army parts to hear of the change.
    if (place.army > 0)
        for (const ArmyPart* part : ArmyPart::all())
            part->changed(request, place.army);
    Goods{request}.tellAfterwards(troops::tell);
}

enum class Leaving { Dismissed, Dead };

// Takes soldiers out for good, while move only shifts them. The book opens before they leave, so
// that they are still in its raised count.
void remove(Request& request, int troop, std::int64_t count, Place from, Leaving how)
{
    openBook(request, troop);
    put(request, troop, from, -count);
    // The wounded gave up their power when they were struck, so taking it again here would count
    // the loss twice.
    if (isFit(from))
        countPower(request, troop, -count);
    request.db().run("UPDATE troop_book SET dismissed = dismissed + ?, dead = dead + ? WHERE player = ? AND troop = ?",
                     how == Leaving::Dismissed ? count : 0, how == Leaving::Dead ? count : 0, request.player, troop);
}

// Recruits, gifts and rewards come this way; prices and dismissals go.
void changeSoldiers(Request& request, Goods&, ObjectId object, double amount)
{
    const int troop = object.ObjectID;
    const std::int64_t count = std::llround(amount);
    // Soldiers who go as goods leave from home and are booked as dismissed, not dead.
    if (count < 0)
        return remove(request, troop, -count, troops::home, Leaving::Dismissed);
    openBook(request, troop);
    put(request, troop, troops::home, count);
    countPower(request, troop, count);
    request.db().run("UPDATE troop_book SET raised = raised + ? WHERE player = ? AND troop = ?", count, request.player, troop);
}
const GoodsKind soldiers{objectCateID::ARMY, changeSoldiers};
const GoodsKind traps{objectCateID::TRAP_ARMY, changeSoldiers};

// The soldiers must still stand in the place given, as remove takes them from there. Listeners
// hear of all kinds in one call, and of nothing when nobody died.
void die(Request& request, const Soldiers& dead, Place from)
{
    for (const auto& [troop, count] : dead)
        remove(request, troop, count, from, Leaving::Dead);
    if (!dead.empty())
        for (const TroopsFallen* listener : TroopsFallen::all())
            listener->tell(request, dead);
}

// The best find a bed first; surgeons need none. Before a city has a hospital they all get well at home.
Soldiers bedded(Request& request, const Soldiers& wounded, Place from)
{
    // Moves those who find a bed out of the given place and lets the rest die there. The dead it
    // returns are already taken off and booked, so a caller only has to report them.
    const HostCity city{request};
    const bool hasHospital = BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Hospital) > 0;
    const bool isRoomForAll = !hasHospital || city.hasBuff(PropertyAdditionID::Protection);
    // Soldiers being healed keep their beds as well as those who wait. With 100 beds and 70 taken,
    // 30 are free.
    std::int64_t beds = BuildingLogic::GetMarchSize(city, Build_Cate::Build_Hospital);
    for (const Place taken : {troops::wounded, troops::healing})
        for (const auto& [troop, count] : troops::in(request, taken))
            beds -= count;
    Soldiers lying;
    Soldiers dead;
    // The map runs by troop id, so walking it backwards serves the highest id first. If 30 beds
    // are free for 20 of a higher id and 25 of a lower, all 20 and 10 of the others lie down and
    // 15 die.
    for (auto best = wounded.rbegin(); best != wounded.rend(); ++best) {
        const auto& [troop, count] = *best;
        // More may lie here than there are beds, for instance after a time with room for all, so
        // the free number can be negative; the clamp turns that into none found.
        const std::int64_t found = isRoomForAll ? count : std::clamp<std::int64_t>(beds, 0, count);
        beds -= found;
        if (found > 0)
            lying[troop] = found;
        if (found < count)
            dead[troop] = count - found;
    }
    troops::move(request, lying, from, hasHospital ? troops::wounded : troops::home);
    die(request, dead, from);
    return dead;
}

struct Kind {
    int troop;
    int lv;
};
std::vector<Kind> kindsOf(const Request& request)
{
    std::vector<Kind> kinds;
    for (const auto& [troop, level] : rows<int, int>(request, "SELECT troop, lv FROM troop_kind WHERE player = ? ORDER BY troop", request.player))
        kinds.push_back({troop, level});
    return kinds;
}

tutorial::StoreHouseItemPB item(int troop, int lv, std::int64_t count)
{
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), {troop, 0});
    item.set_count(count);
    setObjectId(item.mutable_troopdata()->mutable_troopid(), {troop, 0});
    item.mutable_troopdata()->set_lv(lv);
    return item;
}

void fillLibrary(Request& request, tutorial::StoreHouseMsg& library)
{
    // The list comes from troop_kind, so a kind that is open but has no soldiers at home is sent
    // with count 0.
    for (const Kind& kind : kindsOf(request))
        *library.add_item() = item(kind.troop, kind.lv, troops::count(request, kind.troop));
}
const Library library{6, fillLibrary};

// An empty place still gets a group with its state, holding no entries. Works for the city and for
// an army, whose records have the same field.
template <class Record>
void fillGroup(Request& request, Record& record, Place place)
{
    auto* group = record.add_troopdata();
    group->set_state(place.state);
    for (const auto& [troop, count] : troops::in(request, place)) {
        auto* entry = group->add_troopdata();
        entry->set_troopid(troop);
        // A kind without a troop_kind row has level 0, which is shown as 1.
        entry->set_lv(std::max(1, troops::level(request, troop)));
        entry->set_count(count);
    }
}

// One part that says no is enough; if no parts are registered, the army is fed here.
bool isFedHere(const Request& request, std::int64_t army)
{
    return std::ranges::all_of(ArmyPart::all(), [&](const ArmyPart* part) { return part->isFedHere(request, army); });
}

// Armies fed elsewhere are left out, which keeps them out of both the city's upkeep and the
// picture sent to the client.
std::vector<std::int64_t> armiesOf(const Request& request)
{
    std::vector<std::int64_t> armies;
    auto row = request.db().query("SELECT DISTINCT army FROM troop_place WHERE player = ? AND army > 0 ORDER BY army", request.player);
    while (row.step())
        armies.push_back(row.get<std::int64_t>(0));
    std::erase_if(armies, [&](std::int64_t army) { return !isFedHere(request, army); });
    return armies;
}

// Serves two ways out: as a CityPart when city data is put together, and through tell after
// soldiers have changed.
void fillCity(Request& request, tutorial::CityDataPB& city)
{
    for (const Place place : {troops::home, troops::wounded, troops::healing, troops::hidden})
        fillGroup(request, city, place);
    for (const std::int64_t id : armiesOf(request)) {
        auto* army = city.add_armylist();
        army->set_armyid(id);
        for (const TroopState state : {TroopState::Troop_Idle, TroopState::Troop_Injured})
            fillGroup(request, *army, troops::away(id, state));
        for (const ArmyPart* part : ArmyPart::all())
            part->fill(request, *army);
    }
}
const CityPart part{fillCity};

// The wounded and the healing in the city aren't counted, so they eat nothing.
double eaten(const Request& request)
{
    const HostTroops troops{request};
    double food = 0;
    for (const Place place : {troops::home, troops::hidden})
        food += BarracksLogic::upKeepOf(troops, troops::in(request, place));
    for (const std::int64_t army : armiesOf(request))
        food += BarracksLogic::upKeepOf(troops, troops::in(request, troops::away(army)));
    return food;
}
const UpKeep upKeep{eaten};

void openAfterBuilding(Request& request, ObjectId, int)
{
    troops::open(request);
}
const BuildingRisen afterBuilding{openAfterBuilding};
// A new technology can meet an unlock condition just as a new building can, so both lead to open.
const TechnologyLearned afterResearch{[](Request& request, int) { troops::open(request); }};

// Players who are older than a kind's way to open it, or than the books.
void enter(Request& request)
{
    // Books come first: openBook gives a kind he already owns its level 1, and open then passes
    // over it.
    for (const auto& [troop, count] : troops::in(request, troops::home))
        openBook(request, troop);
    troops::open(request);
    request.sendGoods();
}
const EntryNotice entered{enter};

// troop_aside is still created because the world change below reads and empties it.
const Feature troopFeature{R"(
    CREATE TABLE IF NOT EXISTS troop_kind (
        player INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        PRIMARY KEY (player, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS troop_book (
        player INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        raised INTEGER NOT NULL,
        dismissed INTEGER NOT NULL,
        dead INTEGER NOT NULL,
        PRIMARY KEY (player, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS troop_place (
        player INTEGER NOT NULL,
        army INTEGER NOT NULL,
        state INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (player, army, state, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS troop_aside (player INTEGER, troop INTEGER, state INTEGER, count INTEGER);
)",
                           {}};

// The first worlds kept who isn't at home in a table without armies.
const WorldChange places{"2026-12-31 soldiers stand in places", R"(
    INSERT INTO troop_place (player, army, state, troop, count)
        SELECT player, 0, state, troop, count FROM troop_aside WHERE count > 0;
    DELETE FROM troop_aside;
)"};

} // namespace

namespace troops {

Soldiers in(const Request& request, Place place)
{
    Soldiers soldiers;
    if (place == home) {
        // The range only narrows the search and relies on the troop list being in ascending order.
        // Other objects may have ids in between, so isSoldier sorts them out.
        for (const auto& [object, count] :
             rows<int, std::int64_t>(request, "SELECT object, sum(count) FROM item WHERE player = ? AND object BETWEEN ? AND ? GROUP BY object",
                                     request.player, TroopLT::TroopIDList().front(), TroopLT::TroopIDList().back()))
            if (isSoldier(object))
                soldiers[object] = count;
        return soldiers;
    }
    for (const auto& [troop, count] :
         rows<int, std::int64_t>(request, "SELECT troop, count FROM troop_place WHERE player = ? AND army = ? AND state = ?", request.player,
                                 place.army, int{place.state}))
        soldiers[troop] = count;
    return soldiers;
}

std::int64_t count(const Request& request, int troop, Place place)
{
    // An id that isn't a soldier's counts as 0, so a player's other goods can't pass for troops.
    if (place == home)
        return isSoldier(troop) ? static_cast<std::int64_t>(Goods{request}.ownedCount(troop)) : 0;
    return request.db()
        .value<std::int64_t>("SELECT count FROM troop_place WHERE player = ? AND army = ? AND state = ? AND troop = ?", request.player, place.army,
                             int{place.state}, troop)
        .value_or(0);
}

// Shifts living soldiers between places; the books' totals stay as they are. Throws when a count
// is negative, and put throws when a place other than home holds too few.
void move(Request& request, const Soldiers& soldiers, Place from, Place to)
{
    for (const auto& [troop, count] : soldiers) {
        if (count < 0)
            throw std::logic_error{"a negative number of soldiers can't move"};
        openBook(request, troop);
        put(request, troop, from, -count);
        put(request, troop, to, count);
        // Power changes only when soldiers cross between fit and unfit. Moving from one fit place
        // to another leaves it alone.
        if (isFit(from) != isFit(to))
            countPower(request, troop, isFit(to) ? count : -count);
    }
}

// Splits the struck into dead and wounded and carries both out, so the returned Fate is a report
// of what has been done. The struck must still stand in the given place.
Fate fall(Request& request, const Soldiers& struck, Place from, double deadShare, int leastDead)
{
    Fate fate;
    for (const auto& [troop, count] : struck) {
        // Traps can't be healed and are lost whole. For others the share is rounded down for each
        // kind: of 10 struck at 0.25, 2 die and 8 are wounded.
        const std::int64_t dead = DefenceLogic::isTrap(troop) ? count : static_cast<std::int64_t>(std::floor(static_cast<double>(count) * deadShare));
        if (dead > 0)
            fate.dead[troop] = dead;
        if (dead < count)
            fate.wounded[troop] = count - dead;
    }
    // Rounding can spare everybody: 3 struck at 0.1 give no dead. With leastDead 1, one of them
    // dies after all and 2 stay wounded. They come from the lowest troop id alone, so no more die
    // than that kind has wounded.
    if (fate.dead.empty() && !fate.wounded.empty() && leastDead > 0) {
        const auto weakest = fate.wounded.begin();
        const std::int64_t dead = fate.dead[weakest->first] = std::min<std::int64_t>(leastDead, weakest->second);
        if ((weakest->second -= dead) == 0)
            fate.wounded.erase(weakest);
    }
    die(request, fate.dead, from);
    // An army in the field keeps its wounded with it as injured; they need beds only when comeHome
    // brings them in.
    if (from.army != 0) {
        move(request, fate.wounded, from, away(from.army, TroopState::Troop_Injured));
        return fate;
    }
    // Those who found no bed have died inside bedded, so here they only change sides in the
    // report. Kinds with nobody left among the wounded are dropped from it.
    for (const auto& [troop, count] : bedded(request, fate.wounded, from)) {
        fate.dead[troop] += count;
        if ((fate.wounded[troop] -= count) == 0)
            fate.wounded.erase(troop);
    }
    return fate;
}

// The fit go home without further question; the injured leave the army through bedded, which finds
// them a bed or lets them die.
Soldiers comeHome(Request& request, std::int64_t army)
{
    move(request, in(request, away(army)), away(army), home);
    const Place wagons = away(army, TroopState::Troop_Injured);
    const Soldiers dead = bedded(request, in(request, wagons), wagons);
    if (!dead.empty()) {  // the battle's report has called them wounded
        tutorial::Mail letter = deathLetter(request, dead);
        // Besides choosing the text, this sets the letter's words, which keeps the hunger letters
        // from merging with it: they skip an earlier letter that has any.
        letter.mutable_words()->set_key("text_email_no_beds");
        mail::send(request, request.player, MessageType::MAIL_TROOP_DEATH, std::move(letter));
    }
    return dead;
}

// Starved soldiers are booked as dead and reported to the TroopsFallen listeners, just like those
// lost in battle.
void starve(Request& request, const Soldiers& soldiers, Place from)
{
    die(request, soldiers, from);
}

// 0 means that the kind hasn't been opened yet; open relies on this.
int level(const Request& request, int troop)
{
    return request.db().value<int>("SELECT lv FROM troop_kind WHERE player = ? AND troop = ?", request.player, troop).value_or(0);
}

void setLevel(Request& request, int troop, int lv)
{
    openBook(request, troop);
    // Power is taken off at the old level and put back at the new one, so the level must be
    // written between the two. For 100 fit soldiers whose power rises from 2 to 3, that is -200
    // and then +300.
    const std::int64_t fit = countEverywhere(request, troop, Who::Fit);
    countPower(request, troop, -fit);
    request.db().run("INSERT OR REPLACE INTO troop_kind (player, troop, lv) VALUES (?, ?, ?)", request.player, troop, lv);
    countPower(request, troop, fit);
    Goods{request}.tellUpdate(item(troop, lv, count(request, troop)));
}

// Kinds that need army pieces for level 1 aren't opened by open, even when their conditions are
// met. A kind without conditions isn't one of them.
bool isGathered(int troop)
{
    const PairList* const cond = TroopLT::GetUnlockCond(troop, 1);
    return cond && std::ranges::any_of(*cond, [](const Pair& pair) { return ItemLibClassify::GetCateIDOID(pair.key) == objectCateID::ARMY_PIECE; });
}

void open(Request& request)
{
    const HostCity city{request};
    const HostResearch research{request};
    for (const int troop : TroopLT::TroopIDList()) {
        const PairList* const cond = TroopLT::GetUnlockCond(troop, 1);
        // NotCond is the state that lets a kind open. Asking for level 0 makes repeated calls
        // harmless, as a kind that has risen isn't set back to 1.
        if (!isGathered(troop) && level(request, troop) == 0 && TechnologyLogic::checkUnlockCond(city, research, cond).state == OperateState::NotCond)
            setLevel(request, troop, 1);
    }
}

// Looks only and changes nothing; it returns the error for the caller to act on. An entry with
// count 0 passes, and its hero is then ignored.
int check(const Request& request, const tutorial::ArmyPB& wish)
{
    Soldiers wanted;
    std::set<ObjectId> leaders;
    for (const auto& each : wish.trooplist()) {
        // A troop named twice is refused outright, since each entry alone could pass the count at
        // home while their sum doesn't.
        const bool isTwice = !wanted.emplace(each.troopid(), each.count()).second;
        if (isTwice || each.count() < 0 || each.count() > mostSoldiers || !isSoldier(each.troopid()) || DefenceLogic::isTrap(each.troopid()) ||
            each.count() > count(request, each.troopid()))
            return ErrDefine::Err_NoEnough_Troop;
        const ObjectId leader = each.count() > 0 ? toObjectId(each.heroid()) : ObjectId{};
        const auto hero = leader ? heroes::find(request, leader) : std::nullopt;
        // The set catches a hero who is idle but named for two companies.
        if (leader && (!hero || hero->state() != HeroState::Idle || !leaders.insert(leader).second))
            return ErrDefine::Err_HeroIsNotIdle;
    }
    // This also holds for a wish without any entries, so an empty list gives the same error as one
    // full of zeros.
    const bool isEmpty = std::ranges::all_of(wanted, [](const auto& entry) { return entry.second == 0; });
    return isEmpty ? ErrDefine::Err_TroopEmpty : ErrDefine::Err_None;
}

// Counts are taken as they stand in the wish, so check must have passed it before.
std::vector<RoundBattle::Troops> chosen(Request& request, const tutorial::ArmyPB& wish)
{
    std::vector<RoundBattle::Troops> army;
    std::vector<int> kinds;
    // All kinds are gathered before the first company is built, because a company's strength
    // depends on every kind that marches with it.
    for (const auto& each : wish.trooplist())
        if (each.count() > 0)
            kinds.push_back(each.troopid());
    for (const auto& each : wish.trooplist())
        if (each.count() > 0)
            army.push_back({.troop = each.troopid(),
                            .lv = std::max(1, level(request, each.troopid())),
                            .count = each.count(),
                            .more = strength(request, each.troopid(), toObjectId(each.heroid()), kinds)});
    return army;
}

RoundBattle::Strength strength(const Request& request, int troop, ObjectId leader, std::span<const int> kinds, ObjectId keeper)
{
    // Leader and keeper may each be missing, and empty ids are erased before the additions are
    // summed. Both count for those, but only the leader can add the company bonus below.
    std::vector<ObjectId> leaders{leader, keeper};
    std::erase(leaders, ObjectId{});
    const auto sum = [&](const std::vector<int>& ids) {
        double total = 0;
        for (const int id : ids)
            total += additionPercentage(request, id, leaders);
        return total;
    };
    const DefenceLogic::AdditionIds& ids = DefenceLogic::additionsOf(troop);
    const auto hero = leader ? heroes::find(request, leader) : std::nullopt;
    const RoundBattle::Strength company = hero ? DefenceLogic::companyOf(hero->data, troop, kinds) : RoundBattle::Strength{};
    return {.attack = sum(ids.attack) + company.attack, .health = sum(ids.hp) + company.health, .defence = sum(ids.defend) + company.defence};
}

Book book(const Request& request, int troop)
{
    auto row = request.db().query("SELECT raised, dismissed, dead FROM troop_book WHERE player = ? AND troop = ?", request.player, troop);
    if (!row.step())
        return {.raised = countEverywhere(request, troop, Who::All)};
    return {.raised = row.get<std::int64_t>(0), .dismissed = row.get<std::int64_t>(1), .dead = row.get<std::int64_t>(2)};
}

// Counts everybody alive, wounded or away too, without visiting the places. Kinds whose book isn't
// open yet are missing from the sum.
std::int64_t countAll(const Request& request)
{
    return request.db()
        .value<std::int64_t>("SELECT coalesce(sum(raised - dismissed - dead), 0) FROM troop_book WHERE player = ?", request.player)
        .value_or(0);
}

// Sends the whole picture of home and armies, not just what changed.
void tell(Request& request)
{
    tutorial::CityDataPB city;
    setObjectId(city.mutable_cityid(), cityID);
    fillCity(request, city);
    request.push(CMD_TROOP_MODULE, STC_UPDATE_TROOP_CENTER, city);
}

}

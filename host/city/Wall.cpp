/*
 * Keeps the prosperity of a city and the fire that takes it away. Prosperity is counted among the
 * player's goods, while one row in the table fire holds the flames and the rest of the masons. Two
 * countdowns do the work: CityBurns takes points minute by minute, and once it is over recover()
 * starts ProsperityReturns, which brings them back one by one. Players can shorten this by paying
 * gold or calling the masons. Whether it burns is a matter of comparing the stored end with the
 * time of the request, so rows of old fires may stay.
 */
#include "host/city/Wall.h"

#include "app/config/Table.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/city/CityPrices.h"
#include "host/city/HostCity.h"
#include "host/city/Siege.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/world/World.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace std::chrono_literals;

namespace {

constexpr double mended = 10;  // prosperity that the masons bring back
constexpr auto restOfMasons = 30min;

constexpr auto fireLasts = 30min;
constexpr int fiercest = 3;

// The default stands for a player who never had a fire: both times are zero, and so count as past.
struct Fire {
    int strength = 0;
    int loss = 0;  // a minute
    HostTime end{};
    HostTime masonsReady{};
};

Fire load(const Request& request)
{
    auto row = request.db().query("SELECT strength, loss, end, masonsReady FROM fire WHERE player = ?", request.player);
    if (!row.step())
        return {};
    return {.strength = row.get<int>(0), .loss = row.get<int>(1), .end = row.get<HostTime>(2), .masonsReady = row.get<HostTime>(3)};
}

void saveFire(const Request& request, const Fire& fire)
{
    // This replaces the whole row. Callers load it first and change only their fields, or a new
    // fire would wipe out the masons' rest.
    request.db().run("INSERT OR REPLACE INTO fire (player, strength, loss, end, masonsReady) VALUES (?, ?, ?, ?, ?)", request.player, fire.strength,
                     fire.loss, fire.end.count(), fire.masonsReady.count());
}

int levelOfWall(const HostCity& city)
{
    // A level below 1 counts as 1, so that the tables are never asked for such a level.
    return std::max(1, BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Wall));
}

double missing(const Request& request)
{
    // It is never negative: a city that has more than its wall's level holds misses nothing.
    return std::max(0.0, BuildLT::GetBoomSize(Build_Cate::Build_Wall, levelOfWall(HostCity{request})) - wall::prosperity(request));
}

void fillWall(Request& request, tutorial::CityDataPB& city)
{
    const Fire fire = load(request);
    auto* block = city.mutable_mapblock();
    // Fields of a fire or a rest that is over stay unset.
    if (fire.end > request.now) {
        const auto time = due::info(request.now, request.now, fire.end);
        block->set_blockstate(BlockState::Fired);
        block->set_firecount(fire.strength);
        block->set_lossboompermin(fire.loss);
        block->set_fireendtime(time.endtime());
        block->set_fireremaintime(time.remaining());
    }
    if (fire.masonsReady > request.now) {
        const auto time = due::info(request.now, request.now, fire.masonsReady);
        block->set_reinforcecooltimeend(time.endtime());
        block->set_reinforceremaintime(time.remaining());
    }
}
const CityPart wallOfCity{fillWall};

// The flames are seen from far.
const PlayerCityPart fromOutside{[](const Request& request, const HostCity&, tutorial::NotityCityPB& city) {
    city.set_citystate(load(request).end > request.now ? BlockState::Fired : BlockState::Normal_State);
}};

void tellCityState(Request& request)
{
    world::showCity(request);
    const tutorial::CityDataPB city = city::record(request);
    tutorial::CityDataPB push;
    *push.mutable_cityid() = city.cityid();
    *push.mutable_mapblock() = city.mapblock();
    request.push(CMD_CITY_MODULE, STC_UPDATE_CITY_STATE, push);
}

// How the people bear it when their city declines.
struct BoomDebuffRow {
    int Count;
    bool Move;

    static BoomDebuffRow read(const TableRow& row) { return {row.integer("Count"), row.integer("Move") != 0}; }
};

// They leave when it has fallen this low. Of the steps at which they think of moving only the lowest counts: a young city
// reaches the first one by a single fire, and nobody shall lose his place by one lost battle.
int unbearable()
{
    // The table is read at the first call and kept.
    static const Table<BoomDebuffRow> debuffs{"L_BoomDebuff", &BoomDebuffRow::Count};
    // If no step makes people move, this value stays. Then lose() finds every city already below
    // it and never reports a ruin.
    int lowest = std::numeric_limits<int>::max();
    for (const BoomDebuffRow& row : debuffs.rows())
        if (row.Move)
            lowest = std::min(lowest, row.Count);
    return lowest;
}

struct BoomBaseRow {
    int Lv;
    std::chrono::seconds Second;  // until a point comes back

    static BoomBaseRow read(const TableRow& row) { return {row.integer("Lv"), std::chrono::seconds{row.integer("Second")}}; }
};

std::chrono::seconds pointComesBack(const Request& request)
{
    static const Table<BoomBaseRow> base{"L_BoomBase", &BoomBaseRow::Lv};
    const BoomBaseRow* const row = base.find(levelOfWall(HostCity{request}));
    return row ? row->Second : 30min;
}

// Whatever is missing comes back point by point, but not while it burns.
void recover(Request& request)
{
    // Because of the last condition there is one such countdown at most, so whoever may have
    // changed something can call this as often as he likes.
    if (missing(request) > 0 && load(request).end <= request.now && !due::findKind(request, HostDueKind::ProsperityReturns))
        due::begin(request, HostDueKind::ProsperityReturns, pointComesBack(request));
}

void comeBack(Request& request, const Due&)
{
    // The last step may be smaller than a point: with 0.4 missing, 0.4 comes back. If the rest was
    // bought meanwhile, it is 0.
    if (load(request).end <= request.now)
        Goods{request}.change(objectCateID::CITY_BOOM, std::min(1.0, missing(request)));
    recover(request);
}
const DueKind recovery{HostDueKind::ProsperityReturns, comeBack};
// It doesn't matter which building rose, since recover() looks for itself whether anything is
// missing now.
const BuildingRisen higherWall{[](Request& request, ObjectId, int) { recover(request); }};
const EntryNotice wallAtEntry{recover};

// Ends the fire at once. The new end has to be saved before recover() is called, which reads it
// from the table and would still see flames. Without dropping the countdown, the next beat would
// take points from a city that no longer burns.
void quench(Request& request)
{
    Fire fire = load(request);
    fire.end = request.now;
    saveFire(request, fire);
    due::dropAll(request, HostDueKind::CityBurns);
    recover(request);
}

void lose(Request& request, double points)
{
    const double before = wall::prosperity(request);
    // Prosperity stops at zero: of 2 points a loss of 3 takes 2.
    const double after = std::max(0.0, before - points);
    Goods{request}.change(objectCateID::CITY_BOOM, after - before);
    // Only the step across the limit counts. If the limit is 20, falling from 21 to 19 drives the
    // people out, while falling on from 19 to 17 doesn't do it again.
    if (before <= unbearable() || after > unbearable())
        return;
    quench(request);  // nobody carries the flames to the new place
    for (const CityRuined* listener : CityRuined::all())
        listener->tell(request);
}

// Later enemies move the end, so the last minute may be a short one, which takes nothing.
void burnOn(Request& request, const Due& beat)
{
    // An example: a fire starts at 0:00 with a loss of 1, and an enemy at 10:20 makes it 2 and
    // moves the end to 40:20. If the beats come on time, ten take 1 and thirty take 2, together 70
    // points. The last 20 seconds are free.
    if (beat.end - beat.begin >= 1min)
        lose(request, load(request).loss);
    // Read again, because lose() may have quenched the fire. Then its end is now, and no further
    // beat begins.
    const Fire fire = load(request);
    if (request.now < fire.end)
        return void(due::begin(request, HostDueKind::CityBurns, std::min<HostTime>(1min, fire.end - request.now)));
    recover(request);
    request.sendGoods();
    tellCityState(request);
}
const DueKind minute{HostDueKind::CityBurns, burnOn};

void buyProsperity(Request& request, const tutorial::SingleDataPB& wish)
{
    tutorial::SingleDataPB answer;
    answer.set_key(wish.key());
    // The price is for a point: 12 missing points at a price of 5 cost 60 gold. Buying is possible
    // during a fire too, which then goes on taking.
    const double points = missing(request);
    const int price = BuildLT::GetBoomMoneySize(Build_Cate::Build_Wall, levelOfWall(HostCity{request}));
    Goods goods{request};
    // What follows relies on refuse() not returning, here and in the functions below.
    if (!goods.pay(objectCateID::GOLD, points * price))
        request.refuse(answer, ErrDefine::Err_Gold);
    // A countdown for the next point may still run. It will find nothing missing, add 0 and start
    // no other.
    goods.change(objectCateID::CITY_BOOM, points);
    request.reply(answer);
}

void putOut(Request& request)
{
    // If the fire has gone out by itself before the request comes, nothing is paid, and the game
    // still gets the present state and its answer.
    if (load(request).end > request.now) {
        if (!Goods{request}.pay(objectCateID::GOLD, CityPrices::water))
            request.refuse(ErrDefine::Err_Gold);
        quench(request);
    }
    request.sendGoods();
    tellCityState(request);
    request.reply(tutorial::SingleDataPB{});
}

void reinforce(Request& request)
{
    Fire fire = load(request);
    const double points = std::min(mended, missing(request));
    // A city that misses nothing is refused before its masons' rest begins.
    if (fire.masonsReady > request.now || points <= 0)
        request.refuse(ErrDefine::Err_Building_State);
    // The rest has its full length even if only 4 of the 10 points were missing. It stands in the
    // row of the fire, but runs whether the city burns or not.
    fire.masonsReady = request.now + restOfMasons;
    saveFire(request, fire);
    Goods{request}.change(objectCateID::CITY_BOOM, points);
    request.sendGoods();
    tellCityState(request);
    request.reply(tutorial::SingleDataPB{});
}

// Lowers the five kinds of production listed here and leaves every other addition at 0. The value
// is negated because additionPercentage() adds all shares up.
double malus(const Request& request, int addid, std::span<const ObjectId>)
{
    const auto produced = {PropertyAdditionID::FoodProduction, PropertyAdditionID::WoodProduction, PropertyAdditionID::StoneProduction,
                           PropertyAdditionID::OreProduction, PropertyAdditionID::SliverProduction};
    if (std::find(produced.begin(), produced.end(), addid) == produced.end())
        return 0;
    return -boomMalus(wall::prosperity(request));
}
const AdditionShare share{AdditionSource::BoomMalus, malus};

const Feature wallFeature{R"(
    CREATE TABLE IF NOT EXISTS fire (
        player INTEGER PRIMARY KEY,
        strength INTEGER NOT NULL,
        loss INTEGER NOT NULL,
        end INTEGER NOT NULL,
        masonsReady INTEGER NOT NULL);
)",
                          {{{CMD_CITY_MODULE, CTS_BOOM_TO_MAX}, handle(buyProsperity)},
                           {{CMD_CITY_MODULE, CTS_CITY_OUTFIRE}, handle<tutorial::SingleDataPB>(putOut)},
                           {{CMD_CITY_MODULE, CTS_WALL_REINFROCE}, handle<tutorial::SingleDataPB>(reinforce)}}};

} // namespace

namespace wall {

double prosperity(const Request& request)
{
    return Goods{request}.ownedCount(objectCateID::CITY_BOOM);
}

// Lights a fire or feeds one that burns. The first enemy makes its strength 1, others within its
// time 2 and then 3, where it stays; after its end it begins at 1 again. Each of them sets the end
// to half an hour from now.
void burn(Request& request)
{
    Fire fire = load(request);
    // This has to be known before the end is overwritten below.
    const bool burnsAlready = fire.end > request.now;
    fire.strength = burnsAlready ? std::min(fiercest, fire.strength + 1) : 1;
    fire.loss = fire.strength;
    fire.end = request.now + fireLasts;
    saveFire(request, fire);
    // A burning city has its beat already, which reads the new loss and end from the table. A
    // second one would take the points twice.
    if (!burnsAlready) {
        due::dropAll(request, HostDueKind::ProsperityReturns);
        due::begin(request, HostDueKind::CityBurns, 1min);
    }
    tellCityState(request);
}

}

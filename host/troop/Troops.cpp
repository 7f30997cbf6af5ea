#include "host/troop/Troops.h"

#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

#include <map>

namespace {

struct Kind {
    int troop;
    int lv;
};
std::vector<Kind> kindsOf(const Request& request)
{
    std::vector<Kind> kinds;
    auto row = request.db().query("SELECT troop, lv FROM troop_kind WHERE player = ? ORDER BY troop", request.player);
    while (row.step())
        kinds.push_back({row.get<int>(0), row.get<int>(1)});
    return kinds;
}

void learn(const Request& request, int troop)
{
    request.db().run("INSERT OR IGNORE INTO troop_kind (player, troop, lv) VALUES (?, ?, 1)", request.player, troop);
}

// Soldiers travel with the city and not with the goods.
void change(Request& request, Goods& goods, ObjectId troop, double count)
{
    goods.changeUntold({troop.ObjectID, 0}, count);
    learn(request, troop.ObjectID);
    goods.tellAfterwards(troops::tell);
}
const GoodsKind soldiers{objectCateID::ARMY, change};
const GoodsKind traps{objectCateID::TRAP_ARMY, change};

void fillLibrary(Request& request, tutorial::StoreHouseMsg& library)
{
    for (const Kind& kind : kindsOf(request)) {
        auto* item = library.add_item();
        setObjectId(item->mutable_objectid(), {kind.troop, 0});
        item->set_count(static_cast<std::int64_t>(troops::count(request, kind.troop)));
        setObjectId(item->mutable_troopdata()->mutable_troopid(), {kind.troop, 0});
        item->mutable_troopdata()->set_lv(kind.lv);
    }
}
const Library library{6, fillLibrary};

void fillCity(Request& request, tutorial::CityDataPB& city)
{
    for (const TroopState state :
         {TroopState::Troop_Idle, TroopState::Troop_Injured, TroopState::Troop_Cure, TroopState::Troop_Protect}) {
        auto* group = city.add_troopdata();
        group->set_state(state);
        for (const Kind& kind : kindsOf(request)) {
            const double count = troops::count(request, kind.troop, state);
            if (count <= 0)
                continue;
            auto* troop = group->add_troopdata();
            troop->set_troopid(kind.troop);
            troop->set_lv(kind.lv);
            troop->set_count(static_cast<std::int64_t>(count));
        }
    }
}
const CityPart part{fillCity};

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS troop_kind (
        player INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        PRIMARY KEY (player, troop)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS troop_aside (
        player INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        state INTEGER NOT NULL,
        count INTEGER NOT NULL,
        PRIMARY KEY (player, troop, state)) WITHOUT ROWID;
)",
                      {}};

} // namespace

namespace troops {

int level(const Request& request, int troop)
{
    auto row = request.db().query("SELECT lv FROM troop_kind WHERE player = ? AND troop = ?", request.player, troop);
    return row.step() ? row.get<int>(0) : 0;
}

void setLevel(Request& request, int troop, int lv)
{
    request.db().run("INSERT OR REPLACE INTO troop_kind (player, troop, lv) VALUES (?, ?, ?)", request.player, troop, lv);
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), {troop, 0});
    setObjectId(item.mutable_troopdata()->mutable_troopid(), {troop, 0});
    item.mutable_troopdata()->set_lv(lv);
    Goods{request}.tellUpdate(std::move(item));
}

double count(const Request& request, int troop, TroopState state)
{
    if (state == TroopState::Troop_Idle)
        return Goods{request}.ownedCount(troop);
    auto row = request.db().query("SELECT count FROM troop_aside WHERE player = ? AND troop = ? AND state = ?", request.player, troop,
                                  int{state});
    return row.step() ? row.get<double>(0) : 0;
}

void setAside(Request& request, int troop, TroopState state, double count)
{
    request.db().run("INSERT INTO troop_aside (player, troop, state, count) VALUES (?, ?, ?, ?) "
                     "ON CONFLICT DO UPDATE SET count = count + excluded.count",
                     request.player, troop, int{state}, static_cast<std::int64_t>(count));
    Goods{request}.change(troop, -count);
}

void tell(Request& request)
{
    tutorial::CityDataPB city;
    setObjectId(city.mutable_cityid(), cityID);
    fillCity(request, city);
    request.push(CMD_TROOP_MODULE, STC_UPDATE_TROOP_CENTER, city);
}

}

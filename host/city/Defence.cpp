#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/city/HostCity.h"
#include "host/core/Feature.h"
#include "host/hero/Heroes.h"
#include "host/troop/Troops.h"
#include "proto/ArmyPB.pb.h"

#include <set>

// Armies that a player has arranged beforehand: the one on the wall, and some to march out with.
namespace {

using tutorial::ArmySaveConfigPB;

enum Type { OnTheWall = 0, ToMarchOut = 1 };
constexpr int mostArmies = 10;
constexpr std::size_t mostKinds = 100;

std::vector<tutorial::ArmyTroopPB> saved(const Request& request, int type, int index)
{
    std::vector<tutorial::ArmyTroopPB> troops;
    auto row = request.db().query("SELECT troop, count, hero, private FROM army_config WHERE player = ? AND type = ? AND number = ? "
                                  "ORDER BY troop",
                                  request.player, type, index);
    while (row.step()) {
        auto& troop = troops.emplace_back();
        troop.set_troopid(row.get<int>(0));
        troop.set_count(row.get<std::int64_t>(1));
        if (row.get<int>(2) != 0)
            setObjectId(troop.mutable_heroid(), {row.get<int>(2), row.get<int>(3)});
    }
    return troops;
}

void fill(Request& request, tutorial::CityDataPB& city)
{
    for (const Type type : {OnTheWall, ToMarchOut}) {
        for (int index = 0; index < mostArmies; ++index) {
            const auto troops = saved(request, type, index);
            if (troops.empty())
                continue;
            auto* army = type == OnTheWall ? city.mutable_cityposition()->add_inconfig() : city.mutable_cityposition()->add_outconfig();
            army->set_index(index);
            for (const auto& troop : troops) {
                auto* line = army->add_config();
                line->set_id(troop.troopid());
                line->set_count(troop.count());
                *line->mutable_object() = troop.heroid();
            }
        }
    }
}
const CityPart part{fill};

// Does the wall have places for them all?
bool fits(const Request& request, const ArmySaveConfigPB& wish)
{
    if (wish.type() != OnTheWall)
        return true;
    const HostCity city{request};
    const auto places = BuildLT::GetCityWallArmsTroops(Build_Cate::Build_Wall, BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Wall));
    double soldiers = places.troops * (1 + city.additionPercentage(PropertyAdditionID::DefendArmsBuff));
    double traps = places.traps * (1 + city.additionPercentage(PropertyAdditionID::DefendTroopsBuff));
    for (const auto& troop : wish.trooplist()) {
        const double taken = static_cast<double>(troop.count()) * TroopLT::GetTroopPopul(troop.troopid(), troops::level(request, troop.troopid()));
        (ItemLibClassify::GetCateIDOID(troop.troopid()) == objectCateID::ARMY ? soldiers : traps) -= taken;
    }
    return soldiers >= 0 && traps >= 0;
}

// The answer holds what is saved now, whether the wish was granted or not: screens take it over.
void save(Request& request, const ArmySaveConfigPB& wish)
{
    ArmySaveConfigPB answer;
    answer.set_index(wish.index());
    answer.set_type(wish.type());
    const bool isKnown = (wish.type() == OnTheWall || wish.type() == ToMarchOut) && wish.index() >= 0 && wish.index() < mostArmies;
    const auto refuse = [&](int err) {
        if (isKnown)
            for (auto& troop : saved(request, wish.type(), wish.index()))
                *answer.add_trooplist() = std::move(troop);
        request.refuse(STC_DEFEND_ARMY_CONFIG_BACK, answer, err);
    };
    if (!isKnown || static_cast<std::size_t>(wish.trooplist_size()) > mostKinds)
        refuse(ErrDefine::Err_TroopEmpty);
    std::set<int> kinds;
    std::set<int> leaders;
    for (const auto& troop : wish.trooplist()) {
        const ObjectId hero = toObjectId(troop.heroid());
        const bool mayLead = !hero || (heroes::find(request, hero) && leaders.insert(hero.PrivateID).second);
        if (troop.count() <= 0 || static_cast<double>(troop.count()) > troops::count(request, troop.troopid()) ||
            !kinds.insert(troop.troopid()).second || !mayLead)
            refuse(ErrDefine::Err_NoEnough_Troop);
    }
    if (!fits(request, wish))
        refuse(ErrDefine::Err_Protect_OverSize);

    request.db().run("DELETE FROM army_config WHERE player = ? AND type = ? AND number = ?", request.player, wish.type(), wish.index());
    for (const auto& troop : wish.trooplist())
        request.db().run("INSERT INTO army_config (player, type, number, troop, count, hero, private) VALUES (?, ?, ?, ?, ?, ?, ?)",
                         request.player, wish.type(), wish.index(), troop.troopid(), troop.count(), troop.heroid().objectid(),
                         troop.heroid().privateid());
    *answer.mutable_trooplist() = wish.trooplist();
    city::tellRecord(request);
    request.reply(STC_DEFEND_ARMY_CONFIG_BACK, answer);
}

const Feature feature{R"(
    CREATE TABLE IF NOT EXISTS army_config (
        player INTEGER NOT NULL,
        type INTEGER NOT NULL,
        number INTEGER NOT NULL,
        troop INTEGER NOT NULL,
        count INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        PRIMARY KEY (player, type, number, troop)) WITHOUT ROWID;
)",
                      {{{CMD_CITY_MODULE, CTS_DEFEND_ARMY_CONFIG}, handle(save)}}};

} // namespace

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"

#include <algorithm>
#include <chrono>
#include <optional>

// The Altar of Deeds teaches a hero every ten minutes. What has passed since somebody looked is made up for at once.
namespace {

const Feature altar{R"(
    CREATE TABLE IF NOT EXISTS altar_lesson (
        player INTEGER PRIMARY KEY,
        since INTEGER NOT NULL);
)",
                    {}};

constexpr int altarKind = Build_Cate::Build_HeroExpAltar;
constexpr std::chrono::seconds shortest{600};

std::optional<HostTime> lastLesson(const Request& request)
{
    return request.db().value<HostTime>("SELECT since FROM altar_lesson WHERE player = ?", request.player);
}

void keep(const Request& request, HostTime since)
{
    request.db().run("INSERT OR REPLACE INTO altar_lesson (player, since) VALUES (?, ?)", request.player, since.count());
}

// A lesson comes to whoever plays when it is over. With the next thing that happens to him its celebration would cover that,
// and it may be an attack.
void expectLesson(const Request& request, HostTime end)
{
    if (!request.host().isOnline(request.player))
        return;
    due::dropAll(request, HostDueKind::AltarTeaches);
    due::begin(request, HostDueKind::AltarTeaches, std::max(HostTime{}, end - request.now));
}

void teach(Request& request)
{
    const auto since = lastLesson(request);
    if (since && request.now - *since < shortest)
        return;
    const HostCity city{request};
    const int lv = BuildingLogic::GetBuildingPrivateID(city, altarKind).lv;
    const std::chrono::seconds period{BuildLT::GetProductTime(altarKind, lv)};
    const PairList* const lesson = BuildLT::GetProductReward(altarKind, lv);
    if (!since || lv == 0 || period < shortest || !lesson)
        return keep(request, request.now);
    if (city.heroesOn(City_Position::Aediles).empty() && city.heroesOn(City_Position::Commander).empty())
        return;  // he who comes next learns it all
    const auto lessons = (request.now - *since) / period;
    const double kept = BuildingLogic::isOutOfOrder(city, altarKind) ? BuildLT::GetParalysisReduce(altarKind, lv) : 1;
    const double most = static_cast<double>(BuildLT::GetCapacity(altarKind, lv));
    keep(request, *since + lessons * period);
    expectLesson(request, *since + (lessons + 1) * period);
    Goods{request}.change(objectCateID::HERO_EXP, std::min(most, static_cast<double>(lessons) * lesson->value(objectCateID::HERO_EXP) * kept));
}
const TurnEnd teaching{teach};
const DueKind lessonEnds{HostDueKind::AltarTeaches, [](Request& request, const Due&) { teach(request); }};
const PlayerCame learner{[](Request& request) {
    if (const auto since = lastLesson(request))
        expectLesson(request, *since + shortest);
}};

} // namespace

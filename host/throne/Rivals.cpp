#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/core/Due.h"
#include "host/login/Accounts.h"
#include "host/march/Lords.h"
#include "host/march/Marches.h"
#include "host/march/Rallies.h"
#include "host/player/People.h"
#include "host/throne/Sites.h"
#include "host/throne/Weeks.h"

#include <algorithm>

using namespace std::chrono_literals;

// Lords whom nobody plays fight for the barracks, one alliance after the other, so that whoever waits for the war finds one. The throne
// itself they leave to players, but for the weeks in which the keenest of them wants it.
namespace {

constexpr HostTime turnOfAlliance = 3min;
constexpr std::size_t warriors = 3, keenWarriors = 6;
constexpr int turns = 100'000;  // a due thing's subject: the kingdom, and as many of these as have had their turn
constexpr int turnOfKeenest = 3;  // each third, from the second on

bool isPlayedAndHere(const Request& request, PlayerId player)
{
    return !people::isMadeUp(player) && request.host().isOnline(player);
}

// Those whose players are here come first, or they would wait for half of the war.
std::vector<std::int64_t> rivals(const Request& request, int kingdom)
{
    std::vector<std::int64_t> all;
    for (auto row = request.db().query("SELECT aid FROM alliance WHERE zone = ? ORDER BY aid", kingdom); row.step();)
        all.push_back(row.get<std::int64_t>(0));
    std::erase_if(all, [&](std::int64_t aid) { return std::ranges::none_of(alliances::members(request.db(), aid), people::isMadeUp); });
    std::stable_partition(all.begin(), all.end(), [&](std::int64_t aid) {
        return std::ranges::any_of(alliances::members(request.db(), aid), [&](PlayerId each) { return isPlayedAndHere(request, each); });
    });
    return all;
}

std::int64_t menAt(const Request& request, const throne::Site& site)
{
    std::int64_t men = 0;
    for (const RoundBattle::Troops& guards : throne::guardsOf(request, site))
        men += guards.count;
    for (const Army& army : marches::standingOn(request, site.tile))
        men += marches::people(request, army);
    return men;
}

bool isOnTheWay(const Request& request, std::int64_t aid, const throne::Site& site)
{
    return std::ranges::any_of(alliances::members(request.db(), aid), [&](PlayerId lord) {
        return std::ranges::any_of(marches::armiesOf(request.about(lord)), [&](const Army& army) {
            const auto march = army.stand == Stand::Marching ? marches::findMarch(request, army.host) : std::nullopt;
            return march && march->target == site.tile;
        });
    });
}

// Against which nobody has called his friends yet: players who join a rally find there whom they came for. What the keenest hold, or are
// about to take, is left to players, too.
std::optional<throne::Site> weakest(const Request& request, int kingdom, std::int64_t aid, std::int64_t keenest)
{
    const auto& sites = L_Throne();
    const auto first = std::size_t(throne::war(request.now)->id);  // of equal ones each week another
    std::optional<throne::Site> best;
    for (std::size_t i = 0; i < sites.size(); ++i)
        if (const throne::Site site = throne::find(request, kingdom, sites[(first + i) % sites.size()].BlockID);
            site.id != Thorne::Throne && site.occupant != aid && (site.occupant == 0 || site.occupant != keenest) &&
            rallies::against(request, site.tile).empty() && (aid == keenest || !isOnTheWay(request, keenest, site)) &&
            (!best || menAt(request, site) < menAt(request, *best)))
            best = site;
    return best;
}

std::vector<PlayerId> strongest(const Request& request, std::int64_t aid, std::size_t most)
{
    std::vector<std::pair<std::int64_t, PlayerId>> lords;
    for (const PlayerId lord : alliances::members(request.db(), aid)) {
        if (!people::isMadeUp(lord) || !marches::armiesOf(request.about(lord)).empty())
            continue;
        people::meet(request, lord);
        std::int64_t men = 0;
        for (const auto& [troop, count] : troops::in(request.about(lord), troops::home))
            men += count;
        lords.emplace_back(-men, lord);
    }
    std::ranges::sort(lords);
    std::vector<PlayerId> found;
    for (const auto& [men, lord] : lords)
        if (found.size() < most)
            found.push_back(lord);
    return found;
}

// The first one calls a rally where there are players who could join it.
void march(const Request& request, std::int64_t aid, std::size_t most, const std::optional<throne::Site>& target)
{
    if (!target)
        return;
    const auto members = alliances::members(request.db(), aid);
    bool calls = std::ranges::any_of(members, [&](PlayerId each) { return isPlayedAndHere(request, each); });
    for (const PlayerId lord : strongest(request, aid, most)) {
        if (std::exchange(calls, false)) {
            lords::callAgainst(request.about(lord), target->tile);
            continue;
        }
        tutorial::ArmyPB wish;
        *wish.mutable_targetpos() = target->tile.point();
        wish.set_cate(BattleQueue_Cate::BattleQueue_Battle);
        lords::march(request.about(lord), wish);
    }
}

// Where nobody looks on, nobody fights.
bool isWatched(const Request& request, int kingdom)
{
    return std::ranges::any_of(request.host().online(), [&](PlayerId each) { return accounts::zoneOf(request.db(), each) == kingdom; });
}

const DueKind marching(HostDueKind::RivalsMarch, [](Request& request, const Due& due) {
    if (!throne::war(request.now))
        return;
    const int kingdom = static_cast<int>(due.subject % turns), turn = static_cast<int>(due.subject / turns);
    const bool fights = isWatched(request, kingdom);
    if (const auto all = rivals(request, kingdom); fights && !all.empty()) {
        const Occasion war = *throne::war(request.now);
        const std::int64_t keenest = throne::keenest(request, kingdom, war);
        const bool isKeenest = keenest != 0 && turn % turnOfKeenest == 1;
        const std::int64_t aid = isKeenest ? keenest : all[std::size_t(turn - (turn + 1) / turnOfKeenest) % all.size()];
        const throne::Site seat = throne::find(request, kingdom, Thorne::Throne);
        const bool isClaimed = isKeenest && seat.occupant != aid && throne::weekOf(request, kingdom, war).isClaimed;
        march(request, aid, isKeenest ? keenWarriors : warriors, isClaimed ? seat : weakest(request, kingdom, aid, keenest));
    }
    due::begin(request, HostDueKind::RivalsMarch, turnOfAlliance, due.subject + (fights ? turns : 0));
});

} // namespace

void throne::callRivals(const Request& request, int kingdom)
{
    due::begin(request.about(0), HostDueKind::RivalsMarch, turnOfAlliance / 3, kingdom);
}

/*
 * Works out which heroes fight for a place on the ladder and describes them to other players.
 * teamOf tells the two kinds of fighter apart by id: made-up ones get a team computed from their
 * rank, players go to defenders, which takes the saved formation or falls back on strongest.
 * describeTeam and rankTeams build on teamOf, for pushed teams and for the power ranking. Saved
 * formations hold hero ids alone, so the heroes behind them are looked up anew whenever a team is
 * asked for.
 */
#include "app/logic/trials/TrialsLogic.h"
#include "host/arena/ArenaTeams.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/logic/player/People.h"
#include "app/logic/trials/FightArmy.h"
#include "host/alliance/Alliances.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"
#include "host/login/Accounts.h"
#include "host/player/Players.h"
#include "host/rank/Rankings.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

using arena::Fighter;

namespace {

const tutorial::HeroFormationsPB* formation(const Fighter& fighter, int kind)
{
    for (const auto& team : fighter.teams.formationsdata())
        if (team.index() == kind)
            return &team;
    return nullptr;
}

// Whoever never chose is defended by his strongest.
arena::Team defenders(const Request& owner)
{
    arena::Team team;
    const auto fighter = arena::find(owner);
    // chosen points into fighter, which must live as long as it is read. Saved heroes he no longer
    // owns are passed over, so the team may come out smaller than he chose it.
    if (const auto* const chosen = fighter ? formation(*fighter, arenaTroopType::DefArmy) : nullptr)
        for (const auto& id : chosen->heroid())
            if (const auto hero = heroes::find(owner, toObjectId(id)); hero && team.size() < TrialsLogic::mostHeroes)
                equipment::describe(owner, *hero, team.emplace_back());
    // Also reached when he never enrolled, or when none of his chosen heroes is left.
    if (team.empty())
        team = arena::strongest(owner);
    sortForStage(team);
    return team;
}

void describeTeam(const Request& request, PlayerId fighter, tutorial::ArenaTeamData& data)
{
    const arena::Team team = arena::teamOf(request, fighter);
    data.set_playerid(fighter);
    data.set_playername(arena::nameOf(request, fighter, team));
    std::int64_t power = 0;
    for (const auto& hero : team) {
        *data.add_herodata() = arena::shortOf(hero);
        power += data.herodata(data.herodata_size() - 1).pvepower();
    }
    data.set_formationpower(power);
    // A made-up fighter is told without goods, zone or alliance; his captain's id serves as icon.
    if (people::isMadeUp(fighter)) {
        data.set_icon(arena::captainOf(team));
        return;
    }
    // From here on goods are those of the fighter described, not of whoever asked.
    const Request owner = request.about(fighter);
    data.set_icon(static_cast<int>(Goods{owner}.ownedCount(objectCateID::ICON)));
    data.set_viplv(static_cast<int>(Goods{owner}.ownedCount(objectCateID::VIP_LV)));
    data.set_kingdom(accounts::zoneOf(request.db(), fighter));
    const auto alliance = alliances::find(request.db(), alliances::of(request.db(), fighter));
    data.set_inalliance(alliance.has_value());
    if (alliance) {
        data.set_aid(alliance->aid);
        data.set_alliancename(alliance->name);
    }
}

// Whoever stands high on the ladder, by the power of the team that defends his place. Of others nobody knows who is stronger.
void rankTeams(Request& request, tutorial::RankingListPB& list)
{
    constexpr int places = 100;
    std::vector<PlayerId> fighters;
    // Ranks that no player holds give made-up fighters, so the list has 100 entries from the
    // start.
    for (int rank = 1; rank <= places; ++rank)
        fighters.push_back(arena::holderOf(request, rank));
    for (const PlayerId fighter : fighters) {
        auto& entry = *list.add_rankinglist();
        arena::Team team = arena::teamOf(request, fighter);
        // teamOf hands the team over in stage order; here the strongest comes first.
        std::ranges::stable_sort(team, std::greater{}, arena::powerOf);
        rankings::describe(request, fighter, entry);
        entry.set_name(arena::nameOf(request, fighter, team));
        double power = 0;
        for (const auto& hero : team) {
            const tutorial::ArenaHeroData data = arena::shortOf(hero);
            power += static_cast<double>(data.pvepower());
            auto& member = *entry.add_pveherodata();
            member.set_heroid(data.heroid().objectid());
            member.set_pvelayer(data.pvelayer());
            member.set_pvelv(data.pvelv());
            member.set_pvestar(data.pvestar());
        }
        entry.set_score(power);
    }
    // Stable, so teams of equal power stay in the order of the ladder, in which the list was
    // filled.
    std::stable_sort(list.mutable_rankinglist()->begin(), list.mutable_rankinglist()->end(),
                     [](const auto& a, const auto& b) { return a.score() > b.score(); });
    // Numbers are given after sorting, so they are places by power and not ranks on the ladder.
    // myranking stays unset for a player who isn't in the list.
    for (int i = 0; i < list.rankinglist_size(); ++i) {
        list.mutable_rankinglist(i)->set_ranking(i + 1);
        if (list.rankinglist(i).id() == request.player)
            list.set_myranking(i + 1);
    }
}
const RankingSource byTeams{RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross, rankTeams};

void chooseDefenders(Request& request, const tutorial::HeroFormationsPB& wish)
{
    Fighter fighter = arena::enrolled(request);
    std::set<int> chosen;
    // The size of chosen counts only when mayDefend is true, as all_of stops at the first hero
    // whom he lacks or names twice.
    const bool mayDefend = std::ranges::all_of(wish.heroid(), [&](const auto& id) {
        return heroes::find(request, toObjectId(id)) && chosen.insert(id.objectid()).second;  // nobody stands there twice
    });
    if (chosen.empty() || chosen.size() > TrialsLogic::mostHeroes || !mayDefend)
        request.refuse(fighter.teams, ErrDefine::Err_Not_Hero);
    arena::setFormation(fighter, arenaTroopType::DefArmy, wish.heroid());
    arena::keep(request, fighter);
    request.reply(fighter.teams);
}

void tellFormations(Request& request)
{
    request.reply(arena::enrolled(request).teams);
}

const Feature playersTeams{
    "",
    {{{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_REQUEST_ARENA_FORMATION_DATA}, handle<tutorial::HeroFormationsSaveConfigPB>(tellFormations)},
     {{CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_MODIFY_ARENA_FORMATION}, handle<tutorial::HeroFormationsSaveConfigPB>(chooseDefenders)}}};

} // namespace

namespace arena {

void setFormation(Fighter& fighter, int kind, const google::protobuf::RepeatedPtrField<tutorial::ObjectID>& heroes)
{
    // The cast is allowed because fighter itself isn't const here. The change lives in memory
    // until the caller hands fighter to keep.
    tutorial::HeroFormationsPB* team = const_cast<tutorial::HeroFormationsPB*>(formation(fighter, kind));
    if (!team)
        team = fighter.teams.add_formationsdata();
    team->set_index(kind);
    *team->mutable_heroid() = heroes;
}

// Of those who are free; while all are away, of all.
Team strongest(const Request& owner)
{
    // Greatest key first: free heroes, then by power, then by smaller id, since -3 is greater than
    // -7. The id also keeps different heroes of equal power apart; the map would drop a second
    // equal key.
    std::map<std::tuple<bool, std::int64_t, int>, tutorial::HeroDetailPB, std::greater<>> byStrength;
    for (const Hero& hero : heroes::all(owner)) {
        tutorial::HeroDetailPB detail;
        equipment::describe(owner, hero, detail);
        const std::tuple strength{HeroLogic::mayGrow(hero.data), powerOf(detail), -hero.id.ObjectID};
        byStrength.emplace(strength, std::move(detail));
    }
    Team team;
    // The first key tells whether anybody is free. If so, those who are away are left out even
    // when places stay empty: two free and six away give a team of two. If nobody is free, the
    // flag is false for all of them and everybody counts.
    for (auto& [strength, hero] : byStrength)
        if (team.size() < TrialsLogic::mostHeroes && std::get<bool>(strength) == std::get<bool>(byStrength.begin()->first))
            team.push_back(std::move(hero));
    return team;
}

Team teamOf(const Request& request, PlayerId fighter)
{
    return people::isMadeUp(fighter) ? madeUpTeam(rankOfMadeUp(fighter)) : defenders(request.about(fighter));
}

std::string nameOf(const Request& request, PlayerId fighter, const Team& team)
{
    if (!people::isMadeUp(fighter))
        return players::name(request.about(fighter));
    return madeUpName(rankOfMadeUp(fighter), team);
}

void tellTeams(Request& request, const std::vector<PlayerId>& fighters)
{
    tutorial::NotityArenaTeamListPB teams;
    for (const PlayerId fighter : fighters)
        describeTeam(request, fighter, *teams.add_listdata());
    // One message carries all the teams; an empty list of fighters is pushed as well.
    request.push(CMD_NOTITY_MODULE, STC_NOTITY_PVEHEROTEAMDATA, teams);
}

}

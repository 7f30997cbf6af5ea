#include "host/arena/ArenaTeams.h"

#include "app/config/Certain.h"
#include "app/config/hero/HeroLT.h"
#include "app/logic/hero/HeroPower.h"
#include "app/logic/player/People.h"
#include "app/logic/trials/FightArmy.h"
#include "app/logic/trials/TrialsLogic.h"

#include <algorithm>
#include <cmath>
#include <random>

#include <fmt/format.h>

PlayerId arena::madeUpAt(const Request& request, int rank)
{
    return request.player / people::playersOfServer * people::playersOfServer + people::firstFighter + rank;
}

int arena::rankOfMadeUp(PlayerId fighter)
{
    return int(fighter % people::playersOfServer - people::firstFighter);
}

namespace {

void dress(tutorial::HeroDetailPB& hero, int layer)
{
    constexpr int pieces = 6;
    for (int slot = 1; slot <= pieces; ++slot)
        if (const auto piece = HeroLT::GetHeroOriEquipId(hero.herodata().object().objectid(), slot)) {
            auto& place = *hero.mutable_herodata()->add_pveequipslot();
            place.set_slottype(slot);
            setObjectId(place.mutable_object(), {*piece, slot});
            auto& worn = *hero.add_pveequipdata();
            *worn.mutable_equipid() = place.object();
            worn.set_equiplayer(layer);
        }
}

tutorial::HeroDetailPB heroAt(int id, int level)
{
    constexpr int dressed = 15;  // the first level at which they wear pieces; whoever meets the last ones has none himself
    const int layer = HeroLT::GetPveHeroOrderByMinLv(level);
    tutorial::HeroDetailPB hero;
    auto& data = *hero.mutable_herodata();
    data.mutable_object()->set_objectid(id);
    data.mutable_baseproperty()->set_pvelv(level);
    data.mutable_baseproperty()->set_pvelayer(layer);
    data.mutable_baseproperty()->set_pvestar(1 + level / 25);
    *hero.mutable_heroid() = data.object();
    constexpr int opens[] = {310, 311, 314, 318};
    const auto& skills = certain(HeroLT::GetPveHeroPropertyBase(id)).SkillID;
    for (std::size_t slot = 0; slot < skills.size(); ++slot) {
        if (layer < opens[slot])
            continue;
        auto& learned = *data.mutable_pveskilllist()->add_skilldata();
        learned.set_key(skills[slot]);
        learned.set_value(std::max(1, level - 20 * std::max(0, int(slot) - 1)));
    }
    if (level >= dressed)
        dress(hero, std::max<int>(HBattleWholeDefine::NewColor_White, layer - 1));
    return hero;
}

const std::vector<int>& heroesByStrength()
{
    static const std::vector<int> heroes = [] {
        constexpr int anyLevel = 50;
        std::vector<std::pair<std::int64_t, int>> strengths;
        for (const HBattleHeroRow& row : HBattleDataLT::shared().heroes())
            strengths.emplace_back(arena::powerOf(heroAt(row.HeroID, anyLevel)), row.HeroID);
        std::ranges::sort(strengths, std::greater{});
        std::vector<int> sorted;
        for (const auto& [strength, id] : strengths)
            sorted.push_back(id);
        return sorted;
    }();
    return heroes;
}

}

// The higher, the better: the first is as strong as a hero can be, the last begins, and hasn't found five yet: whoever comes here
// for the first time may have heroes who never fought. Each has another captain than its neighbours, and weaker heroes
// beside him.
arena::Team arena::madeUpTeam(int rank)
{
    constexpr std::size_t captains = 19;  // a prime: ranks that are offered are often round
    constexpr int beginners = 4000;  // from here down
    constexpr double highest = 89;
    const int level = 1 + int(highest * (1 - std::log(std::clamp(rank, 1, beginners)) / std::log(beginners)));
    const std::size_t members = std::min<std::size_t>(TrialsLogic::mostHeroes, 3 + std::size_t(level) / 4);
    const auto& all = heroesByStrength();
    std::vector<int> heroes(all.begin() + std::ptrdiff_t(std::size_t(rank) % captains), all.end());
    std::mt19937 luck{unsigned(rank)};
    for (std::size_t i = heroes.size(); i > 2; --i)  // the same on every machine, unlike std::shuffle
        std::swap(heroes[i - 1], heroes[1 + luck() % (i - 1)]);

    Team team{heroAt(heroes.front(), level)};
    const std::int64_t strongest = powerOf(team.front());
    for (std::size_t i = 1; i < heroes.size() && team.size() < members; ++i)  // who is stronger differs from level to level
        if (auto hero = heroAt(heroes[i], std::max(1, level - 1)); powerOf(hero) <= strongest)
            team.push_back(std::move(hero));
    sortForStage(team);
    return team;
}

// A team with another captain comes from another place. The game writes it out in the player's language.
std::string arena::madeUpName(int rank, const Team& team)
{
    constexpr int homes = 30, kinds = 13;  // as there are texts "arena_home_1" and "arena_kind_1"
    const auto& all = heroesByStrength();
    const auto place = std::ranges::find(all, captainOf(team)) - all.begin();
    return fmt::format("Team.{}.{}", place % homes + 1, rank % kinds + 1);
}

int arena::captainOf(const Team& team)
{
    const auto strongest = std::ranges::max_element(team, {}, &arena::powerOf);
    return strongest == team.end() ? 0 : strongest->heroid().objectid();
}

std::int64_t arena::powerOf(const tutorial::HeroDetailPB& hero)
{
    const auto layerOf = [&](const tutorial::ObjectID& piece) {
        for (const auto& worn : hero.pveequipdata())
            if (worn.equipid().objectid() == piece.objectid() && worn.equipid().privateid() == piece.privateid())
                return worn.equiplayer();
        return 310;
    };
    return std::int64_t(HeroPower::power(HeroPower::trialHero(hero.herodata(), layerOf)));
}

tutorial::ArenaHeroData arena::shortOf(const tutorial::HeroDetailPB& hero)
{
    const auto& base = hero.herodata().baseproperty();
    tutorial::ArenaHeroData data;
    *data.mutable_heroid() = hero.herodata().object();
    data.set_pvepower(powerOf(hero));
    data.set_pvelv(base.pvelv());
    data.set_pvelayer(base.pvelayer());
    data.set_pvestar(base.pvestar());
    return data;
}

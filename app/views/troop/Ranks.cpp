#include "app/views/troop/Ranks.h"

#include "app/constant/objectCateID.h"
#include "app/core/FigureHeight.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/models/troop/BarracksMgr.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string>
#include <utility>

namespace {

constexpr float betweenMen = 36, betweenRiders = 52, betweenTraps = 38;
constexpr float betweenRanks = 17, gap = 14;
constexpr float widthOfRider = 60;

struct Formation {
    int ranks, files;
    float body, step;  // of one man, and to his neighbour

    float width() const { return body + step * (static_cast<float>(files - 1) + (ranks > 1 ? 0.5f : 0)); }
};

bool isTrapKind(int kind)
{
    return ItemLibClassify::GetCateIDOID(kind) == objectCateID::TRAP_ARMY;
}

Formation formationOf(const Company& company, float scale)
{
    const int ranks = company.men > 8 ? 3 : company.men > 2 ? 2 : 1;
    const bool isTrap = isTrapKind(company.troop);
    const float body = isTrap ? betweenTraps : widthOf(std::to_string(company.troop));
    const float step = isTrap ? betweenTraps : body > widthOfRider ? betweenRiders : betweenMen;
    return {.ranks = ranks, .files = (company.men + ranks - 1) / ranks, .body = body * scale, .step = step * scale};
}

} // namespace

std::vector<BuildingPlace::Person> inRanks(const std::vector<Company>& companies, float left, float right, float foot, float scale)
{
    std::vector<Formation> formations;
    float bodies = 0, whole = 0;
    for (const Company& company : companies) {
        formations.push_back(formationOf(company, scale));
        bodies += formations.back().body;
        whole += formations.back().width();
    }
    const float room = right - left - gap * static_cast<float>(companies.size());
    const float closer = whole > room && whole > bodies ? std::clamp((room - bodies) / (whole - bodies), 0.3f, 1.0f) : 1.0f;
    for (Formation& formation : formations)
        formation.step *= closer;
    float used = gap * static_cast<float>(companies.size() - 1);
    for (const Formation& formation : formations)
        used += formation.width();

    std::vector<BuildingPlace::Person> people;
    float edge = (left + right - used) / 2;
    for (std::size_t i = 0; i < companies.size(); ++i) {
        const Formation& formation = formations[i];
        for (int man = 0; man < companies[i].men; ++man) {
            const int rank = man / formation.files, file = man % formation.files;
            const float x = edge + formation.body / 2 + formation.step * (static_cast<float>(file) + (rank % 2 ? 0.5f : 0));
            people.push_back({.figure = std::to_string(companies[i].troop),
                              .foot = {x, foot - static_cast<float>(rank) * betweenRanks * scale},
                              .scale = scale,
                              .isThing = isTrapKind(companies[i].troop)});
        }
        edge += formation.width() + gap;
    }
    return people;
}

int shownOf(std::int64_t count, std::int64_t most, int mostMen)
{
    const double share = most > 0 ? static_cast<double>(count) / static_cast<double>(most) : 0;
    return std::clamp(static_cast<int>(std::ceil(share * mostMen)), 1, mostMen);
}

int companyOf(std::int64_t count, std::int64_t most, int mostMen)
{
    const double share = most > 0 ? static_cast<double>(count) / static_cast<double>(most) : 0;
    return std::clamp(static_cast<int>(std::round(std::cbrt(share) * mostMen)), 1, mostMen);
}

void showGarrison(BuildingPlace& place)
{
    constexpr std::size_t mostKinds = 5;
    constexpr int mostMen = 6;
    constexpr float left = 30, right = 610, foot = 886, scale = 1.9f;
    place.setGround("place_20002_idle");  // those who are painted elsewhere aren't his
    std::vector<std::pair<std::int64_t, int>> kinds;
    for (const auto& [troop, count] : barracksMgr().troopsIn(TroopState::Troop_Idle))
        if (!DefenceLogic::isTrap(troop) && count > 0)
            kinds.emplace_back(count, troop);
    std::ranges::sort(kinds, std::greater{});
    kinds.resize(std::min(kinds.size(), mostKinds));
    std::vector<Company> companies;
    for (const auto& [count, troop] : kinds)
        companies.push_back({troop, shownOf(count, kinds.front().first, mostMen)});
    std::ranges::sort(companies, {}, &Company::troop);
    place.showPeople(companies.empty() ? std::vector<BuildingPlace::Person>{} : inRanks(companies, left, right, foot, scale));
}

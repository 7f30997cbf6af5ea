/*
 * Turns numbers of soldiers into figures with a place on the ground. Counts are first pressed into
 * a few men by menSeen, shownOf or companyOf. Then inRanks places companies for a building,
 * drawnUp sets two armies against each other and groupOf puts men round a captain. For a battle,
 * Drawing measures each side unscaled from its front backwards, and drawnUp picks one scale for
 * both. y grows downwards, so a rear rank has the smaller y.
 */
#include "app/views/troop/Ranks.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/core/FigureHeight.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/views/march/MarchTroopCell.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>

namespace {

constexpr float betweenMen = 36, betweenRiders = 52, betweenTraps = 38;
constexpr float betweenRanks = 17, gap = 14;
constexpr float widthOfRider = 60;
constexpr int mostSeen = 26;  // men of an army

struct Formation {
    int ranks, files;
    float body, step;  // of one man, and to his neighbour

    // Every second rank stands half a step aside, hence the extra half as soon as there are two.
    // With body 36, step 36, 4 files and 3 ranks that makes 36 + 36 * 3.5 = 162.
    float width() const { return body + step * (static_cast<float>(files - 1) + (ranks > 1 ? 0.5f : 0)); }
};

bool isTrapKind(int kind)
{
    return ItemLibClassify::GetCateIDOID(kind) == objectCateID::TRAP_ARMY;
}

Formation formationOf(const Company& company, float scale)
{
    // Files are rounded up, so the hindmost rank may be short: 10 men give 3 ranks and (10 + 2) /
    // 3 = 4 files, which fill up as 4, 4 and 2.
    const int ranks = company.men > 8 ? 3 : company.men > 2 ? 2 : 1;
    const bool isTrap = isTrapKind(company.troop);
    const float body = isTrap ? betweenTraps : widthOf(std::to_string(company.troop));
    const float step = isTrap ? betweenTraps : body > widthOfRider ? betweenRiders : betweenMen;
    return {.ranks = ranks, .files = (company.men + ranks - 1) / ranks, .body = body * scale, .step = step * scale};
}

// Their order is the order of battle: Drawing sorts the kinds by these values, and the lowest
// stands foremost.
enum Arm : int { Riders, Fighters, Shooters, Engines };

Arm armOf(int troop)
{
    const int type = TroopLT::GetTroopType(troop);
    if (type == TroopType::Siege)
        return Engines;
    if (type == TroopType::Cavalry || type == TroopType::Flight)
        return Riders;
    // A kind without a known range counts as 0 and so fights close.
    return TroopLT::GetRange(troop, 1).value_or(0) > 0 ? Shooters : Fighters;
}

// How men of an arm stand behind each other, before they are scaled.
struct Rank {
    int men;
    float beside, behind;
};
Rank rankOf(Arm arm)
{
    constexpr Rank riders{4, 27, 40}, onFoot{5, 22, 30}, engines{2, 54, 88};
    return arm == Riders ? riders : arm == Engines ? engines : onFoot;
}

// One side as it stands: whoever is foremost at 0, all others behind him.
class Drawing {
public:
    struct Man {
        std::string figure;
        float behind, above, scale;
    };

    Drawing(const ArmyInField& army, bool isOwn, int mostRows)  // of each kind
    {
        std::vector<ArmyInField::Kind> kinds = army.kinds;
        std::erase_if(kinds, [](const ArmyInField::Kind& kind) { return kind.count <= 0; });
        // Stable, so that kinds of the same arm keep the order they came in.
        std::ranges::stable_sort(kinds, {}, [](const ArmyInField::Kind& kind) { return armOf(kind.troop); });
        std::int64_t soldiers = 0;
        for (const ArmyInField::Kind& kind : kinds)
            soldiers += kind.count;
        // He has to come first: addLeader sets end_ outright, while add goes on from it.
        if (!army.leader.empty())
            addLeader(army.leader);
        std::vector<std::string> engines;  // of all kinds, which share their ranks
        const bool isOneKind = std::ranges::count(kinds, Engines, [](const ArmyInField::Kind& kind) { return armOf(kind.troop); }) == 1;
        for (const ArmyInField::Kind& kind : kinds) {
            // 1,300 of 2,600 soldiers get half of the 25 men seen, rounded to 13. The sum can't be
            // 0 here, because kinds without soldiers are gone.
            const double share = static_cast<double>(kind.count) / static_cast<double>(soldiers) * menSeen(soldiers);
            const Arm arm = armOf(kind.troop);
            // One man at least, however small the share. mostRows must be 1 or more, or the bounds
            // of the clamp would cross.
            const int men = std::clamp(static_cast<int>(std::lround(share)), 1, mostRows * rankOf(arm).men);
            const std::string figure = BaseLegion::figureOf(kind.troop, isOwn, army.monster);
            if (arm != Engines)
                add(arm, std::vector(static_cast<std::size_t>(men), figure));
            else
                engines.insert(engines.end(), isOneKind && men > 1 ? 2 : 1, figure);
        }
        if (!engines.empty())
            add(Engines, engines);
    }

    const std::vector<Man>& men() const { return men_; }
    // 1 for an empty army, because drawnUp divides by the longer length.
    float length() const { return men_.empty() ? 1 : end_; }
    // How much closer they stand, so that nobody's back is out of sight.
    float closerFor(float room) const { return men_.empty() ? 1 : std::min(1.0f, (room - (end_ - men_.back().behind)) / men_.back().behind); }

private:
    static constexpr float betweenKinds = 14;

    void addLeader(const std::string& figure)
    {
        constexpr float larger = 1.5f;
        const float body = widthOf(figure) * larger;
        men_.push_back({figure, body / 2, 0, larger});
        end_ = body;
    }

    // Sets the men in rows behind whoever is there already, each row centred on the same line. 7
    // on foot make rows of 5 and 2, with above at -44, -22, 0, 22, 44 and then -11, 11.
    void add(Arm arm, const std::vector<std::string>& figures)
    {
        constexpr float aside = 10;  // every second man, or they would be a wall
        const Rank rank = rankOf(arm);
        const int count = static_cast<int>(figures.size());
        // Half of the widest figure is left free in front, so that none of them reaches into the
        // kind before.
        const float half = widthOf(std::ranges::max(figures, {}, widthOf)) / 2, front = end_ + (men_.empty() ? 0 : betweenKinds) + half;
        for (int man = 0; man < count; ++man) {
            const int row = man / rank.men, place = man % rank.men, inRow = std::min(rank.men, count - row * rank.men);
            const float behind = front + rank.behind * static_cast<float>(row) + (place % 2 ? aside : 0);
            men_.push_back(
                {figures[static_cast<std::size_t>(man)], behind, rank.beside * (static_cast<float>(place) - static_cast<float>(inRow - 1) / 2), 1});
            end_ = std::max(end_, behind + half);
        }
    }

    std::vector<Man> men_;
    float end_ = 0;
};

// A banner stands behind the middle of its army, where the field leaves room for it below the names.
std::optional<People::Person> bannerOf(std::span<const People::Person> army, bool isOwn, Size field)
{
    constexpr float alone = 0.25f, behind = 1, large = 0.9f, belowNames = 28;
    const std::string figure = isOwn ? "war_banner" : "war_banner_foe";
    const float height = headOf(figure + "_1") * large, usual = field.height * 0.68f;
    if (army.empty())
        return People::Person{.figure = figure, .foot = {field.width * alone, std::max(usual, belowNames + height)}, .scale = large};
    // The mean x of all men, and a y just above the hindmost foot, or the usual one if that is
    // higher up.
    Vec2 foot{0, usual};
    for (const People::Person& man : army)
        foot = {foot.x + man.foot.x / static_cast<float>(army.size()), std::min(foot.y, man.foot.y - behind)};
    if (foot.y - height < belowNames)
        return std::nullopt;
    return People::Person{.figure = figure, .foot = foot, .scale = large};
}

// 0 where there is nothing to compare with, which avoids a division by 0; shownOf and companyOf
// still make one man of it.
double shareOf(std::int64_t count, std::int64_t most)
{
    return most > 0 ? static_cast<double>(count) / static_cast<double>(most) : 0;
}

} // namespace

// Grows with the logarithm, so small armies differ clearly and huge ones hardly: 16 soldiers give
// 3.4 * log2(2), rounded to 3, and from about 2,900 on mostSeen holds. None at all still gives 1.
int menSeen(std::int64_t soldiers)
{
    constexpr double perDoubling = 3.4, few = 16;
    return std::clamp(static_cast<int>(std::lround(perDoubling * std::log2(static_cast<double>(soldiers) / few + 1))), 1, mostSeen);
}

ArmyInField armyOf(const std::vector<MarchTroop>& chosen)
{
    ArmyInField army;
    for (const MarchTroop& line : chosen) {
        // A hero on a line without soldiers is passed over too and can't become leader.
        if (line.count <= 0)
            continue;
        army.kinds.push_back({line.troop, line.count});
        if (army.leader.empty() && line.hero)
            army.leader = std::to_string(line.hero.ObjectID);
    }
    return army;
}

std::vector<People::Person> drawnUp(const ArmyInField& own, const ArmyInField& foe, Size field)
{
    constexpr float above = 40, usualHeight = 210, smallest = 1.05f, largest = 1.9f;
    constexpr float side = 308, betweenArmies = 8, closest = 0.82f, middle = 0.32f, leastBelow = 60;
    const float height = field.height - above;
    const auto fitting = [](const ArmyInField& army, bool isOwn) {
        // 7 rows, enough for 26 riders at 4 to a row. Rows are taken away until the army fits at
        // the smallest scale and closest stand, which means a length of about 357; the last row
        // stays even if it doesn't fit.
        int rows = mostSeen / 4 + 1;
        Drawing drawing(army, isOwn, rows);
        while (--rows > 0 && drawing.length() * smallest * closest > side)
            drawing = Drawing(army, isOwn, rows);
        return drawing;
    };
    const Drawing ours = fitting(own, true), theirs = fitting(foe, false);
    // The longer army sets the limit for both. On a field 460 high, height is 420 and would allow
    // a scale of 2; a length of 200 allows 308 / 200 = 1.54, which wins.
    const float room = side / std::max(ours.length(), theirs.length());
    const float scale = std::clamp(std::min(height / usualHeight, room), smallest, largest);
    const float flatter = std::min(1.0f, height / usualHeight);  // or names and numbers would lie on the hindmost

    std::vector<People::Person> people;
    for (const Drawing* const army : {&ours, &theirs}) {
        const bool isOwn = army == &ours;
        const float closer = army->closerFor(side / scale);
        for (const Drawing::Man& man : army->men()) {
            const float place = field.width / 2 - betweenArmies - man.behind * scale * closer;
            const float foot = field.height - std::max(height * middle, leastBelow * flatter) - man.above * scale * flatter;
            people.push_back(
                {.figure = man.figure, .foot = {isOwn ? place : field.width - place, foot}, .looksLeft = !isOwn, .scale = scale * man.scale});
        }
        if (!isOwn && army->men().empty())
            continue;
        // The last men pushed are this side's. The banner is returned by value before push_back
        // may move the vector that the span looks into.
        if (const auto banner = bannerOf(std::span{people}.last(army->men().size()), isOwn, field))
            people.push_back(*banner);
    }
    return people;
}

std::vector<People::Person> groupOf(const std::string& captain, const std::vector<std::string>& men, float foot, bool looksLeft)
{
    constexpr float middle = 320, large = 2.2f;
    constexpr std::array<Vec2, 6> places{{{-94, -36}, {94, -36}, {-185, -10}, {185, -10}, {-140, -68}, {140, -68}}};
    std::vector<People::Person> people{{.figure = captain, .foot = {middle, foot}, .looksLeft = looksLeft, .scale = large}};
    // Places come in pairs, left and right, and i / 2 gives both the same figure: two figures A
    // and B stand as A A, B B, A A. Without men the captain stands alone.
    for (std::size_t i = 0; i < places.size() && !men.empty(); ++i)
        people.push_back({.figure = men[i / 2 % men.size()], .foot = Vec2{middle, foot} + places[i], .looksLeft = places[i].x > 0});
    return people;
}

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
    // Bodies keep their width and only the steps shrink: bodies of 200 in a whole of 700 with room
    // for 500 give 300 / 500 = 0.6. The factor stops at 0.3, so very many may still pass the
    // edges. Where whole equals bodies there is no step to shrink and nothing to divide by.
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

// Rounded up: 2,000 of 5,000 with 6 men at most is 2.4 and shows 3.
int shownOf(std::int64_t count, std::int64_t most, int mostMen)
{
    return std::clamp(static_cast<int>(std::ceil(shareOf(count, most) * mostMen)), 1, mostMen);
}

// The cube root lifts small shares: an eighth of the most is half the men, 3 of 6, where shownOf
// gives 1.
int companyOf(std::int64_t count, std::int64_t most, int mostMen)
{
    return std::clamp(static_cast<int>(std::round(std::cbrt(shareOf(count, most)) * mostMen)), 1, mostMen);
}

void showGarrison(BuildingPlace& place)
{
    constexpr std::size_t mostKinds = 5;
    constexpr int mostMen = 6;
    constexpr float left = 30, right = 610, foot = 886, scale = 1.9f;
    place.setGround("place_20002_idle");  // those who are painted elsewhere aren't his
    // The count comes first in the pair, so that sorting puts the largest first.
    std::vector<std::pair<std::int64_t, int>> kinds;
    for (const auto& [troop, count] : barracksMgr().troopsIn(TroopState::Troop_Idle))
        if (!DefenceLogic::isTrap(troop) && count > 0)
            kinds.emplace_back(count, troop);
    std::ranges::sort(kinds, std::greater{});
    kinds.resize(std::min(kinds.size(), mostKinds));
    std::vector<Company> companies;
    for (const auto& [count, troop] : kinds)
        companies.push_back({troop, shownOf(count, kinds.front().first, mostMen)});
    // From here on the order is by troop, no longer by size, so companies don't change places when
    // their counts do.
    std::ranges::sort(companies, {}, &Company::troop);
    place.showPeople(companies.empty() ? std::vector<BuildingPlace::Person>{} : inRanks(companies, left, right, foot, scale));
}

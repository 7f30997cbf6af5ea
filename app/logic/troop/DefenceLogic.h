#pragma once

#include "app/constant/ObjectId.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/city/CityView.h"
#include "app/logic/troop/TroopView.h"

#include <functional>
#include <span>
#include <vector>

namespace tutorial {
class HeroData;
}

// The wall's defence: who stands there, and what makes him stronger.
namespace DefenceLogic {

struct Post {
    int troop = 0;
    std::int64_t count = 0;
    ObjectId hero{};  // who leads them, or nobody

    bool operator==(const Post&) const = default;
};
using Posts = std::vector<Post>;
inline constexpr int theWall = 1;  // the number of its army among the saved ones

// A kind that was posted whole: whoever joins it later stands there, too.
inline constexpr std::int64_t everyone = 1'000'000'000;

// How many people the wall has room for.
struct Places {
    double soldiers = 0;
    double traps = 0;

    double& of(int troop);
};
Places wallPlaces(const CityView& city);
bool isTrap(int troop);

// Posts of those who should stand on the wall and can: the rest is away, wounded or hidden, or finds no room.
using MayLead = std::function<bool(ObjectId)>;
Posts present(const CityView& city, const TroopView& troops, const Posts& wish, const MayLead& mayLead);

// Defenders of the wall: those whom the player has posted there, and in the places that are left the best of kinds that he
// hasn't decided about yet. A wish for none of a kind keeps it at home. Without any wish the strongest stand there, led by
// `leaders` in this order.
Posts defenders(const CityView& city, const TroopView& troops, const Posts& wish, std::span<const ObjectId> leaders);

// The best that the wall has room for, led by `leaders` in this order.
Posts strongest(const CityView& city, const TroopView& troops, std::span<const ObjectId> leaders);

// The player's choice out of those who are at home, with the wishes for all others: whoever comes back stands at his
// post again.
Posts keepAbsent(const TroopView& troops, const Posts& before, Posts now);

// Whether one kind comes before another where a wall lists them: by colour, then by kind, both from the top.
bool isBetter(int troop, int other);

// The additions that count for a kind.
struct AdditionIds {
    std::vector<int> attack;
    std::vector<int> hp;
    std::vector<int> defend;
};
const AdditionIds& additionsOf(int troop);

// Strength that a leader's skills add to one of the army's kinds when enough of them suit him.
RoundBattle::Strength companyOf(const tutorial::HeroData& leader, int troop, std::span<const int> kinds);

}

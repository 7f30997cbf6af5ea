#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/StateDefine.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/troop/TroopView.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/ArmyPB.pb.h"

#include <optional>
#include <span>

// The ledger of soldiers and traps. Each of them is in exactly one place, and only these functions move him. Those at home
// are goods, too: `Goods{request}.change(troop, 100)` raises a hundred.
namespace troops {

struct Place {
    TroopState state = TroopState::Troop_Idle;
    std::int64_t army = 0;  // 0: in the city

    bool operator==(const Place&) const = default;
};
inline constexpr Place home{};
inline constexpr Place wounded{TroopState::Troop_Injured};
inline constexpr Place healing{TroopState::Troop_Cure};
inline constexpr Place hidden{TroopState::Troop_Protect};
constexpr Place away(std::int64_t army, TroopState state = TroopState::Troop_Idle)
{
    return {state, army};
}
// The army that steps before the gate to fight what holds places of the city.
inline constexpr std::int64_t sortie = -1;

Soldiers in(const Request& request, Place place);
std::int64_t count(const Request& request, int troop, Place place = home);
void move(Request& request, const Soldiers& soldiers, Place from, Place to);  // throws if they aren't there

// The fate of those who were struck. Letters are written from it.
struct Fate {
    Soldiers dead;
    Soldiers wounded;
};
// A share of them dies, and no fewer than `leastDead`. The wounded of an army travel with it, all others look for a bed; traps
// are used up.
Fate fall(Request& request, const Soldiers& struck, Place from, double deadShare, int leastDead = 0);
// Everybody of an army who still lives. The wounded look for beds; who finds none dies and is told here.
Soldiers comeHome(Request& request, std::int64_t army);
void starve(Request& request, const Soldiers& soldiers, Place from);  // they leave for good

int level(const Request& request, int troop);  // 0 while the kind is locked
void setLevel(Request& request, int troop, int lv);
bool isGathered(int troop);  // a kind that is opened with pieces, and not by itself
// Opens the kinds that may be open by now: those that ask for a building, a technology or a hero's level.
void open(Request& request);

// Troops that an army's wish names, with what their leaders add. An error code when some aren't at home.
int check(const Request& request, const tutorial::ArmyPB& wish);
std::vector<RoundBattle::Troops> chosen(Request& request, const tutorial::ArmyPB& wish);
// `kinds` are all that march or defend together: some leaders are better in the right company.
RoundBattle::Strength strength(const Request& request, int troop, ObjectId leader, std::span<const int> kinds, ObjectId keeper = {});

// raised - dismissed - dead = all places.
struct Book {
    std::int64_t raised = 0;
    std::int64_t dismissed = 0;
    std::int64_t dead = 0;
};
Book book(const Request& request, int troop);
std::int64_t countAll(const Request& request);  // of all kinds, wherever they are

void tell(Request& request);  // where everybody is

}

// One player's soldiers to the rules that client and host share.
class HostTroops final : public TroopView {
public:
    explicit HostTroops(const Request& request) : request_(request) {}

    int troopLevel(int troop) const override { return troops::level(request_, troop); }
    Soldiers troopsIn(TroopState state) const override { return troops::in(request_, {state}); }
    TroopOrder order(QueueType kind) const override;

private:
    Request request_;
};

// Told of every soldier's death, with all that died at once.
class TroopsFallen : Registry<TroopsFallen> {
public:
    explicit TroopsFallen(void (*tell)(Request&, const Soldiers& dead)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const Soldiers& dead);
};

// A feature that sends armies out says here whether the city still feeds one, adds leaders and load to its record, and hears
// whenever there are more or fewer soldiers in it.
class ArmyPart : Registry<ArmyPart> {
public:
    ArmyPart(bool (*isFedHere)(const Request&, std::int64_t army), void (*fill)(Request&, tutorial::ArmyInfoPB&),
             void (*changed)(const Request&, std::int64_t army))
        : Registry(this), isFedHere(isFedHere), fill(fill), changed(changed)
    {}
    using Registry::all;

    bool (*const isFedHere)(const Request&, std::int64_t army);
    void (*const fill)(Request&, tutorial::ArmyInfoPB&);
    void (*const changed)(const Request&, std::int64_t army);
};

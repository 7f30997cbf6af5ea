#pragma once

#include "app/constant/WholeDefineMap.h"
#include "app/logic/world/Tile.h"
#include "host/battle/Battles.h"
#include "host/core/Due.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/ArmyPB.pb.h"
#include "proto/WorldMapPB.pb.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

// Armies outside of their city. An army is on its way, or it stands with exactly one thing. Whoever is given nothing to do
// where he arrives goes home by himself.
enum class Stand { Marching, Ground, City, Rally };

struct Army {
    std::int64_t id = 0;
    PlayerId player = 0;
    Tile tile;  // where it stands; on the way the place that it left
    Stand stand = Stand::Marching;
    std::int64_t host = 0;  // the march, the friend or the rally that it stands with
    std::vector<Leader> leaders{};
    std::map<int, std::int64_t> load{};  // what it carries, by object
    int field = 0;                       // the kind of field that it has gathered from
    bool hasPlundered = false;
};
// Arrives and fights as one; the first leads.
using Band = std::vector<Army>;

struct March {
    std::int64_t id = 0;
    int cate = 0;  // BattleQueue_Cate
    Tile out;
    Tile target;
    int aim = 0;               // the kind of thing that stood at the target (MapBlockCate)
    std::int64_t purpose = 0;  // the friend or the rally that it is for
    std::int64_t army = 0;     // who leads it
    PlayerId player = 0;
    std::int64_t timeID = 0;
    HostTime begin{};
    HostTime end{};

    bool goesHome() const { return cate == BattleQueue_Cate::BattleQueue_BackCity || cate == BattleQueue_Cate::BattleQueue_HelpBack; }
};

// A kind of march, and what its armies do where they arrive.
class MarchKind : Registry<MarchKind> {
public:
    using Arrived = void (*)(Request&, Band&, const March&);

    MarchKind(int cate, Arrived arrived) : Registry(this, cate), cate(cate), arrived(arrived) {}
    using Registry::all;

    const int cate;
    const Arrived arrived;
};

// A kind of tile (MapBlockCate), and what attackers do where they arrive on it.
class TileKind : Registry<TileKind> {
public:
    using Arrived = MarchKind::Arrived;

    TileKind(int cate, Arrived arrived) : Registry(this, cate), cate(cate), arrived(arrived) {}
    using Registry::all;

    const int cate;
    const Arrived arrived;
};

// Whether players may send a kind of march: an ErrDefine, and what it is for. The way is that of an army without leaders.
class MarchOrder : Registry<MarchOrder> {
public:
    using Check = int (*)(Request&, const tutorial::ArmyPB& wish, const Tile& target, HostTime way, std::int64_t& purpose);

    MarchOrder(int cate, Check check) : Registry(this, cate), cate(cate), check(check) {}
    using Registry::all;

    const int cate;
    const Check check;
};

// Told when an army has begun or ended to stand with something, or has lost men there; when a march has set out, and when it is
// about to end: where it arrives, or because it turns round.
class StandChanged : Registry<StandChanged> {
public:
    explicit StandChanged(void (*tell)(Request&, const Army&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const Army&);
};
class MarchBegun : Registry<MarchBegun> {
public:
    explicit MarchBegun(void (*tell)(Request&, const March&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const March&);
};
class MarchEnds : Registry<MarchEnds> {
public:
    explicit MarchEnds(void (*tell)(Request&, const March&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const March&);
};

namespace marches {

// A muster: who is to go, and who leads them.
struct Muster {
    int err = 0;  // an ErrDefine: they can't go like this
    Soldiers soldiers{};
    std::vector<Leader> leaders{};
};
Muster muster(const Request& request, const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish);
// Takes the wished soldiers and their leaders out of the city, all or nothing; an ErrDefine.
int raise(Request& request, const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish, Army& army);
Army form(Request& request);  // without soldiers, as carts go
std::int64_t people(const Request& request, const Army& army);
std::int64_t people(const google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& wish);
double peopleLimit(const Request& request, const std::vector<Leader>& leaders);
double freeLoad(const Request& request, const Army& army, bool gathers = false);  // from a slowed castle they gather less
Party partyOf(const Army& army);

std::int64_t send(Request& request, const Band& band, const Tile& out, const Tile& target, int cate, HostTime way, std::int64_t purpose = 0);
HostTime way(const Request& request, const Band& band, const Tile& out, const Tile& target, bool trades = false);

// An army that has arrived stays, until something sends it home: the one way out, whatever it stands with.
void stay(Request& request, Army& army, const Tile& tile, Stand stand, std::int64_t host = 0);
void leave(Request& request, std::int64_t army);
// To another place, without coming home.
void moveOn(Request& request, const Army& army, const Tile& target, int cate);
void dismiss(Request& request, Stand stand, std::int64_t host);  // everybody who stands with it
void callBack(Request& request, PlayerId player, int cate);      // his armies on marches of this kind turn round
void enterCity(Request& request, const Army& army, const Tile& from);  // back home, with what it brings

// An attack on whatever stands at the march's target, if it is still what they set out for.
void attack(Request& request, Band& band, const March& march);

std::optional<Army> find(const Request& request, std::int64_t army);
std::vector<Army> armiesOf(const Request& request);
std::vector<Army> standingWith(const Request& request, Stand stand, std::int64_t host);
std::vector<Army> standingOn(const Request& request, const Tile& tile);  // on the ground
std::optional<March> findMarch(const Request& request, std::int64_t march);
std::vector<March> comingTo(const Request& request, int cate, std::int64_t purpose);
tutorial::BattleQueuePB describe(const Request& request, const March& march);  // as players see it

void keep(Request& request, const Army& army);       // its leaders and load, after they have changed
// The army's soldiers, and who leads them.
void describe(const Request& request, const Army& army, google::protobuf::RepeatedPtrField<tutorial::ArmyTroopPB>& rows,
              TroopState state = TroopState::Troop_Idle);
void tell(const Request& request, const Army& army);  // to its player
void tellPoints(const Request& request);              // where he has something, once the turn is over

int kindAt(const Request& request, const Tile& tile);  // MapBlockCate

// A letter for whoever comes back without having done anything: he wants to know why. An ErrDefine tells what has changed, if
// the place isn't just empty.
void writeOfNothing(Request& request, PlayerId player, const Tile& target, int why = 0);
// Goes home, since a friend brings more men than there is room for beside these.
void makeRoom(Request& request, const Army& army, PlayerId larger);
// Whether the player may attack whoever is there: an ErrDefine. His own peace counts where he would break it.
int mayAttack(const Request& request, const Tile& tile);

}

#pragma once

#include "app/constant/WholeDefineMap.h"
#include "app/logic/world/Tile.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/WorldMapPB.pb.h"

#include <map>
#include <optional>
#include <span>
#include <vector>

// The ground of a tile on a kingdom's map: what stands there. Idle tiles have none.
struct Ground {
    Tile tile;
    int cate = MapBlockCate::Block_Ldle;
    int block = 0;        // the kind of monster or field, the throne's site
    PlayerId player = 0;  // whose city it is
    double amount = 0;    // that a field still holds
    double progress = 1;  // of a monster's strength
    HostTime until{};     // when a monster moves on, or a guardian has recovered
    bool isLocal = false;  // the next one comes up nearby, as new players need it
};

struct Area {
    Tile from;
    Tile to;  // the last one

    static Area around(const Tile& tile, int range);
    bool contains(const Tile& tile) const;
};

// Adds to the records of tiles in an area, or of some that somebody asks for: marches, gatherings, camps.
class TilePart : Registry<TilePart> {
public:
    struct Blocks {
        tutorial::BlockDataPB* at(const Tile& tile);  // nothing where nobody looks
        template <class Fill>
        void fill(const Tile& tile, Fill&& add)
        {
            if (auto* const block = at(tile))
                add(*block);
        }

        std::optional<Area> area;                     // whose idle tiles get a record when something is added to them
        std::map<Tile, tutorial::BlockDataPB> found;
    };
    using Fill = void (*)(const Request&, const Area&, Blocks&);

    explicit TilePart(Fill fill) : Registry(this), fill(fill) {}
    using Registry::all;

    const Fill fill;
};

// Told before a tile is cleared: a monster was beaten, a field dug up, a city moves away.
class GroundLeaves : Registry<GroundLeaves> {
public:
    explicit GroundLeaves(void (*tell)(Request&, const Tile&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const Tile&);
};

namespace world {

std::optional<Ground> find(const Request& request, const Tile& tile);
void put(Request& request, const Ground& ground);
void putUntold(const Request& request, const Ground& ground);  // while nobody lives there yet
void clear(Request& request, const Tile& tile);
// A beaten monster or an emptied field: another one comes up elsewhere after a while.
void takeAway(Request& request, const Ground& ground);

// At the end of the turn everybody who looks at the tile is told how it stands then, and so is whoever has something there.
void changed(const Request& request, const Tile& tile);
void show(Request& request, std::span<const Tile> tiles);  // to this player, wherever he looks
std::vector<PlayerId> watchersOf(const Request& request, const Tile& tile);  // who looks there now
// Shows the player's city as it is now, to him and to whoever looks at it: its walls, its flames, its dome of peace.
void showCity(Request& request);

std::optional<Tile> findCity(const Request& request);  // the arena's opponents have none
Tile cityOf(const Request& request);                   // a player without one, from before there was a map, settles now
std::optional<PlayerId> lordOf(const Request& request, const Tile& tile);  // whose city stands there
// The nearest open tile with nothing on it nor within `room` tiles around; with room, on open land.
std::optional<Tile> freeNear(const Request& request, const Tile& tile, int room);

std::vector<tutorial::BlockDataPB> blocks(const Request& request, const Area& area);

}

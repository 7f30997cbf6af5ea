/*
 * Tells a player on which tiles he has something, either as an answer to his request or as news
 * after a change. Both build the same list and hand it to world::show as well.
 */
#include "host/march/Marches.h"

#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/world/World.h"

namespace {

// Where the player has something: the client keeps these tiles, however far he looks away.
struct PointNews {
    void tell(Request& request);
};

// The city comes first. Armies on their way, in a city or with a rally add no point.
std::vector<Tile> pointsOf(const Request& request)
{
    std::vector<Tile> points{world::cityOf(request)};
    for (const Army& army : marches::armiesOf(request))
        if (army.stand == Stand::Ground)
            points.push_back(army.tile);
    return points;
}

tutorial::PlayerPointPB message(const std::vector<Tile>& points)
{
    tutorial::PlayerPointPB message;
    for (const Tile& tile : points)
        *message.add_pointlist() = tile.point();
    return message;
}

void PointNews::tell(Request& request)
{
    const std::vector<Tile> points = pointsOf(request);
    request.push(CMD_WORLD_MAP_MODULE, answerOf(CTS_REQUEST_PLAYER_POINT), message(points));
    world::show(request, points);
}

void answerPoints(Request& request)
{
    const std::vector<Tile> points = pointsOf(request);
    request.reply(message(points));
    world::show(request, points);
}

const Feature playerPoints{"", {{{CMD_WORLD_MAP_MODULE, CTS_REQUEST_PLAYER_POINT}, handle<tutorial::PlayerPointPB>(answerPoints)}}};

} // namespace

void marches::tellPoints(const Request& request)
{
    // Only asks for the news. The list is built in tell, so it includes what changes later in the
    // turn.
    request.part<PointNews>();
}

/*
 * Turns map and player messages into short texts, and tells whether a player shares the own
 * alliance.
 */
#include "app/views/march/PlaceTexts.h"

#include "app/config/Text.h"
#include "app/models/alliance/OwnAlliance.h"

std::string ownerName(const tutorial::NotityPlayerPB& player)
{
    return nameWithTag(player.alliancetay(), player.playername());
}

std::string positionText(const tutorial::MapPointPB& point)
{
    return textOf("worldmap_position", {{"K", point.kingdom()}, {"X", point.x()}, {"Y", point.y()}});
}

bool isFriend(const tutorial::NotityPlayerPB* player)
{
    // Id 0 counts as no alliance, so two players without one aren't friends.
    return player && player->aid() != 0 && player->aid() == ownAlliance::id();
}

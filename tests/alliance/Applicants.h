#pragma once

#include "app/logic/player/People.h"
#include "host/alliance/Alliances.h"
#include "host/player/People.h"
#include "tests/game/TestScreen.h"

// The player leads his friends. Some lords would like to join them, others are invited, and one may not write on their board.
inline void leadFriends(TestScreen& game)
{
    game.onHost([](Request& request) {
        const PlayerId firstLord = people::playersOfServer + people::firstLord;
        const std::int64_t aid = alliances::of(request.db(), request.player);
        alliances::promote(request, alliances::leaderOf(request.db(), aid), PositionNum::AORG_APOS_ELITE);
        alliances::promote(request, request.player, PositionNum::AORG_APOS_PRESIDENT);
        for (int lord = 55; lord <= 61; ++lord) {
            people::meet(request, firstLord + lord);
            request.db().run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, ?)", firstLord + lord, aid, lord % 2);
        }
        request.db().run("INSERT INTO alliance_barred (aid, player) VALUES (?, ?)", aid, firstLord + 20);
    });
    game.wait(std::chrono::seconds{1});
}

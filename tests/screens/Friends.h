/*
 * Founds an alliance for the player within one request to the host and gives fourteen lords their
 * part in it. The order to create it comes first, because the rows that follow need its id.
 */
#pragma once

#include "tests/game/TestScreen.h"

#include "app/constant/globalcmd.h"
#include "host/alliance/Alliances.h"
#include "host/core/Orders.h"
#include "host/player/People.h"

// The player leads an alliance of lords. Some more would like to join, others are invited, and one may not write on its board.
inline void foundAnAlliance(TestScreen& game)
{
    game.onHost([](Request& request) {
        const PlayerId firstLord = people::playersOfServer + people::firstLord;
        tutorial::AllianceBasePB wish;
        wish.set_name("LastLantern");
        wish.set_sign("LUX");
        wish.set_topurl(AllianceLogic::firstBadge + 22);
        REQUIRE(orders::give(request, CMD_GAME_ALLIANCE, CTS_ALLIANCE_CREATE, wish) == 0);
        const std::int64_t aid = alliances::of(request.db(), request.player);
        for (int lord = 1; lord <= 14; ++lord) {
            people::meet(request, firstLord + lord);
            // Whoever already belongs to an alliance is taken out of it before he gets his new
            // place.
            request.db().run("DELETE FROM alliance_member WHERE player = ?", firstLord + lord);
            // Lords 1 and 2 become vice presidents, 3 and 4 elite, 5 to 9 members. Of the rest, 11
            // and 13 are invited, while 10, 12 and 14 ask to join.
            if (lord <= 9)
                alliances::settle(request, firstLord + lord, aid, lord <= 2 ? PositionNum::AORG_APOS_VICEPRESIDENT : lord <= 4 ? PositionNum::AORG_APOS_ELITE : PositionNum::AORG_APOS_MEMBER);
            else
                request.db().run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, ?)", firstLord + lord, aid, lord % 2);
        }
        request.db().run("INSERT INTO alliance_barred (aid, player) VALUES (?, ?)", aid, firstLord + 20);
    });
    game.wait(std::chrono::seconds{1});
}

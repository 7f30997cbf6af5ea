#pragma once

#include "app/constant/objectCateID.h"
#include "app/logic/player/People.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/march/WarMgr.h"
#include "host/alliance/Alliances.h"
#include "host/city/Construction.h"
#include "host/world/World.h"
#include "tests/game/TestScreen.h"

// A member of the first alliance.
inline void joinAlliance(TestScreen& game)
{
    game.onHost([](Request& request) {
        alliances::admit(request, request.player, request.player / people::playersOfServer * people::playersOfServer + people::firstAlliance + 1);
    });
    game.wait(std::chrono::seconds{2});
}

// The same, with all houses that friends need. One of them calls a rally as soon as he looks.
inline void joinFriends(TestScreen& game)
{
    game.onHost([](Request& request) {
        for (const int kind : {Build_Cate::Build_Embassy, Build_Cate::Build_WarHalls, Build_Cate::Build_Market})
            city::place(request, kind, 9, 900 + kind % 100);
    });
    joinAlliance(game);
}

// Rallies to join and goods that are wanted, asked of the host.
inline void askFriends(TestScreen& game)
{
    warMgr().AllianceDeclareBattleData();
    goodsRequestMgr().AlliancePlayerRequestResList({objectCateID::WOOD});
    game.wait(std::chrono::seconds{1});
}

/*
 * Shows a reward of gold and pays it to a player a single time. A row in comment_star marks who
 * has had it: both requests look there first, and the one that pays also writes it.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "proto/MiracleEventPB.pb.h"

// Whoever tells others of the game is thanked, once. What he writes there nobody can see from here.
namespace {

constexpr int thanks = 100;  // gold

bool isThanked(const Request& request)
{
    // The row's presence is the whole answer, so it holds no more than the player.
    return request.db().query("SELECT 1 FROM comment_star WHERE player = ?", request.player).step();
}

void offer(Request& request)
{
    tutorial::EventExistPB answer;
    if (isThanked(request))
        request.refuse(answer, ErrDefine::Err_CanNot_Receive);
    auto& reward = *answer.add_reward();
    reward.set_key(objectCateID::GOLD);
    reward.set_value(thanks);
    request.reply(answer);
}

void thank(Request& request)
{
    // A repeated request ends here without gold. Without this test the insert would meet the
    // primary key, which allows one row a player.
    if (isThanked(request))
        return;
    request.db().run("INSERT INTO comment_star (player) VALUES (?)", request.player);
    Goods{request, SystemCate::QuestSys}.change(objectCateID::GOLD, thanks);
}

const Feature commentStars{"CREATE TABLE IF NOT EXISTS comment_star (player INTEGER PRIMARY KEY);",
                           {{{CMD_EVENT_MODULE, CTS_REQUEST_COMMENT_STAR_DATA}, handle<tutorial::EventExistPB>(offer)},
                            {{CMD_EVENT_MODULE, CTS_REQUEST_COMMENT_STAR_REWARD}, handleSilently(thank)}}};

}

/*
 * Keeps the list of players barred from each alliance's board and answers the requests to read,
 * extend and shorten it. The handlers fill an answer and return an error code, and
 * `allianceAnswer` turns them into request handlers. Changes always concern the asker's own
 * alliance, while reading is open to anybody. `isBarred` looks into the same table and is also
 * what the board asks before it takes a note.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/alliance/AllianceAnswer.h"
#include "host/alliance/Alliances.h"
#include "host/player/Players.h"

// Who may no longer write on an alliance's board. Everybody may know.
namespace {

using AllianceLogic::Operation;
using tutorial::AllianceBasePB;

int list(Request& request, const AllianceBasePB& wish, AllianceBasePB& answer)
{
    // The alliance named in the wish comes first, then that of the player `cid`, then the asker's
    // own. With aid 0 and cid 7 the answer is the list of player 7's alliance.
    answer.set_aid(wish.aid() != 0 ? wish.aid() : alliances::of(request.db(), wish.cid() != 0 ? wish.cid() : request.player));
    for (auto row = request.db().query("SELECT player FROM alliance_barred WHERE aid = ?", answer.aid()); row.step();)
        answer.add_blacklist()->set_pid(row.get<PlayerId>(0));
    return ErrDefine::Err_None;
}

int add(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::AddToBlackList, wish.pid()))
        return ErrDefine::Err_Alliance_Right;
    if (!players::exists(request.db(), wish.pid()))
        return ErrDefine::Err_Not_Found_Player;
    // The pair is the table's primary key, so a second row for the same player would break it; he
    // is reported as barred already instead.
    if (alliances::isBarred(request.db(), alliances::of(request.db(), request.player), wish.pid()))
        return ErrDefine::Err_Asked_Already;
    request.db().run("INSERT INTO alliance_barred (aid, player) VALUES (?, ?)", alliances::of(request.db(), request.player), wish.pid());
    return ErrDefine::Err_None;
}

int forgive(Request& request, const AllianceBasePB& wish, AllianceBasePB&)
{
    if (!alliances::may(request, Operation::RemoveFromBlackList, wish.pid()))
        return ErrDefine::Err_Alliance_Right;
    // If he was not barred, nothing is deleted and the answer is still Err_None.
    request.db().run("DELETE FROM alliance_barred WHERE aid = ? AND player = ?", alliances::of(request.db(), request.player), wish.pid());
    return ErrDefine::Err_None;
}

const Feature blackList{R"(
    CREATE TABLE IF NOT EXISTS alliance_barred (
        aid INTEGER NOT NULL,
        player INTEGER NOT NULL,
        PRIMARY KEY (aid, player)) WITHOUT ROWID;
)",
                        {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_GET_BLACKLIST}, handle(allianceAnswer<list>)},
                         {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_ADD_TO_BLACKLIST}, handle(allianceAnswer<add>)},
                         {{CMD_GAME_ALLIANCE, CTS_ALLIANCE_REMOVE_FROM_BLACKLIST}, handle(allianceAnswer<forgive>)}}};

}

bool alliances::isBarred(engine::Database& db, std::int64_t aid, PlayerId player)
{
    return db.query("SELECT 1 FROM alliance_barred WHERE aid = ? AND player = ?", aid, player).step();
}

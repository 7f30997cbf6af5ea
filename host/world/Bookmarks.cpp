/*
 * Keeps two lists for a player in the database: places he has marked, and lords who marched on his
 * city. Requests reach the handlers through the table at the end, and the handlers that change a
 * list reply with the whole of it, read afresh. Enemies aren't entered by request: a hook on
 * beginning marches writes them under the attacked lord, whom the march's target gives.
 * request.refuse has to end the request, since the code behind a refusal goes on as if the check
 * had passed.
 */
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/core/Rows.h"
#include "host/march/Marches.h"
#include "host/world/World.h"
#include "proto/CollectSitePB.pb.h"
#include "proto/PlayInfoPB.pb.h"

// Places that a player has marked, and who has marched on his city.
namespace {

constexpr int mostMarks = 50;
constexpr int mostEnemies = 50;
constexpr std::size_t longestRemark = 120;  // bytes: thirty letters of any script

tutorial::CollectSitePB marks(const Request& request)
{
    tutorial::CollectSitePB list;
    for (const auto& [kingdom, x, y, remark] :
         rows<int, int, int, std::string>(request, "SELECT kingdom, x, y, remark FROM bookmark WHERE player = ? ORDER BY id", request.player)) {
        auto* const site = list.add_sitelist();
        *site->mutable_pos() = Tile{kingdom, x, y}.point();
        site->set_remark(remark);
    }
    return list;
}

// Kingdom 0 in a wish stands for the one where the player's city is now. Marking and unmarking
// both go through here, so the same wish finds the same row while the city stays in that kingdom.
Tile placeOf(const Request& request, const tutorial::SitePB& wish)
{
    Tile tile{wish.pos()};
    if (tile.kingdom == 0)
        tile.kingdom = world::cityOf(request).kingdom;
    return tile;
}

void mark(Request& request, const tutorial::SitePB& wish)
{
    const tutorial::CollectSitePB known = marks(request);
    const Tile tile = placeOf(request, wish);
    const auto refuse = [&](int err) { request.refuse(known, err); };
    // Compared after the kingdom is filled in, so a wish with kingdom 0 also meets a mark stored
    // with its number.
    for (const auto& site : known.sitelist())
        if (Tile{site.pos()} == tile)
            refuse(ErrDefine::Err_Site_Exsit);
    // A player with 49 marks may add the fiftieth, and the next is refused. A tile off the map and
    // a remark over 120 bytes share the same error.
    if (known.sitelist_size() >= mostMarks || !tile.isOnMap() || wish.remark().size() > longestRemark)
        refuse(ErrDefine::Err_SiteNum);
    request.db().run("INSERT INTO bookmark (player, kingdom, x, y, remark) VALUES (?, ?, ?, ?, ?)", request.player, tile.kingdom, tile.x, tile.y,
                     wish.remark());
    request.reply(marks(request));
}

void unmark(Request& request, const tutorial::SitePB& wish)
{
    const Tile tile = placeOf(request, wish);
    request.db().run("DELETE FROM bookmark WHERE player = ? AND kingdom = ? AND x = ? AND y = ?", request.player, tile.kingdom, tile.x, tile.y);
    request.reply(marks(request));
}

tutorial::PersonListPB enemies(const Request& request)
{
    tutorial::PersonListPB list;
    auto row = request.db().query("SELECT enemy FROM enemy WHERE player = ? ORDER BY time DESC, enemy", request.player);
    while (row.step())
        list.add_playerlistid(row.get<PlayerId>(0));
    return list;
}

void forgive(Request& request, const tutorial::PersonInfoPB& wish)
{
    request.db().run("DELETE FROM enemy WHERE player = ? AND enemy = ?", request.player, wish.playerid());
    request.reply(enemies(request));
}

void remember(Request& request, const March& march)
{
    const bool attacks = march.cate == BattleQueue_Cate::BattleQueue_Battle || march.cate == BattleQueue_Cate::BattleQueue_AllianceBattle;
    const auto lord = attacks ? world::lordOf(request, march.target) : std::nullopt;
    if (!lord)
        return;
    // The key is lord and attacker together, so a second march only renews the time. Trimming
    // comes after it, so the new entry counts among the fifty: with fifty others there, the oldest
    // goes.
    request.db().run("INSERT OR REPLACE INTO enemy (player, enemy, time) VALUES (?, ?, ?)", *lord, march.player, request.now.count());
    request.db().run("DELETE FROM enemy WHERE player = ? AND enemy NOT IN (SELECT enemy FROM enemy WHERE player = ? ORDER BY time DESC LIMIT ?)",
                     *lord, *lord, mostEnemies);
}
const MarchBegun attacked{remember};

const Feature bookmarks{
    R"(
    CREATE TABLE IF NOT EXISTS bookmark (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        player INTEGER NOT NULL,
        kingdom INTEGER NOT NULL,
        x INTEGER NOT NULL,
        y INTEGER NOT NULL,
        remark TEXT NOT NULL);
    CREATE INDEX IF NOT EXISTS bookmark_player ON bookmark(player);
    CREATE TABLE IF NOT EXISTS enemy (
        player INTEGER NOT NULL,
        enemy INTEGER NOT NULL,
        time INTEGER NOT NULL,
        PRIMARY KEY (player, enemy)) WITHOUT ROWID;
)",
    {{{CMD_GAME_INIT, CTS_SET_COLLECT_SITE_LIST}, handle(marks)},
     {{CMD_GAME_INIT, CTS_SET_COLLECT_SITE}, handle<tutorial::CollectSitePB>(mark)},
     {{CMD_GAME_INIT, CTS_REMOVE_COLLECT_SITE}, handle<tutorial::CollectSitePB>(unmark)},
     {{CMD_GAME_INIT, CTS_GET_ENEMYLIST}, handle(enemies)},
     {{CMD_GAME_INIT, CTS_DEL_ENEMY}, handle<tutorial::PersonListPB>(forgive)}}};

} // namespace

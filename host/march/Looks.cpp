/*
 * Keeps the march looks a player owns and which one is in use. gain adds a row, use moves the
 * mark, and lookOf reads it for the map, for the player's record and for the addition that the
 * look raises. The plain look needs no row: it is what lookOf gives when no row is marked.
 */
#include "app/config/player/PlayerLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/march/MarchLogic.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "proto/BuffPB.pb.h"

#include <algorithm>

// How a player's armies look on the map. Looks are bought or won, like goods, and the one in use raises an addition.
namespace {

int lookOf(const Request& request)
{
    return request.db().value<int>("SELECT look FROM march_look WHERE player = ? AND isUsed = 1", request.player).value_or(MarchLogic::plainLook);
}

tutorial::MarchIconListPB owned(const Request& request)
{
    tutorial::MarchIconListPB list;
    const int used = lookOf(request);
    const auto add = [&](int look) {
        auto* const entry = list.add_marchiconlist();
        entry->set_key(look);
        entry->set_value(look == used ? 1 : 0);
    };
    // Everybody has the plain look. It is added by hand, and the query leaves it out so that it
    // can't appear twice.
    add(MarchLogic::plainLook);
    auto row = request.db().query("SELECT look FROM march_look WHERE player = ? AND look != ? ORDER BY look", request.player, MarchLogic::plainLook);
    while (row.step())
        add(row.get<int>(0));
    return list;
}

void use(Request& request, const tutorial::MarchIconPB& wish)
{
    const auto looks = owned(request);
    // The same list that the client sees decides what may be used, so the plain look passes too.
    if (std::ranges::count(looks.marchiconlist(), wish.iconid(), &tutorial::KeyValuePB::key) == 0)
        request.refuse(looks, ErrDefine::Err_Not_Enough);
    // One statement marks the chosen look and clears the rest, so two are never in use at once.
    // Choosing the plain look without a row clears them all, and lookOf falls back to it.
    request.db().run("UPDATE march_look SET isUsed = (look = ?) WHERE player = ?", wish.iconid(), request.player);
    players::introduce(request, request.player);
    request.reply(owned(request));
}

void gain(Request& request, Goods& goods, ObjectId look, double count)
{
    if (count <= 0)
        return;
    // A look won a second time changes nothing, and the one in use stays so.
    request.db().run("INSERT OR IGNORE INTO march_look (player, look) VALUES (?, ?)", request.player, look.ObjectID);
    goods.tellAfterwards([](Request& owner) { owner.push(CMD_BUFF_MODULE, answerOf(CTS_REQUEST_MARCHICON_DATA), owned(owner)); });
}
const GoodsKind looks{objectCateID::ARMY_VIEW, gain};

double fromLook(const Request& request, int addid, std::span<const ObjectId>)
{
    // Looks without additions give null here and count as 0.
    const PairList* const additions = PlayerLT::getMarchViewBuff(lookOf(request));
    return additions ? additions->value(addid) : 0;
}
const AdditionShare share{AdditionSource::MarchAppearance, fromLook};

const PlayerPart lookOfMarches{[](const Request& request, tutorial::NotityPlayerPB& record) { record.set_marchicon(lookOf(request)); }};

const Feature lookFeature{
    R"(
    CREATE TABLE IF NOT EXISTS march_look (
        player INTEGER NOT NULL,
        look INTEGER NOT NULL,
        isUsed INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (player, look)) WITHOUT ROWID;
)",
    {{{CMD_BUFF_MODULE, CTS_REQUEST_MARCHICON_DATA}, handle(owned)}, {{CMD_BUFF_MODULE, CTS_USE_MARCHICON}, handle<tutorial::MarchIconListPB>(use)}}};

} // namespace

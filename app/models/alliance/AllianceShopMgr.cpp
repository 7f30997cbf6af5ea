/*
 * Holds one copy of the alliance's shop. A reply to the list request or to a change of marks
 * replaces the copy whole, while the reply to a purchase replaces only the stock and leaves the
 * marks alone. Either way the copy is changed before the event goes out, so listeners can read it
 * at once. A change of alliance empties it without asking for the new one.
 */
#include "app/models/alliance/AllianceShopMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/player/PlayerMgr.h"

using namespace tutorial;

namespace {

AllianceShopPB about(int good)
{
    AllianceShopPB wish;
    wish.set_playerid(playerMgr().GetPlayerid());
    // Good 0 means no particular one: the item then stays unset, as in the request for the whole
    // shop.
    if (good != 0)
        wish.mutable_item()->set_key(good);
    return wish;
}

}

AllianceShopMgr::AllianceShopMgr()
{
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this] { Refresh(); });
}

void AllianceShopMgr::RequestAllianceShop()
{
    ask(CTS_REQUEST_ALLIANCE_SHOP);
}

void AllianceShopMgr::MarkFeavesShopItem(int good)
{
    ask(CTS_MARK_FEAVES_SHOP_ITEM, good);
}

void AllianceShopMgr::CancleMarkFeavesShopItem(int good)
{
    ask(CTS_CANCEL_FEAVES_SHOP_ITEM_MARKER, good);
}

void AllianceShopMgr::ask(int question, int good)
{
    CmdPB::ask<AllianceShopPB>(CMD_ALLIANCE_MODULE, question, about(good), [this](const AllianceShopPB& reply) {
        shop_ = reply;
        dispatchModuleEvent({false});
    });
}

std::int64_t AllianceShopMgr::GetShopItemCount(int good) const
{
    for (const auto& entry : shop_.shopitemlist())
        if (entry.key() == good)
            return entry.value();
    // A good that isn't listed counts as 0, and so does everything before the first reply.
    return 0;
}

std::vector<std::int64_t> AllianceShopMgr::GetfavesMarkInfo(int good) const
{
    // The ids are copied out, so the result outlives the next replacement of shop_.
    for (const AllianceShopMarkPB& mark : shop_.favesmarklist())
        if (mark.shopid() == good)
            return {mark.playerlist().begin(), mark.playerlist().end()};
    return {};
}

void AllianceShopMgr::GetAllianceShopItem(int good, std::int64_t count)
{
    AllianceShopPB wish = about(good);
    wish.mutable_item()->set_value(count);
    CmdPB::ask<AllianceShopPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SHOP_ITEM, wish, [this](const AllianceShopPB& reply) {
        *shop_.mutable_shopitemlist() = reply.shopitemlist();
        dispatchModuleEvent({true});
    });
}

AllianceShopMgr& allianceShopMgr()
{
    return gModuleMgr.sharedMgr<AllianceShopMgr>();
}

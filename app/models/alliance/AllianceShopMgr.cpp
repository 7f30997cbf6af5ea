#include "app/models/alliance/AllianceShopMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"

using namespace tutorial;

AllianceShopMgr::AllianceShopMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ALLIANCE_MODULE, STC_REQUEST_ALIIANCE_SHOP_BACK, this, &AllianceShopMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_MARK_FEAVES_SHOP_ITEM_BACK, this, &AllianceShopMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_CANCEL_FEAVES_SHOP_ITEM_MARKER_BACK, this, &AllianceShopMgr::RequestAllianceShopRsp},
        {CMD_ALLIANCE_MODULE, STC_GET_ALLIANCE_SHOP_ITEM_BACK, this, &AllianceShopMgr::GetAllianceShopItemRsp},
    });
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this] { Refresh(); });
}

void AllianceShopMgr::RequestAllianceShop() const
{
    AllianceShopPB wish;
    wish.set_playerid(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_REQUEST_ALLIANCE_SHOP, wish);
}

void AllianceShopMgr::RequestAllianceShopRsp(const AllianceShopPB& reply)
{
    screens().stopWaiting();
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    shop_ = reply;
    dispatchModuleEvent({false});
}

void AllianceShopMgr::GetAllianceShopItemRsp(const AllianceShopPB& reply)
{
    screens().stopWaiting();
    if (!ErrHandle::hasWorked(reply.err()))
        return;
    *shop_.mutable_shopitemlist() = reply.shopitemlist();
    dispatchModuleEvent({true});
}

std::int64_t AllianceShopMgr::GetShopItemCount(int good) const
{
    for (const auto& entry : shop_.shopitemlist())
        if (entry.key() == good)
            return entry.value();
    return 0;
}

std::vector<std::int64_t> AllianceShopMgr::GetfavesMarkInfo(int good) const
{
    for (const AllianceShopMarkPB& mark : shop_.favesmarklist())
        if (mark.shopid() == good)
            return {mark.playerlist().begin(), mark.playerlist().end()};
    return {};
}

void AllianceShopMgr::mark(int good, int action) const
{
    AllianceShopPB wish;
    wish.set_playerid(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    wish.mutable_item()->set_key(good);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, action, wish);
}

void AllianceShopMgr::GetAllianceShopItem(int good, std::int64_t count) const
{
    AllianceShopPB wish;
    wish.set_playerid(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    wish.mutable_item()->set_key(good);
    wish.mutable_item()->set_value(count);
    CmdPB::sendpbtable(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SHOP_ITEM, wish);
}

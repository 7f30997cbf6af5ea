#include "app/models/world/CollectSiteMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "proto/PlayInfoPB.pb.h"

namespace {

void askForAll()
{
    gModuleMgr.sharedMgr<CollectSiteMgr>().getCollectSiteList();
    gModuleMgr.sharedMgr<CollectSiteMgr>().getEnemySiteList();
}
const StartRequest first{StartStep::MapSites, askForAll};

}

CollectSiteMgr::CollectSiteMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_GAME_INIT, STC_SET_COLLECT_SITE_BACK, this, &CollectSiteMgr::saved},
        {CMD_GAME_INIT, STC_SET_COLLECT_SITE_LIST_BACK, this, &CollectSiteMgr::takeSites},
        {CMD_GAME_INIT, STC_REMOVE_COLLECT_SITE_BACK, this, &CollectSiteMgr::takeSites},
        {CMD_GAME_INIT, STC_GET_ENEMYLIST_BACK, this, &CollectSiteMgr::takeEnemies},
        {CMD_GAME_INIT, STC_DEL_ENEMY_BACK, this, &CollectSiteMgr::takeEnemies},
    });
}

void CollectSiteMgr::Refresh()
{
    collectList_.clear();
    enemyList_.clear();
}

void CollectSiteMgr::getCollectSiteList()
{
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_SET_COLLECT_SITE_LIST);
}

void CollectSiteMgr::getEnemySiteList()
{
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_GET_ENEMYLIST);
}

void CollectSiteMgr::sendCollectSite(const tutorial::MapPointPB& point, const std::string& remark)
{
    tutorial::SitePB request;
    *request.mutable_pos() = point;
    request.set_remark(remark);
    remark_ = remark;
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_SET_COLLECT_SITE, request);
}

void CollectSiteMgr::removeCollectSite(const tutorial::MapPointPB& point)
{
    tutorial::SitePB request;
    *request.mutable_pos() = point;
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_REMOVE_COLLECT_SITE, request);
}

void CollectSiteMgr::removeEnemySite(std::int64_t player)
{
    tutorial::PersonInfoPB request;
    request.set_playerid(player);
    CmdPB::sendpbtable(CMD_GAME_INIT, CTS_DEL_ENEMY, request);
}

void CollectSiteMgr::takeSites(const tutorial::CollectSitePB& reply)
{
    screens().stopWaiting();
    collectList_.assign(reply.sitelist().begin(), reply.sitelist().end());
    dispatchModuleEvent({SiteNews::Bookmarks});
}

void CollectSiteMgr::saved(const tutorial::CollectSitePB& reply)
{
    takeSites(reply);
    if (reply.err() == ErrDefine::Err_None)
        screens().showToast({.type = InfoType::Favorites, .name = remark_});
    else if (reply.err() == ErrDefine::Err_Site_Exsit || reply.err() == ErrDefine::Err_SiteNum)
        ErrHandle::PopupTip({.title = textOf("collect_title"),
                             .content = textOf(reply.err() == ErrDefine::Err_SiteNum ? "collect_fullnum" : "collect_site_exsit")});
    else
        ErrHandle::Handle(reply.err());
}

void CollectSiteMgr::takeEnemies(const tutorial::PersonListPB& reply)
{
    screens().stopWaiting();
    enemyList_.assign(reply.playerlistid().begin(), reply.playerlistid().end());
    dispatchModuleEvent({SiteNews::Enemies});
}

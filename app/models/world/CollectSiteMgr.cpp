/*
 * Keeps two lists from the host, marked places and enemies, and sends the player's changes to
 * them. Nothing is changed locally: a request goes out, and its reply passes through takeSites or
 * takeEnemies, which replace the list and then tell the listeners which one is new. Both lists are
 * first asked for among the start requests.
 */
#include "app/models/world/CollectSiteMgr.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/StartRequests.h"
#include "proto/PlayInfoPB.pb.h"

namespace {

void askForAll()
{
    collectSiteMgr().getCollectSiteList();
    collectSiteMgr().getEnemySiteList();
}
const StartRequest first{StartStep::MapSites, askForAll};

}

void CollectSiteMgr::Refresh()
{
    collectList_.clear();
    enemyList_.clear();
}

void CollectSiteMgr::getCollectSiteList()
{
    CmdPB::ask<tutorial::CollectSitePB>(CMD_GAME_INIT, CTS_SET_COLLECT_SITE_LIST, [this](const tutorial::CollectSitePB& reply) { takeSites(reply); });
}

void CollectSiteMgr::getEnemySiteList()
{
    CmdPB::ask<tutorial::PersonListPB>(CMD_GAME_INIT, CTS_GET_ENEMYLIST, [this](const tutorial::PersonListPB& reply) { takeEnemies(reply); });
}

void CollectSiteMgr::sendCollectSite(const tutorial::MapPointPB& point, const std::string& remark)
{
    tutorial::SitePB request;
    *request.mutable_pos() = point;
    request.set_remark(remark);
    // The remark is captured by value, since the reply comes after this method has returned. The
    // list is replaced before the toast appears.
    const auto saved = [this, remark](const tutorial::CollectSitePB& reply) {
        takeSites(reply);
        screens().showToast({.type = InfoType::Favorites, .name = remark});
    };
    // A place that is already marked and a full list get a popup with their own text; other errors
    // go to the common handler. The stored list stays as it was in all these cases.
    CmdPB::ask<tutorial::CollectSitePB>(CMD_GAME_INIT, CTS_SET_COLLECT_SITE, request, saved, [](const tutorial::CollectSitePB& reply) {
        if (reply.err() == ErrDefine::Err_Site_Exsit || reply.err() == ErrDefine::Err_SiteNum)
            ErrHandle::PopupTip({.title = textOf("collect_title"),
                                 .content = textOf(reply.err() == ErrDefine::Err_SiteNum ? "collect_fullnum" : "collect_site_exsit")});
        else
            ErrHandle::Handle(reply.err());
    });
}

void CollectSiteMgr::removeCollectSite(const tutorial::MapPointPB& point)
{
    tutorial::SitePB request;
    *request.mutable_pos() = point;
    CmdPB::ask<tutorial::CollectSitePB>(CMD_GAME_INIT, CTS_REMOVE_COLLECT_SITE, request, [this](const tutorial::CollectSitePB& reply) {
        takeSites(reply);
    });
}

void CollectSiteMgr::removeEnemySite(std::int64_t player)
{
    tutorial::PersonInfoPB request;
    request.set_playerid(player);
    CmdPB::ask<tutorial::PersonListPB>(CMD_GAME_INIT, CTS_DEL_ENEMY, request, [this](const tutorial::PersonListPB& reply) { takeEnemies(reply); });
}

void CollectSiteMgr::takeSites(const tutorial::CollectSitePB& reply)
{
    // The reply's list takes the place of the old one and isn't merged with it, so a removed place
    // disappears without a search.
    collectList_.assign(reply.sitelist().begin(), reply.sitelist().end());
    dispatchModuleEvent({SiteNews::Bookmarks});
}

void CollectSiteMgr::takeEnemies(const tutorial::PersonListPB& reply)
{
    enemyList_.assign(reply.playerlistid().begin(), reply.playerlistid().end());
    dispatchModuleEvent({SiteNews::Enemies});
}

CollectSiteMgr& collectSiteMgr()
{
    return gModuleMgr.sharedMgr<CollectSiteMgr>();
}

/*
 * Declares the manager of marked places and enemies, whose event says which of the two lists has
 * changed. The getters read what is stored, while the requests update it later, when a reply
 * comes.
 */
#pragma once

#include "app/component/ModuleEvent.h"
#include "proto/CollectSitePB.pb.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tutorial {
// References are all this header needs, so the full message is included only where replies are
// read.
class PersonListPB;
}

enum class SiteNews { Bookmarks, Enemies };
struct SiteEvent {
    SiteNews news;
};

// Places that the player has marked, and lords who have marched on him.
class CollectSiteMgr final : public ModuleEvent<SiteEvent> {
public:
    void Refresh();

    // The reference shows the stored list itself; a later reply replaces its contents, so don't
    // keep iterators or elements across one.
    const std::vector<tutorial::SitePB>& getCollectList() const { return collectList_; }
    const std::vector<std::int64_t>& getEnemyList() const { return enemyList_; }
    void getCollectSiteList();  // ask for them
    void getEnemySiteList();

    void sendCollectSite(const tutorial::MapPointPB& point, const std::string& remark);
    void removeCollectSite(const tutorial::MapPointPB& point);
    void removeEnemySite(std::int64_t player);

private:
    void takeSites(const tutorial::CollectSitePB& reply);
    void takeEnemies(const tutorial::PersonListPB& reply);

    std::vector<tutorial::SitePB> collectList_;
    std::vector<std::int64_t> enemyList_;
};

CollectSiteMgr& collectSiteMgr();

#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/CrossServerPB.pb.h"

#include <memory>
#include <vector>

struct CrossServerEvent {};

// In which kingdom the player's city stands, the wars between kingdoms, and the way into another one.
class CrossServerMgr final : public ModuleEvent<CrossServerEvent> {
public:
    explicit CrossServerMgr(Svrconn& svrconn);
    void Refresh();

    void arrive(const tutorial::CrossServerInfoPB& kingdom);
    int map() const { return map_; }  // of Terrain, for the kingdom in which the player is now

    using War = std::shared_ptr<tutorial::CrossServerInfoPB>;  // its countdown runs to the begin, or to the end
    bool isGuest() const;  // the player's city stands elsewhere than where he logged in
    void RequestCrossServerList();
    const std::vector<War>& getCrossServerAttackList() const { return crossServerTargetList_; }
    const std::vector<War>& getCrossServerDefList() const { return crossServerOtherList_; }

    void RequestCrossServer(int svrID);  // for as long as the war lasts
    void reqMoveServer(int svrID);       // for good
    void reqPlayerIsCross(std::int64_t player) const;  // event_is_cross_player answers

private:
    std::vector<War> taken(google::protobuf::RepeatedPtrField<tutorial::CrossServerInfoPB>& list);

    void movedServer() const;
    void SwitchStateNotify(CommandMessage& state);

    int map_ = 0;
    std::vector<War> crossServerTargetList_;
    std::vector<War> crossServerOtherList_;
    std::vector<std::unique_ptr<TimerItem>> timers_;
    CommandCallbacks callbacks_;
};

CrossServerMgr& crossServerMgr();

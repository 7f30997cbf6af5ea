#pragma once

#include "app/component/ModuleEvent.h"
#include "engine/base/Clock.h"
#include "engine/base/Signal.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

struct AllianceBoardEvent {
    std::int64_t aid;
    bool isPosted = false;  // by the player, just now
};

// The boards of this alliance and others, as far as they were read; the newest post first.
class AllianceBoardMgr final : public ModuleEvent<AllianceBoardEvent> {
public:
    AllianceBoardMgr();
    void Refresh() { boards_.clear(); }

    void openBoard(std::int64_t aid);  // reads it anew: what was read before has aged
    void LoadAllianceMessageBoard(std::int64_t aid, bool further = false);
    const std::vector<tutorial::BoardMessagePB>& AllianceMessageList(std::int64_t aid) const;
    void LeaveAllianceMessage(std::int64_t aid, const std::string& content);
    void DelAllianceMessage(std::int64_t message);

private:
    void put(const tutorial::AllianceMessageBoardPB& page);
    static void forgetRemoved(std::vector<tutorial::BoardMessagePB>& posts, const tutorial::AllianceMessageBoardPB& page);

    std::map<std::int64_t, std::vector<tutorial::BoardMessagePB>> boards_;
    std::map<std::int64_t, engine::Duration> readAt_;
    std::set<std::int64_t> aged_;
    engine::Listener moving_;  // to another alliance
};

AllianceBoardMgr& allianceBoardMgr();

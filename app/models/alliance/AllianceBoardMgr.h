#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

struct AllianceBoardEvent {
    std::int64_t aid;
    bool isPosted = false;  // by the player, just now
};

// The boards of this alliance and others, as far as they were read; the newest post first.
class AllianceBoardMgr final : public ModuleEvent<AllianceBoardEvent> {
public:
    explicit AllianceBoardMgr(Svrconn& svrconn);
    void Refresh() { boards_.clear(); }

    void LoadAllianceMessageBoard(std::int64_t aid, bool further = false);
    const std::vector<tutorial::BoardMessagePB>& AllianceMessageList(std::int64_t aid) const;
    void LeaveAllianceMessage(std::int64_t aid, const std::string& content) const;
    void DelAllianceMessage(std::int64_t message) const;

private:
    void LoadAllianceMessageBoardRsp(const tutorial::AllianceMessageBoardPB& reply);
    static void forgetRemoved(std::vector<tutorial::BoardMessagePB>& posts, const tutorial::AllianceMessageBoardPB& page);
    void LeaveAllianceMessageRsp(const tutorial::AllianceMessageBoardPB& reply);
    void DelAllianceMessageRsp(const tutorial::AllianceMessageBoardPB& reply);

    std::map<std::int64_t, std::vector<tutorial::BoardMessagePB>> boards_;
    engine::Listener moving_;  // to another alliance
    CommandCallbacks callbacks_;
};

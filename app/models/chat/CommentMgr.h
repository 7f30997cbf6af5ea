#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "proto/AllianceMessageBoardPB.pb.h"

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <vector>

struct CommentEvent {
    enum Kind { event_new_comment, event_refresh_comment_list, event_blacklist_remove };
    Kind kind;
    std::int64_t playerID = 0;  // whose book it is, or who was blocked or freed
};

// The players' guest books, and whom this player doesn't want to hear.
class CommentMgr final : public ModuleEvent<CommentEvent> {
public:
    explicit CommentMgr(Svrconn& svrconn);
    void Refresh();

    using Comments = std::vector<tutorial::BoardMessagePB>;        // the newest first
    const Comments* GetComments(std::int64_t playerID);            // nothing before it was asked for; the own ones are read now
    void RequestOtherComments(std::int64_t playerID, int start = 0);  // whole, page by page
    void LoadComments();                                           // the own book
    void Comment(std::int64_t playerID, const std::string& content);
    void DelComment(std::int64_t messageID);  // in the own book
    int getNewComment() const { return newComment_; }

    void ReqBlackList();
    void AddBlackList(std::int64_t playerID);
    void RemoveBlockList(std::int64_t playerID);
    bool CheckInBlackList(std::int64_t playerID) const { return blacklist_.contains(playerID); }
    std::vector<std::int64_t> getBlackList() const { return {blacklist_.begin(), blacklist_.end()}; }

private:
    void NotifyNewComment(int count);
    void changeBlackList(int question, const tutorial::AllianceMessageBoardPB& wish);

    std::map<std::int64_t, Comments> commentList_;
    std::set<std::int64_t> blacklist_;
    int newComment_ = 0;
    engine::Listener telling_;
};

CommentMgr& commentMgr();

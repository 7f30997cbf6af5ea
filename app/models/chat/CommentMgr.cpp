#include "app/models/chat/CommentMgr.h"

#include "app/component/Screens.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"

#include <utility>

namespace {

constexpr int pageSize = 20;

const ModuleMgr::StartsWithGame<CommentMgr> comments{&CommentMgr::ReqBlackList};

std::int64_t ownID()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
}

void send(int action, const tutorial::AllianceMessageBoardPB& wish)
{
    CmdPB::sendpbtable(CMD_COMMENTS_MODULE, action, wish);
}

}

CommentMgr::CommentMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_COMMENTS_MODULE, STC_LOAD_COMMENTS_BACK, this, &CommentMgr::RequestOtherCommentsRsp},
        {CMD_COMMENTS_MODULE, STC_REQUEST_OTHER_COMMENTS_BACK, this, &CommentMgr::RequestOtherCommentsRsp},
        {CMD_COMMENTS_MODULE, STC_COMMENT_BACK, this, &CommentMgr::CommentRsp},
        {CMD_COMMENTS_MODULE, STC_NOTIFY_NEW_COMMENT, this, &CommentMgr::NotifyNewCommentRsp},
        {CMD_COMMENTS_MODULE, STC_REQUEST_COMMENTS_BLACKLIST_BACK, this, &CommentMgr::ReqBlackListBack},
        {CMD_COMMENTS_MODULE, STC_ADD_COMMENTS_BLACKLIST_BACK, this, &CommentMgr::BlackListChanged},
        {CMD_COMMENTS_MODULE, STC_REMOVE_COMMENTS_BLACKLIST_BACK, this, &CommentMgr::BlackListChanged},
    });
}

void CommentMgr::Refresh()
{
    commentList_.clear();
    blacklist_.clear();
    newComment_ = 0;
}

const CommentMgr::Comments* CommentMgr::GetComments(std::int64_t playerID)
{
    if (playerID == ownID() && std::exchange(newComment_, 0) != 0)
        dispatchModuleEvent({CommentEvent::event_new_comment, playerID});
    const auto book = commentList_.find(playerID);
    return book != commentList_.end() ? &book->second : nullptr;
}

void CommentMgr::RequestOtherComments(std::int64_t playerID, int start)
{
    tutorial::AllianceMessageBoardPB wish;
    wish.set_playerid(playerID);
    wish.set_begin(start);
    wish.set_size(pageSize);
    send(playerID == ownID() ? CTS_LOAD_COMMENTS : CTS_REQUEST_OTHER_COMMENTS, wish);
}

void CommentMgr::LoadComments()
{
    RequestOtherComments(ownID());
}

void CommentMgr::Comment(std::int64_t playerID, const std::string& content)
{
    tutorial::AllianceMessageBoardPB wish;
    wish.set_playerid(playerID);
    wish.set_content(content);
    send(CTS_COMMENT, wish);
}

void CommentMgr::ReqBlackList()
{
    send(CTS_REQUEST_COMMENTS_BLACKLIST, {});
}

void CommentMgr::AddBlackList(std::int64_t playerID)
{
    tutorial::AllianceMessageBoardPB wish;
    wish.set_playerid(playerID);
    send(CTS_ADD_COMMENTS_BLACKLIST, wish);
}

void CommentMgr::RemoveBlockList(std::int64_t playerID)
{
    tutorial::AllianceMessageBoardPB wish;
    wish.add_blacklist(playerID);
    send(CTS_REMOVE_COMMENTS_BLACKLIST, wish);
}

void CommentMgr::RequestOtherCommentsRsp(const tutorial::AllianceMessageBoardPB& reply)
{
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    Comments& book = commentList_[reply.playerid()];
    if (reply.begin() == 0)
        book.clear();
    if (std::cmp_not_equal(reply.begin(), book.size()))
        return;  // of an older reading of this book
    book.insert(book.end(), reply.messagelist().begin(), reply.messagelist().end());
    if (reply.messagelist_size() == pageSize)
        return RequestOtherComments(reply.playerid(), reply.begin() + pageSize);
    dispatchModuleEvent({CommentEvent::event_refresh_comment_list, reply.playerid()});
}

void CommentMgr::CommentRsp(const tutorial::AllianceMessageBoardPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    RequestOtherComments(reply.playerid());
}

void CommentMgr::NotifyNewCommentRsp()
{
    ++newComment_;
    dispatchModuleEvent({CommentEvent::event_new_comment, ownID()});
    LoadComments();
}

void CommentMgr::ReqBlackListBack(const tutorial::AllianceMessageBoardPB& reply)
{
    blacklist_ = {reply.blacklist().begin(), reply.blacklist().end()};
}

void CommentMgr::BlackListChanged(const tutorial::AllianceMessageBoardPB& reply)
{
    screens().stopWaiting();
    if (reply.err() != ErrDefine::Err_None)
        return ErrHandle::Handle(reply.err());
    ReqBlackListBack(reply);
    dispatchModuleEvent({CommentEvent::event_blacklist_remove, reply.playerid()});
}

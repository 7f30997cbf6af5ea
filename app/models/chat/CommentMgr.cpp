/*
 * Keeps the guest books that have been read, the count of new comments and the list of blocked
 * players, all as the server told them. Requests go out through CmdPB::ask, and their replies fill
 * the stores and, but for ReqBlackList, lead to an event. Comments aren't changed in place: after
 * writing, deleting or a notice, the book is read again from its first page. GetComments asks for
 * nothing, so RequestOtherComments or LoadComments has to come before it.
 */
#include "app/models/chat/CommentMgr.h"

#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/LookUp.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int pageSize = 20;

const ModuleMgr::StartsWithGame<CommentMgr> comments{&CommentMgr::ReqBlackList};

using Book = tutorial::AllianceMessageBoardPB;

}

CommentMgr::CommentMgr(Svrconn& svrconn)
{
    telling_ = svrconn.addcmdcallback<Book>(CMD_COMMENTS_MODULE, STC_NOTIFY_NEW_COMMENT, [this](const Book& news) {
        // A notice that gives no number still counts as one new comment.
        NotifyNewComment(std::max(1, news.size()));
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
    // The count is set to 0 before the event goes out, so a listener already sees 0, and one that
    // calls GetComments again doesn't set off another event.
    if (playerID == ownID() && std::exchange(newComment_, 0) != 0)
        dispatchModuleEvent({CommentEvent::event_new_comment, playerID});
    return engine::lookUp(commentList_, playerID);
}

void CommentMgr::RequestOtherComments(std::int64_t playerID, int start)
{
    Book wish;
    wish.set_playerid(playerID);
    wish.set_begin(start);
    wish.set_size(pageSize);
    const int question = playerID == ownID() ? CTS_LOAD_COMMENTS : CTS_REQUEST_OTHER_COMMENTS;
    CmdPB::ask<Book>(CMD_COMMENTS_MODULE, question, wish, [this](const Book& page) {
        Comments& book = commentList_[page.playerid()];
        // Page 0 starts the book anew. After that a page fits only where the book ends: with 20
        // comments stored, one that begins at 20 is added and one that begins at 40 is dropped. So
        // a start other than 0 works only if that many are stored already.
        if (page.begin() == 0)
            book.clear();
        if (std::cmp_not_equal(page.begin(), book.size()))
            return;  // of an older reading of this book
        book.insert(book.end(), page.messagelist().begin(), page.messagelist().end());
        // A full page may have a successor. A book of 40 therefore takes a third, empty page to
        // finish, and the event waits for that last one.
        if (page.messagelist_size() == pageSize)
            return RequestOtherComments(page.playerid(), page.begin() + pageSize);
        dispatchModuleEvent({CommentEvent::event_refresh_comment_list, page.playerid()});
    });
}

void CommentMgr::LoadComments()
{
    RequestOtherComments(ownID());
}

void CommentMgr::Comment(std::int64_t playerID, const std::string& content)
{
    Book wish;
    wish.set_playerid(playerID);
    wish.set_content(content);
    CmdPB::ask<Book>(CMD_COMMENTS_MODULE, CTS_COMMENT, wish, [this](const Book& reply) { RequestOtherComments(reply.playerid()); });
}

void CommentMgr::DelComment(std::int64_t messageID)
{
    Book wish;
    wish.add_messagelist()->set_messageid(messageID);
    CmdPB::ask<Book>(CMD_COMMENTS_MODULE, CTS_DEL_COMMENT, wish, [this](const Book&) { LoadComments(); });
}

void CommentMgr::NotifyNewComment(int count)
{
    newComment_ += count;
    // The count is told at once; the comments themselves follow with event_refresh_comment_list
    // when the book has been read.
    dispatchModuleEvent({CommentEvent::event_new_comment, ownID()});
    LoadComments();
}

void CommentMgr::ReqBlackList()
{
    // Replaces the whole list and, unlike changeBlackList, sends no event.
    const auto take = [this](const Book& reply) { blacklist_ = {reply.blacklist().begin(), reply.blacklist().end()}; };
    CmdPB::ask<Book>(CMD_COMMENTS_MODULE, CTS_REQUEST_COMMENTS_BLACKLIST, take, [] {});
}

void CommentMgr::AddBlackList(std::int64_t playerID)
{
    Book wish;
    wish.set_playerid(playerID);
    changeBlackList(CTS_ADD_COMMENTS_BLACKLIST, wish);
}

void CommentMgr::RemoveBlockList(std::int64_t playerID)
{
    Book wish;
    // Removing sends the player in the blacklist field, adding sends him as playerid.
    wish.add_blacklist(playerID);
    changeBlackList(CTS_REMOVE_COMMENTS_BLACKLIST, wish);
}

void CommentMgr::changeBlackList(int question, const Book& wish)
{
    // The reply holds the whole list, not the difference. Blocking and freeing end in the same
    // event, so listeners ask CheckInBlackList which it was.
    CmdPB::ask<Book>(CMD_COMMENTS_MODULE, question, wish, [this](const Book& reply) {
        blacklist_ = {reply.blacklist().begin(), reply.blacklist().end()};
        dispatchModuleEvent({CommentEvent::event_blacklist_remove, reply.playerid()});
    });
}

CommentMgr& commentMgr()
{
    return gModuleMgr.sharedMgr<CommentMgr>();
}

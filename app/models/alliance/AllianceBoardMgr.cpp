/*
 * Reads the message boards of alliances page by page and keeps them merged, sorted by falling
 * message id. Every page ends up in put, which ages the posts already held, drops those taken
 * down, adds the new ones and sends the event. Opening a board marks it as aged, and the next
 * first page then replaces it. Posting reads the first page again, while a deletion is carried out
 * on the kept posts from the host's reply.
 */
#include "app/models/alliance/AllianceBoardMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/Ask.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <utility>

using namespace tutorial;

namespace {

// Also the measure of a full page: put and forgetRemoved take a shorter first page to reach the
// end of the board.
constexpr int postsOfPage = 10;

}

AllianceBoardMgr::AllianceBoardMgr()
{
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this] { Refresh(); });
}

void AllianceBoardMgr::openBoard(std::int64_t aid)
{
    // The old posts stay readable until the first page arrives; put clears them then and takes the
    // mark away.
    aged_.insert(aid);
    LoadAllianceMessageBoard(aid);
}

void AllianceBoardMgr::LoadAllianceMessageBoard(std::int64_t aid, bool further)
{
    AllianceMessageBoardPB wish;
    wish.set_allianceid(aid);
    // The posts already held are the offset: with 10 of them the next page begins at 10. If new
    // posts have shifted the board meanwhile, put knows the overlap by its ids.
    wish.set_begin(further ? static_cast<int>(AllianceMessageList(aid).size()) : 0);
    wish.set_size(postsOfPage);
    CmdPB::ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LOAD_ALLIANCE_MESSAGE_BOARD, wish, [this](const AllianceMessageBoardPB& page) {
        put(page);
    });
}

void AllianceBoardMgr::put(const AllianceMessageBoardPB& page)
{
    auto& posts = boards_[page.allianceid()];
    const auto now = engine::scheduler().now();
    // Intervals are ages in seconds as of the last reading. A post held at 60 becomes 90 when a
    // page arrives 30 seconds later. On a first reading the span is meaningless, but there are no
    // posts to add it to.
    const auto since = std::chrono::round<std::chrono::seconds>(now - std::exchange(readAt_[page.allianceid()], now)).count();
    for (BoardMessagePB& post : posts)  // this page brings only some anew
        post.set_interval(post.interval() + since);
    const auto isKnown = [&](const BoardMessagePB& post) { return std::ranges::count(posts, post.messageid(), &BoardMessagePB::messageid) > 0; };
    // Only a first page can show what is missing. With 1 to 10 held and 21 to 30 arriving, 11 to
    // 20 may lie between, so the old ones go.
    if (page.begin() == 0) {
        // Where a whole page is new, there may be more between it and the known ones: they come again as one scrolls.
        const bool hasGap = page.messagelist_size() >= postsOfPage && std::ranges::none_of(page.messagelist(), isKnown);
        // The mark is erased first in the condition, so it is used up whether or not there is a
        // gap.
        if (aged_.erase(page.allianceid()) > 0 || hasGap)
            posts.clear();
        forgetRemoved(posts, page);
    }
    for (const BoardMessagePB& post : page.messagelist()) {
        const auto known = std::ranges::find(posts, post.messageid(), &BoardMessagePB::messageid);
        if (known == posts.end())
            posts.push_back(post);
        else
            known->set_interval(post.interval());
    }
    std::ranges::sort(posts, std::greater{}, &BoardMessagePB::messageid);
    dispatchModuleEvent({page.allianceid()});
}

// What lies between the posts of the newest page, and isn't there any more, was taken down.
void AllianceBoardMgr::forgetRemoved(std::vector<BoardMessagePB>& posts, const AllianceMessageBoardPB& page)
{
    // The last post of a full page bounds what can be judged, which relies on the page running
    // from new to old. If a full page ends at 20 and lacks 25, a held 25 goes and a held 19 stays.
    // A short page judges the whole board, and an empty one clears it.
    const std::int64_t oldest = page.messagelist_size() < postsOfPage ? 0 : page.messagelist().rbegin()->messageid();
    std::erase_if(posts, [&](const BoardMessagePB& post) {
        return post.messageid() >= oldest && std::ranges::count(page.messagelist(), post.messageid(), &BoardMessagePB::messageid) == 0;
    });
}

const std::vector<BoardMessagePB>& AllianceBoardMgr::AllianceMessageList(std::int64_t aid) const
{
    static const std::vector<BoardMessagePB> none;
    const auto board = boards_.find(aid);
    return board == boards_.end() ? none : board->second;
}

void AllianceBoardMgr::LeaveAllianceMessage(std::int64_t aid, const std::string& content)
{
    AllianceMessageBoardPB wish;
    wish.set_playerid(playerMgr().GetPlayerid());
    wish.set_allianceid(aid);
    wish.set_content(content);
    CmdPB::ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, wish, [this](const AllianceMessageBoardPB& reply) {
        // Tells of the posting first; the new post itself comes with the page asked for next, and
        // put sends a second event.
        dispatchModuleEvent({reply.allianceid(), true});
        LoadAllianceMessageBoard(reply.allianceid());
    });
}

void AllianceBoardMgr::DelAllianceMessage(std::int64_t message)
{
    AllianceMessageBoardPB wish;
    wish.set_playerid(playerMgr().GetPlayerid());
    wish.add_messagelist()->set_messageid(message);
    // Serves success and refusal alike: posts are removed only if it worked, but the event goes
    // out both times.
    const auto told = [this](const AllianceMessageBoardPB& reply) {
        if (ErrHandle::hasWorked(reply.err()))
            for (const BoardMessagePB& gone : reply.messagelist())
                std::erase_if(boards_[reply.allianceid()], [&](const BoardMessagePB& post) { return post.messageid() == gone.messageid(); });
        dispatchModuleEvent({reply.allianceid()});
    };
    CmdPB::ask<AllianceMessageBoardPB>(CMD_ALLIANCE_MODULE, CTS_DEL_ALLIANCE_MESSAGE, wish, told, told);
}

AllianceBoardMgr& allianceBoardMgr()
{
    return gModuleMgr.sharedMgr<AllianceBoardMgr>();
}

/*
 * Lists the players whom this one has blocked, each with a button to release him. The button only
 * calls RemoveBlockList(); the rows are built anew from the block list when the comment manager
 * gives notice.
 */
#include "app/controllers/chat/BlackListController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/chat/CommentMgr.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <vector>

namespace {

const ListedScreens blackList{[](ScreenList& list) { list.add<BlackListController>("BlackListController"); }};

}

BlackListController::BlackListController()
{
    title = textOf("alliance_right_2");
    setHorizon("place_talk");
    addChild(loadLayout("black_list"));
    bindNodes(*this, {{"list", list}});
}

void BlackListController::viewDidLoad()
{
    redrawOn(commentMgr());
    refreshViewdata();
}

void BlackListController::refreshViewdata()
{
    auto& comments = commentMgr();
    std::vector<PlayerLine> lines;
    // The id is captured by value, since the tap comes long after the loop.
    for (const std::int64_t player : comments.getBlackList())
        lines.push_back(
            {.player = player,
             .tellsKills = true,
             .acts = {{.title = textOf("blacklist_release"), .tap = [&comments, player] { comments.RemoveBlockList(player); }, .waits = true}}});
    get("lab_note").setVisible(!lines.empty());
    get("lab_none").setVisible(lines.empty());
    // Comes after both labels, because it moves the lines away and they ask whether there are
    // some.
    list->show<PlayerRow>(std::move(lines));
}

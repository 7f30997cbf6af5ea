/*
 * Shows one player's guest book as a list of rows and, unless the book is one's own, a field to
 * write into it. viewDidLoad() asks commentMgr() for the entries, and refreshViewdata() turns what
 * has arrived into rows. Writing and deleting are requests to commentMgr() too; neither touches
 * the list itself, which changes with the next refresh.
 */
#include "app/controllers/chat/PlayerReviewController.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/chat/InputFieldLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

namespace {

const ListedScreens playerReview{[](ScreenList& list) {
    list.add<PlayerReviewController>("PlayerReviewController", [] { return std::make_unique<PlayerReviewController>(ownID()); });
}};

class PlayerReviewCell final : public engine::Row {
public:
    struct Entry {
        tutorial::BoardMessagePB comment;
        bool isInOwnBook;
    };
    PlayerReviewCell() : Row("guest_book_row") {}

    static std::int64_t rowId(const Entry& entry) { return entry.comment.messageid(); }
    void setData(const Entry& entry)
    {
        const tutorial::BoardMessagePB& comment = entry.comment;
        // The icon and the VIP level are read from writer.player even when found is false. The
        // name alone has a fallback then: the one that came with the comment.
        const auto writer = otherMgr().GetPlayerData(comment.playerid());
        get<ItemIcon>("icon_writer").setIconName(PlayerLT::GetIcon(writer.player->icon()));
        get<Label>("lab_name").setText(writer.found ? writer.player->playername() : firstNames::read(comment.playername()));
        get<Label>("lab_content").setText(comment.content());
        get("lab_vip").setVisible(writer.player->vipbuff() == 1);
        get<Label>("lab_vip").setText("V" + std::to_string(writer.player->viplv()));
        get("btn_remove").setVisible(entry.isInOwnBook);
        get("btn_remove").onTap([id = comment.messageid()] { askToDelete(id); });
    }

private:
    static void askToDelete(std::int64_t comment)
    {
        screens().showTip({.title = textOf("tip_default_title"),
                           .content = textOf("comment_delete"),
                           .callback = [comment] { commentMgr().DelComment(comment); },
                           .asks = true});
    }
};

}

PlayerReviewController::PlayerReviewController(std::int64_t playerID) : playerID_(playerID)
{
    title = otherMgr().GetPlayerData(playerID).player->playername();
    setHorizon("place_talk");
    addChild(loadLayout("guest_book"));
    bindNodes(*this, {{"list", list}});
    // In one's own book no input field is made: the panel is hidden and the list is stretched down
    // to the bottom edge, over the room the panel would take.
    if (playerID == ownID()) {
        get("panel_input").setVisible(false);
        list->setPlacement({.left = 12, .right = 12, .top = titleBarHeight, .bottom = 0});
        return;
    }
    auto& input =
        get("panel_input")
            .add<InputFieldLayer>(InputFieldLayer::Param{.send = [playerID](const std::string& text) { commentMgr().Comment(playerID, text); },
                                                         .about = "guest book " + std::to_string(playerID)});
    input.setPlacement({.left = 0, .right = 0, .bottom = 0});
}

void PlayerReviewController::viewDidLoad()
{
    auto& comments = commentMgr();
    redrawOn(comments);
    redrawOn(otherMgr());
    // Asked for after the listeners are set, so that the answer can't be missed. The refresh below
    // draws what is already known.
    comments.RequestOtherComments(playerID_);
    refreshViewdata();
}

void PlayerReviewController::refreshViewdata()
{
    const std::string owner = otherMgr().GetPlayerData(playerID_).player->playername();
    // SetTopTitle() changes the title of the screen on top, so a new name is passed on only while
    // that is this one.
    if (owner != title && gNavigationController->topViewController() == this)
        gNavigationController->SetTopTitle(owner);
    // Null and empty differ. Null means that no entries are known yet: the label stays hidden and
    // the list is left as it is. An empty book shows the label and an empty list.
    const auto* const comments = commentMgr().GetComments(playerID_);
    get("lab_none").setVisible(comments && comments->empty());
    if (!comments)
        return;
    std::vector<PlayerReviewCell::Entry> entries;
    for (const auto& comment : *comments)
        entries.push_back({comment, playerID_ == ownID()});
    list->show<PlayerReviewCell>(std::move(entries));
}

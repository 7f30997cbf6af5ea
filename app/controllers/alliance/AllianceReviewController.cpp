/*
 * Shows an alliance's message board, lets the player write on it and opens a menu about a single
 * post. The board screen draws the list held by the board manager and asks for it again by
 * scrolling and by a timer. A tap on another player's post opens the menu with the board's id and
 * the post. The writing page sends its text through the same manager and closes itself when a
 * posted event comes back. Both screens turn an id of 0 into the player's own alliance, while the
 * menu takes the id as it is.
 */
#include "app/controllers/alliance/AllianceReviewController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/AllianceWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/alliance/AllianceRights.h"
#include "app/logic/general/Letters.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AllianceBoardMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/LordPortrait.h"
#include "app/views/widget/Sheet.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <chrono>

namespace {

const ListedScreens allianceReview{[](ScreenList& list) {
    list.add<AllianceReviewController>("AllianceReviewController");
    list.add<InputAllianceDiscussController>("InputAllianceDiscussController");
    // This window has no default arguments, so the list needs a maker. With id 0 and an empty post
    // the delete and bar buttons come up disabled.
    list.add<ReviewInfoWindow>("ReviewInfoWindow", [] { return std::make_unique<ReviewInfoWindow>(0, tutorial::BoardMessagePB{}); });
}};

const MakerOf<AllianceBoardWish, UIViewController> board{[](const AllianceBoardWish& wish) {
    return std::make_unique<AllianceReviewController>(wish.aid);
}};

AllianceBoardMgr& boards()
{
    return allianceBoardMgr();
}

const AllianceEntry boardEntry{{.place = 90, .name = "btn_board", .title = "alliance_discuss", .picture = "icon_board", .open = [] {
                                    functionCommon::openListed("AllianceReviewController");
                                }}};

// As far as the list has come; the host looks, too.
bool isBarred(std::int64_t aid, std::int64_t player)
{
    // An alliance that isn't held yet, or one without a block list, counts as not barred.
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAIDNoSend(aid);
    return alliance && alliance->blacklist && std::ranges::count(*alliance->blacklist, player) > 0;
}

// A sheet with the author's badge and name, what he wrote, and how long ago.
class AllianceReviewCell final : public Arrange {
public:
    AllianceReviewCell() : Arrange(Kind::Column), sheet_(add<Sheet>()), lab_days_(sheet_.add<Label>())
    {
        setStretch(true);
        applyStyle(lab_days_, "label.fact.head");
        lab_days_.setAlign(Align::End);
        onTap([this] {
            // The player's own posts open no menu.
            if (post_.playerid() != ownID())
                openWindow<ReviewInfoWindow>(aid_, post_);
        });
        // Redraws the head of the row when data about its author changes; text and age stay as
        // setData left them.
        keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
            if (event.PlayerID == post_.playerid())
                refreshPlayerInfo();
        }));
    }

    // The message is paired with the board's id because the menu opened from the row needs both.
    struct Post {
        std::int64_t aid;
        tutorial::BoardMessagePB message;
    };
    // The message id names the row, not its place in the list, so a new post on top doesn't change
    // the ids of the others.
    static std::int64_t rowId(const Post& post) { return post.message.messageid(); }
    // The post has to be stored before refreshPlayerInfo runs, since that reads the author from
    // post_.
    void setData(const Post& post)
    {
        aid_ = post.aid;
        post_ = post.message;
        // A post that carries words is put together from the game's texts; otherwise the typed
        // content is shown, with emoji filtered.
        sheet_.setText(post_.has_words() ? textOf(post_.words(), "") : functionCommon::filterEmoji(post_.content()));
        lab_days_.setText(functionCommon::convertTimeToTimeBeforeString(post_.interval()));
        refreshPlayerInfo();
    }

private:
    void refreshPlayerInfo()
    {
        // Until the author is found, the title is the bare name that came with the post;
        // afterwards it has the alliance's tag, too.
        const auto author = otherMgr().GetPlayerData(post_.playerid());
        sheet_.setTitle(author.found ? nameWithTag(author.player->alliancetay(), author.player->playername()) : post_.playername());
        sheet_.setAvatar(AllianceLogic::badgePicture(author.player->allheraldrytop()));
    }

    std::int64_t aid_ = 0;
    tutorial::BoardMessagePB post_;
    // Must stay declared before lab_days_: members are initialised in this order, and the label is
    // created inside the sheet.
    Sheet& sheet_;
    Label& lab_days_;
};

}

AllianceReviewController::AllianceReviewController(std::int64_t aid) : aid_(aid != 0 ? aid : ownAlliance::id())
{
    title = textOf("alliance_discuss");
    setHorizon("place_council");
    addChild(loadLayout("alliance_review"));
    bindNodes(*this, {{"list", list}, {"lab_none", lab_none}});
    get<Button>("btn_send").onTap([this] {
        WaitingView::startWaiting(&get<Button>("btn_send"));
        // The block list is asked for anew at each tap, and the page opens from the answer. The
        // callback holds a copy of the id and not the controller, so it doesn't depend on this
        // screen still being there.
        allianceBaseMgr().RsqAllianceBlockList(aid_, [aid = aid_](const std::vector<std::int64_t>& barred) {
            if (std::ranges::count(barred, ownID()) > 0)
                ErrHandle::PopupTip({.content = textOf("tip_error_be_screened")});
            else
                gNavigationController->pushNew<InputAllianceDiscussController>(aid);
        });
    });
}

void AllianceReviewController::viewDidLoad()
{
    redrawOn(boards());
    keep(list->scrolledToStart().connect([this] { boards().LoadAllianceMessageBoard(aid_); }));
    // An empty list has nothing to continue from, so reaching its end sends no request.
    keep(list->scrolledToEnd().connect([this] {
        if (!boards().AllianceMessageList(aid_).empty())
            boards().LoadAllianceMessageBoard(aid_, true);
    }));
    boards().openBoard(aid_);
    keep(scheduler().every(std::chrono::seconds{20}, [aid = aid_] { boards().LoadAllianceMessageBoard(aid); }));  // others write, too
    allianceBaseMgr().RsqAllianceBlockList(aid_);
    // Draws what the manager already holds; later answers redraw through redrawOn.
    refreshViewdata();
}

void AllianceReviewController::refreshViewdata()
{
    std::vector<AllianceReviewCell::Post> posts;
    for (const auto& message : boards().AllianceMessageList(aid_))
        posts.push_back({aid_, message});
    // Has to come before the next line, which moves the posts away.
    lab_none->setVisible(posts.empty());
    list->show<AllianceReviewCell>(std::move(posts));
}

// The id is resolved twice, for the page's alliance field and for the save callback, because both
// are set up before this class has a body to work in. Keep the two expressions alike.
InputAllianceDiscussController::InputAllianceDiscussController(std::int64_t aid)
    : TextPage({.title = textOf("input_discuss"),
                .placeholder = textOf("alliance_please_input_discuss"),
                .button = textOf("alliance_discuss_review"),
                .limit = longestPost,
                .needsText = true,
                .alliance = aid != 0 ? aid : ownAlliance::id(),
                .isAnswered = true,
                .save = [aid = aid != 0 ? aid : ownAlliance::id()](const std::string& text) {
                    // A text with a listed word is still sent, but in its masked form.
                    const auto filtered = PlayerLT::CheckLeachKeyWord(text);
                    boards().LeaveAllianceMessage(aid, filtered.found ? filtered.masked : text);
                }})
{}

void InputAllianceDiscussController::viewDidLoad()
{
    // Saving doesn't close the page; the posted event does. Other board events are ignored, so the
    // page and its text stay. isTaken() comes before the pop because the page may be gone after
    // it.
    keep(boards().addModuleEventListener([this](const AllianceBoardEvent& event) {
        if (!event.isPosted)
            return;
        isTaken();
        gNavigationController->popViewControllerAnimated();
    }));
}

ReviewInfoWindow::ReviewInfoWindow(std::int64_t aid, const tutorial::BoardMessagePB& post)
    : WindowBase(post.playername().empty() ? textOf("tip_default_title") : post.playername())
{
    setSpeaker(portraitOf(int(otherMgr().GetPlayerData(post.playerid()).player->icon())));
    Node& layout = addToWindowTop(loadLayout("review_info"));
    layout.setPlacement({.left = 40, .right = 40, .top = 8});
    // Comes to 264 + 36 + 16 = 316. The factors match the four buttons wired below and the three
    // gaps between them, so another button means another sum.
    constexpr float height = 4 * 66 + 3 * 12 + 16;
    fitTo(height);
    // Copied out because the taps come long after the reference to the post has ended.
    const std::int64_t author = post.playerid();
    get<Button>("btn_info").onTap([this, author] {
        closeWindow();
        functionCommon::openFor(PlayerInfoWish{author});
    });
    get<Button>("btn_invite").onTap([this, author] {
        closeWindow();
        gNavigationController->pushNew<MailSendController>(author);
    });

    // The own board is kept clean by whoever may bar players from it.
    auto& alliances = allianceBaseMgr();
    // Three conditions: a real id, the own board, and a right that holds against this author.
    // Testing aid > 0 first keeps an id of 0 from matching an own id of 0.
    const bool keepsBoard = aid > 0 && aid == ownAlliance::id() && alliances.CheckPositionAuthority(AllianceLogic::Operation::AddToBlackList, author);
    const bool isOut = isBarred(aid, author);
    get<Button>("btn_mail").setEnabled(keepsBoard);
    get<Button>("btn_mail").onTap([this, message = post.messageid()] {
        boards().DelAllianceMessage(message);
        closeWindow();
    });
    get<Button>("btn_shield").setTitle(textOf(isOut ? "btn_title_shielde_already" : "review_info_shield"));
    // An author who is already barred can't be barred twice, though his post can still be deleted.
    get<Button>("btn_shield").setEnabled(keepsBoard && !isOut);
    get<Button>("btn_shield").onTap([this, author] {
        allianceBaseMgr().AddToBlackList(author);
        closeWindow();
    });
}

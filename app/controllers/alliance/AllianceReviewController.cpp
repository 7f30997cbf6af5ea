#include "app/controllers/alliance/AllianceReviewController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/alliance/AllianceRights.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/Sheet.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr int longest = 200;  // letters

const ListedScreens listed{[](ScreenList& list) {
    list.add<AllianceReviewController>("AllianceReviewController");
    list.add<InputAllianceDiscussController>("InputAllianceDiscussController");
    list.add<ReviewInfoWindow>("ReviewInfoWindow", [] { return std::make_unique<ReviewInfoWindow>(0, tutorial::BoardMessagePB{}); });
}};

AllianceExtMgr& boards()
{
    return gModuleMgr.sharedMgr<AllianceExtMgr>();
}

std::int64_t ownId()
{
    return gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
}

std::int64_t ownAlliance()
{
    return gModuleMgr.sharedMgr<AllianceBaseMgr>().GetAllianceID();
}

const AllianceEntry entry{{.place = 90, .name = "btn_board", .title = "alliance_discuss", .picture = "icon_scroll_red",
                           .open = [] { functionCommon::openListed("AllianceReviewController"); }}};

// A sheet with the author's badge and name, what he wrote, and how long ago.
class AllianceReviewCell final : public Arrange {
public:
    AllianceReviewCell() : Arrange(Kind::Column), sheet_(add<Sheet>()), lab_days_(sheet_.add<Label>())
    {
        setStretch(true);
        applyStyle(lab_days_, "label.fact.head");
        lab_days_.setAlign(Align::End);
        onTap([this] {
            if (post_.playerid() != ownId())
                functionCommon::addWidgetToCurWindow(std::make_unique<ReviewInfoWindow>(aid_, post_));
        });
        keep(gModuleMgr.sharedMgr<OtherMgr>().addModuleEventListener([this](const PlayerEvent& event) {
            if (event.PlayerID == post_.playerid())
                refreshPlayerInfo();
        }));
    }

    struct Post {
        std::int64_t aid;
        tutorial::BoardMessagePB message;
    };
    static std::int64_t rowId(const Post& post) { return post.message.messageid(); }
    void setData(const Post& post)
    {
        aid_ = post.aid;
        post_ = post.message;
        sheet_.setText(functionCommon::filterEmoji(post_.content()));
        lab_days_.setText(functionCommon::convertTimeToTimeBeforeString(post_.interval()));
        refreshPlayerInfo();
    }

private:
    void refreshPlayerInfo()
    {
        const auto author = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerData(post_.playerid());
        const std::string tag = author.player->alliancetay();
        sheet_.setTitle(!author.found ? post_.playername() : (tag.empty() ? "" : "(" + tag + ") ") + author.player->playername());
        if (author.found && AllianceLogic::isBadge(author.player->allheraldrytop()))
            sheet_.setPicture(author.player->allheraldrytop());
        else
            sheet_.setAvatar(PlayerLT::GetIcon(author.player->icon()));
    }

    std::int64_t aid_ = 0;
    tutorial::BoardMessagePB post_;
    Sheet& sheet_;
    Label& lab_days_;
};

}

AllianceReviewController::AllianceReviewController(std::int64_t aid) : aid_(aid != 0 ? aid : ownAlliance())
{
    title = textOf("alliance_discuss");
    addChild(loadLayout("alliance_review"));
    bindNodes(*this, {{"list", list}, {"lab_none", lab_none}});
    get<Button>("btn_send").onTap([this] { gNavigationController->pushNew<InputAllianceDiscussController>(aid_); });
}

void AllianceReviewController::viewDidLoad()
{
    redrawOn(boards());
    keep(list->scrolledToStart().connect([this] { boards().LoadAllianceMessageBoard(aid_); }));
    keep(list->scrolledToEnd().connect([this] {
        if (!boards().AllianceMessageList(aid_).empty())
            boards().LoadAllianceMessageBoard(aid_, true);
    }));
    boards().LoadAllianceMessageBoard(aid_);
    refreshViewdata();
}

void AllianceReviewController::refreshViewdata()
{
    std::vector<AllianceReviewCell::Post> posts;
    for (const auto& message : boards().AllianceMessageList(aid_))
        posts.push_back({aid_, message});
    lab_none->setVisible(posts.empty());
    list->show<AllianceReviewCell>(std::move(posts));
}

InputAllianceDiscussController::InputAllianceDiscussController(std::int64_t aid) : aid_(aid != 0 ? aid : ownAlliance())
{
    title = textOf("input_discuss");
    addChild(loadLayout("alliance_input"));
    bindNodes(*this, {{"textfield", textfield}, {"lab_len", lab_len}, {"btn_post", btn_post}});
    textfield->setMaxLength(longest);
    btn_post->onTap([this] { post(); });
}

void InputAllianceDiscussController::viewDidLoad()
{
    keep(textfield->changed().connect([this] { refresh(); }));
    keep(boards().addModuleEventListener([](const AllianceExtEvent& event) {
        if (event.kind == AllianceExtEvent::Posted)
            gNavigationController->popViewControllerAnimated();
    }));
    refresh();
}

void InputAllianceDiscussController::refresh()
{
    const std::string& text = textfield->text();
    lab_len->setText(std::to_string(functionCommon::calcCharCount(text)) + "/" + std::to_string(longest));
    btn_post->setEnabled(std::ranges::any_of(text, [](unsigned char letter) { return letter > ' '; }));
}

void InputAllianceDiscussController::post()
{
    const auto filtered = PlayerLT::CheckLeachKeyWord(textfield->text());
    WaitingView::startWaiting(btn_post);
    boards().LeaveAllianceMessage(aid_, filtered.found ? filtered.masked : textfield->text());
}

ReviewInfoWindow::ReviewInfoWindow(std::int64_t aid, const tutorial::BoardMessagePB& post)
    : WindowBase(post.playername().empty() ? textOf("tip_default_title") : post.playername())
{
    Node& layout = addToWindowTop(loadLayout("review_info"));
    layout.setPlacement({.left = 40, .right = 40, .top = 8});
    constexpr float height = 4 * 66 + 3 * 12 + 16;
    fitTo(height);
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
    auto& alliances = gModuleMgr.sharedMgr<AllianceBaseMgr>();
    const bool keepsBoard = aid > 0 && aid == ownAlliance() && alliances.CheckPositionAuthority(AllianceLogic::Operation::AddToBlackList, author);
    const auto* const alliance = alliances.GetAllianceInfoByAIDNoSend(aid);
    const bool isBarred = alliance && alliance->blacklist && std::ranges::count(*alliance->blacklist, author) > 0;
    get<Button>("btn_mail").setEnabled(keepsBoard);
    get<Button>("btn_mail").onTap([this, message = post.messageid()] {
        boards().DelAllianceMessage(message);
        closeWindow();
    });
    get<Button>("btn_shield").setTitle(textOf(isBarred ? "btn_title_shielde_already" : "review_info_shield"));
    get<Button>("btn_shield").setEnabled(keepsBoard && !isBarred);
    get<Button>("btn_shield").onTap([this, author] {
        gModuleMgr.sharedMgr<AllianceBaseMgr>().AddToBlackList(author);
        closeWindow();
    });
}

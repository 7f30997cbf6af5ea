/*
 * Manages who joins the alliance, on three tabs: inviting neighbours or a searched player,
 * answering applications, and revoking invitations. Opening a tab stores it and redraws; the
 * redraw asks people() for the lines of the current tab and hands them to the list. A search runs
 * apart from this: it notes the wanted id, sends a request, and the answering event puts the found
 * player in place of the neighbours. The lists themselves live in the alliance manager, so the
 * screen keeps only the tab and the two search ids.
 */
#include "app/controllers/alliance/AllianceApplicationController.h"

#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <charconv>

namespace {

// Whoever has knocked comes first.
const ListedScreens allianceApplication{[](ScreenList& list) {
    list.add<AllianceApplicationController>("AllianceApplicationController", [] {
        using Page = AllianceApplicationController;
        // With no applications waiting, the screen starts on the invitation tab instead of an
        // empty list.
        return std::make_unique<Page>(allianceBaseMgr().GetAllianceApplyList().empty() ? Page::Invite : Page::Applied);
    });
}};
// Unlike the screen's factory, this entry goes to the applications even when there are none; its
// count is the number waiting.
const AllianceEntry applications{
    {.place = 130,
     .name = "btn_applications",
     .title = "alliance_application",
     .picture = "icon_hat_huntsman",
     .open = [] { gNavigationController->pushNew<AllianceApplicationController>(AllianceApplicationController::Applied); },
     .count = [] { return static_cast<int>(allianceBaseMgr().GetAllianceApplyList().size()); },
     .lowest = PositionNum::AORG_APOS_ELITE}};

}

AllianceApplicationController::AllianceApplicationController(Tab tab) : tabs_(add<TabBarThreeBtnLayer>())
{
    title = textOf("alliance_application_manage");
    setHorizon("place_council");
    Node& layout = addChild(loadLayout("alliance_applications"));
    // Has to come before the connections below, which already use edit_player, and before open(),
    // which uses list.
    bindNodes(layout, {{"edit_player", edit_player}, {"list", list}});
    get<Button>("btn_search").onTap([this] { search(); });
    keep(edit_player->returned().connect([this] { search(); }));
    // Emptying the field drops the found player. The exchange resets found_ and reports its old
    // value at once, so a redraw happens only if a search result was in use.
    keep(edit_player->changed().connect([this] {
        if (edit_player->text().empty() && std::exchange(found_, 0) != 0)
            refreshViewdata();  // the neighbours again
    }));
    // The titles must follow the values of Tab, because the chosen index goes to open() unchanged.
    tabs_.setTitle({textOf("alliance_send_invitation"), textOf("alliance_application"), textOf("alliance_invited_player")},
                   [this](int chosen) { open(chosen); });
    open(tab);
}

void AllianceApplicationController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    keep(gViewEvent.addEventListener<event_search_playerinfo_success>([this](const auto& event) {
        // Only the answer to the latest search counts: after searching 500 and then 700, a late
        // answer for 500 is dropped.
        if (event.playerID != wanted_)
            return;
        // Cleared before the error check, so a failed search is finished too and a repeated answer
        // isn't handled twice. On an error found_ keeps its earlier value.
        wanted_ = 0;
        if (event.err != ErrDefine::Err_None)
            return ErrHandle::Handle(event.err);
        found_ = event.playerID;
        refreshViewdata();
    }));
    allianceBaseMgr().ReqOwnAlliance();
    refreshViewdata();
}

void AllianceApplicationController::open(int tab)
{
    // Set first, since refreshViewdata() and people() choose their content by it.
    tab_ = tab;
    // Buttons count from 1 and tabs from 0, hence the added one here and for the notice.
    tabs_.selectBtn(tab + 1);
    if (tab == Invite)
        allianceBaseMgr().ReqNeighborList();  // whoever has joined meanwhile isn't among them any more
    get("panel_search").setVisible(tab == Invite);
    // The larger top margin leaves room for the search panel, which shows on the invitation tab
    // only.
    list->setPlacement({.left = 12, .right = 12, .top = tab == Invite ? 90.0f : 16.0f, .bottom = 12});
    refreshViewdata();
}

void AllianceApplicationController::refreshViewdata()
{
    // Updated whichever tab is open, so new applications are noticed from the other two as well.
    tabs_.setNotice(Applied + 1, static_cast<int>(allianceBaseMgr().GetAllianceApplyList().size()));
    std::vector<PlayerLine> lines = people();
    // Without the right to approve, an empty application list means that the player isn't told,
    // not that nobody applied, and the text below says so.
    const bool isTold = tab_ == Invited || allianceBaseMgr().CheckPositionAuthority(AllianceLogic::Operation::ApproveApply);  // who applies
    get("lab_empty").setVisible(tab_ != Invite && lines.empty());
    get("lab_none_near").setVisible(tab_ == Invite && allianceBaseMgr().knowsNeighbours() && lines.empty());
    get<Label>("lab_empty").setText(textOf(!isTold ? "alliance_not_told" : tab_ == Applied ? "alliance_none_applied" : "alliance_none_asked"));
    list->show<PlayerRow>(std::move(lines));
}

std::vector<PlayerLine> AllianceApplicationController::people() const
{
    std::vector<PlayerLine> lines;
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    // Without an own alliance or an invitation list this is empty, so nobody counts as invited.
    const std::vector<std::int64_t> invited = own && own->invitelist ? *own->invitelist : std::vector<std::int64_t>{};
    if (tab_ == Applied) {
        for (const std::int64_t player : allianceBaseMgr().GetAllianceApplyList())
            lines.push_back(
                {.player = player,
                 .tellsKills = true,
                 .acts = {{.title = textOf("btn_title_refuse"), .tap = [player] { allianceBaseMgr().RejectApply(player); }, .waits = true},
                          {.title = textOf("btn_title_agree"),
                           .tap = [player] { allianceBaseMgr().AgreeApply(player); },
                           .waits = true,
                           .style = "button.green.small"}}});
    } else if (tab_ == Invited) {
        for (const std::int64_t player : invited)
            lines.push_back(
                {.player = player,
                 .about = textOf("alliance_inviting"),
                 .tellsKills = true,
                 .acts = {{.title = textOf("btn_title_revoke"), .tap = [player] { allianceBaseMgr().CancelInvitePlayer(player); }, .waits = true}}});
    } else {
        // A found player replaces the neighbours altogether until the field is emptied.
        for (const std::int64_t player : found_ != 0 ? std::vector{found_} : allianceBaseMgr().GetNeighborList()) {
            const bool isInvited = std::ranges::count(invited, player) != 0;
            // A member can turn up through the search; the button then keeps its invite title but
            // is switched off, while an invited player's title changes as well.
            const bool isMember = allianceBaseMgr().GetPlayerInfo(player) != nullptr;
            lines.push_back({.player = player,
                             .tellsKills = true,
                             .acts = {{.title = textOf(isInvited ? "alliance_inviting" : "btn_title_invite"),
                                       .tap = [player] { allianceBaseMgr().InvitePlayer(player); },
                                       .isOn = !isInvited && !isMember,
                                       .waits = true}}});
        }
    }
    return lines;
}

void AllianceApplicationController::search()
{
    const std::string& text = edit_player->text();
    std::int64_t player = 0;
    // Reads leading digits only: "12ab" gives 12, while text without a leading number, or one too
    // large for 64 bits, leaves the 0 from above.
    std::from_chars(text.data(), text.data() + text.size(), player);
    if (!people::isLord(player))
        return ErrHandle::Handle(ErrDefine::Err_Not_Found_Player);
    // Noted before the request goes out, so that the listener recognises the answer however soon
    // it comes.
    wanted_ = player;
    WaitingView::startWaiting(&get<Button>("btn_search"));
    otherMgr().reqPlayerByID(player);
}

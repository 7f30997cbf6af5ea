/*
 * Lists alliances by power and searches them by tag or name. Scrolling to the end asks for the
 * next slice of the ranking, take() joins it to the ids already here, and refresh() turns ids into
 * rows. A search runs through wanted_ and found_ while answers are awaited; only its end fills
 * results_, which refresh() then prefers to the ranking. Emptying the field brings the ranking
 * back. The second view lists invitations and applications in the same kind of row.
 */
#include "app/views/alliance/AllianceListView.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/rank/RankingMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <cctype>
#include <string_view>

namespace {

constexpr int alliancesInPage = 10;

// An open alliance can be joined even after an application. A closed one takes an application
// once, then its button is off. Without a record the button is off too, whatever its title.
AllianceLine joinable(std::int64_t aid)
{
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid);
    const bool isOpen = alliance && alliance->info.isautojoin();
    const bool hasApplied = std::ranges::count(allianceBaseMgr().GetPlayerApplyList(), aid) != 0;
    return {aid,
            {{.title = textOf(isOpen       ? "alliance_join"
                              : hasApplied ? "already_apply"
                                           : "btn_title_apply"),
              .tap =
                  [aid] {
                      // The waiting view appears only if the manager reports that the application
                      // went out.
                      if (allianceBaseMgr().ApplyAlliance(aid))
                          WaitingView::startWaiting();
                  },
              .isOn = alliance && (isOpen || !hasApplied),
              .style = isOpen ? "button.green.small" : "button.slate.small"}}};
}

bool beginsLike(std::string_view name, std::string_view text)
{
    // The letters are taken as unsigned char because tolower() is undefined for negative values.
    // "Dra" and "dra" match; this goes byte by byte.
    const auto isSame = [](unsigned char a, unsigned char b) { return std::tolower(a) == std::tolower(b); };
    return name.size() >= text.size() && std::ranges::equal(name.substr(0, text.size()), text, isSame);
}

}

AllianceListView::AllianceListView()
{
    addChild(loadLayout("alliance_list"));
    bindNodes(*this, {{"edit_name", edit_name}, {"list", list}});
    get<Button>("btn_search").onTap([this] { search(); });
    get<Button>("btn_pray").onTap([] { functionCommon::openListed("PrayController"); });  // the temple's building leads here
    keep(edit_name->returned().connect([this] { search(); }));
    keep(edit_name->changed().connect([this] {
        // The exchange empties the results and tells whether there were any, so a field that was
        // empty of results doesn't redraw the list.
        if (edit_name->text().empty() && !std::exchange(results_, {}).empty())
            refresh();
    }));
    keep(list->scrolledToEnd().connect([this] {
        if (!isWhole_)
            ask();
    }));
    keep(rankingMgr().addModuleEventListener([this](const RankingEvent& event) {
        if (event.rankingType == RankingListType::RL_PowerRank)
            take();
    }));
    // The refresh is put off through the scheduler instead of running within the event, to which
    // the rows listen as well.
    keep(allianceBaseMgr().addModuleEventListener([this] { later_ = engine::scheduler().after({}, [this] { refresh(); }); }));
    keep(gViewEvent.addEventListener<event_get_alliance_by_sign>([this](const auto& event) { found(event.sign, event.aid, true); }));
    keep(gViewEvent.addEventListener<event_get_alliance_by_name>([this](const auto& event) { found(event.name, event.aid, false); }));
    ask();
}

void AllianceListView::ask() const
{
    const int next = static_cast<int>(alliances_.size());
    // Both ends count: with nothing here it asks for 0 to 9, with ten alliances for 10 to 19.
    rankingMgr().ReqRankingList(RankingListType::RL_PowerRank, {next, next + alliancesInPage - 1});
}

// The ranking comes in slices. One that somebody else has asked for may repeat what is here.
void AllianceListView::take()
{
    const RankingMgr::List slice = rankingMgr().GetRankList(RankingListType::RL_PowerRank);
    // A slice that begins beyond the end would leave a gap. With ten alliances here, one from 20
    // is dropped and one from 10 is added.
    if (static_cast<std::size_t>(slice->start()) > alliances_.size())
        return;
    // After the check above this can only shorten the list. With 20 here, a slice of ten from 10
    // replaces the second half instead of doubling it.
    alliances_.resize(static_cast<std::size_t>(slice->start()));
    for (const auto& entry : slice->rankinglist()) {
        alliances_.push_back(entry.id());
        allianceBaseMgr().ReqAllianceInfoByAID(entry.id());  // anew: doors open and close
    }
    isWhole_ = std::ssize(alliances_) >= slice->count();
    refresh();
}

void AllianceListView::refresh()
{
    std::vector<AllianceLine> lines;
    // Rows are built anew each time, so titles and buttons follow the latest records and
    // applications.
    for (const std::int64_t aid : results_.empty() ? alliances_ : results_)
        lines.push_back(joinable(aid));
    list->show<AllianceListCell>(std::move(lines));
}

// Three letters may be a tag, or a name: whoever has either is shown.
void AllianceListView::search()
{
    const std::string& text = edit_name->text();
    if (text.empty())
        return;
    if (text.find(' ') != std::string::npos)
        return ErrHandle::PopupTip({.content = textOf("tip_error_alliance_name")});
    if (text != wanted_)  // who asks twice doesn't lose what was found for the first question
        found_.clear();
    // Marks the question as open; found() takes only answers that carry this very text.
    wanted_ = text;
    // A possible tag is looked up first, and its answer starts the search by name; other texts go
    // straight to the name.
    if (AllianceLogic::isTag(wanted_))
        allianceBaseMgr().ReqAllianceInfoByASign(wanted_);
    else
        allianceBaseMgr().ReqAllianceInfoByAName(wanted_);
}

void AllianceListView::found(const std::string& text, std::int64_t aid, bool isTag)
{
    // Answers to an earlier question, or to one already finished, are dropped here.
    if (text != wanted_)
        return;
    // An id of 0 means that nothing was found. An alliance with the same tag and name is entered
    // once.
    if (aid != 0 && std::ranges::count(found_, aid) == 0)
        found_.push_back(aid);
    // The tag's answer is only half of the search, so nothing is shown or reported missing yet.
    if (isTag)
        return allianceBaseMgr().ReqAllianceInfoByAName(wanted_);
    // Who knows only how the name begins finds it among those that the list has shown.
    for (const std::int64_t listed : alliances_)
        if (const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAIDNoSend(listed);
            alliance && beginsLike(alliance->info.name(), wanted_) && std::ranges::count(found_, listed) == 0)
            found_.push_back(listed);
    // The question is closed before the outcome is shown, whether or not anything was found.
    wanted_.clear();
    if (found_.empty())
        return ErrHandle::PopupTip({.content = textOf("tip_error_not_find_alliance")});
    // Moves the finds to the list and leaves found_ empty for the next search.
    results_ = std::exchange(found_, {});
    refresh();
}

PlayerApplyAndInviteView::PlayerApplyAndInviteView()
{
    addChild(loadLayout("alliance_invitations"));
    bindNodes(*this, {{"list", list}});
    keep(allianceBaseMgr().addModuleEventListener([this] { refresh(); }));
    refresh();
}

// Invitations come first, and an application to an alliance that has also invited the player is
// left out, so each such alliance has one row, with the buttons to agree or refuse.
void PlayerApplyAndInviteView::refresh()
{
    std::vector<AllianceLine> lines;
    for (const std::int64_t aid : allianceBaseMgr().GetPlayerInviteList())
        lines.push_back({aid,
                         {{.title = textOf("btn_title_agree"),
                           .tap = [aid] { allianceBaseMgr().AgreeInvite(aid); },
                           .waits = true,
                           .style = "button.green.small"},
                          {.title = textOf("btn_title_refuse"), .tap = [aid] { allianceBaseMgr().RejectInvite(aid); }, .waits = true}}});
    for (const std::int64_t aid : allianceBaseMgr().GetPlayerApplyList())
        if (std::ranges::find(lines, aid, &AllianceLine::aid) == lines.end())
            lines.push_back({aid,
                             {{.title = textOf("applying") + "...", .isOn = false},
                              {.title = textOf("btn_title_revoke"), .tap = [aid] { allianceBaseMgr().CancelApplyAlliance(aid); }, .waits = true}}});
    for (const AllianceLine& line : lines)
        if (asked_.insert(line.aid).second)
            allianceBaseMgr().ReqAllianceInfoByAID(line.aid);  // anew: people come and go
    get("lab_empty").setVisible(lines.empty());
    // The lines are moved away here, so whatever reads them has to come before.
    list->show<AllianceListCell>(std::move(lines));
}

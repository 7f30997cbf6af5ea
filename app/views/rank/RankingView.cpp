/*
 * Shows one ranking as a stand for the first three, a list for the rest and a separate row for the
 * player. show() remembers kind, activity and choose, asks the manager for the list and draws at
 * once with what is already there; an event of the same kind draws again. Each refresh() reads the
 * list anew and splits it, so nothing of an earlier ranking has to be kept.
 */
#include "app/views/rank/RankingView.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/objectCateID.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <string>

namespace {

constexpr int places = 3;

}

RankingView::RankingView()
{
    addChild(loadLayout("ranking"));
    bindNodes(*this, {{"list", list}});
    for (int place = 1; place <= places; ++place)
        get("place_" + std::to_string(place)).get<ItemIcon>("icon").closeTip();
    // Only the kind is compared. An event for another activity of this kind merely causes a
    // redraw, since refresh() reads by kind_ and activity_ together.
    keep(rankingMgr().addModuleEventListener([this](const RankingEvent& event) {
        if (event.rankingType == kind_)
            refresh();
    }));
}

void RankingView::show(int kind, std::int64_t activity, Choose choose)
{
    // The three fields are set before the requests go out, so that the listener and refresh()
    // already work with the new ranking.
    kind_ = kind;
    activity_ = activity;
    choose_ = std::move(choose);
    if (kind == RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross)
        arenaMgr().ReqArenaRankListMgr();
    rankingMgr().ReqActivityRankingList(kind, activity, {});
    refresh();
}

void RankingView::refresh()
{
    // Empty as long as no list has come. That differs from a list without entries: only the latter
    // shows lab_nobody.
    const RankingMgr::List ranking = rankingMgr().GetRankList(kind_, activity_);
    std::vector<RankingLine> lines;
    if (ranking)
        for (const auto& entry : ranking->rankinglist())
            lines.push_back({kind_, entry, choose_});
    // With five entries three go on the stand and two stay for the list; with two entries standing
    // is 2, and the third place gets nullptr and is hidden.
    const int standing = std::min(places, int(lines.size()));
    for (int place = 1; place <= places; ++place)
        showPlace(place, place <= standing ? &lines[std::size_t(place - 1)] : nullptr);
    get("img_crown").setVisible(standing > 0);
    get("lab_nobody").setVisible(ranking && lines.empty());
    // Only after the stand is filled, because showPlace() was given pointers into this vector.
    lines.erase(lines.begin(), lines.begin() + standing);
    list->show<RankDetailCell>(std::move(lines));

    Node& panel_own = get("panel_own");
    // Cleared before the early returns, so that the own row of an earlier ranking does not stay
    // when there is none now.
    panel_own.removeChildren();
    if (!ranking)
        return;
    const RankingLine line = own(*ranking);
    if (line.entry.id() == 0)  // without an alliance
        return;
    auto& row = panel_own.add<RankDetailCell>();
    row.setPlacement({.left = 0, .right = 0, .top = 0});
    row.setData(line);
}

void RankingView::showPlace(int place, const RankingLine* line)
{
    Node& panel = get("place_" + std::to_string(place));
    panel.setVisible(line != nullptr);
    if (!line)
        return;
    showHead(panel.get<ItemIcon>("icon"), panel.get<Image>("img_badge"), *line);
    panel.get<Label>("lab_rank").setText(std::to_string(place));
    panel.get<Label>("lab_name").setText(line->isAlliance() ? line->entry.alliancename() : line->lordsName());
    panel.get<Label>("lab_score").setText(line->score());
    panel.get<Label>("lab_kingdom").setText(line->isAlliance() ? std::string{} : line->abroad());
    // The tap keeps a copy: the line pointed to is erased from the vector as soon as the stand is
    // done.
    panel.get("btn_place").onTap([line = *line] { line.open(); });
}

// Also when the player stands further down than the list reaches, or nowhere.
RankingLine RankingView::own(const tutorial::RankingListPB& ranking) const
{
    // An entry in the list is preferred, as it carries the score, which the one composed below
    // does not.
    for (const auto& entry : ranking.rankinglist())
        if (const RankingLine line{kind_, entry, choose_}; line.isOwn())
            return line;
    RankingLine line{kind_, {}, choose_};
    auto& player = playerMgr();
    auto& alliances = allianceBaseMgr();
    line.entry.set_ranking(ranking.myranking());
    // isAlliance() looks at the kind alone and so can be asked while the entry is still being
    // filled. In an alliance ranking the id may come out as 0, on which refresh() leaves the row
    // away.
    line.entry.set_id(line.isAlliance() ? alliances.GetAllianceID() : player.GetPlayerid());
    line.entry.set_name(player.GetName());
    line.entry.set_kingdom(player.GetKingdom());
    line.entry.set_icon(int(player.GetGoodsCount(objectCateID::ICON)));
    // Without an alliance these fields stay empty, and about() then tells that a lord has none.
    if (const auto* const alliance = alliances.GetAllianceInfo()) {
        line.entry.set_alliancename(alliance->info.name());
        line.entry.set_alliancetag(alliance->info.sign());
        line.entry.set_allheraldrytop(alliance->info.topurl());
        line.entry.set_allianceheadcount(alliance->info.headcount());
        line.entry.set_alliancetechnologylv(alliance->info.technologylv());
    }
    return line;
}

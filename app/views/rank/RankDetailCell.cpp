/*
 * Turns one entry of a ranking into what a row shows and what a tap on it does. RankingLine
 * derives texts, pictures and the page to open from its kind and entry, with isAlliance() deciding
 * in most of them whether the id, name and head belong to a lord or to an alliance. RankDetailCell
 * copies the line and puts the results into its nodes; showHead() stands apart so that other views
 * can draw the same head.
 */
#include "app/views/rank/RankDetailCell.h"

#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineShop.h"
#include "app/controllers/base/AllianceWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/alliance/AllianceListCell.h"
#include "app/views/player/PlayerInfoWindow.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <vector>

namespace {

constexpr float heroSide = 40;

// Whom a hero stands before in the line: the front first.
std::vector<tutorial::RankingHeroPB> teamOf(const tutorial::RankingDataPB& entry)
{
    std::vector<tutorial::RankingHeroPB> team(entry.pveherodata().begin(), entry.pveherodata().end());
    // Sorts downwards by hate type, then by hero id, so that (2, 5) comes before (2, 3) and both
    // before (1, 9). It works on a copy, and the entry keeps its own order, on which showHead()
    // relies for its first hero.
    std::ranges::stable_sort(team, std::greater{}, [](const auto& hero) {
        return std::pair{HeroLT::GetPveHeroHateType(hero.heroid()), hero.heroid()};
    });
    return team;
}

}

bool RankingLine::isAlliance() const
{
    // The first test is a range over the numeric values of the kinds, both ends included: a kind
    // numbered between them counts as an alliance ranking without being named here.
    return (RankingListType::RL_PowerRank <= kind && kind <= RankingListType::RL_RatioRank) || kind == RankingListType::RL_ALLIANCE_EVENT ||
           kind == RankingListType::PL_THRONE_WAR_HONOR || kind == RankingListType::RL_THRONE_WAR_WIN_AID;
}

bool RankingLine::isOwn() const
{
    // Ids of alliances and of lords are compared each with their own kind, since the same number
    // could occur in both.
    return entry.id() == (isAlliance() ? allianceBaseMgr().GetAllianceID() : playerMgr().GetPlayerid());
}

bool RankingLine::hasTeam() const
{
    return kind == RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross || kind == RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross;
}

std::string RankingLine::lordsName() const
{
    return firstNames::read(entry.name());
}

std::string RankingLine::picture() const
{
    switch (kind) {
    case RankingListType::RL_SOLO_EVENT:
    case RankingListType::RL_ALLIANCE_EVENT:
    case RankingListType::RL_AllianceMemberEvent:
    case RankingListType::RL_AchievementPoint:
    case RankingListType::RL_AchievementPoint_Cross: return "sign_star";
    case RankingListType::RL_DiamondRank: return std::to_string(DiamondType::One_Diamond);
    case RankingListType::RL_Mvip_Rank: return "342";
    case RankingListType::PL_THRONE_WAR_HONOR: return "sign_crown";
    case RankingListType::RL_LuckyDraw_Count: return "sign_refresh";
    default: return "sign_swords";
    }
}

std::string RankingLine::score() const
{
    // The score of these two kinds is a fraction: 0.25 reads as 25%. It is rounded before it is
    // multiplied.
    if (kind == RankingListType::RL_RatioRank || kind == RankingListType::RL_RatioRank_PID)
        return functionCommon::numberText(100 * functionCommon::round(entry.score(), 2)) + "%";
    return functionCommon::convertkDecimalStyle(std::int64_t(entry.score()));
}

std::string RankingLine::about() const
{
    if (isAlliance())
        return textOf("rank_kingdom", {{"name", serverMgr().nameOfKingdom(entry.kingdom())}}) + "  " +
               AllianceLogic::memberCount(entry.allianceheadcount(), entry.alliancetechnologylv());
    const std::string alliance = entry.alliancename().empty() ? textOf("rank_no_alliance") : nameWithTag(entry.alliancetag(), entry.alliancename());
    return abroad().empty() ? alliance : abroad() + "  " + alliance;
}

std::string RankingLine::abroad() const
{
    // Kingdom 0 counts as home. An empty result means that no kingdom needs naming, which about()
    // and open() both build on.
    return entry.kingdom() == 0 || entry.kingdom() == playerMgr().GetKingdom() ? std::string{} : serverMgr().nameOfKingdom(entry.kingdom());
}

void RankingLine::open() const
{
    // A given choose replaces everything below, even for the kinds that otherwise open nothing and
    // for the player's own entry.
    if (choose)
        return choose(entry);
    // Has to come before the test for alliances: PL_THRONE_WAR_HONOR is an alliance ranking too
    // and would otherwise open an alliance page.
    if (kind == RankingListType::RL_LuckyDraw_Count || kind == RankingListType::RL_DiamondRank || kind == RankingListType::PL_THRONE_WAR_HONOR ||
        kind == RankingListType::RL_THRONE_WAR_KILLS_PID)
        return;
    if (isAlliance())
        return functionCommon::openFor(AllianceInfoWish{entry.id()});
    // The remainder is the player's number within his server. If playersOfServer were 1000, the id
    // 7042 would give 42, and that number is held against the range of the fighters.
    const std::int64_t number = entry.id() % people::playersOfServer;
    const bool isFighter = people::firstFighter <= number && number < people::firstLord;  // of the arena: nobody to speak to
    if (!isOwn() && !isFighter)
        openWindow<RankPlayerInfoWindow>(entry.id(), abroad());
}

void showHead(ItemIcon& icon, Image& badge, const RankingLine& line)
{
    // Icon and badge share the place, and exactly one of them is visible; both are set each time
    // because the nodes may have shown the other sort before.
    icon.setVisible(!line.isAlliance());
    badge.setVisible(line.isAlliance());
    if (line.isAlliance())
        badge.setPicture(AllianceLogic::badgePicture(line.entry.allheraldrytop()));
    else if (!line.entry.pveherodata().empty())  // the strongest
        icon.setIconByOid(line.entry.pveherodata(0).heroid());
    else {
        // Needed when the same icon is filled again: the hero is cleared first, and only then is
        // the portrait set.
        icon.setIconByOid(0);  // a hero has left his frame
        icon.setIconName(PlayerLT::GetIcon(line.entry.icon()));
    }
}

// The tap is bound once and reads line_ when it happens, so it opens whatever setData() stored
// last.
RankDetailCell::RankDetailCell() : Row("ranking_row")
{
    get<ItemIcon>("icon").closeTip();
    get("panel").onTap([this] { line_.open(); });
}

void RankDetailCell::setData(const RankingLine& line)
{
    line_ = line;
    // A ranking of 0 or less means no place, and a text stands in for the number.
    get<Label>("lab_rank")
        .setText(line.entry.ranking() > 0 ? functionCommon::convertkDecimalStyle(std::int64_t(line.entry.ranking())) : textOf("rank_null"));
    showHead(get<ItemIcon>("icon"), get<Image>("img_badge"), line);
    auto& lab_name = get<Label>("lab_name");
    lab_name.setText(line.isAlliance() ? nameWithTag(line.entry.alliancetag(), line.entry.alliancename()) : line.lordsName());
    applyStyle(lab_name, line.isOwn() ? "label.own" : "label");
    get<Label>("lab_about").setText(line.about());
    get("lab_about").setVisible(!line.hasTeam());
    get<Image>("img_score").setPicture(line.picture());
    // An entry can lack a score altogether, as the one that RankingView::own() puts together does;
    // the whole score node is then hidden, not shown as zero.
    get<Label>("lab_score").setText(line.score());
    get("score").setVisible(line.entry.has_score());

    Node& team = get("team");
    // Cells of the line shown before have to go even if the new one has no team. The team then
    // takes the room of lab_about, which is hidden for the same kinds.
    team.removeChildren();
    team.setVisible(line.hasTeam());
    if (line.hasTeam())
        for (const auto& hero : teamOf(line.entry))
            team.add<PveEquipCell>(PveEquipCell::Cell{.objectID = {hero.heroid(), 0}, .layer = hero.pvelayer(), .pveStar = hero.pvestar()}, heroSide)
                .setLvPanelVisible(false);
}

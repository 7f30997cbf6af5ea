/*
 * Shows rankings in two ways: a page with two tabs and a drop-down, and a page with one fixed
 * ranking. On the first, a tab picks one of two static lists, the list fills the drop-down, and
 * the chosen entry is an index into that same list, which gives the kind for the RankingView. The
 * second gets its kind from whoever opens it and has nothing to choose.
 */
#include "app/controllers/rank/RankController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/views/TabBar/TabBar.h"
#include "engine/layout/Layout.h"
#include "engine/widget/DropDown.h"

#include <string_view>
#include <vector>

namespace {

// The title is a text key, looked up whenever a tab is shown.
struct Kind {
    std::string_view title;
    int kind;  // RankingListType
};
// The order here is the order in the drop-down, and the position is all that links the two. On tab
// 0 entry 4 is RL_KillsRank_PID, while on tab 1 the kills are entry 1, RL_KillsRank. Every tab but
// 0 gets the alliances.
const std::vector<Kind>& kindsOf(int tab)
{
    static const std::vector<Kind> lords{
        {"rank_power", RankingListType::RL_PowerRank_PID},
        {"rank_own_server_power", RankingListType::RL_PowerRank_PID_Current},
        {"rank_zone_team_power", RankingListType::RL_PVEHero_ZoneTeamPowerRank_Cross},
        {"rank_arena_team_power", RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross},
        {"rank_kill", RankingListType::RL_KillsRank_PID},
        {"rank_destroy", RankingListType::RL_DestroyRank_PID},
        {"rank_attack", RankingListType::RL_AttackRank_PID},
        {"rank_win", RankingListType::RL_WinRank_PID},
        {"throne_rank_winrate", RankingListType::RL_THRONE_WAR_WIN_PID},
        {"rank_equip_power", RankingListType::RL_EquipmentPower_PID},
        {"rank_equip_power_all", RankingListType::RL_EquipmentPower_Cross},
        {"achieventment_rank", RankingListType::RL_AchievementPoint},
        {"rank_achievement_all", RankingListType::RL_AchievementPoint_Cross},
    };
    static const std::vector<Kind> alliances{
        {"rank_power", RankingListType::RL_PowerRank},
        {"rank_kill", RankingListType::RL_KillsRank},
        {"rank_destroy", RankingListType::RL_DestroyRank},
        {"rank_attack", RankingListType::RL_AttackRank},
        {"rank_win", RankingListType::RL_WinRank},
        {"throne_rank_winrate", RankingListType::RL_THRONE_WAR_WIN_AID},
        {"rank_honor", RankingListType::PL_THRONE_WAR_HONOR},
    };
    return tab == 0 ? lords : alliances;
}

// RankDetailLayer can't be made without a Param, so its entry brings its own maker: opened by
// name, it shows the arena team ranking.
const ListedScreens rank{[](ScreenList& list) {
    list.add<RankController>("RankController");
    list.add<RankDetailLayer>("RankDetailLayer", [] {
        return std::make_unique<RankDetailLayer>(
            RankDetailLayer::Param{RankingListType::RL_PVEHero_ArenaTeamPowerRank_Cross, textOf("rank_arena_team_power")});
    });
}};

}

RankController::RankController()
{
    title = textOf("rank_title");
    ranking_ = &add<RankingView>();
    ranking_->setPlacement({.left = 0, .right = 0, .top = 172, .bottom = 0});
    addChild(loadLayout("ranking_menu"));
    // The node is found in the layout added just before. Until this line drop_kind is null, and
    // viewDidLoad and showTab rely on it.
    bindNodes(*this, {{"drop_kind", drop_kind}});
    tabs_ = &add<TabBarTwoBtnLayer>();
}

void RankController::viewDidLoad()
{
    keep(drop_kind->changed().connect([this](int entry) { showKind(entry); }));
    // Tags count from 1 and tabs from 0: tag 1 becomes tab 0, the lords, and tag 2 becomes tab 1.
    tabs_->setTitle({textOf("rank_title_person"), textOf("rank_title_alliance")}, [this](int tag) { showTab(tag - 1); });
    showTab(0);
}

void RankController::showTab(int tab)
{
    // Must be set before an entry is chosen: showKind reads it, and with the old tab it would look
    // the entry up in the wrong list.
    tab_ = tab;
    std::vector<std::string> titles;
    for (const Kind& kind : kindsOf(tab))
        titles.push_back(textOf(kind.title));
    drop_kind->setEntries(std::move(titles));
    drop_kind->choose(0);
    // Called directly, so the ranking changes with the tab whether or not choose reports a change.
    showKind(0);
}

void RankController::showKind(int entry)
{
    // An entry outside the list throws at at(). A negative one does too, since the cast makes it a
    // huge number.
    ranking_->show(kindsOf(tab_).at(std::size_t(entry)).kind);
}

RankDetailLayer::RankDetailLayer(const Param& param)
{
    title = param.title;
    auto& ranking = add<RankingView>();
    // With no tabs or menu above it, the ranking begins right below the title bar.
    ranking.setPlacement({.left = 0, .right = 0, .top = titleBarHeight, .bottom = 0});
    ranking.show(param.rType, param.activity, param.choose);
}

#include "app/controllers/arena/ArenaMoreInfo.h"

#include "app/config/Text.h"
#include "app/config/vip/VIPLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens windows{[](ScreenList& list) { list.add<ArenaMoreInfo>("ArenaMoreInfo"); }};

ArenaMgr& arena()
{
    return gModuleMgr.sharedMgr<ArenaMgr>();
}

}

ArenaMoreInfo::ArenaMoreInfo() : WindowBase(textOf("arena_moreInfo"))
{
    Node& layout = addToWindow(loadLayout("arena_moreInfo"));
    fitTo(layout.height());
    const std::string free = textOf("arena_more_info_tip_5", {{"count", VIPLT::GetArenaBaseDataByVip(0, false).FreeChallengeCount}});
    layout.get<Label>("lab_rules").setText(textOf("arena_more_info_tip_3") + "\n" + textOf("arena_more_info_tip_4") + "\n" + free + "\n" +
                                           textOf("arena_more_info_tip_6") + "\n" + textOf("arena_more_info_tip_7"));
    if (const auto* const list = arena().rewards())
        for (const auto& reward : list->rankreward()) {
            Node& row = layout.get("column_rewards").addChild(loadLayout("arena_reward_row"));
            const auto& range = reward.mrangepb();
            row.get<Label>("lab_rank").setText(
                textOf(range.min() == range.max() ? "arena_rank_one" : "arena_rank_reward", {{"min", range.min()}, {"max", range.max()}}));
            row.get<RewardLine>("rewards").show(gainsOf(reward.reward()));
        }
    else
        arena().ReqArenaRewardList();
    keep(scheduler().every(std::chrono::seconds{1}, [this] { refresh(); }));
    refresh();
}

void ArenaMoreInfo::refresh()
{
    const auto* const own = arena().ownEntry();
    get<Label>("lab_own").setText(textOf("arena_cur_rank", {{"rank", arena().getCurrentRank()}}) + "    " + textOf("arena_more_info_tip_2") +
                                  std::to_string(own ? own->hisrank() : 0));
    get<Label>("lab_next").setText(textOf("arena_next_prize", {{"time", functionCommon::getTimeStringBySeconds(arena().getArenaChallengeRewardTime())}}));
}

/*
 * Shows the arena's rules, the rewards by rank, the player's own reward and the time left until
 * the next one. The constructor fills in the fixed text, asks for the rewards if they are not
 * there yet and then calls refresh every second. That tick drives everything else: it moves the
 * countdown, picks up rewards that arrive late and follows changes of rank, so the window needs no
 * listener for events.
 */
#include "app/controllers/arena/ArenaMoreInfo.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using functionCommon::convertkDecimalStyle;

namespace {

const ListedScreens arenaMoreInfo{[](ScreenList& list) { list.add<ArenaMoreInfo>("ArenaMoreInfo"); }};

}

ArenaMoreInfo::ArenaMoreInfo() : WindowBase(textOf("arena_moreInfo"))
{
    setSpeaker(WhoSpeaks::officer);
    Node& layout = addToWindow(loadLayout("arena_moreInfo"));
    fitTo(layout.height());
    const std::string free = textOf("arena_more_info_tip_5", {{"count", ArenaMgr::rules().FreeChallengeCount}});
    layout.get<Label>("lab_rules")
        .setText(textOf("arena_more_info_tip_3") + "\n" + textOf("arena_more_info_tip_4") + "\n" + free + "\n" + textOf("arena_more_info_tip_6") +
                 "\n" + textOf("arena_more_info_tip_7") + "\n" + textOf("arena_hero_die"));
    if (!arenaMgr().rewards())
        arenaMgr().ReqArenaRewardList();
    keep(scheduler().every(std::chrono::seconds{1}, [this] { refresh(); }));
    refresh();
}

// Needs rewards() to be non-null and the column to be empty, as it reads the list unchecked and
// only appends rows. refresh tests both before the call.
void ArenaMoreInfo::showRewards()
{
    const auto& list = arenaMgr().rewards()->rankreward();
    for (const auto& reward : list) {
        Node& row = get("column_rewards").addChild(loadLayout("arena_reward_row"));
        const auto& range = reward.mrangepb();
        // A range of a single rank, such as 1 to 1, is worded as one rank instead of a span.
        row.get<Label>("lab_rank")
            .setText(textOf(range.min() == range.max() ? "arena_rank_one" : "arena_rank_reward",
                            {{"min", convertkDecimalStyle(range.min())}, {"max", convertkDecimalStyle(range.max())}}));
        row.get<RewardLine>("rewards").show(gainsOf(reward.reward()));
    }
}

// What he gets tonight, if he keeps his place.
void ArenaMoreInfo::refresh()
{
    // This runs every second, and without the test for an empty column the rows would be added
    // again each time.
    if (arenaMgr().rewards() && get("column_rewards").children().empty())
        showRewards();
    const int rank = arenaMgr().getCurrentRank();
    const std::string shownRank = convertkDecimalStyle(rank);
    std::int64_t last = 0;
    const tutorial::ArenaRankReward* own = nullptr;
    if (const auto* const list = arenaMgr().rewards())
        for (const auto& reward : list->rankreward()) {
            // The search goes on after a match because last needs the end of all ranges. With
            // ranges 1 to 10 and 11 to 50, rank 30 finds the second one, while rank 80 finds none
            // and is told that rewards reach down to 50.
            last = std::max<std::int64_t>(last, reward.mrangepb().max());
            // Both ends belong to the range, and the first match is kept if ranges overlap.
            if (!own && reward.mrangepb().min() <= rank && rank <= reward.mrangepb().max())
                own = &reward;
        }
    constexpr int named = 10;  // the first ones each have a reward of their own
    auto& lab_own = get<Label>("lab_own");
    if (!own)
        lab_own.setText(textOf("arena_more_info_tip_11", {{"curRank", shownRank}, {"rank", convertkDecimalStyle(last)}}));
    else if (rank > named)
        lab_own.setText(textOf("arena_more_info_tip_1", {{"curRank", shownRank},
                                                         {"rank1", convertkDecimalStyle(own->mrangepb().min())},
                                                         {"rank2", convertkDecimalStyle(own->mrangepb().max())}}));
    else
        lab_own.setText(textOf("arena_more_info_tip_12", {{"curRank", shownRank}, {"rank1", shownRank}}));
    auto& reward_own = get<RewardLine>("reward_own");
    reward_own.setVisible(own != nullptr);
    if (own)
        reward_own.show(gainsOf(own->reward()));

    const auto* const entry = arenaMgr().ownEntry();
    get<Label>("lab_best").setText(entry ? textOf("arena_more_info_tip_2", {{"rank", convertkDecimalStyle(entry->hisrank())}}) : "");
    const std::int64_t left = arenaMgr().getArenaChallengeRewardTime();
    get<Label>("lab_next").setText(textOf("arena_next_prize", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    // At 0 the ladder is asked for once, not at every tick: the first 0 sends the request and sets
    // the flag, further zeros send nothing, and a new time above 0 clears it for the next round.
    if (left == 0 && !isLadderAsked_)
        arenaMgr().ReqArenaChallengeListMgr();  // it tells when the next ones come
    isLadderAsked_ = left == 0;
}

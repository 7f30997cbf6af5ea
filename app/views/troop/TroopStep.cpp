/*
 * Works out what the player's next step with a kind of troops takes, and shows the pieces for it.
 * TroopStep::of() first settles what is needed, then what is owned, and only then whether the step
 * is ready; showPieces() draws that result on a window that has the two widgets.
 */
#include "app/views/troop/TroopStep.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

TroopStep TroopStep::of(int troop)
{
    const auto& barracks = barracksMgr();
    const int top = TroopLT::GetTroopTopLevel(troop).value_or(1);
    // A locked kind counts as level 0, so the step asked for is level 1. At the top, say 10 of 10,
    // the condition of level 10 is read again, and isTop keeps isReady false.
    const int lv = barracks.CheckTroopLock(troop) ? barracks.getTroopLv(troop) : 0;
    TroopStep step{.isTop = lv >= top};
    const PairList* const cond = TroopLT::GetUnlockCond(troop, std::min(lv + 1, top));
    if (!cond || cond->empty())
        return step;
    step.object = cond->front().key;
    step.needed = std::int64_t(cond->front().value);
    const int cate = ItemLibClassify::GetCateIDOID(step.object);
    // Only the first condition is looked at, and an open kind keeps Needs::Pieces whatever that
    // condition is.
    if (lv == 0 && cate != objectCateID::ARMY_PIECE)
        step.needs = cate == objectCateID::BUILDING ? Needs::Building : Needs::Technology;
    if (step.needs == Needs::Pieces)
        step.owned = playerMgr().GetGoodsCount(step.object);
    step.isReady = step.needs == Needs::Pieces && !step.isTop && step.owned >= step.needed;
    return step;
}

void showPieces(Node& window, const TroopStep& step)
{
    window.get<ItemIcon>("icon_piece").setIconByOid(step.needs == TroopStep::Needs::Pieces ? step.object : 0);
    auto& bar = window.get<ProgressBar>("loardingBar_piece");
    // 30 of 40 fills 75 percent, 50 of 40 stops at 100, and a step that needs nothing is full.
    bar.setPercent(step.needed > 0 ? std::min(100.0, 100.0 * double(step.owned) / double(step.needed)) : 100);
    bar.setText(std::to_string(step.owned) + " / " + std::to_string(step.needed));
}

#include "app/views/troop/TroopStep.h"

#include "app/config/troop/TroopLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/troop/BarracksMgr.h"

#include <algorithm>

TroopStep TroopStep::of(int troop)
{
    const auto& barracks = barracksMgr();
    const int top = TroopLT::GetTroopTopLevel(troop).value_or(1);
    const int lv = barracks.CheckTroopLock(troop) ? barracks.getTroopLv(troop) : 0;
    TroopStep step{.isTop = lv >= top};
    const PairList* const cond = TroopLT::GetUnlockCond(troop, std::min(lv + 1, top));
    if (!cond || cond->empty())
        return step;
    step.object = cond->front().key;
    step.needed = std::int64_t(cond->front().value);
    const int cate = ItemLibClassify::GetCateIDOID(step.object);
    if (lv == 0 && cate != objectCateID::ARMY_PIECE)
        step.needs = cate == objectCateID::BUILDING ? Needs::Building : Needs::Technology;
    if (step.needs == Needs::Pieces)
        step.owned = playerMgr().GetGoodsCount(step.object);
    step.isReady = step.needs == Needs::Pieces && !step.isTop && step.owned >= step.needed;
    return step;
}

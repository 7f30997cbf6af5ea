/*
 * Keeps the chest data as it last came and answers from it what lies in which place, what is ready
 * and how many there are. After each accepted answer refresh sets a timer for the nearest
 * countdown, tells the listeners and renews the main screen's count. When that timer ends, the
 * data is asked for again, which keeps the circle going. Until the first data the places are empty
 * and the counts 0.
 */
#include "app/models/chest/ChestsMgr.h"

#include "app/config/chest/ChestsLT.h"
#include "app/constant/globalcmd.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"

#include <algorithm>

namespace {

const ModuleMgr::StartsWithGame<ChestsMgr> starts;
const StartRequest first{StartStep::Chests, [] { chestsMgr().ReqChestsData(); }};
// The main screen's button for all rewards counts them, too.
const MainNews::Count chestsToOpen{MainPart::Rewards, [] { return chestsMgr().getDropChestListnum(); }};

}

ChestsMgr::ChestsMgr(Svrconn& svrconn)
    : chests_(svrconn, CMD_CHEST_MODULE, CTS_REQUEST_CHEST_DATA), coming_(chests_.came().connect([this](bool isRefused) {
          if (!isRefused)
              refresh();
      }))
{}

void ChestsMgr::refresh()
{
    std::int64_t nearest = 0;
    // Looks for the smallest positive countdown; 0 in `nearest` means none yet. Values of 0 or
    // less don't run and are passed over: 300, -1 and 120 give 120.
    const auto consider = [&nearest](std::int64_t seconds) {
        if (seconds > 0 && (nearest == 0 || seconds < nearest))
            nearest = seconds;
    };
    consider(chests_->freecountdown());
    consider(chests_->coolingcountdown());
    for (const auto& slot : chests_->dropchestlist()) {
        consider(slot.slotcountdown());
        // The countdown of a chest that isn't activated stands still, so it must not set the
        // timer.
        if (slot.isactivate())
            consider(slot.countdown());
    }
    for (const auto& chest : chests_->tempchestlist())
        consider(chest.countdown());
    // next_ holds one timer, which the newer data replaces. With nothing running it becomes empty,
    // and no further request is planned.
    next_ = nearest ? engine::scheduler().after(std::chrono::seconds{nearest}, [this] { ReqChestsData(); }) : engine::Listener{};
    dispatchModuleEvent({});
    mainNews().refresh(MainPart::Rewards);
}

void ChestsMgr::ReqOpenChests(int type, int index)
{
    tutorial::ChestOperatePB wish;
    wish.set_type(type);
    wish.set_infonum(index);
    CmdPB::ask<tutorial::ChestOperatePB>(CMD_CHEST_MODULE, CTS_CHEST_OPREATE, wish);
}

void ChestsMgr::ReqUnlockChests(int index, int)
{
    tutorial::ChestSlotUnlock wish;
    wish.set_index(index);
    wish.set_number(1);
    CmdPB::ask<tutorial::ChestSlotUnlock>(CMD_CHEST_MODULE, CTS_CHEST_UNLOCK_SLOT, wish, [this](const tutorial::ChestSlotUnlock& reply) {
        // The server counts places from 0, the event's name from 1: index 0 is reported as
        // "Unlock_Chest_Slot_1".
        dataAnalysisMgr().onEvent("Unlock_Chest_Slot_" + std::to_string(reply.index() + 1));
        ReqChestsData();
    });
}

ChestsMgr::Place ChestsMgr::place(int number) const
{
    // Numbers start at 1. Without data, or beyond the last slot, the Place has chest 0, so callers
    // may loop over a fixed number of places.
    if (!chests_ || number > chests_->dropchestlist_size())
        return {};
    const auto& slot = chests_->dropchestlist(number - 1);
    // An activated chest gets the time that is still left now, a waiting one its full, unmoved
    // time. A slotcountdown of 0 or less is handed on as it is, since -1 has a meaning of its own
    // in Place.
    return {.chest = slot.chestid(),
            .left = slot.isactivate() ? chests_.left(slot.countdown()) : slot.countdown(),
            .isOpening = slot.isactivate(),
            .isUnlocked = slot.isunlock(),
            .placeLeft = slot.slotcountdown() > 0 ? chests_.left(slot.slotcountdown()) : slot.slotcountdown()};
}

ChestsMgr::Place ChestsMgr::tempPlace(int number) const
{
    if (!chests_ || number > chests_->tempchestlist_size())
        return {};
    const auto& waiting = chests_->tempchestlist(number - 1);
    return {.chest = waiting.chestid(), .left = chests_.left(waiting.countdown())};
}

int ChestsMgr::tempCount() const
{
    int count = 0;
    for (int number = 1; number <= ChestLogic::tempPlaces; ++number)
        count += tempPlace(number).chest != 0;
    return count;
}

bool ChestsMgr::BoxisActivate() const
{
    for (int number = 1; number <= ChestLogic::places; ++number)
        if (const Place there = place(number); there.isOpening && there.left > 0)
            return true;
    return false;
}

int ChestsMgr::pointsNeeded()
{
    // A castle level of 0 is treated as level 1.
    return ChestsLT::GetIntegral(std::max(cityMgr().GetBuildCastleLv(), 1));
}

int ChestsMgr::GetCanOpenBoxCount() const
{
    int count = 0;
    for (int number = 1; number <= ChestLogic::places; ++number)
        count += place(number).chest != 0;
    return count;
}

int ChestsMgr::getDropChestListnum() const
{
    const bool isFreeReady = getfreeChestSelected() != 0 && getFreeCountDown() == 0;
    // Adds one each for the free chest and the points chest: three held chests and a ready free
    // one make 4. The test of chests_ is needed because getIntegralChest gives 0 without data,
    // which would already reach a pointsNeeded of 0.
    return GetCanOpenBoxCount() + int{isFreeReady} + int{chests_ && getIntegralChest() >= pointsNeeded()};
}

ChestsMgr& chestsMgr()
{
    return gModuleMgr.sharedMgr<ChestsMgr>();
}

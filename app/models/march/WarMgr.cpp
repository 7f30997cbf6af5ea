/*
 * Keeps the rallies that the own alliance has called and those that come for its members, with
 * their countdowns, and a separate list of the members' cities. A reply with rallies is first
 * compared with the stored lists to find news worth a push message, and only then replaces them,
 * restarts the timers and tells the listeners. A change of alliance empties everything but the
 * times of past warnings and asks again.
 */
#include "app/models/march/WarMgr.h"

#include "app/component/Screens.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/globalcmd.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/push/PushLogic.h"
#include "engine/base/Scheduler.h"
#include "proto/AllianceHelp.pb.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr auto pauseOfWarnings = 10min;  // who calls and calls off all day frightens nobody

const StartRequest startWars{StartStep::AllianceWars, [] { warMgr().AllianceDeclareBattleData(); }};
const MainNews::Count waiting{
    MainPart::Alliance, [] { return static_cast<int>(warMgr().GetDeclareList().size() + warMgr().GetBeDeclareList().size()); }};

}

WarMgr::WarMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_ALLIANCE_MODULE, answerOf(CTS_ALLIANCE_DECLARE_BATTLE_DATA), this, &WarMgr::takeWars},
    });
    moving_ = gViewEvent.addEventListener<event_own_alliance>([this](const event_own_alliance& own) {
        // Clearing also resets hasCome_, so rallies already running in the new alliance aren't
        // announced as news.
        Refresh();
        dispatchModuleEvent({WarEvent::Part::Wars});
        if (own.aid != 0)
            AllianceDeclareBattleData();
    });
}

void WarMgr::Refresh()
{
    declareList_.clear();
    beDeclareList_.clear();
    decTimeList_.clear();
    cityList_.clear();
    hasCome_ = false;
}

void WarMgr::AllianceDeclareBattleData()
{
    tutorial::DeclareBattleListDB request;
    request.set_aid(ownAlliance::id());
    CmdPB::ask(CMD_ALLIANCE_MODULE, CTS_ALLIANCE_DECLARE_BATTLE_DATA, request);
}

void WarMgr::takeWars(const std::shared_ptr<tutorial::DeclareBattleListDB>& reply)
{
    if (!ErrHandle::hasWorked(reply->err()))
        return;
    // An own rally is never news to the player. The check needs the old declareList_ and the
    // untouched reply, so it has to run before taken() moves the entries out. One reply gives at
    // most one such message, for the first new rally.
    const auto isNew = [this](const auto& war) { return war.atkdata().playerid() != playerMgr().GetPlayerid() && !find(war.declareid()); };
    const auto call = std::ranges::find_if(reply->declarelist(), isNew);
    if (hasCome_ && call != reply->declarelist().end())
        PushLogic::tell(PushType::PushAllyRally, "push_allyRally", "PalaceOfWarController", call->atkdata().playerid());
    // This too compares with the old beDeclareList_ and reads the reply, so it must stay above the
    // lines that replace them.
    tellOfThreats(*reply);
    // Both calls of taken() add their timers to this one list. Cleared any later, it would lose
    // countdowns that have just been started.
    decTimeList_.clear();
    declareList_ = taken(*reply->mutable_declarelist());
    beDeclareList_ = taken(*reply->mutable_bedeclarelist());
    hasCome_ = true;
    mainNews().refresh(MainPart::Alliance);
    dispatchModuleEvent({WarEvent::Part::Wars});
}

// Friends could send men. Who is to be attacked himself has a letter.
void WarMgr::tellOfThreats(const tutorial::DeclareBattleListDB& wars)
{
    for (const auto& war : wars.bedeclarelist()) {
        const std::int64_t defender = war.defdata().playerid();
        if (!hasCome_ || defender == playerMgr().GetPlayerid() || std::ranges::count(beDeclareList_, war.declareid(), &War::declareID) > 0)
            continue;
        const auto now = engine::scheduler().now();
        const auto [last, isFirst] = warnedOf_.try_emplace(war.atkdata().playerid(), now);
        // The time is renewed even when no message goes out, so the pause counts from the caller's
        // latest new rally, not from the last message. Rallies at minutes 0, 6 and 12 give one
        // message, as each gap is only 6; after 0, 6 and 17 the third is told too, since 11 is
        // more than 10.
        if (isFirst || now - std::exchange(last->second, now) > pauseOfWarnings)
            PushLogic::tell(PushType::PushAllyRally, "push_allyThreatened", "PalaceOfWarController_defence", defender);
    }
}

std::vector<WarMgr::War> WarMgr::taken(google::protobuf::RepeatedPtrField<tutorial::DeclareBattleDataPB>& list)
{
    std::vector<War> wars;
    for (auto& entry : list) {
        // The entry is moved out of the reply into shared data. The countdowns share its
        // ownership, so they stay valid when the vector grows or is moved.
        War& war = wars.emplace_back(War{std::make_shared<tutorial::DeclareBattleDataPB>(std::move(entry))});
        countDown(war.timeInfo());
        for (int i = 0; i < war.data->armylist_size(); ++i) {
            countDown(war.wayOf(i));
            war.curTroopCount += war.data->armylist(i).troopcount();
        }
    }
    return wars;
}

void WarMgr::countDown(TimeInfoPtr timeInfo)
{
    // A march or rally whose time isn't running gets no timer, so decTimeList_ can't be matched to
    // the wars by index.
    if (!isRunning(timeInfo))
        return;
    decTimeList_.push_back(std::make_unique<TimerItem>());
    decTimeList_.back()->start(std::move(timeInfo));
}

const WarMgr::War* WarMgr::find(std::int64_t declareID) const
{
    // Only rallies called by the alliance are searched, so the id of one against a member gives
    // null. The pointer is good until the next reply or Refresh.
    const auto war = std::ranges::find(declareList_, declareID, &War::declareID);
    return war == declareList_.end() ? nullptr : &*war;
}

bool WarMgr::isTarget(std::int64_t player) const
{
    return std::ranges::any_of(beDeclareList_, [&](const War& war) { return war.data->defdata().playerid() == player; });
}

// Each further place costs five times as many seals as the one before.
int WarMgr::GetOpenHelpSlotItemCount(int slots)
{
    // At BaseHelpSlot the price is 1, two places above it 25. Below it the power is a fraction,
    // which the cast cuts to 0.
    return static_cast<int>(std::pow(5, slots - WholeDefine::BaseHelpSlot));
}

void WarMgr::OpenHelpSlot()
{
    screens().startWaiting();
    CmdPB::ask<tutorial::OpenAllianceHelpPB>(CMD_ALLIANCE_MEMBER_MODULE, CTS_OPEN_ALLIANCE_HELP);
}

void WarMgr::AllianceSupportList()
{
    const auto take = [this](const tutorial::AllianceSupportListPB& reply) {
        cityList_.clear();
        for (const auto& entry : reply.list())
            cityList_.push_back({entry.playerid(), toObjectId(entry.city())});
        dispatchModuleEvent({WarEvent::Part::Cities});
    };
    CmdPB::ask<tutorial::AllianceSupportListPB>(CMD_ALLIANCE_MODULE, CTS_GET_ALLIANCE_SUPPORT_LIST, take);
}

std::string targetName(const tutorial::DeclareBattleSidePB& target)
{
    // Anything but a city is named by its block id. A city goes by its lord, and while his data
    // isn't found, his id in digits stands in for the name.
    if (target.blockcate() != MapBlockCate::Block_City)
        return DescriptionLT::GetName(target.blockid());
    const auto lord = otherMgr().GetPlayerData(target.playerid());
    if (!lord.found)
        return std::to_string(target.playerid());
    return nameWithTag(lord.player->alliancetay(), functionCommon::KillSign(lord.player->playername()));
}

WarMgr& warMgr()
{
    return gModuleMgr.sharedMgr<WarMgr>();
}

/*
 * Wraps the host's record of one tile, runs its countdowns and picks the player's own armies out
 * of it. The constructor starts the timers on time infos inside the record, so whoever holds a
 * pointer to one of them sees it count down. The list methods hand out pointers into that same
 * record, and the ArmyOnMap methods turn them into entries with head counts from armyMgr(). Armies
 * that stand or gather have no march in the record, so one is made up for them.
 */
#include "app/models/world/BlockData.h"

#include "app/constant/ObjectId.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"

#include <algorithm>

namespace {

bool isOwn(const tutorial::ArmyOwnerPB& army)
{
    return army.playerid() == playerMgr().GetPlayerid();
}

// Alliance battles are left out on purpose: getArmyList enters them through their rallies, and
// listing them here would show such an army twice.
bool isInArmyList(const MarchPtr& march)
{
    switch (march->cate()) {
    case BattleQueue_Cate::BattleQueue_Battle:
    case BattleQueue_Cate::BattleQueue_Help:
    case BattleQueue_Cate::BattleQueue_BackCity:
    case BattleQueue_Cate::BattleQueue_AllianceHelp:
    case BattleQueue_Cate::BattleQueue_Business:
    case BattleQueue_Cate::BattleQueue_HelpBack: return isOwn(march->armyinfo());
    default: return false;
    }
}

std::int64_t peopleIn(const tutorial::ArmyOwnerPB& army)
{
    return armyMgr().GetArmyTroopCount(army.armyid());
}

ArmyOnMap entryOf(const MarchPtr& march)
{
    return {.march = march, .timeInfo = timeOf(march), .peopleCount = peopleIn(march->armyinfo())};
}

ArmyOnMap standing(int cate, const tutorial::ArmyOwnerPB& army, const tutorial::MapPointPB& place)
{
    // This march is built fresh and holds copies of army and place, so it isn't tied to the tile's
    // record. The time info stays empty until a caller such as GetGatherResourceData fills it in.
    const auto march = std::make_shared<tutorial::BattleQueuePB>();
    march->set_cate(cate);
    *march->mutable_armyinfo() = army;
    *march->mutable_target() = place;
    return {.march = march, .timeInfo = {}, .peopleCount = peopleIn(army)};
}

}

TimeInfoPtr timeOf(const MarchPtr& march)
{
    // The pointer leads to the time info but shares ownership of the march, which therefore lives
    // as long as somebody watches its time.
    return {march, march->mutable_timeinfo()};
}

BlockData::BlockData(std::shared_ptr<tutorial::BlockDataPB> entry) : data_(std::move(entry))
{
    // An idle tile that no march leaves or heads for starts no timers.
    if (isIdle() && data_->atklist().empty() && data_->battlelist().empty())
        return;
    // Asking for the mutable part creates an empty one if there was none; its player id is then 0
    // and the block is skipped.
    if (auto& gathering = *data_->mutable_gatherdata(); gathering.armyinfo().playerid() > 0) {
        gathering.mutable_timeinfo()->set_resource(gathering.resource());
        // The rate is the whole amount spread over the interval: 1800 in 3600 seconds is 0.5 a
        // second. At least one second is taken, so an interval of 0 can't divide by zero.
        const double seconds = std::max<double>(1, static_cast<double>(gathering.timeinfo().interval()));
        timer_.push_back(std::make_unique<TimerItem>());
        timer_.back()->start(TimeInfoPtr{data_, gathering.mutable_timeinfo()}, static_cast<double>(gathering.maxgather()) / seconds);
    }
    for (const auto& marches : {GetArriveArmyList(), GetOutArmyList(), GetDeclareList(), GetBeDeclareList()})
        for (const MarchPtr& march : marches)
            countDown(timeOf(march));
    countDown({data_, data_->mutable_timeinfo()});
    // Asked first, because the mutable calls below would otherwise add throne data to a tile that
    // has none.
    if (data_->has_thronedata()) {
        countDown({data_, data_->mutable_thronedata()->mutable_wartimeinfo()});
        countDown({data_, data_->mutable_thronedata()->mutable_addhonortimeinfo()});
    }
}

void BlockData::countDown(TimeInfoPtr timeInfo)
{
    // Times that aren't running get no timer, so callers may pass any time info of the record
    // without looking at it first.
    if (!isRunning(timeInfo))
        return;
    timer_.push_back(std::make_unique<TimerItem>());
    timer_.back()->start(std::move(timeInfo));
}

void BlockData::StopAllTimer()
{
    // The timers let go of their times but stay in the list until the tile itself goes.
    for (const auto& timer : timer_)
        timer->removeTime();
}

template <class List>
std::vector<MarchPtr> BlockData::shared(List* marches) const
{
    std::vector<MarchPtr> all;
    // The reference is essential: the pointer must lead to the entry in the record, not to a copy
    // that ends with the loop step. Each pointer also shares ownership of the whole record, so a
    // march stays valid after its BlockData is gone.
    for (auto& march : *marches)
        all.emplace_back(data_, &march);
    return all;
}

std::vector<int> BlockData::GetMonsterReward() const
{
    std::vector<int> rewards;
    for (const auto& reward : data_->reward())
        rewards.push_back(static_cast<int>(reward.key()));
    return rewards;
}

bool BlockData::isThroneSite() const
{
    return GetBlockCate() == MapBlockCate::Block_Throne || GetBlockCate() == MapBlockCate::Block_ThroneBarracks;
}

PlayerRecordPtr BlockData::GetBlongPlayer() const
{
    return ownerID() > 0 ? otherMgr().GetPlayerData(ownerID()).player : nullptr;
}

CityRecordPtr BlockData::GetCityData() const
{
    const ObjectId city = toObjectId(data_->cityid());
    return city ? otherMgr().GetCityData(ownerID(), city) : nullptr;
}

std::int64_t BlockData::GetAllianceID() const
{
    const PlayerRecordPtr owner = GetBlongPlayer();
    return owner ? owner->aid() : 0;
}

bool BlockData::CheckProtection() const
{
    // Only a city can be protected; for other tiles the city record isn't even looked up.
    const CityRecordPtr city = GetBlockCate() == MapBlockCate::Block_City ? GetCityData() : nullptr;
    return city && city->warfree() > 0;
}

std::vector<MarchPtr> BlockData::GetOutArmyList() const
{
    return shared(data_->mutable_battlelist());
}
std::vector<MarchPtr> BlockData::GetArriveArmyList() const
{
    return shared(data_->mutable_atklist());
}
std::vector<MarchPtr> BlockData::GetDeclareList() const
{
    return shared(data_->mutable_declarelist());
}
std::vector<MarchPtr> BlockData::GetBeDeclareList() const
{
    return shared(data_->mutable_bedeclarelist());
}

std::vector<MarchPtr> BlockData::GetBattleQueue(bool declare) const
{
    std::vector<MarchPtr> own;
    for (const auto& marches : {GetOutArmyList(), GetArriveArmyList()})
        std::ranges::copy_if(marches, std::back_inserter(own), [](const MarchPtr& march) { return isOwn(march->armyinfo()); });
    // Rallies count only when asked for, and only while their time is still running.
    if (declare)
        std::ranges::copy_if(GetDeclareList(), std::back_inserter(own), [](const MarchPtr& rally) {
            return isOwn(rally->armyinfo()) && rally->timeinfo().remaining() > 0;
        });
    return own;
}

std::vector<MarchPtr> BlockData::GetThroneBattleQueue() const
{
    std::vector<MarchPtr> own = GetOutArmyList();
    std::erase_if(own, [](const MarchPtr& march) { return !isOwn(march->armyinfo()); });
    return own;
}

std::vector<ArmyOnMap> BlockData::getThroneArmyList() const
{
    std::vector<ArmyOnMap> armies;
    for (const MarchPtr& march : GetOutArmyList())
        if (isInArmyList(march))
            armies.push_back(entryOf(march));
    return armies;
}

std::vector<ArmyOnMap> BlockData::getArmyList() const
{
    std::vector<ArmyOnMap> armies = getThroneArmyList();
    for (const MarchPtr& march : GetArriveArmyList())
        if (isInArmyList(march))
            armies.push_back(entryOf(march));
    // One copy of the list serves the whole loop, and `march` below is an iterator into it, so it
    // has to outlive each step.
    const auto leaving = GetOutArmyList();
    for (const MarchPtr& rally : GetDeclareList()) {
        if (!isOwn(rally->armyinfo()))
            continue;
        ArmyOnMap entry = entryOf(rally);
        // Once it has set out, what counts is how far it still has to go.
        const auto march = std::ranges::find_if(leaving, [&](const MarchPtr& each) {
            // The shared declare id ties a rally to the march that came out of it. The kind is
            // compared as well, so that another march with the same id isn't taken for it.
            return each->cate() == BattleQueue_Cate::BattleQueue_AllianceBattle && each->declareid() == rally->declareid();
        });
        // Both are needed: the rally has begun its battle and its march is in this tile's list. If
        // either is missing, the entry keeps the rally's own time.
        if (rally->declarddata().beginbattle() && march != leaving.end())
            entry.timeInfo = timeOf(*march);
        armies.push_back(std::move(entry));
    }
    return armies;
}

ArmyOnMap BlockData::GetGatherResourceData() const
{
    auto* const gathering = data_->mutable_gatherdata();
    ArmyOnMap army = standing(BattleQueue_Cate::BattleQueue_GatherResource, gathering->armyinfo(), gathering->resourcepoint());
    // This is the same time info that the constructor's timer advances, so the entry counts along
    // with the tile. The pointers share ownership of the record and keep it alive.
    army.timeInfo = {data_, gathering->mutable_timeinfo()};
    army.gathering = {data_, gathering};
    army.lastResource = data_->lastresource();
    return army;
}

ArmyOnMap BlockData::BeStationedData() const
{
    return standing(BattleQueue_Cate::BattleQueue_BeStationed, data_->armyinfo(), GetPoint());
}

std::vector<ArmyOnMap> BlockData::GetThroneData() const
{
    std::vector<ArmyOnMap> armies;
    for (const auto& army : data_->thronedata().thronearmydata())
        if (isOwn(army)) {
            // Several of the player's armies may stand on one site; each gets its own entry,
            // marked with the site's id.
            armies.push_back(standing(BattleQueue_Cate::BattleQueue_BeStationed, army, GetPoint()));
            armies.back().throneId = data_->thronedata().throneid();
        }
    return armies;
}

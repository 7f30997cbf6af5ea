/*
 * Keeps the player's buffs as the host last listed them and answers what they add to a property.
 * Each accepted list replaces the one before: running buffs go to timed_ under their time id,
 * alliance technology without a running time goes to standing_, and then events tell what went and
 * what is there. Lookups search timed_ first and standing_ after it. Shares of other sources are
 * enrolled through Adds objects and are added up in additions(), apart from the buffs kept here.
 */
#include "app/models/buff/BuffMgr.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/base/Enrol.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>

namespace {

const DataLoadMgr::FirstData<BuffMgr> firstData{"BuffMgr", &BuffMgr::ReqBuffList};

bool isResourceProduction(int addid)
{
    return addid == objectCateID::BUFFFOOD || addid == objectCateID::BUFFWOOD || addid == objectCateID::BUFFSTONE || addid == objectCateID::BUFFORE ||
           addid == objectCateID::BUFFSILVER;
}

// The share is negative, so a malus of 20 takes 20 off the production of the five resources; other
// properties get 0. It is worked out from the boom at the time of the question.
const BuffMgr::Adds boomShare(AdditionSource::BoomMalus, [](int addid, auto) {
    const double boom = double(playerMgr().GetGoodsCount(objectCateID::CITY_BOOM));
    return isResourceProduction(addid) ? -boomMalus(boom) : 0;
});

const ErrHandle::Explanation whyNoProtection(ErrDefine::Err_Buff_Use, [](TipWindow& tip) {
    // Without a running or standing protection the time is 0 and the text is the one that names no
    // time.
    const Buff protection = buffMgr().GetBuff(PropertyAdditionID::WarFreeBuff);
    tip.time = std::chrono::seconds{protection ? protection->timeinfo().remaining() : 0};
    tip.content = protection ? textOf("tip_errdefine_150", {{"time", functionCommon::getTimeStringBySeconds(tip.time)}}) : textOf("tip_err_mianzhan");
});

bool carries(const Buff& buff, int addid)
{
    return std::any_of(buff->addproperty().begin(), buff->addproperty().end(),
                       [&](const auto& addition) { return addition.addpropertyid() == addid; });
}

} // namespace

Additions& BuffMgr::additions()
{
    // A local static, because Adds objects such as boomShare register while the program's globals
    // are still being built.
    static Additions all;
    return all;
}

BuffMgr::Adds::Adds(AdditionSource source, Additions::Share share)
{
    static std::map<int, bool> sources;
    engine::enrol(sources, source, true, "managers that add shares");
    additions().set(source, std::move(share));
}

BuffMgr::BuffMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_BUFF_MODULE, answerOf(CTS_REQUEST_BUFF_PROPERTY_LIST), this, &BuffMgr::takeList},
    });
}

void BuffMgr::Refresh()
{
    timed_.clear();
    standing_.clear();
    kingbuff_.reset();
    isKing = false;
}

double BuffMgr::GetAdditionPercentage(int addid, std::span<const ObjectId> heroes) const
{
    return additions().GetAdditionPercentage(addid, heroes);
}

double BuffMgr::fromBuffs(int addid, ObjectId city) const
{
    std::vector<const tutorial::BuffPropertyPB*> buffs;
    for (const auto& [timeID, kept] : timed_)
        buffs.push_back(kept.buff.get());
    for (const Buff& buff : standing_)
        buffs.push_back(buff.get());
    // Both kinds count together here, unlike in find(), which picks a single buff.
    return additionOfBuffs(buffs, addid, city);
}

template <class Condition>
Buff BuffMgr::find(int addid, Condition condition) const
{
    // Of several timed buffs that fit, the one with the most time left wins: with 100 and 300
    // seconds it is the second. Standing buffs are looked at only when no timed one fits.
    Buff longest;  // fog may go on behind a truce
    for (const auto& [timeID, kept] : timed_)
        if (carries(kept.buff, addid) && condition(*kept.buff) && (!longest || kept.buff->timeinfo().remaining() > longest->timeinfo().remaining()))
            longest = kept.buff;
    if (longest)
        return longest;
    for (const Buff& buff : standing_)
        if (carries(buff, addid) && condition(*buff))
            return buff;
    return nullptr;
}

Buff BuffMgr::GetBuff(int addid) const
{
    return find(addid, [](const auto&) { return true; });
}

Buff BuffMgr::CompareBuff(int addid, int buffType) const
{
    return find(addid, [=](const auto& buff) { return buff.bufftype() == buffType; });
}

Buff BuffMgr::CompareBuffbyValue(int addid, int buffType, double value) const
{
    return find(addid, [=](const auto& buff) {
        // Id and value must meet in the same addition. A buff that adds 5 to the wanted property
        // and 10 to another doesn't match a search for 10.
        return buff.bufftype() == buffType && std::any_of(buff.addproperty().begin(), buff.addproperty().end(), [&](const auto& addition) {
                   return addition.addpropertyid() == addid && addition.value() == value;
               });
    });
}

void BuffMgr::ReqBuffList()
{
    // No function is passed along, so the answer reaches takeList() through the handler enrolled
    // in the constructor.
    CmdPB::ask(CMD_BUFF_MODULE, CTS_REQUEST_BUFF_PROPERTY_LIST);
}

void BuffMgr::DeleteProtect()
{
    CmdPB::sendpbtable(CMD_BUFF_MODULE, CTS_DEL_FREEWAR);
}

void BuffMgr::announce(OperateType type, const Buff& buff)
{
    // One event goes out for each property, so a buff with three additions is announced three
    // times.
    for (const auto& addition : buff->addproperty())
        dispatchModuleEvent({type, addition.addpropertyid()});
}

void BuffMgr::takeList(const std::shared_ptr<tutorial::BuffPropertyListPB>& reply)
{
    if (reply->err() != ErrDefine::Err_None)
        return;  // those before hold; DataLoadMgr asks for the first ones again
    list_.clear();
    // Each Buff points into the reply and shares its ownership, so the whole message lives as long
    // as anyone holds one of its buffs.
    for (auto& buff : *reply->mutable_bufflist())
        list_.emplace_back(reply, &buff);

    // Listeners may look at any buff of this list, so the first event waits for the last change.
    std::map<std::int64_t, Kept> before = std::exchange(timed_, {});
    // The old buffs are moved aside rather than dropped, because their properties are needed for
    // the REMOVE events below.
    const std::vector<Buff> standingBefore = std::exchange(standing_, {});
    kingbuff_.reset();
    isKing = false;
    for (const Buff& buff : list_) {
        // A buff that neither runs nor comes from alliance technology stays in list_ alone, where
        // find() doesn't see it.
        if (isRunning({buff, buff->mutable_timeinfo()}))
            takeTimed(buff);
        else if (buff->bufftype() == buffType::BT_AllianceTech)
            standing_.push_back(buff);
    }

    // With time ids 1 and 2 before and 2 and 3 now, 1 is announced as removed, and 2 and 3 as
    // changed. A buff that goes on is never reported as removed.
    for (const auto& [timeID, kept] : before)
        if (!timed_.contains(timeID))
            announce(OperateType::REMOVE, kept.buff);
    // Nothing tells one standing buff from its successor: all are announced, and who listens looks what there is now.
    for (const Buff& buff : standingBefore)
        announce(OperateType::REMOVE, buff);
    for (const Buff& buff : list_)
        if (timed_.contains(buff->timeinfo().timeid()))
            announce(OperateType::CHANGE, buff);
    // Comes last, when the new list is in place and its changes are told. A refused list returns
    // early and doesn't send it.
    gViewEvent.dispatchEvent(event_initnotice{"BuffMgr"});
}

void BuffMgr::takeTimed(const Buff& buff)
{
    // If a time id appears twice in a list, the later buff replaces the earlier one together with
    // its timer.
    Kept& kept = timed_[buff->timeinfo().timeid()];
    kept.buff = buff;
    kept.timer = std::make_unique<TimerItem>();
    // The pointer shares ownership with the buff, so the time info can't go away under the timer.
    kept.timer->start(TimeInfoPtr{buff, buff->mutable_timeinfo()});
    // The title is looked for among running buffs only, and takeList() has cleared both fields
    // before, so a title that is gone or has run out isn't carried over.
    if (carries(buff, PropertyAdditionID::ThroneWarTitleBuff)) {
        kingbuff_ = buff;
        isKing = true;
    }
}

BuffMgr& buffMgr()
{
    return gModuleMgr.sharedMgr<BuffMgr>();
}

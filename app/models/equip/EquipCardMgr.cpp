/*
 * Keeps the player's equipment, pieces seen on other players' heroes, running crafts and the one
 * upgrade, and sends the requests that change them. Requests leave the stored pieces alone; those
 * change when store records reach AddData and UpdateData, which store them through take.
 * takeCrafting and takeUpgrade fill the time queue state from the host's answers, UpdateTimeQueue
 * and RemoveTimeQueue keep it current, and announce and the module events tell listeners. Refresh
 * drops it all.
 */
#include "app/models/equip/EquipCardMgr.h"

#include "app/component/events/EquipEvents.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/base/Ask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/main/StartRequests.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/QueueJobs.h"
#include "app/models/time/TimeQueueMgr.h"
#include "engine/base/LookUp.h"
#include "proto/MergeGemPB.pb.h"

namespace {

const ItemCenter::Receives<EquipCardMgr> receives{{objectCateID::EQUIPMENT, objectCateID::PVE_EQUIPMENT}};
// The same name goes out in event_initnotice once takeCrafting has stored a list, so the two
// strings belong together.
const DataLoadMgr::FirstData<EquipCardMgr> firstData{"EquipCardMgr", &EquipCardMgr::ReqMergeEquipList};
const StartRequest upgrade{StartStep::Heroes, [] { equipCardMgr().sendRequestPvpEquipTimeQueue(); }};
const TimeQueueMgr::Owns<EquipCardMgr> owns{{QueueType::EquipMergeProQue, QueueType::EquipLvUpgradeProQue, QueueType::EquipLayerUpgradeProQue}};

// One job for each running craft. The time info shares ownership with the entry, so it stays valid
// for a reader even if a new list replaces jobs_ meanwhile.
const QueueJobs crafted(QueueType::EquipMergeProQue, [] {
    std::vector<QueueJob> jobs;
    for (const auto& entry : equipCardMgr().crafting()) {
        QueueJob job{.timeInfo = {entry, entry->mutable_timeinfo()}, .reelID = entry->reelid()};
        for (const auto& material : entry->item())
            job.parts.push_back({static_cast<int>(material.key()), material.value()});
        jobs.push_back(std::move(job));
    }
    return jobs;
});

std::vector<QueueJob> upgradesOf(QueueType kind)
{
    // There is one upgrade at most, and its queuecate tells which of the two queues it belongs to.
    // While a level upgrade runs, levels yields one job and colours none.
    const EquipCardMgr::Upgrade* const running = equipCardMgr().GetPVPEquipTimeinfp();
    if (!running || running->timeInfo->queuecate() != kind)
        return {};
    return {{.timeInfo = running->timeInfo, .object = running->equipID}};
}
const QueueJobs levels{QueueType::EquipLvUpgradeProQue, [] { return upgradesOf(QueueType::EquipLvUpgradeProQue); }};
const QueueJobs colours{QueueType::EquipLayerUpgradeProQue, [] { return upgradesOf(QueueType::EquipLayerUpgradeProQue); }};

void announce(OperateType type, int kind, std::int64_t timeID)
{
    timeQueueMgr().dispatchQueueEvent(type, static_cast<QueueType>(kind), timeID);
}

tutorial::EquipCard card(ObjectId roleCard, ObjectId equip)
{
    tutorial::EquipCard card;
    setObjectId(card.mutable_rolecardid(), roleCard);
    setObjectId(card.mutable_equipid(), equip);
    return card;
}

void askToWear(const tutorial::EquipCard& wish)
{
    CmdPB::ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_EQUIP_CARD, wish);
}

void askToUpgrade(int question, ObjectId piece, ObjectId hero, ProductionMode mode)
{
    tutorial::UpgradeEquipDataPB wish;
    setObjectId(wish.mutable_heroid(), hero);
    setObjectId(wish.mutable_equipid(), piece);
    wish.set_isinstant(mode == ProductionMode::PM_Instant);
    CmdPB::ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, question, wish);
}

void askToRefine(int question, ObjectId piece)
{
    tutorial::RefineEquipmentData wish;
    setObjectId(wish.mutable_refineequipid(), piece);
    CmdPB::ask<tutorial::RefineEquipmentData>(CMD_EQUIP_CARD, question, wish);
}

} // namespace

EquipCardMgr::EquipCardMgr(Svrconn& svrconn)
{
    callbacks_ = svrconn.addcmdcbtable({
        {CMD_EQUIP_CARD, answerOf(CTS_MERGE_EQUIP_LIST), this, &EquipCardMgr::takeCrafting},
        {CMD_EQUIP_CARD, answerOf(CTS_REQUEST_UPGRADE_PVPEQUIP_DATA), this, &EquipCardMgr::takeUpgrade},
        {CMD_EQUIP_CARD, STC_FINISH_UPGRADE_PVPEQUIP, this, &EquipCardMgr::FinishEquipUpgrade},
    });
    // Reading takes the number away: after MergeGemOrMaterial(301, 5) the first call gives 301 and
    // the next gives 0.
    itemCenter().takeMultipleCombine = [this] { return std::exchange(combined_, 0); };
}

void EquipCardMgr::Refresh()
{
    pieces_.clear();
    others_.clear();
    jobs_.clear();
    // The timers of crafts die with their jobs, but this one is a member and has to be stopped by
    // hand.
    upgradeTimer_.removeTime();
    upgrade_ = {};
    combined_ = 0;
}

EquipCardMgr::Record EquipCardMgr::GetEquipInfo(ObjectId piece, std::int64_t owner) const
{
    if (owner != 0 && owner != playerMgr().GetPlayerid())
        return engine::lookUp(others_, {owner, piece}, nullptr);
    return engine::lookUp(pieces_, piece, nullptr);
}

EquipCardMgr::Record EquipCardMgr::followed(int privateId) const
{
    // The key holds both numbers, and ObjectID changes when a piece rises, so a lookup by the old
    // key would miss it: {5, 7} may have become {6, 7}. The walk over all pieces finds PrivateID 7
    // either way.
    for (const auto& [id, piece] : pieces_)
        if (id.PrivateID == privateId)
            return piece;
    return nullptr;
}

std::vector<EquipCardMgr::Record> EquipCardMgr::pieces() const
{
    std::vector<Record> ofLeaders;
    for (const auto& [id, piece] : pieces_)
        if (ItemLibClassify::GetCateIDOID(id.ObjectID) == objectCateID::EQUIPMENT)
            ofLeaders.push_back(piece);
    return ofLeaders;
}

OwnedEquipProperty EquipCardMgr::polished(const tutorial::EquipPB& piece)
{
    OwnedEquipProperty owned;
    for (const auto& property : piece.pvpprop())
        owned.pvpProp_.push_back({property.key(), property.value()});
    return owned;
}

std::int64_t EquipCardMgr::GetPveEquipCountByObjectID(int piece) const
{
    // Pieces with PrivateID 0 never enter pieces_, since AddData stops before take, so their
    // number comes from the bag.
    const auto free = itemMgr().GetInstances(piece);
    for (const OwnedItem& item : free)
        if (item.objectid.PrivateID == 0)
            return static_cast<std::int64_t>(item.count);
    return 0;
}

void EquipCardMgr::AddOtherEquipData(const tutorial::HeroDetailPB& hero)
{
    // Each piece is copied, because the message belongs to the caller. A newer copy replaces the
    // one under the same owner and piece, and entries stay until Refresh.
    for (const auto* list : {&hero.equipdata(), &hero.pveequipdata()})
        for (const auto& piece : *list)
            others_[{hero.playerid(), toObjectId(piece.equipid())}] = std::make_shared<tutorial::EquipPB>(piece);
}

std::vector<EquipCardMgr::Crafting> EquipCardMgr::crafting() const
{
    std::vector<Crafting> entries;
    for (const auto& [timeID, job] : jobs_)
        entries.push_back(job.entry);
    return entries;
}

// A free piece of the trials is a plain good. The bag counts all of them alike.
void EquipCardMgr::AddData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    itemMgr().AddItem(id, static_cast<double>(record->count()));
    if (id.PrivateID == 0)
        return dispatchModuleEvent({id});
    // A numbered piece with a count of 0 is gone and leaves the map. The event follows the change
    // in both cases, so listeners find the new state.
    if (record->count() > 0)
        take(record);
    else
        pieces_.erase(id);
    dispatchModuleEvent({id});
}

void EquipCardMgr::UpdateData(const StoreRecord& record)
{
    const ObjectId id = toObjectId(record->objectid());
    // Fetched before take, which overwrites the map entry; the old record lives on through this
    // pointer. A piece not known yet is ignored, not added.
    const Record before = GetEquipInfo(id);
    if (!before)
        return;
    take(record);
    const Record after = GetEquipInfo(id);
    // Only slots present in both are compared, which keeps the index in range. A gem going from 0
    // to 301 shows a toast for 301 put in, from 301 to 0 one for 301 taken out, and from 301 to
    // 302 none.
    for (int i = 0; i < std::min(before->gemslot_size(), after->gemslot_size()); ++i) {
        const int was = before->gemslot(i).gemid();
        const int is = after->gemslot(i).gemid();
        if (was == 0 && is != 0)
            screens().showToast({.type = InfoType::EquipGem, .objectID = is});
        else if (was != 0 && is == 0)
            screens().showToast({.type = InfoType::DownGem, .objectID = was});
    }
    dispatchModuleEvent({id});
}

void EquipCardMgr::take(const StoreRecord& record)
{
    // The data sits in one of two fields. Whichever it is, its own id is overwritten with the
    // record's, so that it agrees with the map key.
    tutorial::EquipPB* const piece = record->has_equipdata() ? record->mutable_equipdata() : record->mutable_pveequipdata();
    *piece->mutable_equipid() = record->objectid();
    // Points into the record while sharing ownership of it, so the whole record lives as long as
    // anyone holds the piece.
    pieces_[toObjectId(record->objectid())] = {record, piece};
}

void EquipCardMgr::WearEquip(ObjectId hero, ObjectId piece, int slot)
{
    tutorial::EquipCard wish = card(hero, piece);
    wish.set_index(slot);
    askToWear(wish);
}

void EquipCardMgr::UnloadEquip(ObjectId hero, ObjectId piece, int slot)
{
    tutorial::EquipCard wish = card(hero, piece);
    wish.set_index(slot);
    CmdPB::ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_DOWN_EQUIP_CARD, wish);
}

void EquipCardMgr::WearPveEquip(ObjectId hero, int piece, int slot)
{
    // PrivateID 0 asks for a free piece of this kind and not for a certain one, as free pieces are
    // only counted.
    tutorial::EquipCard wish = card(hero, {piece, 0});
    wish.set_index(slot);
    askToWear(wish);
}

void EquipCardMgr::sendRequestUpgradePveEquipCard(ObjectId hero, ObjectId piece)
{
    CmdPB::ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVEEQUIP_CARD, card(hero, piece), [](const tutorial::EquipCard& reply) {
        gViewEvent.dispatchEvent(event_pve_equip_upgrade_success{toObjectId(reply.equipid())});
    });
}

void EquipCardMgr::InlayGem(ObjectId piece, int gem, int slot)
{
    // The question is the same as for wearing: the piece stands where the hero's id goes, and the
    // gem, with PrivateID 0, where the piece's goes.
    tutorial::EquipCard wish = card(piece, {gem, 0});
    wish.set_index(slot);
    askToWear(wish);
}

void EquipCardMgr::UnloadGem(ObjectId piece, int gem, int slot, int way, int goodToBuy)
{
    tutorial::EquipCard wish = card(piece, {gem, 0});
    wish.set_index(slot);
    wish.set_gemdowntype(way);
    if (goodToBuy != 0) {
        wish.set_buy(true);
        wish.set_shopid(goodToBuy);
    }
    CmdPB::ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_DOWN_EQUIP_CARD, wish);
}

void EquipCardMgr::MergeGemOrMaterial(int made, std::int64_t count)
{
    tutorial::MergeGemPB wish;
    wish.set_gemid(made);
    wish.set_count(count);
    // Set before asking, so that takeMultipleCombine can hand it out as soon as the made items
    // arrive. The handler below is the one for failures: it clears the number, so that a failed
    // combine isn't credited to items that come later.
    combined_ = made;
    CmdPB::ask<tutorial::MergeGemPB>(CMD_EQUIP_CARD, CTS_MERGE_GEM, wish, {}, [this](const tutorial::MergeGemPB& reply) {
        combined_ = 0;
        ErrHandle::Handle(reply.err());
    });
}

void EquipCardMgr::sendRequestPvpUpgradeEquiplv(ObjectId piece, ObjectId hero, ProductionMode mode)
{
    askToUpgrade(CTS_UPGRADE_EQUIP_PVPLV, piece, hero, mode);
}

void EquipCardMgr::sendRequestPvpUpgradeEquiplayer(ObjectId piece, ObjectId hero, ProductionMode mode)
{
    askToUpgrade(CTS_UPGRADE_EQUIP_PVPLAYER, piece, hero, mode);
}

void EquipCardMgr::GetRefineEquip(ObjectId piece)
{
    askToRefine(CTS_PVP_REFINE_EQUIP, piece);
}

void EquipCardMgr::GetreplaceEquip(ObjectId piece)
{
    askToRefine(CTS_PVP_CONFIRM_EQUIPPROP_CHANGE, piece);
}

void EquipCardMgr::MergeEquip(int recipe, ProductionMode mode, const std::vector<int>& materials)
{
    tutorial::MergeEquipPB wish;
    wish.set_reelid(recipe);
    wish.set_isinstant(mode == ProductionMode::PM_Instant);
    // Each material counts one, and duplicates stay apart: {7, 7} becomes two items of key 7 and
    // value 1.
    for (const int material : materials) {
        auto* const item = wish.add_item();
        item->set_key(material);
        item->set_value(1);
    }
    CmdPB::ask<tutorial::MergeEquipPB>(CMD_EQUIP_CARD, CTS_MERGE_EQUIP, wish);
}

void EquipCardMgr::DisintegrateEquip(ObjectId piece)
{
    tutorial::BreakEquipData wish;
    setObjectId(wish.mutable_equipid(), piece);
    CmdPB::ask<tutorial::BreakEquipData>(CMD_EQUIP_CARD, CTS_BREAK_EQUIP, wish);
}

void EquipCardMgr::DisintegrateEquipLarge(const tutorial::BreakEquipLargeData& choice)
{
    CmdPB::ask<tutorial::BreakEquipLargeData>(CMD_EQUIP_CARD, CTS_BREAK_EQUIP_LARGE, choice);
}

void EquipCardMgr::ReqMergeEquipList()
{
    CmdPB::ask(CMD_EQUIP_CARD, CTS_MERGE_EQUIP_LIST);
}

// Always the whole list: what is missing has ended.
void EquipCardMgr::takeCrafting(const std::shared_ptr<tutorial::MergeEquipListPB>& list)
{
    if (!ErrHandle::hasWorked(list->err()))
        return;
    // The old jobs are moved out for comparison. With 11 and 12 before and 12 and 13 in the new
    // list, 12 is announced as CHANGE, 13 as ADD, and 11, left over in before, as REMOVE.
    std::map<std::int64_t, Job> before = std::exchange(jobs_, {});
    for (auto& entry : *list->mutable_mergelist()) {
        Job& job = jobs_[entry.timeid()];
        // The entry points into the list and shares its ownership, so the whole reply lives until
        // the last user of its entries is gone.
        job.entry = {list, &entry};
        job.timer = std::make_unique<TimerItem>();
        job.timer->start(TimeInfoPtr{list, entry.mutable_timeinfo()});
        // erase tells whether the job was known and also destroys its old timer; the new one is
        // already running by then.
        announce(before.erase(entry.timeid()) > 0 ? OperateType::CHANGE : OperateType::ADD, QueueType::EquipMergeProQue, entry.timeid());
    }
    for (const auto& [timeID, job] : before)
        announce(OperateType::REMOVE, QueueType::EquipMergeProQue, timeID);
    gViewEvent.dispatchEvent(event_initnotice{"EquipCardMgr"});
    dispatchModuleEvent({});
}

void EquipCardMgr::sendRequestPvpEquipTimeQueue()
{
    CmdPB::ask(CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVPEQUIP_DATA);
}

void EquipCardMgr::takeUpgrade(const std::shared_ptr<tutorial::UpgradeEquipDataPB>& reply)
{
    if (!ErrHandle::hasWorked(reply->err()))
        return;
    // A reply without time info means that nothing is being worked on, so an upgrade still known
    // here is ended.
    if (!reply->has_timeinfo())
        return endUpgrade();
    // Read before upgrade_ is overwritten below, or every upgrade would pass for a change.
    const bool isNew = !upgrade_.timeInfo;
    upgrade_ = {.timeInfo = {reply, reply->mutable_timeinfo()}, .equipID = toObjectId(reply->equipid()), .heroID = toObjectId(reply->heroid())};
    upgradeTimer_.start(upgrade_.timeInfo);
    announce(isNew ? OperateType::ADD : OperateType::CHANGE, upgrade_.timeInfo->queuecate(), upgrade_.timeInfo->timeid());
    dispatchModuleEvent({upgrade_.equipID});
}

void EquipCardMgr::endUpgrade()
{
    // upgrade_ is emptied first, so listeners called below get nothing from GetPVPEquipTimeinfp,
    // while ended still names the queue and the piece. If none was running, nobody is told.
    const Upgrade ended = std::exchange(upgrade_, {});
    upgradeTimer_.removeTime();
    if (!ended.timeInfo)
        return;
    announce(OperateType::REMOVE, ended.timeInfo->queuecate(), ended.timeInfo->timeid());
    dispatchModuleEvent({ended.equipID});
}

void EquipCardMgr::FinishEquipUpgrade(const tutorial::FinishUpgradeEquipPB& notice)
{
    gViewEvent.dispatchEvent(event_upgrade_pvpequip_back{
        .oldEquipID = toObjectId(notice.oldequipid()),
        .newEquipID = toObjectId(notice.newequipid()),
        .oldLayer = notice.oldlayer(),
        .newLayer = notice.newlayer()});
}

void EquipCardMgr::UpdateTimeQueue(const TimeInfoPtr& timeInfo)
{
    // Crafts are tried first, then the upgrade. A craft's time info is copied into its entry, so
    // that crafting() shows it too, while the upgrade takes over the new pointer.
    if (const auto* const job = engine::lookUp(jobs_, timeInfo->timeid())) {
        *job->entry->mutable_timeinfo() = *timeInfo;
        job->timer->start(TimeInfoPtr{job->entry, job->entry->mutable_timeinfo()});
        announce(OperateType::CHANGE, QueueType::EquipMergeProQue, timeInfo->timeid());
    } else if (upgrade_.timeInfo && upgrade_.timeInfo->timeid() == timeInfo->timeid()) {
        // With no time remaining the upgrade is over. endUpgrade sends an event of its own, so the
        // general one at the end is skipped.
        if (timeInfo->remaining() <= 0)
            return endUpgrade();
        upgrade_.timeInfo = timeInfo;
        upgradeTimer_.start(timeInfo);
        announce(OperateType::CHANGE, timeInfo->queuecate(), timeInfo->timeid());
    }
    dispatchModuleEvent({});
}

void EquipCardMgr::RemoveTimeQueue(std::int64_t timeID)
{
    // Erasing the job destroys its timer as well. An id that fits neither a craft nor the upgrade
    // is ignored.
    if (jobs_.erase(timeID) > 0)
        announce(OperateType::REMOVE, QueueType::EquipMergeProQue, timeID);
    else if (upgrade_.timeInfo && upgrade_.timeInfo->timeid() == timeID)
        endUpgrade();
}

EquipCardMgr& equipCardMgr()
{
    return gModuleMgr.sharedMgr<EquipCardMgr>();
}

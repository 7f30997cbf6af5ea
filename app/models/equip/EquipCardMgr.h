#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/time/TimerItem.h"
#include "proto/EquipPB.pb.h"
#include "proto/HeroData.pb.h"
#include "proto/MergeEquipPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

struct OwnedEquipProperty;
struct EquipEvent {
    ObjectId piece;  // nothing when a job began or ended
};

// The pieces that the player's heroes wear or could wear, those of others at whom he looks, and what the smith works on.
class EquipCardMgr final : public ModuleEvent<EquipEvent> {
public:
    using Record = std::shared_ptr<const tutorial::EquipPB>;

    explicit EquipCardMgr(Svrconn& svrconn);
    void Refresh();

    // Nothing for a piece that nobody knows. Every player counts his own pieces; `owner` 0 is this one.
    Record GetEquipInfo(ObjectId piece, std::int64_t owner = 0) const;
    Record followed(int privateId) const;  // a leader's piece keeps its number when it rises and becomes another
    std::vector<Record> pieces() const;    // of leaders, all that the player has
    static OwnedEquipProperty polished(const tutorial::EquipPB& piece);
    std::int64_t GetPveEquipCountByObjectID(int piece) const;  // that nobody wears

    void AddOtherEquipData(const tutorial::HeroDetailPB& hero);  // all that somebody else's hero wears

    // The one leader's piece that is worked on.
    struct Upgrade {
        TimeInfoPtr timeInfo;
        ObjectId equipID;
        ObjectId heroID;
    };
    const Upgrade* GetPVPEquipTimeinfp() const { return upgrade_.timeInfo ? &upgrade_ : nullptr; }
    using Crafting = std::shared_ptr<tutorial::MergeEquipDataPB>;
    std::vector<Crafting> crafting() const;

    void WearEquip(ObjectId hero, ObjectId piece, int slot);  // a leader's piece, whoever wears it now
    void UnloadEquip(ObjectId hero, ObjectId piece, int slot);
    void WearPveEquip(ObjectId hero, int piece, int slot);
    void sendRequestUpgradePveEquipCard(ObjectId hero, ObjectId piece);
    void InlayGem(ObjectId piece, int gem, int slot);
    void UnloadGem(ObjectId piece, int gem, int slot, int way, int goodToBuy = 0);
    void MergeGemOrMaterial(int made, std::int64_t count);
    void sendRequestPvpUpgradeEquiplv(ObjectId piece, ObjectId hero, ProductionMode mode);
    void sendRequestPvpUpgradeEquiplayer(ObjectId piece, ObjectId hero, ProductionMode mode);
    void GetRefineEquip(ObjectId piece);
    void GetreplaceEquip(ObjectId piece);
    void MergeEquip(int recipe, ProductionMode mode, const std::vector<int>& materials);
    void DisintegrateEquip(ObjectId piece);
    void DisintegrateEquipLarge(const tutorial::BreakEquipLargeData& choice);
    void ReqMergeEquipList();
    void sendRequestPvpEquipTimeQueue();

    // Of the store house, and of the time queues.
    void AddData(const StoreRecord& record);
    void UpdateData(const StoreRecord& record);
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);
    void RemoveTimeQueue(std::int64_t timeID);

private:
    struct Job {
        Crafting entry;
        std::unique_ptr<TimerItem> timer;
    };

    void take(const StoreRecord& record);
    void takeCrafting(const std::shared_ptr<tutorial::MergeEquipListPB>& list);
    void takeUpgrade(const std::shared_ptr<tutorial::UpgradeEquipDataPB>& reply);
    void FinishEquipUpgrade(const tutorial::FinishUpgradeEquipPB& notice);
    void endUpgrade();

    std::map<ObjectId, Record> pieces_;
    std::map<std::pair<std::int64_t, ObjectId>, Record> others_;
    std::map<std::int64_t, Job> jobs_;
    Upgrade upgrade_;
    TimerItem upgradeTimer_;
    int combined_ = 0;
    CommandCallbacks callbacks_;
};

EquipCardMgr& equipCardMgr();

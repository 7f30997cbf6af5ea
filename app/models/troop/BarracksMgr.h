#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/objectCateID.h"
#include "app/logic/troop/TroopView.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/Item.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/QueueJobs.h"
#include "app/models/time/TimerItem.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace tutorial {
class CityDataPB;
class CureTroopListPB;
class CureTroopPB;
class TroopProductDataPB;
class TroopProductPB;
}

struct TroopEvent {
    OperateType type;
    int ObjectID;               // the kind
    bool isUpgradeLevel = false;
};

// One kind of soldiers or traps: whether the player has it, and how many are where.
class TroopItem final : public Item {
public:
    explicit TroopItem(int troop) : Item({troop, 0}) {}

    std::int64_t count(TroopState state) const;
    int GetTroopPopul() const;  // places that one of them takes

    bool UnLock_ = false;
    int troopLevel_ = 1;
    std::map<TroopState, std::int64_t> stateCount_;
};

// A kind that can be opened or raised now, told to the player once.
struct TroopOffer {
    int troopid;
    int cateid;
    bool isUnlock;
    bool state = false;  // told
};

// The player's soldiers and traps: where they are, who is being trained or healed, and every request about them. To the
// rules a TroopView.
class BarracksMgr final : public ModuleEvent<TroopEvent>, public TroopView {
public:
    // Beside a manager's class, in its .cpp: who else eats in the city, in food an hour.
    struct Guests {
        explicit Guests(std::function<double()> upKeep);
    };

    explicit BarracksMgr(Svrconn& svrconn);
    void Refresh();
    void Init();

    const TroopItem* GetTroopItem(int troop) const;  // nothing for what is no kind
    std::vector<const TroopItem*> GetTroopsList(int cate = objectCateID::ARMY) const;  // by kind
    bool CheckTroopLock(int troop) const;  // true when it is open
    int getTroopLv(int troop) const;
    std::int64_t GetIdleTroopCount(int troop) const;
    std::int64_t GetIdleTroopTotalCount(int cate = objectCateID::ARMY) const;
    std::int64_t GetIdleTroopPopulCount(int cate = objectCateID::ARMY) const;
    double GetTroopUpKeep() const;           // food an hour
    double GetReduceUpKeepPercentage() const;
    std::vector<Soldiers> armies() const;  // the fit ones of those outside

    void ProductTroop(int troop, std::int64_t count, ProductionMode proMode);
    void DismissTroop(int troop, std::int64_t count);
    void CureTroop(const Soldiers& soldiers, ProductionMode proMode);
    void SendTroopUpgrade(int troop);
    void ReqTroopProductInfo();
    void ReqTroopCureList();

    // The next offer: a kind that could be opened or raised, of which the player should hear.
    enum class LastNews : std::uint8_t { Waits, Told };
    void refreshUnclockAndUpdate(LastNews last = LastNews::Waits);

    // TroopView, for the rules of TroopLogic.
    int troopLevel(int troop) const override { return CheckTroopLock(troop) ? getTroopLv(troop) : 0; }
    Soldiers troopsIn(TroopState state) const override;
    TroopOrder order(QueueType kind) const override;

    // Called by the store house, the city's record and the time queues.
    void AddData(const StoreRecord& record);
    void UpdateTroopLevel(const StoreRecord& record);
    void UpdateData(const tutorial::CityDataPB& city);
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);
    void RemoveTimeQueue(std::int64_t timeID);
    std::vector<QueueJob> jobs(QueueType kind) const;

private:
    struct QueueRecord {
        TimeInfoPtr timeInfo;
        Soldiers troop;
        std::unique_ptr<TimerItem> Timer = std::make_unique<TimerItem>();
    };
    using Queues = std::map<std::int64_t, QueueRecord>;  // by time id

    TroopItem* itemOf(const StoreRecord& record);
    void keep(QueueType kind, const TimeInfoPtr& timeInfo, Soldiers soldiers);
    void end(std::int64_t timeID);
    void InitCompleteNotice(std::size_t part);
    void findOffers();
    bool isOnOffer(int troop) const;

    void updateOrders(const std::shared_ptr<tutorial::TroopProductDataPB>& list);
    void updateWounded(const std::shared_ptr<tutorial::CureTroopListPB>& list);
    void finishProduct(const tutorial::TroopProductPB& push);
    void finishCure(const tutorial::CureTroopPB& push);
    void updateTroopCenter(const tutorial::CityDataPB& push);

    std::map<int, TroopItem> trooplist_;
    std::map<QueueType, Queues> queues_;
    bool isinit_ = true;
    std::array<bool, 2> initstates_{};  // the orders and the wounded have come
    std::vector<TroopOffer> offers_;
    std::optional<std::size_t> listIndex_;
    engine::Listener pieces_;
    CommandCallbacks callbacks_;
};

BarracksMgr& barracksMgr();

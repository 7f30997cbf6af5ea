#pragma once

#include "app/component/Screens.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Patience.h"
#include "app/models/base/Svrconn.h"
#include "engine/base/Enrol.h"
#include "proto/StoreHouse.pb.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

// One owned thing as the host sends it. In a push `count` is the change.
using StoreRecord = std::shared_ptr<tutorial::StoreHouseItemPB>;

struct HeldReward {
    ObjectId objectid;
    int cate;
    std::int64_t count;
};

// Loads everything that the player owns at the start of a game, and keeps it true afterwards. Each object goes to the
// manager of its category, or to ItemMgr if none has enrolled for it.
class ItemCenter {
public:
    // Beside a manager's class, in its .cpp. Both functions take a `const StoreRecord&`; a manager that has them under
    // other names names them. PlayerMgr::GetGoodsCount asks its `std::int64_t CountOf(ObjectId) const`, if it has one.
    //
    //     const ItemCenter::Receives<HeroMgr> heroes{{objectCateID::HERO}};
    template <class Manager>
    struct Receives {
        using Take = void (Manager::*)(const StoreRecord&);

        explicit Receives(const std::vector<int>& cates, Take add = &Manager::AddData, Take update = &Manager::UpdateData)
        {
            for (const int cate : cates)
                engine::enrol(receivers(), cate,
                              {[add](const StoreRecord& record) { (gModuleMgr.sharedMgr<Manager>().*add)(record); },
                               [update](const StoreRecord& record) { (gModuleMgr.sharedMgr<Manager>().*update)(record); }, counter()},
                              "managers");
        }

    private:
        static std::function<std::int64_t(ObjectId)> counter()
        {
            if constexpr (requires(const Manager& manager) { manager.CountOf(ObjectId{}); })
                return [](ObjectId object) { return gModuleMgr.sharedMgr<Manager>().CountOf(object); };
            return {};
        }

        ModuleMgr::StartsWithGame<Manager> starts_;
    };

    explicit ItemCenter(Svrconn& svrconn);
    void Refresh();

    void ReqInitGameData();
    void ReqInitEnterGameSceneData();  // the city alone, once more
    void UseItem(int objectID, int privateID, std::int64_t count);

    // Goods arrive before the answer that they belong to. A screen that first turns or opens something holds the news of
    // them back until it rests; when it goes, they are told by themselves.
    engine::Listener holdGains();
    void dropHeldGains() { updateTableEx_.clear(); }  // the screen shows them itself
    void tellGains(const std::vector<Gain>& gains, int source);  // of a manager that keeps its own goods

    std::vector<Gain> getPubRewardList();  // the tavern shows its rewards itself
    static std::optional<std::int64_t> countOf(ObjectId object);  // as its own manager knows it; nothing without one
    static bool isShowItemSource(int source);  // real surprises have a window, all else a toast

    void UpdateShowItemData(const std::vector<Gain>& gains);
    const std::vector<Gain>& GetShowItemData() const { return showItemData_; }
    void ClearShowItemData() { showItemData_.clear(); }

    engine::Signal<> ITEMSDATAREADY;
    engine::Signal<ObjectId> NOTICED;                      // an object changed that the bag may show
    engine::Signal<ObjectId, int /*cate*/> PIECES_GAINED;  // of troops or heroes, which may unlock something

    // The object of which the equipment manager combines several at once; 0 when none is waited for.
    std::function<int()> takeMultipleCombine = [] { return 0; };

private:
    struct Receiver {
        std::function<void(const StoreRecord&)> add;
        std::function<void(const StoreRecord&)> update;
        std::function<std::int64_t(ObjectId)> count;
    };
    static std::map<int, Receiver>& receivers();

    void askPending();
    void askLibrary(int library);
    void takeLibrary(const std::shared_ptr<tutorial::StoreHouseMsg>& reply);
    void UseOrAddNotify(const std::shared_ptr<tutorial::StoreHouseMsg>& push);
    void UseUpdateNotify(const std::shared_ptr<tutorial::StoreHouseMsg>& push);

    // A push may bring points, levels or both; one toast speaks of all.
    struct VipGain {
        bool hasExp = false;
        std::int64_t exp = 0;
        std::int64_t expBefore = 0;
        std::int64_t levels = 0;
    };

    void addOrUse(const StoreRecord& record);
    void addPlain(const StoreRecord& record, int cate);
    void hold(const StoreRecord& record, int cate);
    void notice(ObjectId object, int cate, std::int64_t count, int source);
    void UpdateToBottomPop();

    ItemMgr& itemmgr_;
    std::map<int, bool> libstate_;  // true: has arrived
    Patience patience_;

    std::vector<HeldReward> rewardList_;
    std::int64_t rewardOwner_ = 0;
    std::vector<Gain> updateTable_;    // for the toast
    std::vector<Gain> updateTableEx_;  // for the window
    std::vector<Gain> showItemData_;
    VipGain vip_;

    std::weak_ptr<void> holder_;  // of gains that nobody may hear of yet
    std::shared_ptr<ItemCenter*> self_ = std::make_shared<ItemCenter*>(this);
    CommandCallbacks callbacks_;
};

ItemCenter& itemCenter();

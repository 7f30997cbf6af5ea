#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineMap.h"
#include "app/models/base/Svrconn.h"
#include "proto/ArmyPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace tutorial {
class Mail;
class MarchIconListPB;
}

// One army outside of the city: who belongs to it, and what it carries.
class ArmyData {
public:
    explicit ArmyData(tutorial::ArmyInfoPB record) : data_(std::move(record)) {}

    struct Troop {
        int troopID;
        int lv;
        std::int64_t count;      // who can fight
        std::int64_t cureCount;  // wounded
    };
    std::vector<Troop> GetTroopList() const;  // each kind and level once
    std::int64_t GetArmyTroopCount() const;   // with the wounded

    ObjectId GetHeroID() const { return toObjectId(data_.heroid()); }
    int GetHeroLv() const { return data_.herolv(); }
    struct Leader {
        ObjectId heroID;
        int heroLevel;
    };
    std::vector<Leader> NewGetHeroID() const;  // all leaders, in the order of their troops

    const auto& GetResource() const { return data_.resourcedata(); }
    const tutorial::ArmyInfoPB& data() const { return data_; }

private:
    tutorial::ArmyInfoPB data_;
};

enum class ArmyNews { REQ_ARMYVIEW_INFO, REQ_USE_ARMYVIEW, ARMIES };

struct ArmyEvent {
    ArmyNews type;
};

// The player's armies outside of the city, and every order to them. Where they are, WorldMapMgr knows.
class ArmyMgr final : public ModuleEvent<ArmyEvent> {
public:
    explicit ArmyMgr(Svrconn& svrconn);
    void Refresh();

    const ArmyData* GetArmyData(std::int64_t armyID) const;     // nothing for an unknown one
    std::int64_t GetArmyTroopCount(std::int64_t armyID) const;  // 0 for an unknown one
    int armiesOut() const { return static_cast<int>(armyList_.size()); }

    using Troops = std::vector<tutorial::ArmyTroopPB>;
    struct Purpose {
        std::int64_t playerID = 0;  // the friend whom it helps
        std::int64_t declareID = 0;  // the rally that it joins
    };
    void ReqToBattle(const Troops& troops, const tutorial::MapPointPB& target, int cate) { ReqToBattle(troops, target, cate, {}); }
    void ReqToBattle(const Troops& troops, const tutorial::MapPointPB& target, int cate, const Purpose& purpose);
    void ReqAllianceDecBattle(const Troops& troops, const tutorial::MapPointPB& target, std::int64_t seconds);
    void ReqBattleCityMonster(const Troops& troops, int monster);  // everybody at home if nobody is named
    void ReqArmyList();
    // By the time id of the march's countdown. With a shop's row the item is bought and used in one step.
    void ReqSpeedUpBattleQueue(std::int64_t armyID, std::int64_t timeID, int item, int shopID = 0);
    void ReqCallBackArmy(std::int64_t armyID);

    using Load = std::vector<tutorial::KeyValuePB>;
    void ReqBusiness(const tutorial::MapPointPB& target, std::int64_t playerID, const Load& resources);
    void ReqEmbassyCallbackArmy(std::int64_t allyID);  // home from his embassy
    void ReqEmbassySendbackArmy(std::int64_t allyID);  // his army out of the own one

    // How the player's armies look on the map.
    struct MarchView {
        int iconID;
        int status;  // MARCHVIEWTYPE
    };
    const std::vector<MarchView>& getMarchviewList() const { return marchviewList_; }
    std::optional<int> getCurMarchviewIconID() const;
    void ReqArmyViewInfoList();
    void ReqUseArmyView(int iconID);

private:
    void AddArmy(const tutorial::ArmyInfoPB& push);
    void BackCityArmy(const tutorial::ArmyInfoPB& push);
    void getCityMonsterResult(const std::shared_ptr<tutorial::Mail>& result);
    void takeAllViews(const tutorial::MarchIconListPB& reply);
    void takeViews(const tutorial::MarchIconListPB& reply);

    std::map<std::int64_t, std::unique_ptr<ArmyData>> armyList_;
    std::vector<MarchView> marchviewList_;
    std::int64_t resourceTime_ = 0;  // when the next carts may leave
    CommandCallbacks callbacks_;
};

ArmyMgr& armyMgr();

#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/AllianceLogic.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct WarEvent {
    enum class Part { Wars, Cities } part;
};

// An alliance's wars, and where its members live.
class WarMgr final : public ModuleEvent<WarEvent> {
public:
    explicit WarMgr(Svrconn& svrconn);
    void Refresh();

    // A rally against somebody, or one that comes for a friend. Its countdowns are read live.
    struct War {
        std::shared_ptr<tutorial::DeclareBattleDataPB> data;
        std::int64_t curTroopCount = 0;  // people who have joined

        std::int64_t declareID() const { return data->declareid(); }
        TimeInfoPtr timeInfo() const { return {data, data->mutable_timeinfo()}; }
        TimeInfoPtr wayOf(int army) const { return {data, data->mutable_armylist(army)->mutable_timeinfo()}; }
        bool isOut() const { return data->timeinfo().remaining() <= 0; }
    };
    void AllianceDeclareBattleData();
    const std::vector<War>& GetDeclareList() const { return declareList_; }      // that the alliance has called
    const std::vector<War>& GetBeDeclareList() const { return beDeclareList_; }  // that come for its members
    const War* find(std::int64_t declareID) const;
    bool isTarget(std::int64_t player) const;  // does a rally come for him?
    void OpenHelpSlot();                       // one more place in the own rally
    static int GetOpenHelpSlotItemCount(int slots);

    struct City {
        std::int64_t playerID;
        ObjectId city;
    };
    void AllianceSupportList();
    const std::vector<City>& GetAllMemberCityList() const { return cityList_; }

private:
    std::vector<War> taken(google::protobuf::RepeatedPtrField<tutorial::DeclareBattleDataPB>& list);
    void tellOfThreats(const tutorial::DeclareBattleListDB& wars);
    void countDown(TimeInfoPtr timeInfo);
    void takeWars(const std::shared_ptr<tutorial::DeclareBattleListDB>& reply);

    std::vector<War> declareList_;
    std::vector<War> beDeclareList_;
    std::vector<std::unique_ptr<TimerItem>> decTimeList_;
    std::vector<City> cityList_;
    std::map<std::int64_t, engine::Duration> warnedOf_;  // callers, and when they were last news
    bool hasCome_ = false;  // rallies of before the login are no news
    CommandCallbacks callbacks_;
    engine::Listener moving_;  // to another alliance
};

WarMgr& warMgr();

// The name of whatever a rally is against.
std::string targetName(const tutorial::DeclareBattleSidePB& target);

#pragma once

#include "app/component/IDEvent.h"
#include "app/component/ModuleEvent.h"
#include "app/models/base/Ageing.h"
#include "app/models/base/Svrconn.h"
#include "proto/NotityDataPB.pb.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct PlayerEvent {
    std::int64_t PlayerID;
};

using PlayerRecordPtr = std::shared_ptr<tutorial::NotityPlayerPB>;
using CityRecordPtr = std::shared_ptr<tutorial::NotityCityPB>;

// Players and their cities as far as they are known, the own among them. Whoever asks for an unknown player gets a stand-in at
// once and hears by an event when the real record is here. What is known grows old, and is then asked for anew.
class OtherMgr final : public IDEvent, public ModuleEvent<PlayerEvent> {
public:
    explicit OtherMgr(Svrconn& svrconn);
    void Refresh();

    struct Answer {
        PlayerRecordPtr player;  // never nothing
        bool found;
    };
    Answer GetPlayerData(std::optional<std::int64_t> playerID = {});  // the own player without an id
    PlayerRecordPtr GetPlayerDataEx(std::int64_t playerID) const;     // nothing for an unknown one
    CityRecordPtr GetCityData(std::int64_t playerID, ObjectId city) const;

    struct CityPoint {
        tutorial::MapPointPB point;
        std::string name;
    };
    std::optional<CityPoint> getCityPoint(std::int64_t playerID);
    const std::vector<CityRecordPtr>& getTempData() const { return tempData_; }  // the last cities that came

    void reqPlayerByID(std::int64_t playerID);
    void updatePlayerName(const std::string& name);
    void updatePlayerData(const std::function<void(tutorial::NotityPlayerPB&)>& change, std::optional<std::int64_t> playerID = {});

    std::string GetAllianceNameWithSign(std::optional<std::int64_t> playerID = {});  // "(TAG) Name"

private:
    void PlayerDataNotify(const std::shared_ptr<tutorial::NotityPlayerListPB>& push);
    void CityDataNotify(const std::shared_ptr<tutorial::NotityCityListPB>& push);
    void reqWhenOld(std::int64_t playerID);
    void showOwnGoods();

    std::map<std::int64_t, PlayerRecordPtr> playerData_;
    std::map<std::int64_t, std::map<ObjectId, CityRecordPtr>> cityData_;
    std::vector<CityRecordPtr> tempData_;
    std::map<std::int64_t, Ageing> ages_;
    std::int64_t lastAsked_ = 0;
    CommandCallbacks callbacks_;
    std::vector<engine::Listener> ownGoods_;
};

OtherMgr& otherMgr();

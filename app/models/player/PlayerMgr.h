#pragma once

#include "app/component/IDEvent.h"
#include "app/component/ModuleEvent.h"
#include "app/models/base/Item.h"
#include "app/models/base/Svrconn.h"
#include "proto/DailyPB.pb.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tutorial {
class PushDataList;
class ServerMessagePB;
class SingleDataPB;
}

struct PlayerNameEvent {
    std::string newName;
};

// The player who is logged in, and the hub where every change of an owned object is announced.
class PlayerMgr final : public Item, public IDEvent, public ModuleEvent<PlayerNameEvent> {
public:
    explicit PlayerMgr(Svrconn& svrconn);
    void Refresh();

    std::int64_t GetPlayerid() const { return playerid_; }
    void SetPayerid(std::int64_t playerid);
    // The player's key among all that this device keeps for its players: in another world somebody else has his number.
    const std::string& keptAs() const { return keptAs_; }
    void setWorld(std::int64_t number) { world_ = number; }  // before its player
    const std::string& GetName() const { return name_; }
    int GetIcon() const;
    std::string GetIconPng() const;

    // Where the player is now. A login sets it only when it isn't known yet; a visit elsewhere always does.
    int GetKingdom() const { return kingdom_; }
    void SetKingdom(int zone, bool isCross = false);
    void resetKindom() { kingdom_ = 0; }

    // Owned objects, currencies and values, in whole numbers.
    std::int64_t GetGoodsCount(ObjectId object) const;
    std::int64_t GetGoodsCount(int objectId) const { return GetGoodsCount(ObjectId{objectId, 0}); }
    bool ObjectEnough(ObjectId object, std::int64_t value) const { return value <= GetGoodsCount(object); }
    std::int64_t ObjectEnoughCount(ObjectId object, std::int64_t value) const { return GetGoodsCount(object) / value; }
    void dispatchIDEvent(ObjectId object);

    void PlayerProperty();
    void ChangeName(const std::string& name, const std::function<void(bool isRenamed)>& told = {});
    void SetIcon(int iconID);

    bool GetPushState(int kind) const;
    void GetPushData();
    void SetPushData(int kind, bool state);
    void SetToken();
    void sendDeviceType();

    const tutorial::DailyLoginInfoPB& GetDailyLoginData(int kind);
    bool CheckCanCheckIn(int kind) { return !GetDailyLoginData(kind).checked(); }
    int GetSerialLoginDays();
    void RequestDailyLoginData();
    void RequestGetDailyLoginReward(int kind);

    int getStateByServerID(int id) const;
    std::string getServerVersion() const;
    int getBaseVersion() const;

    bool GetExileState() const { return exiled_; }
    void SetExileState() { exiled_ = false; }

    // Marks that screens leave for one another.
    int getMainCityViewType() const { return mainCityViewType_; }
    void setMainCityViewType(int type) { mainCityViewType_ = type; }
    bool getBackKeyTag() const { return backKeyBlocked_; }
    void setBackKeyTag(bool isBlocked) { backKeyBlocked_ = isBlocked; }
    bool getmonitorTag() const { return skillMonitor_; }
    void setmonitorTag(bool isOn) { skillMonitor_ = isOn; }

private:
    void LoginDaysNotify(const tutorial::SingleDataPB& push);
    void takePushData(const tutorial::PushDataList& settings);
    void CityChangeNotify() { exiled_ = true; }
    void ServerMessageNotify(const tutorial::ServerMessagePB& push);
    void chooseVersion(const tutorial::ServerMessagePB& push);
    void storeDaily(const tutorial::DailyLoginInfoPB& record);

    std::int64_t playerid_ = 9999;
    std::int64_t world_ = 0;  // unknown
    std::string keptAs_ = "9999";
    std::string name_;
    int kingdom_ = 0;
    std::map<int, bool> pushData_;
    std::map<int, tutorial::DailyLoginInfoPB> dailyLoginData_;
    bool hasDay_ = false;
    std::map<int, int> serverStates_;
    std::optional<int> baseVersion_;
    std::string serverVersion_;

    bool exiled_ = false;
    int mainCityViewType_ = 0;
    bool backKeyBlocked_ = false;
    bool skillMonitor_ = true;

    CommandCallbacks callbacks_;
};

PlayerMgr& playerMgr();
std::int64_t ownID();

#pragma once

#include "app/logic/city/CityView.h"
#include "host/core/Due.h"
#include "host/core/Production.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/BuildPB.pb.h"

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A building as the host keeps it. `row` names it for good, also when it changes its kind.
struct Building {
    std::int64_t row = 0;
    ObjectId id;
    int lv = 0;
    int state = 0;
    int beforeState = 0;
    double deBuff = 0;
    int tag = 0;     // of the ground block that it stands on
    int target = 0;  // the kind that it is being turned into
    std::optional<Due> job;
    std::optional<Due> slow;
    std::string jobEnd;
    double stored = 0;  // of its own, such as a mine's gold, at `storedSince`
    double storedPerHour = 0;
    HostTime storedSince{};

    bool isFree() const { return state == 0 && !job; }
};

// One player's city as it is now. What changes after it was made is not seen: make a new one.
class HostCity final : public CityView {
public:
    explicit HostCity(const Request& request);

    const std::vector<Building>& all() const& { return records_->buildings; }
    const std::vector<Building>& all() && = delete;  // it would be gone before the loop over it
    const Building* find(ObjectId id) const;
    const Building* findRow(std::int64_t row) const;
    const Building* onTag(int tag) const;
    int castleLevel() const;

    const std::vector<BuildingView>& buildings() const override { return records_->views; }
    // Everybody sees what there was at the last half hour, whether he has stayed or comes now.
    static constexpr std::chrono::minutes betweenLooks{30};
    double storedIn(ObjectId building, int resource) const override;
    double storedNow(const Building& building) const;
    static int goodsWaitingIn(const Building& building);  // until somebody comes for them; 0 for most kinds
    double ownedCount(ObjectId object) const override;
    double additionPercentage(int addid) const override;
    bool hasBuff(int addid) const override;
    double troopUpKeep() const override;
    bool isZonePassed(int zone) const override;
    bool isMonsterBeaten(int monster) const override;

    std::vector<ObjectId> heroesOn(int post) const;

    tutorial::BuildingDataPB message(const Building& building) const;

private:
    struct Records {
        explicit Records(const Request& request);

        std::vector<Building> buildings;
        std::vector<BuildingView> views;
        std::map<int, std::vector<ObjectId>> posts;
    };

    Request request_;
    std::shared_ptr<const Records> records_;
};

// Food that an army eats in an hour.
class UpKeep : Registry<UpKeep> {
public:
    explicit UpKeep(double (*perHour)(const Request&)) : Registry(this), perHour(perHour) {}
    using Registry::all;

    double (*const perHour)(const Request&);
};

// Told when a player's stores have been reckoned anew, after each turn that changed something of his.
class StoresReckoned : Registry<StoresReckoned> {
public:
    explicit StoresReckoned(void (*tell)(Request&, const HostCity&)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, const HostCity&);
};

// Told when a building has reached a level, by work, gold or gift.
class BuildingRisen : Registry<BuildingRisen> {
public:
    explicit BuildingRisen(void (*tell)(Request&, ObjectId building, int lv)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, ObjectId building, int lv);
};

// Adds its own part to the city's record in the store house: posts, prisoners, troops.
class CityPart : Registry<CityPart> {
public:
    explicit CityPart(void (*fill)(Request&, tutorial::CityDataPB&)) : Registry(this), fill(fill) {}
    using Registry::all;

    void (*const fill)(Request&, tutorial::CityDataPB&);
};

namespace city {

// The whole record, as the store house holds it.
tutorial::CityDataPB record(Request& request);
// Tells the player of the city's changed record, where no smaller message does.
void tellRecord(Request& request);
void tellBuilding(Request& request, std::int64_t row);

// Zones and monsters that a player has beaten once and for all.
void markPassed(const Request& request, int object);
bool hasPassed(const Request& request, int object);

}

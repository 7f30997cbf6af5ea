#pragma once

#include "app/logic/city/CityView.h"
#include "app/models/base/Item.h"
#include "app/models/time/TimerItem.h"
#include "proto/BuildPB.pb.h"

#include <memory>

// One building of the player's city. Its countdowns are records that everybody reads live.
class BuildingItem final : public Item {
public:
    explicit BuildingItem(ObjectId id) : Item(id) {}

    void update(std::shared_ptr<tutorial::BuildingDataPB> record);
    void SetTimeInfo(const TimeInfoPtr& timeInfo);   // construction, rebuilding, demolition or repair
    void setFairyTime(const TimeInfoPtr& timeInfo);  // of the slowed state
    void end();                                      // announces that its countdowns are gone

    int lv() const { return record_->mapblock().lv(); }
    int blockState() const { return record_->mapblock().blockstate(); }
    bool isParalysed() const;
    bool isSlowed() const;
    int tag() const { return record_->mapblock().posinfo().x(); }  // of the ground block it stands on
    bool isOutside() const;                                        // beyond the wall
    const tutorial::CityBlockPB& mapBlock() const { return record_->mapblock(); }
    const TimeInfoPtr& timeInfo() const { return timeInfo_; }
    const TimeInfoPtr& slowTimeInfo() const { return slowTimeInfo_; }

    double GetResource(int resource) const;  // waits in the building to be collected
    BuildingView view() const;

private:
    std::shared_ptr<tutorial::BuildingDataPB> record_;
    TimeInfoPtr timeInfo_ = std::make_shared<TimeInfo>();
    TimeInfoPtr slowTimeInfo_ = std::make_shared<TimeInfo>();
    TimerItem timer_;
    TimerItem slowTimer_;
};

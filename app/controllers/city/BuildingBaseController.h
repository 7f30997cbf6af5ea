#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/time/TimeInfo.h"
#include "engine/widget/Button.h"

#include <cstdint>

class TimeLoadingBarBase;

// The base of the screens that a building opens: barracks, hospital, market... They know their building before they show
// anything, and tell about all its levels.
//
//     const BuildingScreen market{Build_Cate::Build_Market, building<MarketController>};
class BuildingBaseController : public SimpleControllerBase {
public:
    explicit BuildingBaseController(ObjectId building);

    void btnMoreInfoCallback() override;

protected:
    static constexpr float belowTitleBar = 104;

    // How a job of the building may be shortened. It asks for help before it costs items, and ends free before both.
    enum class SpeedUp { None, Free, Help, Items };
    // Dresses the button for it, and the bar if there is one. Call it whenever the countdown moves.
    void updateState(const TimeInfoPtr& timeInfo, Button& btn_speed_up, TimeLoadingBarBase* lb_time = nullptr);
    SpeedUp state() const { return state_; }

    const ObjectId building_;

private:
    SpeedUp state_ = SpeedUp::None;
};

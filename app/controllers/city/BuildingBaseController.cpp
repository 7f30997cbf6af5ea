#include "app/controllers/city/BuildingBaseController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/models/queue/QueueLogic.h"
#include "app/util/NodeEffects.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/city/MoreInfoLogic.h"

#include <string>

BuildingBaseController::BuildingBaseController(ObjectId building) : building_(building)
{
    title = DescriptionLT::GetName(building.ObjectID);
}

void BuildingBaseController::btnMoreInfoCallback()
{
    functionCommon::addWidgetToCurWindow(
        std::make_unique<MoreInformation>(DescriptionLT::GetName(building_.ObjectID), MoreInfoLogic::GetMoreInfo(building_)));
}

void BuildingBaseController::updateState(const TimeInfoPtr& timeInfo, Button& btn_speed_up, TimeLoadingBarBase* lb_time)
{
    struct Look {
        std::string_view button;
        std::string_view title;
        std::string_view bar;
    };
    static constexpr Look looks[] = {
        {},
        {"button_green", "btn_title_free", "bar_green"},
        {"button_slate", "btn_title_help", "bar_blue"},
        {"button_gold", "btn_title_speedup", "bar_blue"}};

    const SpeedUp next =
        !::isRunning(timeInfo)                    ? SpeedUp::None
        : QueueLogic::CheckQueueIsFree(*timeInfo) ? SpeedUp::Free
        : QueueLogic::CheckQueueIsHelp(*timeInfo)
            ? SpeedUp::Help
            : SpeedUp::Items;
    if (next == state_)
        return;
    state_ = next;
    if (next == SpeedUp::None)
        return;
    const Look& look = looks[static_cast<int>(next)];
    functionCommon::setButtonLook(btn_speed_up, std::string{look.button});
    btn_speed_up.setTitle(textOf(look.title));
    if (lb_time)
        lb_time->setLBTexture(look.bar);
}

/*
 * Draws an approaching army next to the player's city and counts down to its arrival. The
 * constructor builds the scene once from the march in the letter; after that only the time
 * changes. Each second arrivalOf() looks for the march on the world map again and showTime()
 * writes what is left, or hides it.
 */
#include "app/views/mail/MailEarlywarnLayer.h"

#include "app/constant/WholeDefineMap.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/views/mail/BattleHead.h"
#include "app/views/march/PlaceView.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// Describes the city from the player's own data, so its look doesn't depend on what the map holds
// for that point.
PlaceLook ownCity(const tutorial::MapPointPB& point)
{
    const auto entry = std::make_shared<tutorial::BlockDataPB>();
    *entry->mutable_point() = point;
    entry->set_cate(MapBlockCate::Block_City);
    entry->set_playerid(playerMgr().GetPlayerid());
    setObjectId(entry->mutable_cityid(), cityMgr().id());
    return placeLook(BlockData{entry});
}

// Gives null if the map has no data for the target or no march of this player goes there. If he
// has several on the way, the first in the list counts.
TimeInfoPtr arrivalOf(const tutorial::EarlyWarningMarchPB& march)
{
    const BlockPtr city = worldMapMgr().GetPointData(march.targetpoint());
    const auto coming = city ? city->GetArriveArmyList() : std::vector<MarchPtr>{};
    const auto same = std::ranges::find_if(coming, [&](const MarchPtr& each) { return each->armyinfo().playerid() == march.playerid(); });
    return same == coming.end() ? nullptr : timeOf(*same);
}

}

MailEarlywarnLayer::MailEarlywarnLayer(const tutorial::EarlyWarningMarchPB& march, bool isClear)
{
    Node& head = addChild(loadLayout("mail_earlywarn_layer"));
    setHeight(head.height());
    Node& scene = get("panel_scene");
    scene.setSize({screen().size().width, head.height()});
    showPlace(scene, {});
    Node& city = scene.add<Node>();
    city.setSize({240, scene.height()});
    city.setPosition({10, 20});
    city.setOrder(300);
    standOn(city, ownCity(march.targetpoint()), 1.1f);
    drawUp(scene, march.armydata(), false, isClear);
    // The arrows run left towards the city and grow stronger: the first has opacity 0.4, the last
    // stands 104 further left with 1.0. Order 301 puts them above the city's 300.
    constexpr int steps = 5;
    for (int i = 0; i < steps; ++i) {
        Image& chevron = scene.add<Image>("march_enemy");
        chevron.setPosition({scene.width() * 0.55f - static_cast<float>(i) * 26, 92});
        chevron.setRotation(180);
        chevron.setOpacity(0.4f + 0.15f * static_cast<float>(i));
        chevron.setOrder(301);
    }
    showTime(arrivalOf(march));
    // The march is copied, as the constructor's reference may be gone by the next tick.
    keep(scheduler().every(1s, [this, march] { showTime(arrivalOf(march)); }));  // they may have arrived, or turned back
}

void MailEarlywarnLayer::showTime(const TimeInfoPtr& timeInfo)
{
    // The time may be null, so remaining() is read only once this has said that it runs.
    const bool isComing = ::isRunning(timeInfo);
    get("lab_until").setVisible(isComing);
    get<Label>("lab_time").setText(isComing ? functionCommon::getTimeStringBySeconds(std::int64_t(timeInfo->remaining())) : "");
}

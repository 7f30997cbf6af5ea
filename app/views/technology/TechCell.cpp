/*
 * Draws one technology of the tree and opens the right window for one. A host turns a
 * TechnologyItem into Data with dataOf and hands it to resetData, which sets pictures and texts
 * and then calls showLight and showTimes. The light and the clock depend on whether research runs,
 * the touch hint on whether the technology is sealed. A timer repeats showTimes alone each second,
 * so any other change needs a new resetData.
 */
#include "app/views/technology/TechCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/technology/TechnologyLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/Windows.h"
#include "app/views/technology/TechnologyPopLayer.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int glowing = 1;  // tag of the actions
const Color locked = Color::hex(0x8A8E98);

// The order decides: a sealed technology is red even at its top level, and one at 5 of 5 is orange
// before blue is considered.
std::string_view qualityOf(const TechCell::Data& data)
{
    if (data.isSealed)
        return "red";
    if (data.lv >= data.MaxLv)
        return "orange";
    return data.lv > 0 ? "blue" : "white";
}

} // namespace

// `mayBeLearnt` isn't filled in here and keeps its default; it is what lights a technology that
// isn't being researched.
TechCell::Data TechCell::dataOf(const TechnologyItem& technology)
{
    return {.ObjectID = technology.ObjectID_,
            .lv = technology.lv(),
            .MaxLv = technology.MaxLv(),
            .isUnlocked = technology.isUnlocked(),
            .isSealed = technology.isSealed(),
            .timeInfo = technology.timeInfo()};
}

// The layout must be loaded before bindNodes, which looks up its nodes by name, and the pointers
// are used right after.
TechCell::TechCell(std::function<void()> callback)
{
    addChild(loadLayout("tech_cell"));
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(*this,
              {{"btn_tech", btn_tech},
               {"img_light", img_light},
               {"img_icon", img_icon},
               {"img_frame", img_frame},
               {"img_tech_lock", img_tech_lock},
               {"img_red", img_red},
               {"lab_tech_name", lab_tech_name},
               {"lab_tech_progress", lab_tech_progress},
               {"lab_touch", lab_touch},
               {"lab_tip", lab_tip},
               {"lab_time", lab_time},
               {"lab_clock", lab_clock},
               {"loadingbar_tech", loadingbar_tech}});
    lab_touch->setText(textOf("relieve_touch"));
    lab_tip->setText(textOf("sealed_time_tip"));
    btn_tech->setSwallows(false);  // the tree scrolls under a finger that began here
    btn_tech->onTap(std::move(callback));
}

void TechCell::resetData(const Data& data)
{
    // Kept as a copy because the timer calls showTimes later, when the caller's data may be gone.
    data_ = data;
    const std::string quality{qualityOf(data)};
    // Technologies that open a troop get a larger icon panel. Both sizes are set, so a cell that
    // is given other data doesn't keep the old one.
    const bool opensTroop = std::ranges::count(L_TechnologyTroopMapper(), data.ObjectID, &TechnologyTroop::TechID) > 0;
    get("panel_icon").setSize(opensTroop ? Size{137, 142} : Size{100, 100});
    btn_tech->setPictures("slot_" + quality, "slot_" + quality, "slot_" + quality);
    img_frame->setPicture("frame_" + quality);
    img_icon->setPicture(DescriptionLT::GetIcon(data.ObjectID));
    img_icon->setTint(data.isUnlocked ? Color{} : locked);
    img_tech_lock->setVisible(!data.isUnlocked);
    lab_tech_name->setText(DescriptionLT::GetName(data.ObjectID));
    lab_tech_progress->setText(std::to_string(data.lv) + "/" + std::to_string(data.MaxLv));
    // A top level of 0 would divide by zero and shows an empty bar instead; 2 of 5 gives 40.
    loadingbar_tech->setPercent(data.MaxLv > 0 ? 100.0f * float(data.lv) / float(data.MaxLv) : 0);

    // The order matters: showTimes reads from the clock panel whether research runs, and showLight
    // is what sets that panel.
    showLight();
    showTimes();
}

// A light lies behind what can be learnt now. While something is being learnt it swells and fades behind that alone.
void TechCell::showLight()
{
    constexpr float atRest = 0.8f, least = 0.6f;
    // A sealed technology can have a running time as well, but that one belongs to the seal and
    // mustn't show the clock.
    const bool isResearching = !data_.isSealed && ::isRunning(data_.timeInfo);
    img_light->setVisible(isResearching || data_.mayBeLearnt);
    Node& clock = get("panel_clock");
    // Only a change touches the animation, so repeated calls with the same state don't start the
    // swelling over. The old action is stopped and the opacity put back first, or the light would
    // rest at whatever point of the fade it had reached.
    if (isResearching != clock.isVisible()) {
        clock.setVisible(isResearching);
        img_light->stopActions(glowing);
        img_light->setOpacity(atRest);
        if (isResearching)
            img_light->run(forever(sequence(fadeTo(900ms, least), fadeTo(900ms, 1))), glowing);
    }
}

// The countdown is read from the shared record. When it's over only the host knows what comes of it.
void TechCell::showTimes()
{
    // As with the light, the pulse is started or stopped only when the seal changes; the timer
    // comes through here each second and would otherwise restart it.
    if (data_.isSealed != lab_touch->isVisible()) {
        lab_touch->setVisible(data_.isSealed);
        lab_touch->stopActions(glowing);
        if (data_.isSealed)
            lab_touch->run(forever(sequence(fadeTo(1s, 0.2f), fadeTo(1s, 1))), glowing);
    }
    // A seal whose time has run out still shows the touch hint, but no countdown.
    const bool counts = data_.isSealed && ::isRunning(data_.timeInfo);
    lab_tip->setVisible(counts);
    lab_time->setVisible(counts);
    img_red->setVisible(counts);
    const bool isResearching = get("panel_clock").isVisible();
    // With nothing to count the timer ends itself from within its own tick or from resetData.
    if (!counts && !isResearching)
        return countdown_.end();
    (counts ? lab_time : lab_clock)->setText(functionCommon::getTimeStringBySeconds(data_.timeInfo->remaining()));
    // Started once; later ticks find it set and only renew the text. The first text is written
    // above without waiting a second.
    if (!countdown_)
        countdown_ = scheduler().every(1s, [this] { showTimes(); });
}

void openTechnology(int technology)
{
    const TechnologyItem* const item = researchInstituteMgr().GetTechnologyByID(technology);
    // An unknown id opens nothing. A sealed technology is sent to the seal's screen with its
    // level, and only the others get the usual window.
    if (!item)
        return;
    if (item->isSealed()) {
        functionCommon::openFor(SealWish{technology, item->lv()});
        return;
    }
    openWindow<TechnologyPopLayer>(item->id());
}

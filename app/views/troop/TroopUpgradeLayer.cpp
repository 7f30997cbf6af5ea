/*
 * Shows the level and the properties of one kind of troops, lets the player open or raise it with
 * pieces, and dismisses idle men. The buttons only send requests to the barracks model; the window
 * changes when a troop event for this kind comes back. refresh() then draws everything anew, and
 * the opener is told after it.
 */
#include "app/views/troop/TroopUpgradeLayer.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineSound.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/troop/BarracksLogic.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/troop/TroopInfoLayer.h"
#include "app/views/troop/TroopPortrait.h"
#include "app/views/troop/TroopStep.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>

namespace {

const ListedScreens troopUpgrade{[](ScreenList& list) {
    list.add<TroopUpgradeLayer>("TroopUpgradeLayer", [] { return std::make_unique<TroopUpgradeLayer>(80000); });
}};

constexpr float belowList = 168;
constexpr float row = 66;
constexpr std::size_t mostRows = 7;
constexpr std::array shown{3003, 3004, 3001, 3007, 3008};  // attack near and far, health, speed, reach

std::string namesOf(const std::vector<int>& arms)
{
    // An empty list would leave a gap in the sentence, so it gets words of its own.
    return arms.empty() ? textOf("troop_lab_no_strongvs") : listText(arms, DescriptionLT::GetName);
}

std::vector<BarracksLogic::Property> propertiesOf(int troop, bool withGains)
{
    const int lv = barracksMgr().getTroopLv(troop);
    std::vector<BarracksLogic::Property> properties;
    // The chosen base properties come first in the order of the list above, then the extra ones,
    // so this order is the one on the screen.
    for (const int property : shown)
        properties.push_back(BarracksLogic::getBaseProperty(property, troop, lv, withGains));
    // Without a known top level the present one serves as the limit.
    for (auto& property : BarracksLogic::getExPropertyAll(troop, lv, TroopLT::GetTroopTopLevel(troop).value_or(lv), withGains))
        properties.push_back(std::move(property));
    return properties;
}

}

// Two to a row.
class TroopUpgradeCompareCell final : public engine::Row {
public:
    TroopUpgradeCompareCell() : Row("troop_upgrade_compare_cell") {}
    static int rowId(const BarracksLogic::Property& property) { return property.id; }
    void setData(const BarracksLogic::Property& property)
    {
        get<Label>("lab_name").setText(property.name);
        // A property that is still locked shows the level that opens it instead of its value, and
        // is dimmed. With a lockLv of 0 the value stands at full strength.
        get<Label>("lab_value").setText(property.lockLv ? textOf("recharge_lv", {{"lv", property.lockLv}}) : property.value);
        get<Label>("lab_upgrade").setText(property.upgradeValue);
        setOpacity(property.lockLv ? 0.6f : 1);
    }
};

TroopUpgradeLayer::TroopUpgradeLayer(int troop, std::function<void()> changed)
    : WindowBase(DescriptionLT::GetName(troop), "Full"), troopID(troop), changed_(std::move(changed))
{
    constexpr float side = 180;
    portrait = &setThing(std::make_unique<TroopPortrait>(), side);
    addToWindow(loadLayout("troop_upgrade_info"));
    bindNodes(*this, {{"chooser", chooser}, {"btn_stats", btn_stats}, {"btn_dismiss", btn_dismiss}, {"list", list}});
    btn_stats->onTap([this] { btnUpgradeCallBack(); });
    // The taps for information take a copy of the kind and need nothing of this window.
    get<Button>("btn_info").onTap([troop] { openWindow<TroopInfoLayer>(troop); });
    get<Button>("btn_help").onTap([troop] {
        std::vector<MoreInformation::Section> sections;
        // Only the ids are used here, so the gains are not asked for.
        for (const auto& property : propertiesOf(troop, false))
            sections.push_back({.desc = DescriptionLT::GetDes(property.id), .subTitle = DescriptionLT::GetName(property.id)});
        openWindow<MoreInformation>(textOf("task_more_info"), std::move(sections));
    });
    keep(chooser->changed().connect([this](std::int64_t) { offerDismissal(); }));
    btn_dismiss->onTap([this] {
        // The count is read before the window closes. Closing does not wait for the answer.
        barracksMgr().DismissTroop(troopID, chooser->count());
        closeWindow();
    });
    keep(gViewEvent.addEventListener<event_close_soldier_layer_back>([this] { closeWindow(); }));
    keep(barracksMgr().addModuleEventListener([this](const TroopEvent& event) {
        // The model reports other kinds as well, and those leave this window as it is.
        if (event.ObjectID != troopID)
            return;
        // Dismissed or newly trained men may bring an event too, but only a raise is worth the
        // sound.
        if (event.isUpgradeLevel)
            functionCommon::playSoundDeffect("roulette_rank_2");
        // Redrawing is left to the scheduler instead of being done inside the model's event. This
        // window comes first, then the opener, which may have given no function.
        later_ = scheduler().after({}, [this] {
            refresh();
            if (changed_)
                changed_();
        });
    }));
    refresh();
}

// Meant to be called again after any change, so what a locked kind hides is set for both cases.
void TroopUpgradeLayer::refresh()
{
    const bool isOpen = barracksMgr().CheckTroopLock(troopID);
    const int lv = barracksMgr().getTroopLv(troopID);
    const TroopStep step = TroopStep::of(troopID);
    portrait->show(troopID, lv);
    portrait->setLocked(!isOpen);
    // Where a building or a technology is missing, there is only something to read here.
    const bool takesPieces = step.needs == TroopStep::Needs::Pieces;
    get("panel_piece").setVisible(takesPieces);
    btn_stats->setVisible(takesPieces);
    showPieces(*this, step);
    btn_stats->setTitle(textOf(isOpen ? "upgrade" : "open"));
    // The button stays visible at the top level or with too few pieces, but can't be tapped.
    btn_stats->setEnabled(step.isReady);

    const auto inhibition = BarracksLogic::GetTroopInhibitInfo(troopID, lv);
    get<Label>("lab_strong").setText(textOf("troop_lab_strongvs", {{"_type", namesOf(inhibition.Advantaged)}}));
    get<Label>("lab_weak").setText(textOf("troop_lab_weakvs", {{"_type", namesOf(inhibition.Disadvantaged)}}));
    // Gains are shown only when the raise can be made now; a locked kind has no level to gain
    // from.
    auto properties = propertiesOf(troopID, isOpen && step.isReady);
    // The new texts may change the height of the head, so the layout is settled before that height
    // is read.
    settle();
    const float aboveList = get("panel_head").height() + 12;
    list->setPlacement({.left = 0, .right = 0, .top = aboveList, .bottom = belowList});
    // Two properties share a row: 9 need (9 + 1) / 2 = 5 rows, 330 high, while 20 would need 10
    // and stop at 7, 462 high. The size is taken before the list is moved away below.
    fitTo(aboveList + belowList + 8 + row * float(std::min(mostRows, (properties.size() + 1) / 2)));
    list->show<TroopUpgradeCompareCell>(std::move(properties));

    get("panel_dismiss").setVisible(isOpen);
    // Only idle men can be dismissed, so the limit follows their number after each event.
    chooser->setMost(barracksMgr().GetIdleTroopCount(troopID));
    // Called directly as well, so that the button is right even if the new limit leaves the count
    // as it was.
    offerDismissal();
}

void TroopUpgradeLayer::offerDismissal()
{
    // With nobody chosen there is nothing to dismiss, and the title still names the 0.
    btn_dismiss->setEnabled(chooser->count() > 0);
    btn_dismiss->setTitle(textOf("troop_dismiss_num", {{"num", functionCommon::convertkDecimalStyle(chooser->count())}}));
}

void TroopUpgradeLayer::btnUpgradeCallBack()
{
    const auto technology = TroopLT::GetTroopTechnology(troopID);
    const auto* const known = technology ? researchInstituteMgr().GetTechnologyByID(*technology) : nullptr;
    // A sealed technology is caught before anything is sent, so the button does not start to wait.
    if (known && known->isSealed()) {
        openWindow<SimpleTipWindow>(
            {.title = textOf("tip_default_title"),
             .content = textOf("tip_errdefine_3109"),
             .btnTitle = textOf("troop_btn_academy"),
             .callback = [this] {
                 closeWindow();
                 // The training window may lie below and listens for this event, so it closes too
                 // before the institute opens.
                 gViewEvent.dispatchEvent(event_producttroop{});
                 functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Institute);
             }});
        return;
    }
    // The level on the screen is not touched here; it follows with the troop event after the
    // request.
    WaitingView::startWaiting_widget(btn_stats);
    barracksMgr().SendTroopUpgrade(troopID);
}

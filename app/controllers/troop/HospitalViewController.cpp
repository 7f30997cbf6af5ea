/*
 * Shows the wounded and those in care as cards, lets the player pick how many of each kind to
 * heal, and sends that choice to barracksMgr(). The pick lives in chosen_, whose CureList is the
 * wish and whose other fields are the costs computed from it. Changes to the wish go through
 * refresh(), which trims it to the wounded who are still there, has HospitalLogic compute the
 * costs anew and ends in showCosts(). heal() hands the list over and empties the choice.
 */
#include "app/controllers/troop/HospitalViewController.h"

#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/main/ResourceBarLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/troop/SelectHealCountLayer.h"
#include "app/views/troop/TroopCellLayer.h"
#include "app/views/troop/TroopJobBar.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>

namespace {

// These two objects register the screen when the program starts: one for the building, the other
// under a name for the list of screens, where it opens hospital number 1.
const BuildingScreen hospitals{Build_Cate::Build_Hospital, building<HospitalViewController>, {"icon_function_hospital", "hospital_home_btn_heal"}};
const ListedScreens hospitalScreen{[](ScreenList& list) {
    list.add<HospitalViewController>("HospitalViewController", [] {
        return std::make_unique<HospitalViewController>(ObjectId{Build_Cate::Build_Hospital, 1});
    });
}};

// Each name is the common ending of three nodes in the layout: btn_, img_ and lab_. A new entry
// here needs all three.
constexpr std::array<std::pair<int, std::string_view>, 5> resourcesForHealing{
    {{objectCateID::STONE, "stone"},
     {objectCateID::WOOD, "wood"},
     {objectCateID::ORE, "ore"},
     {objectCateID::FOOD, "food"},
     {objectCateID::SILVER, "silver"}}};

}

HospitalViewController::HospitalViewController(ObjectId hospital) : BuildingBaseController(hospital)
{
    speaker = WhoSpeaks::herbalist;
    hasMoreInfo = true;
    addChild(loadLayout("yi_yuan"));
    bindNodes(*this, {{"place", place}, {"list", list}, {"btn_heal", btn_heal}, {"btn_instant_heal", btn_instant_heal}});
    place->show(hospital);
    get("panel_job").add<TroopJobBar>(QueueType::CureProQue, textOf("hospital_cancel_heal_tip"));
    for (const auto& [resource, name] : resourcesForHealing)
        get<Button>("btn_" + std::string(name)).onTap([this, wish = ResourceWish{resource}, icon = &get("img_" + std::string(name))] {
            // The listener is kept in a member so that onCleanup() can end it before the page
            // goes; the callback refers to this page's icon.
            opening_ = openFlashing(*icon, wish);
        });
    get<Button>("btn_queue_all").onTap([this] {
        chosen_ = HospitalLogic::GetAllTroopCureInfo(ownCity(), barracksMgr());
        refresh();
        // An empty list after refresh() means that nothing could be picked for all at once, so the
        // first kind with wounded gets its own window.
        if (!chosen_.CureList.empty())
            return;
        for (const auto& wounded : HospitalLogic::GetHospitalInfo(ownCity(), barracksMgr()).troops)
            if (wounded.injured > 0)
                return choose(wounded.ObjectID);  // its window names what is short
    });
    btn_heal->onTap([this] { heal(ProductionMode::PM_Resources); });
    btn_instant_heal->onTap([this] { heal(ProductionMode::PM_Instant); });
}

void HospitalViewController::viewDidLoad()
{
    redrawOn(barracksMgr());
    redrawOn(timeQueueMgr());
    // The split between scene and list depends on the screen's height, so a resize needs a new
    // layout.
    keep(screen().resized().connect([this] { redrawLater(); }));
    refresh();
}

void HospitalViewController::refresh()
{
    const auto info = HospitalLogic::GetHospitalInfo(ownCity(), barracksMgr());
    // Those in care still take up room, so both groups count against MarchSize. With 300 wounded,
    // 100 in care and room for 1,000 the first bar stands at 40 and the healing bar at 25.
    const std::int64_t patients = info.InjuredCount + info.CureCount;
    get<Label>("lab_value").setText(functionCommon::convertkDecimalStyle(patients) + " / " + functionCommon::convertkDecimalStyle(info.MarchSize));
    get<ProgressBar>("loadingbar_hospitalized")
        .setPercent(info.MarchSize > 0 ? std::min(100.0f, 100.0f * float(patients) / float(info.MarchSize)) : 0);
    get<Label>("lab_blood").setText(functionCommon::convertkDecimalStyle(info.CureCount) + " / " + functionCommon::convertkDecimalStyle(patients));
    get<ProgressBar>("loadingbar_heal").setPercent(patients > 0 ? 100 * float(info.CureCount) / float(patients) : 0);

    std::vector<TroopCard> cards;
    // The wish is rebuilt from the current wounded, so kinds that have none left drop out of it.
    Soldiers stillThere;
    for (const auto& wounded : info.troops) {
        if (wounded.injured == 0)
            continue;
        const auto wish = chosen_.CureList.find(wounded.ObjectID);
        // A wish for 50 shrinks to 30 when just 30 are still wounded. A count of 0 isn't copied,
        // which is how addTroopList() with 0 removes a kind.
        const std::int64_t chosen = wish == chosen_.CureList.end() ? 0 : std::min(wish->second, wounded.injured);
        if (chosen > 0)
            stillThere[wounded.ObjectID] = chosen;
        cards.push_back(
            {.troop = wounded.ObjectID, .level = wounded.level, .count = wounded.injured, .more = chosen, .tapped = [this, troop = wounded.ObjectID] {
                 choose(troop);
             }});
    }
    get("panel_choice").setVisible(!cards.empty());
    get("img_hospital_bottom").setVisible(!cards.empty());
    // Soldiers in care follow the wounded and can't be tapped. A kind with both gets two cards.
    for (const auto& wounded : info.troops)
        if (wounded.inCure > 0)
            cards.push_back({.troop = wounded.ObjectID, .level = wounded.level, .count = wounded.inCure, .isInCare = true});
    get("lab_none").setVisible(patients == 0);
    // The ground is set before shareRoom(), which may still replace it with the idle one when the
    // scene is low.
    place->setGround(patients == 0 ? "place_20003_idle" : "place_20003");
    // This must follow the setVisible() calls above, because hidden panels take no room, and
    // precede the move of the cards, because it needs their number.
    shareRoom(cards.size());
    list->show<TroopCellLayer>(std::move(cards));
    // The whole of chosen_ is replaced, so costs and list always belong together when showCosts()
    // reads them.
    chosen_ = HospitalLogic::GetTroopCureInfo(ownCity(), barracksMgr(), stillThere);
    showCosts();
}

// The wounded come first: what they leave is the scene's, unless it's too little.
void HospitalViewController::shareRoom(std::size_t cards)
{
    constexpr float heightOfCard = 232, leastScene = 140, lowScene = 240, titleAndGoods = 146, gaps = 40;
    float room = screen().size().height - titleAndGoods - gaps;
    for (const char* const other : {"panel_hospital_top", "panel_job", "panel_choice", "img_hospital_bottom"})
        if (get(other).isVisible())
            room -= get(other).height();
    // Three cards stand in a row, and a started row counts in full: 7 cards make 3 rows, 696 high.
    // With a room of 900 that leaves 204, enough for the scene but with the idle ground.
    const float wanted = float((cards + 2) / 3) * heightOfCard;
    const bool hasScene = room - wanted >= leastScene;
    place->setVisible(hasScene);
    if (room - wanted < lowScene)
        place->setGround("place_20003_idle");  // only the house would be seen whole
    // Without the scene the list takes all the room and scrolls within it. Otherwise it is as high
    // as its cards, and at least 1 when there are none.
    list->setHeight(hasScene ? std::max(wanted, 1.0f) : room);
}

void HospitalViewController::showCosts()
{
    for (const auto& [resource, name] : resourcesForHealing) {
        const auto needed = std::int64_t(chosen_.ResourceCond.value(resource));
        auto& text = get<Label>("lab_" + std::string(name));
        text.setText(functionCommon::convertNumberWithUnit(double(needed)));
        // Owning exactly what is needed is enough. A shortage changes the label's style here and
        // doesn't disable a button.
        applyStyle(text, needed > playerMgr().GetGoodsCount(resource) ? "label.resource.missing" : "label.resource");
    }
    functionCommon::setPrice(*btn_instant_heal, objectCateID::GOLD, chosen_.InstantCraft.value_or(0), "lab_instant_heal_gold");
    get<Label>("lab_heal_time").setText(functionCommon::getTimeStringBySeconds(chosen_.RecruitTime));
    const bool isChosen = !chosen_.CureList.empty();
    get("panel_heal_price").setVisible(isChosen);  // no coin without a price
    get("lab_instant_heal").setPlacement({.left = 8, .right = 8, .top = isChosen ? 16.0f : 34.0f});
    // InstantCraft may hold no value. The price then reads 0, but the button stays off, so that 0
    // can't be taken for an offer.
    btn_instant_heal->setEnabled(isChosen && chosen_.InstantCraft);
    // Healing with resources also needs CheckQueue() to agree for the healing queue; the instant
    // way doesn't ask for it.
    btn_heal->setEnabled(isChosen && QueueLogic::CheckQueue(QueueType::CureProQue));
}

// A tap takes the kind out again: whoever closes the window without an answer leaves it out.
void HospitalViewController::choose(int troop)
{
    chosen_.CureList.erase(troop);
    // The refresh recomputes ResourceCond without this kind, so the window receives what the other
    // chosen kinds already cost.
    refresh();
    openWindow<SelectHealCountLayer>(troop, chosen_.ResourceCond, [this, troop](std::int64_t count) { addTroopList(troop, count); });
}

void HospitalViewController::addTroopList(int troop, std::int64_t count)
{
    // The count replaces an earlier one and isn't added to it; refresh() then limits it to the
    // wounded.
    chosen_.CureList[troop] = count;
    refresh();
}

void HospitalViewController::heal(ProductionMode proMode)
{
    // The waiting sign goes on the button that belongs to the mode, before the request is sent.
    WaitingView::startWaiting_widget(proMode == ProductionMode::PM_Resources ? btn_heal : btn_instant_heal);
    barracksMgr().CureTroop(chosen_.CureList, proMode);
    // The choice is emptied at once, without waiting for the answer, and only after CureTroop()
    // has been given the list.
    chosen_ = {};
    refresh();
}

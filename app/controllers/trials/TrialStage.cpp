#include "app/controllers/trials/TrialStage.h"

#include "app/core/Landscape.h"
#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/trials/Trials.h"
#include "app/controllers/trials/TrialsChapterSelectLayer.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

double powerOf(int troop, int lv, double count)
{
    return TroopLT::GetPower(troop, lv).value_or(0) * count;
}

const ListedScreens trialStage{[](ScreenList& list) {
    list.add<MarchController>("TroopLineup", [] {
        return std::make_unique<MarchController>(
            MarchParam{.mType = BattleQueue_Cate::BattleQueue_PVE, .stage = [] { return std::make_unique<TrialStage>(300004); }});
    });
}};

}

TrialStage::TrialStage(int zone)
{
    setPlacement({.left = 0, .right = 0, .top = 100});
    setHeight(340);
    setUpright(true);
    Node& layout = addChild(loadLayout("trial_stage"));
    bindNodes(layout, {{"panel_own", panel_own}, {"panel_foe", panel_foe}});
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    if (!row)
        return;
    layout.get<Image>("img_land").setPicture(battleLand(TrialsLogic::getPVPMapIndexByChapter(TrialsLogic::changePVPZoneIdToChapter(zone))));
    layout.get<Label>("lab_foe").setText(DescriptionLT::GetName(zone));
    layout.get<RewardLine>("rewards").show(gainsOf(row->BaseReward));
    layout.get<Label>("lab_cost").setText(std::to_string(int(row->EnterCond.value(objectCateID::Vitality))));
    std::vector<Fighters> army;
    for (const auto& [troop, lv, count] : row->TroopList) {
        army.push_back({troop, std::llround(count)});
        guards_ += powerOf(troop, int(lv), count);
    }
    layout.get<Label>("lab_foe_power").setText(functionCommon::convertkDecimalStyle(std::int64_t(guards_)));
    fill(*panel_foe, army, false);
}

void TrialStage::show(const std::vector<MarchTroop>& lines)
{
    std::vector<Fighters> army;
    double power = 0;
    for (const MarchTroop& line : lines)
        if (line.count > 0) {
            army.push_back({line.troop, line.count});
            power += powerOf(line.troop, line.lv, double(line.count));
        }
    auto& lab_power = get<Label>("lab_own_power");
    lab_power.setText(functionCommon::convertkDecimalStyle(std::int64_t(power)));
    lab_power.setColor(power < guards_ ? Color::hex(0xFF8E78) : Color::hex(0xF4EAD2));
    panel_own->removeChildren();
    fill(*panel_own, army, true);
}

// The four largest armies, two beside each other and two behind them.
void TrialStage::fill(Node& side, const std::vector<Fighters>& army, bool isOwn) const
{
    constexpr std::size_t most = 4, lanes = 2;
    constexpr float room = 232, width = 320, toTheFront = 44;
    std::vector<Fighters> shown = army;
    std::ranges::stable_sort(shown, std::greater{}, &Fighters::count);
    shown.resize(std::min(shown.size(), most));
    float tallest = 1;
    for (const Fighters& fighters : shown)
        tallest = std::max(tallest, BaseLegion::heightOf(fighters.troop));
    const float scale = room / float(lanes) / tallest, lane = room / float(std::min(lanes, std::max<std::size_t>(1, shown.size())));
    std::array<float, lanes> behind;  // whoever stands in front
    behind.fill(toTheFront);
    for (std::size_t i = 0; i < shown.size(); ++i) {
        constexpr int figures = 9;
        auto& block = side.add<BaseLegion>(shown[i].troop, shown[i].count, isOwn, figures);
        block.setScale(scale);
        const float front = std::exchange(behind[i % lanes], behind[i % lanes] + block.depth());
        block.setPosition(
            {isOwn ? width - front : front,
             room - lane * (float(i % lanes) + 0.5f) + (BaseLegion::footOf(shown[i].troop) - BaseLegion::heightOf(shown[i].troop) / 2) * scale});
        block.setOrder(int(room - block.position().y));
    }
}

bool hasTroopStamina(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    const double cost = row ? row->EnterCond.value(objectCateID::Vitality) : 0;
    const bool isEnough = double(playerMgr().GetGoodsCount(objectCateID::Vitality)) >= cost;
    if (!isEnough)
        openBuyWindow({BuyPortion::TroopStamina});
    return isEnough;
}

void openTrialLineup(int zone, bool isSweep)
{
    if (!hasTroopStamina(zone))
        return;
    gNavigationController->pushNew<MarchController>(MarchParam{
        .mType = BattleQueue_Cate::BattleQueue_PVE,
        .btnTitle = textOf(isSweep ? "lab_shaodan" : "btn_title_attack"),
        .launch =
            [zone, isSweep](const ArmyMgr::Troops& troops) {
                WaitingView::startWaiting();
                troopTrialsMgr().reqPveBattle(zone, troops, isSweep);
            },
        .stage = [zone] { return std::make_unique<TrialStage>(zone); }});
}

void sweepAgain(int zone)
{
    if (!hasTroopStamina(zone))
        return;
    auto& trials = troopTrialsMgr();
    if (trials.sweptZone() != zone)
        return openTrialLineup(zone, true);
    WaitingView::startWaiting();
    trials.getSaodanBattleResult();
}

void askToSweepAgain(int zone)
{
    if (troopTrialsMgr().sweptZone() != zone)
        return openTrialLineup(zone, true);
    if (!hasTroopStamina(zone))
        return;
    functionCommon::addWidgetToCurWindow(std::make_unique<SimpleWindow>(SimpleWindow::Param{
        .title = textOf("tip_default_title"),
        .content = textOf("solder_not_enough"),
        .lBtnTitle = textOf("lab_shaodan"),
        .lBtnCallback = [zone] { sweepAgain(zone); },
        .rBtnTitle = textOf("hospital_btn_choose"),
        .rBtnCallback = [zone] { openTrialLineup(zone, true); }}));
}

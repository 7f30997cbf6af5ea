/*
 * Shows both sides of a troop trial before the fight and opens the screens that lead into it.
 * `TrialStage` reads the guards from the zone's row once; each call of `show` then draws them up
 * against the soldiers chosen so far and compares the power of both. The functions below check
 * stamina and then either open the lineup with this stage or repeat the last sweep. Requests go
 * through the troop trials manager, with the waiting view started first.
 */
#include "app/controllers/trials/TrialStage.h"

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
#include "app/core/FigureHeight.h"
#include "app/core/Landscape.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <cmath>

namespace {

double powerOf(int troop, int lv, double count)
{
    // A troop without a power entry counts as 0 and does not spoil the sum.
    return TroopLT::GetPower(troop, lv).value_or(0) * count;
}

bool hasTroopStamina(int zone)
{
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    // A zone without a row costs nothing here, so the check lets it pass.
    const double cost = row ? row->EnterCond.value(objectCateID::Vitality) : 0;
    return double(playerMgr().GetGoodsCount(objectCateID::Vitality)) >= cost;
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
    setUpright(true);
    Node& layout = addChild(loadLayout("trial_stage"));
    bindNodes(layout, {{"people", people}, {"counts", counts}});
    const ZoneChapterRow* const row = WorldMapLT::GetChapterInfoByZoneID(zone);
    // For an unknown zone there are no guards and their power stays 0, so `show` still works and
    // draws only the player's own side.
    if (!row)
        return;
    layout.get<Image>("img_land").setPicture(battleLand(TrialsLogic::getPVPMapIndexByChapter(TrialsLogic::changePVPZoneIdToChapter(zone))));
    layout.get<Label>("lab_foe").setText(DescriptionLT::GetName(zone));
    layout.get<RewardLine>("rewards").show(gainsOf(row->BaseReward));
    layout.get<Label>("lab_cost").setText(std::to_string(int(row->EnterCond.value(objectCateID::Vitality))));
    // Each kind adds one entry to `guards_.kinds` and one label to `counts`, in the same order.
    // `placeCounts` pairs them by position, so nothing else may be added to `counts`.
    for (const auto& [troop, lv, count] : row->TroopList) {
        guards_.kinds.push_back({troop, std::llround(count)});
        guardsPower_ += powerOf(troop, int(lv), count);
        auto& number = counts->add<Label>(functionCommon::convertkDecimalStyle(std::int64_t(std::llround(count))), 18.f);
        applyStyle(number, "label.caption");
        number.setFontSize(18);
    }
    layout.get<Label>("lab_foe_power").setText(functionCommon::convertkDecimalStyle(std::int64_t(guardsPower_)));
}

void TrialStage::show(const std::vector<MarchTroop>& lines)
{
    double power = 0;
    // Summed anew on each call, since the lines hold the whole choice and not just what has
    // changed.
    for (const MarchTroop& line : lines)
        power += powerOf(line.troop, line.lv, double(line.count));
    auto& lab_power = get<Label>("lab_own_power");
    lab_power.setText(functionCommon::convertkDecimalStyle(std::int64_t(power)));
    // The warning colour needs less power than the guards have; equal power gets the ordinary one.
    lab_power.setColor(power < guardsPower_ ? Color::hex(0xFF8E78) : Color::hex(0xF4EAD2));
    // It must come before `people->size()` is read, or the men would be drawn up for the old
    // height.
    settle();  // its height has to do with how many rows lie below
    const std::vector<People::Person> army = drawnUp(armyOf(lines), guards_, people->size());
    people->show(army);
    placeCounts(army);
}

// Puts each number over the middle of its kind and above the tallest head there. Feet are measured
// downwards and labels upwards: with a height of 300, a foot at 200 and a head of 80 at scale 1,
// the top is 120 and the label goes to 300 - 120 + 12 = 192.
void TrialStage::placeCounts(const std::vector<People::Person>& army)
{
    constexpr float aboveHeads = 12;
    std::size_t number = 0;
    for (const ArmyInField::Kind& kind : guards_.kinds) {
        const std::string figure = BaseLegion::figureOf(kind.troop, false);
        // The bounds start the wrong way round, so the first man found sets them. If nobody of the
        // kind is drawn, the label ends up in the middle, 12 above the lower edge.
        float left = counts->width(), right = 0, highest = counts->height();
        for (const People::Person& man : army)
            if (man.figure == figure) {
                left = std::min(left, man.foot.x);
                right = std::max(right, man.foot.x);
                highest = std::min(highest, man.foot.y - headOf(figure) * man.scale);
            }
        counts->children()[number++]->setPosition({(left + right) / 2, counts->height() - highest + aboveHeads});
    }
}

void openTrialLineup(int zone, TrialKind kind)
{
    // Checked before the lineup opens, so nobody picks soldiers for a fight he cannot pay for.
    if (!hasTroopStamina(zone))
        return openBuyWindow({BuyPortion::TroopStamina});
    gNavigationController->pushNew<MarchController>(MarchParam{
        .mType = BattleQueue_Cate::BattleQueue_PVE,
        .btnTitle = textOf(kind == TrialKind::Sweep ? "lab_shaodan" : "btn_title_attack"),
        .launch =
            [zone, kind](const ArmyMgr::Troops& troops) {
                WaitingView::startWaiting();
                troopTrialsMgr().reqPveBattle(zone, troops, kind);
            },
        .stage = [zone] { return std::make_unique<TrialStage>(zone); }});
}

void sweepAgain(int zone)
{
    if (!hasTroopStamina(zone))
        return openBuyWindow({BuyPortion::TroopStamina});
    auto& trials = troopTrialsMgr();
    // The request below carries no zone and repeats the last sweep, so it may only be sent if that
    // was this zone.
    if (trials.sweptZone() != zone)
        return openTrialLineup(zone, TrialKind::Sweep);
    WaitingView::startWaiting();
    trials.getSaodanBattleResult();
}

void askToSweepAgain(int zone)
{
    // There are no soldiers of last time to ask about here, so the lineup opens at once; it checks
    // the stamina itself.
    if (troopTrialsMgr().sweptZone() != zone)
        return openTrialLineup(zone, TrialKind::Sweep);
    if (!hasTroopStamina(zone))
        return openBuyWindow({BuyPortion::TroopStamina});
    // The left button goes through `sweepAgain`, which checks zone and stamina once more at the
    // moment of the tap.
    openWindow<SimpleWindow>(
        {.title = textOf("tip_default_title"),
         .content = textOf("solder_not_enough"),
         .lBtnTitle = textOf("lab_shaodan"),
         .lBtnCallback = [zone] { sweepAgain(zone); },
         .rBtnTitle = textOf("hospital_btn_choose"),
         .rBtnCallback = [zone] { openTrialLineup(zone, TrialKind::Sweep); }});
}

#include "app/views/city/AttackMonsterInfoWindow.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/views/march/MarchParam.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

namespace {

constexpr int firstMonster = 31000;
constexpr float cellSide = 72;

// What it can do, one thing after the other.
void showOff(Figure& figure, std::size_t next = 0)
{
    static constexpr std::string_view actions[]{"idle", "attack", "idle", "skillQ", "idle", "skillR", "idle", "victory"};
    figure.play(actions[next % std::size(actions)], false, [&figure, next] { showOff(figure, next + 1); });
}

const ListedScreens attackMonsterInfo{[](ScreenList& list) {
    list.add<AttackMonsterInfoWindow>("AttackMonsterInfoWindow", [] { return std::make_unique<AttackMonsterInfoWindow>(firstMonster); });
}};

}

AttackMonsterInfoWindow::AttackMonsterInfoWindow(int monster) : WindowBase(DescriptionLT::GetName(monster)), monster_(monster)
{
    Node& layout = addToWindow(loadLayout("attack_monster_info"));
    layout.get<Label>("lab_army").setText(textOf("zone_info_army"));
    const auto* const places = BuildLT::GetMonsterUnlockTagList(monster);
    layout.get<Label>("lab_des").setText(textOf("monster_window_des", {{"num", places ? places->size() : 0}}));
    if (const ResultList* const troops = BuildLT::GetCityMonsterList(monster))
        for (const auto& troop : *troops)
            layout.get("troops").add<PveEquipCell>(
                PveEquipCell::Cell{.objectID = {troop.key, 0}, .lv = std::int64_t(troop.value), .isTopTip = true}, cellSide);

    Figure& figure = layout.get("Panel_1").add<Figure>(std::to_string(monster) + "_red");
    figure.setScale(2.4f);
    figure.setPosition({layout.get("Panel_1").width() / 2, 44});
    showOff(figure);

    btn_attack = &layout.get<Button>("btn_attack");
    btn_attack->setTitle(textOf("btn_title_attack"));
    btn_attack->onTap([this] { btnAttackCallback(); });
    fitTo(layout.height());
}

void AttackMonsterInfoWindow::btnAttackCallback()
{
    const int monster = monster_;
    dataAnalysisMgr().FinishMonsterPanel(monster, "attack");
    closeWindow();
    // Nobody has to choose in a lesson: all who are at home fight.
    if (!guide().isTeaching())
        return functionCommon::openFor(MarchParam{.monsterid = monster});
    WaitingView::startWaiting();
    armyMgr().ReqBattleCityMonster({}, monster);
}

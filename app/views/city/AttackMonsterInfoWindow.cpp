/*
 * Opens a window on one monster of the city, with its leader and troops on a piece of land and a
 * button to attack. The constructor gets names, places and armies by the monster's number and lets
 * muster() set up the figures. The button closes the window first and then either opens the march
 * screen or, during a lesson, sends the fight off at once. Opened by its name from the list of
 * screens, it shows firstMonster.
 */
#include "app/views/city/AttackMonsterInfoWindow.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/views/march/MarchParam.h"
#include "app/views/march/PlaceView.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ObjectTip.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int firstMonster = 31000;

// What it can do, one thing after the other.
void showOff(Figure& figure, std::size_t next = 0)
{
    // Between two feats it rests. There are eight entries, and `next` simply grows: 8 % 8 is 0, so
    // after \"victory\" it begins again with \"idle\".
    static constexpr std::string_view actions[]{"idle", "attack", "idle", "skillQ", "idle", "skillR", "idle", "victory"};
    // The end of one action starts the next, without end. The figure is held by reference, so it
    // must live as long as it can still call back; here the panel owns it.
    figure.playOnce(actions[next % std::size(actions)], [&figure, next] { showOff(figure, next + 1); });
}

// The leader stands before his men, who all look at the player's city.
void muster(Node& panel, int leader, const ResultList& armies)
{
    // How a number of armies is set out: figures in each army, where the leader stands, where the
    // first army stands, and the distance from one army to the next.
    struct Formation {
        int figures;
        float leader, front, apart;
    };
    constexpr Formation formations[]{{12, 167, 300, 0}, {6, 129, 240, 150}, {6, 55, 152, 120}};
    // One army takes the first row, two the second, three or more the third. With none the clamp
    // still gives 1 and so the first row, instead of an index below 0.
    const auto [figures, middle, front, apart] = formations[std::clamp<std::size_t>(armies.size(), 1, std::size(formations)) - 1];
    constexpr float ground = 58;
    auto& captain = panel.add<Figure>(std::to_string(leader) + "_red");
    captain.setScale(2.3f);
    captain.lookLeft(true);
    captain.setPosition({middle, ground - 16});
    // Higher than the 200 of the armies, so the leader is drawn over them where they overlap.
    captain.setOrder(300);
    showOff(captain);
    // With two armies they stand at 240 and 390, with three at 152, 272 and 392. A fourth would
    // follow at 512, as the distance stays the same.
    float x = front;
    for (const auto& [troop, lv, count] : armies) {
        // The table gives counts as floating numbers, so they are rounded to whole men. How many
        // figures are seen depends on the formation, not on the count.
        auto& army = panel.add<BaseLegion>(troop, std::llround(count), false, figures, false, BaseLegion::fewestRows, leader);
        army.setPosition({x, ground + 20});
        army.setOrder(200);
        // A node of its own takes the taps, as wide as the army is deep and 130 high. Its name
        // carries the troop's number, so it can be found by that.
        auto& touch = panel.add<Node>();
        touch.setName("army_" + std::to_string(troop));
        touch.setSize({army.depth(), 130});
        touch.setPosition({x, 20});
        // Whichever army is tapped, the tip tells of the leader; only the spot where it appears
        // differs.
        touch.onTap([&touch, leader] { showObjectTip(leader, touch.worldBox().middle()); });
        x += apart;
    }
}

const ListedScreens attackMonsterInfo{[](ScreenList& list) {
    list.add<AttackMonsterInfoWindow>("AttackMonsterInfoWindow", [] { return std::make_unique<AttackMonsterInfoWindow>(firstMonster); });
}};

}

AttackMonsterInfoWindow::AttackMonsterInfoWindow(int monster) : WindowBase(DescriptionLT::GetName(monster)), monster_(monster)
{
    Node& layout = addToWindow(loadLayout("attack_monster_info"));
    // May be null for a monster that holds no places; the text then says 0.
    const auto* const places = BuildLT::GetMonsterUnlockTagList(monster);
    layout.get<Label>("lab_des").setText(textOf("monster_window_des", {{"num", places ? places->size() : 0}}));
    Node& land = layout.get("panel_land");
    showPlace(land, {});
    // The land is laid first, then the figures are set upon it. A monster without a list of armies
    // shows bare land, without even its leader.
    if (const ResultList* const armies = BuildLT::GetCityMonsterList(monster))
        muster(land, monster, *armies);

    btn_attack = &layout.get<Button>("btn_attack");
    btn_attack->setTitle(textOf("btn_title_attack"));
    btn_attack->onTap([this] { btnAttackCallback(); });
    fitTo(layout.height());
}

void AttackMonsterInfoWindow::btnAttackCallback()
{
    // Copied because closeWindow() may end this object. After that call no member may be used, and
    // the code below keeps to that.
    const int monster = monster_;
    dataAnalysisMgr().FinishMonsterPanel(monster, "attack");
    closeWindow();
    // Nobody has to choose in a lesson: all who are at home fight.
    if (!guide().isTeaching())
        return functionCommon::openFor(MarchParam{.monsterid = monster});
    WaitingView::startWaiting();
    // The empty list stands for the choice that the player didn't make. The waiting view goes up
    // before the request, so that he can't tap on while it is under way.
    armyMgr().ReqBattleCityMonster({}, monster);
}

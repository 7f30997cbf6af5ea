/*
 * Ties three task classes to the buttons that lead the player into the fitting building. Each
 * constant hands its function to a TaskWay when the program starts, and the function builds the
 * way when it is called. Barracks and wall share train(), while the hospital's way takes no
 * account of the target.
 */
#include "app/constant/BuildCate.h"
#include "app/constant/LoginBonus.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/models/troop/TroopTasks.h"
#include "app/views/city/scene/CityWays.h"
#include "app/views/task/TaskWay.h"

// Where tasks about soldiers lead.
namespace {

Way train(int building, std::string button, int troop)
{
    Way way{std::move(button)};
    // With troop 0 the way ends at the building's button; troop 7 adds row_7/img_bk and then
    // soldier_detail/btn_train.
    if (troop) {
        way.push_back("row_" + std::to_string(troop) + "/img_bk");  // also one that the list has to turn to
        way.push_back("soldier_detail/btn_train");
    }
    return CityWays::into(building, std::move(way));
}

const GuideCheck shieldWardens{guideID::op_NewTroops, [] { return barracksMgr().CheckTroopLock(LoginBonus::troop); }};

const TaskWay drills(TaskClass::PRODUCE_ARMY, [](const TaskTarget& target) {
    return train(Build_Cate::Build_Barrack, "ring/btn_detail_new", TroopTasks::soldiersFor(target));
});
const TaskWay traps(TaskClass::PRODUCE_TRAP, [](const TaskTarget& target) {
    return train(Build_Cate::Build_Wall, "ring/btn_screen", TroopTasks::trapsFor(target));
});
const TaskWay patients(TaskClass::CURE_ARMY, [](const TaskTarget&) {
    return CityWays::into(Build_Cate::Build_Hospital, {"ring/btn_screen", "btn_queue_all", "btn_heal"});
});

} // namespace

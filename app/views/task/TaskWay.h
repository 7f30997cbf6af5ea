#pragma once

#include "app/component/Guide.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"

// Beside a feature's screens: by what names a player gets to where a target is reached. Asked at each tap, so it may look
// at the city.
//
//     const TaskWay drills{TaskClass::PRODUCE_ARMY, [](const TaskTarget& target) {
//         return Way{placeOf(Build_Cate::Build_Barrack), "ring/btn_detail_new", fmt::format("troop_{}/img_bk", target.object)};
//     }};
//
// `isMeant` tells features apart that share a class, by the target's object.
struct TaskWay {
    using Find = Way (*)(const TaskTarget&);
    using IsMeant = bool (*)(int object);

    TaskWay(TaskClass kind, Find find, IsMeant isMeant = nullptr);

    static Way to(const TaskTarget& target);  // empty where nobody is led
};

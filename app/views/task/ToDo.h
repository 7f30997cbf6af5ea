#pragma once

#include "app/models/time/TimeInfo.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Beside a screen: what waits there for the player, for the list of all that waits. The list looks once a second.
//
//     const ToDo wounded{todoCate::hospital, "todo_hospital_title", "icon_herb_bag", [] { return ToDo::State{woundedCount(), healing()}; },
//                        [] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Hospital); }};
class ToDo {
public:
    struct State {
        int number = 0;         // 0 for nothing
        TimeInfoPtr running{};  // why not now
        bool isOver = false;    // for good: then it isn't shown
    };

    ToDo(int category, std::string_view title, std::string_view picture, std::function<State()> look, std::function<void()> go);

    static const std::vector<ToDo>& all();  // by category
    static int readyCount();  // without what the player may leave for ever: dares and small quests

    int category;
    std::string title;  // a text's key
    std::string picture;
    std::function<State()> look;
    std::function<void()> go;

private:
    static std::vector<ToDo>& entries();
};

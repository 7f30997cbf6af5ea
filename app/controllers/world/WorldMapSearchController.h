#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <map>

// Monsters and fields near the city, the nearest first, with a march or the place's window one tap away.
class WorldMapSearchController final : public SimpleControllerBase {
public:
    WorldMapSearchController();

private:
    void viewDidLoad() override;
    void refresh();
    void search();
    void choose(int resource);
    void changeLevel(int step);
    void showPause(int seconds);

    bool showsMonsters_ = false;
    int searchMonsterlv_ = 0;  // 0: of any level
    ListView* list = nullptr;
    Button* btn_search = nullptr;
    std::map<int, Button*> kinds_;
};

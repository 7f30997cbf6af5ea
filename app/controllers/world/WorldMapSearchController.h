#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/world/NearbyMgr.h"
#include "app/views/map/NearbyLand.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <map>

// Monsters and fields near the city, the nearest first, as rows and on their land, with a march or the place's window one tap away.
class WorldMapSearchController final : public SimpleControllerBase {
public:
    WorldMapSearchController();

private:
    void viewDidLoad() override;
    void refresh();
    void spread();
    void goTo(const NearbyMgr::Found& found);
    void search();
    void choose(int resource);
    void changeLevel(int step);
    void showPause(int seconds);

    bool showsMonsters_ = false;
    int searchMonsterlv_ = 0;  // 0: of any level
    NearbyLand* land_ = nullptr;
    ListView* list = nullptr;
    Button* btn_search = nullptr;
    std::map<int, Button*> kinds_;
    engine::Listener opening_;  // of a place's window
};

/*
 * Declares a list row for one army outside of the city. Its data comes in as a ListedArmy, of
 * which the row keeps the army and the troops as members of its own, so its private methods need
 * no arguments. rowId is static and tells a row's identity from the data alone, without a cell.
 */
#pragma once

#include "app/models/world/BlockData.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ProgressBar.h"

#include <string>
#include <vector>

// A declaration is enough here, since the cell holds just a pointer to the bar.
class TimeLoadingBarBase;

struct ListedArmy {
    ArmyOnMap army;
    std::string cityName{};
    std::vector<tutorial::ArmyTroopPB> troops{};  // of those who are no army of the player's list: hidden, or with a friend
};

// One army outside of the city.
class ArmyListCell final : public engine::Row {
public:
    ArmyListCell();

    static std::int64_t rowId(const ListedArmy& line);
    void setData(const ListedArmy& line);

private:
    void showTime();
    void showLoad();
    void showButtons();
    void callBack();
    void leaveRally();
    void askToComeOut();
    void speedUp();
    void goThere();
    void showArmy();

    int cate() const;
    std::int64_t armyID() const;

    ArmyOnMap army_;
    std::vector<tutorial::ArmyTroopPB> troops_;
    TimeLoadingBarBase* bar_ = nullptr;
    Listener timer_;
    Node* panel_loading = nullptr;
    ProgressBar* bar_load = nullptr;
    Image* img_icon = nullptr;
    Label* lab_title = nullptr;
    Label* lab_armycount = nullptr;
    Label* lab_pos = nullptr;
    Label* lab_cityname = nullptr;
    Button* btn_back = nullptr;
    Button* btn_army = nullptr;
    Button* btn_goto = nullptr;
    Button* btn_speed = nullptr;
};

#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/models/hero/HeroItem.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/widget/ListView.h"

#include <string>
#include <vector>

// Heroes who can't go where they like: one of them large, the others in cells below, and what can be done about it.
class HeroFatePage : public BuildingBaseController {
public:
    struct Cell {
        ObjectId hero{};
        int prisoner = 0;  // his number in the prison: heroes of two lords may have the same id
        int lv = 0;
        int opensAt = 0;  // a place that a higher building has
        bool isChosen = false;
        HeroFatePage* page = nullptr;
    };
    void choose(const Cell& cell);

protected:
    HeroFatePage(ObjectId building, std::string_view backdrop);

    void viewDidLoad() override;
    void refreshViewdata() override { refresh(); }
    void refresh();

    virtual std::vector<Cell> cells() const = 0;
    virtual void showFate() = 0;  // of the chosen one
    virtual void showTimes() = 0;
    virtual std::string nobody() const = 0;
    virtual std::int64_t ownerOfChosen() const { return 0; }  // 0: this player
    virtual std::vector<std::string> moves() const = 0;       // of a hero in his place

    void showHero(std::string name, int lv, std::string more = {});
    void showBar(std::string_view bar, std::int64_t remaining, std::int64_t whole);

    ObjectId chosen_{};
    int prisoner_ = 0;
    Button* btn_main = nullptr;
    Button* btn_release = nullptr;
    Button* btn_kill = nullptr;

private:
    ListView* list = nullptr;
};

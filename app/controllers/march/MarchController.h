#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/march/ArmyChoice.h"
#include "app/logic/city/CityView.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/views/march/MarchParam.h"
#include "app/views/map/MarchField.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// An army for a march, and who leads it. Three line-ups can be kept for the next time.
class MarchController final : public SimpleControllerBase, private ArmyChoice {
public:
    explicit MarchController(MarchParam param);

    static void March(const MarchParam& param);  // opens it, or says why nobody may march there
    static void MarchMonster(int monster);

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    std::int64_t roomFor(int troop) const override;

    void showTab(int tag);
    void readTroops();  // who is at home now; what was chosen stays, as far as they are there
    void sortLines();
    void fillList() override;
    void refresh() override;
    void btnAllCallback();
    void btnMarchCallback();
    ArmyMgr::Troops army() const;
    std::vector<ObjectId> leaders() const;
    double peopleLimit() const;
    double people() const;
    bool needsWay() const;
    bool helpsFriends() const;
    bool mayHaveLeaders() const;
    void layOutList();
    float roomForField(float above) const;
    void showMen();
    void showFriend();
    BuildingView slowCastle() const;  // with a lv of 0 when it works well, or the target is no field
    void showSlowCastle();
    BlockPtr target() const;
    bool areFoesGone() const;
    void showFoes();

    MarchParam param_;
    MarchStage* stage_ = nullptr;
    MarchField* field_ = nullptr;  // with neither of them waits a friend
    BlockPtr found_;  // by the search alone, beyond what the map knows
    bool hadFoes_ = false;
    int tab_ = 0;  // 0: free choice, 1 to 3: a line-up
    bool hasTabs_ = false;
    bool isSaved_ = false;  // the line-up, since its tab was opened
    std::string marchTitle_;
    ListView* list = nullptr;
    Button* btn_all = nullptr;
    Button* btn_march = nullptr;
    Label* lab_time = nullptr;
    NodeRef<> friend_;  // whom it helps
    NodeRef<> slow_;
};

#pragma once

#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/march/ArmyChoice.h"
#include "app/logic/city/CityView.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/world/BattleLogic.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

// What waits for an army, shown above the soldiers while they are chosen. It takes the place of the line-ups.
class MarchStage : public engine::Node {
public:
    virtual void show(const std::vector<MarchTroop>& lines) = 0;
};

// Whither an army goes, and what binds it.
struct MarchParam {
    int mType = BattleQueue_Cate::BattleQueue_Battle;
    tutorial::MapPointPB point{};
    int defblockCate = 0;         // what stands there, where the map doesn't know it
    std::int64_t time = 0;        // how long a rally gathers, in seconds
    double moveTime = 0;          // the longest way in seconds; 0: any
    std::int64_t maxCount = 0;    // the most people; 0: as many as the castle sends
    std::int64_t declareID = 0;   // the rally that it joins
    std::int64_t playerID = 0;    // the friend whose city it reinforces
    int monsterid = 0;            // a monster of the city
    std::string btnTitle{};       // of the button that sends them
    // Who takes the army, in place of the march that mType names.
    std::function<void(const ArmyMgr::Troops&)> launch{};
    std::function<std::unique_ptr<MarchStage>()> stage{};
};

// Who marches, and who leads them. Three line-ups can be kept for the next time.
class MarchController final : public SimpleControllerBase, private ArmyChoice {
public:
    explicit MarchController(MarchParam param);

    // Opens it, or says why nobody may march there. A peace banner of his own can be taken down on the way.
    static void March(const MarchParam& param);
    static void MarchMonster(int monster);

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    std::int64_t roomFor(int troop) const override;

    void showTab(int tag);
    void readTroops();  // who is at home now; what was chosen stays, as far as they are there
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
    void showFriend();
    BuildingView slowCastle() const;  // with a lv of 0 when it works well, or the target is no field
    void showSlowCastle();

    MarchParam param_;
    MarchStage* stage_ = nullptr;
    int tab_ = 0;  // 0: free choice, 1 to 3: a line-up
    bool hasTabs_ = false;
    std::string marchTitle_;
    ListView* list = nullptr;
    Button* btn_all = nullptr;
    Button* btn_march = nullptr;
    Label* lab_time = nullptr;
    NodeRef<> friend_;  // whom it helps
    NodeRef<> slow_;
};

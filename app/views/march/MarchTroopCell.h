#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/using.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <vector>

// One kind of soldiers at home: how many march, and who leads them.
struct MarchTroop {
    int troop = 0;
    int lv = 1;
    std::int64_t atHome = 0;
    int popul = 1;
    std::int64_t count = 0;
    ObjectId hero{};
    std::int64_t wanted = 0;  // by the line-up

    bool isMissing() const { return wanted > 0 && atHome == 0; }
};

// The board keeps the choice of soldiers while rows come and go.
class MarchBoard {
public:
    virtual std::int64_t roomFor(int troop) const = 0;  // soldiers, beside the other rows
    virtual std::vector<int> kinds() const = 0;         // who is chosen: some leaders want certain company
    virtual void choose(int troop, std::int64_t count) = 0;
    virtual void changeLeader(int troop, int step) = 0;  // to the next free one, or back
    virtual void chooseLeader(int troop) = 0;            // from all who are free

protected:
    ~MarchBoard() = default;
};

class MarchTroopCell final : public engine::Row {
public:
    struct Entry {
        MarchTroop line;
        MarchBoard* board;
        bool hasLeader = true;
        ObjectId keeper{};  // of the wall: he helps everybody there
    };
    MarchTroopCell();

    static int rowId(const Entry& entry) { return entry.line.troop; }
    void setData(const Entry& entry);

private:
    void showCount();
    void showStrength();
    void showLeader();

    Entry entry_{};
    PveEquipCell* icon = nullptr;
    PveEquipCell* leader = nullptr;
    CountChooser* count = nullptr;
    EditBox* edit_soldiers = nullptr;
    Label* lab_name = nullptr;
    Label* lab_count = nullptr;
    Label* lab_health = nullptr;
    Label* lab_attack = nullptr;
    Label* lab_defend = nullptr;
    Label* lab_leader = nullptr;
};

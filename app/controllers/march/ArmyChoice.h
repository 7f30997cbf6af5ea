#pragma once

#include "app/models/city/ArmyConfigRow.h"
#include "app/views/march/MarchTroopCell.h"
#include "engine/base/Signal.h"

#include <vector>

// Soldiers at home with those who are chosen and who leads them, for screens that send or post an army.
class ArmyChoice : public MarchBoard {
protected:
    ArmyChoice();
    ~ArmyChoice() = default;

    virtual void fillList() = 0;  // shows all lines anew
    virtual void refresh() = 0;   // shows the sums

    std::vector<int> kinds() const final;
    void choose(int troop, std::int64_t count) final;
    void changeLeader(int troop, int step) final;
    void chooseLeader(int troop) final;
    MarchTroop* lineOf(int troop);
    const MarchTroop* lineOf(int troop) const;

    std::vector<ArmyConfigRow> chosen() const;

    std::vector<MarchTroop> lines_;

private:
    void dismissLeaders();

    engine::Listener leaderChosen_, heroesChanged_;
};

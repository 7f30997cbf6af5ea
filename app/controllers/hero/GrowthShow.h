#pragma once

#include "app/component/events/EquipEvents.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/Toast/BaseUpgradeLayer.h"

// Celebrates a hero who has risen, as a leader or in the trials, and a piece that he wears.
class GrowthShow final : public BaseUpgradeLayer {
public:
    struct Growth {
        UpgradeType kind = UpgradeType::Upgraded;
        std::optional<int> lv{};
        PveEquipCell::Cell before{};
        PveEquipCell::Cell after{};
        std::vector<Row> rows{};  // with ready texts, but for what comes with every level
        int hero = 0;             // his picture
        struct Skill {
            int id;
            std::string text;
        };
        std::vector<Skill> skills{};  // that have opened
        bool canLearn = false;        // with points, on his page
    };
    explicit GrowthShow(Growth growth);

    static Growth of(const HeroGrowth& growth);
    static Growth of(const event_upgrade_pvpequip_back& piece);
    static Growth of(const event_pve_equip_upgrade_success& piece);

private:
    std::vector<Row> refreshProperList() override { return growth_.rows; }
    std::string getLabDes(const Row& row) const override;
    void initLayer() override;
    void showNextStep() override { showChange(growth_.before, growth_.after); }
    void showNextAfterPropertyInfo() override;

    Growth growth_;
};

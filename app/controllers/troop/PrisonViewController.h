#pragma once

#include "app/controllers/troop/HeroFatePage.h"
#include "app/views/hero/HeroFateShow.h"

namespace tutorial {
class PrisonerPB;
}

// Heroes of other players. They go free in time, for a ransom, or die on the scaffold.
class PrisonViewController final : public HeroFatePage {
public:
    explicit PrisonViewController(ObjectId prison);

private:
    std::vector<Cell> cells() const override;
    void showFate() override;
    void showTimes() override;
    std::string nobody() const override;
    std::vector<std::string> moves() const override { return {"idle", "attack"}; }
    std::int64_t ownerOfChosen() const override;
    const tutorial::PrisonerPB* prisoner() const;
    std::string heroName() const;
    std::string ownerName() const;
    void execute();
    void release();

    struct Farewell {
        int index = 0;
        std::string text{};
        int hero = 0;
        HeroFate fate{};
    };
    Farewell farewell_;  // shown and told when he has left
};

#pragma once

#include "app/controllers/trials/HeroSelection.h"

#include <cstdint>
#include <optional>

// The arena's teams: who attacks an opponent, or who defends the own place.
class ArenaSelectHeroController final : public HeroSelection {
public:
    struct Opponent {
        std::int64_t playerId;
        int rank;
    };
    explicit ArenaSelectHeroController(std::optional<Opponent> opponent = {});

    void viewDidLoad() override;

protected:
    std::vector<ObjectId> firstChoice() const override;
    void confirm() override;

private:
    std::optional<Opponent> opponent_;
    Listener patience_;
};

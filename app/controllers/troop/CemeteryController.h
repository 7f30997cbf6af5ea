#pragma once

#include "app/controllers/troop/HeroFatePage.h"

// The player's own heroes who have fallen. They come back in time as they were, or at once with less experience.
class CemeteryController final : public HeroFatePage {
public:
    explicit CemeteryController(ObjectId cemetery);

private:
    void viewDidLoad() override;
    std::vector<Cell> cells() const override;
    void showFate() override;
    void showTimes() override;
    std::string nobody() const override;
    std::vector<std::string> moves() const override { return {"attacked", "death"}; }
    void revive();
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <cstdint>

// Everything about one player, oneself or another: who he is, what he has done, and what can be done with him.
class PlayerInfoController final : public SimpleControllerBase {
public:
    explicit PlayerInfoController(std::int64_t player);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showHead();
    void showStats();
    void showActs();
    void showFacts();

    bool isOwn() const;

    std::int64_t player_;
};

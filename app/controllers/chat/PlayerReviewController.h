#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>

// A player's guest book: what others have written into it, the newest first. Nobody writes into his own.
class PlayerReviewController final : public SimpleControllerBase {
public:
    explicit PlayerReviewController(std::int64_t playerID);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    const std::int64_t playerID_;
    ListView* list = nullptr;
};

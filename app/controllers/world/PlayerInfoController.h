#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <cstdint>

// Another lord: who he is, what he has done, and how to reach him.
class PlayerInfoController final : public SimpleControllerBase {
public:
    explicit PlayerInfoController(std::int64_t player);

private:
    void viewDidLoad() override;
    void refresh();

    std::int64_t player_;
};

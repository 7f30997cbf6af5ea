#pragma once

#include "app/models/task/AchievementMgr.h"
#include "app/views/WindowView/WindowBase.h"

#include <optional>

// The wall of four achievements that others see, and what could hang there. Another player's wall stands alone.
class AchievementSetIconWindow final : public WindowBase {
public:
    explicit AchievementSetIconWindow(std::optional<std::int64_t> otherPlayer = {});

private:
    void refresh();
    void showWall(const AchievementMgr::Wall& wall);

    const bool isOwn_;
    std::size_t place_ = 0;
};

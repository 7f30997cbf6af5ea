#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/EditBox.h"

#include <optional>

// Another name for the player, or for one of his cities. Each takes an item of its own.
class ChangeNameWindow final : public WindowBase {
public:
    explicit ChangeNameWindow(std::optional<ObjectId> city = {});

private:
    void confirm();

    std::optional<ObjectId> city_;
    EditBox* field_name = nullptr;
};

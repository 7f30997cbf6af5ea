#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/WindowView/WindowBase.h"

// Two ways to get rid of a building: at once with an item, or stone by stone by the builders.
class DestroyOrDeconstructWindow final : public WindowBase {
public:
    explicit DestroyOrDeconstructWindow(ObjectId building);

private:
    void UpdateInfo();
    void btnDestroyCallBack();
    void btnDeconstructCallBack();

    ObjectId building_;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/EditBox.h"

// A code turns into a gift.
class InvitationCodeController final : public SimpleControllerBase {
public:
    InvitationCodeController();

private:
    void redeem();

    EditBox* field_code = nullptr;
};

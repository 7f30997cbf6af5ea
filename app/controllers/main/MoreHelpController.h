#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Everything that has no button of its own on the main screen.
class MoreHelpController final : public SimpleControllerBase {
public:
    MoreHelpController();

private:
    void refreshViewdata() override;
};

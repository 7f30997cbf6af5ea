#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// Ties the account to a mail address, and tells what that brings. The binding itself is the account centre's business.
class BundingEmailController final : public SimpleControllerBase {
public:
    BundingEmailController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void bind();
};

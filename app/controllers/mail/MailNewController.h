#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// The boxes that letters lie in.
class MailNewController final : public SimpleControllerBase {
public:
    MailNewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
};

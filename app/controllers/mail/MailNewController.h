#pragma once

#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/SimpleControllerBase.h"

#include <vector>

// The boxes that letters lie in, and what came last.
class MailNewController final : public SimpleControllerBase {
public:
    MailNewController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showBoxes();
    void showLatest();

    std::vector<class LatestLetter*> latest_;
};

#pragma once

#include "app/constant/WholeDefineNotice.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"

// Friends: one's own code to pass on, a friend's code to enter, and what friends who came bring.
class FBSharedController final : public SimpleControllerBase {
public:
    explicit FBSharedController(int tab = Enum_Tab::SHARED);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showTab(int tab);
    void showCode();
    void showPrizes();
    void share() const;

    int tab_;
    TabBarTwoBtnLayer* tabs_ = nullptr;
};

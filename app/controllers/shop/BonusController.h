#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/Button.h"

// A gift for each of seven days on which the player comes by. The day's own is fetched here.
class BonusController final : public SimpleControllerBase {
public:
    explicit BonusController(bool isGreeting = false);  // opened by the main screen, which has more to say afterwards

    void viewDidLoad() override;
    void refreshViewdata() override;

protected:
    void onCleanup() override;

private:
    void showDay(int day);
    void fetch();

    bool isGreeting_;
    Label* lab_day = nullptr;
    Label* lab_left = nullptr;
    Button* btn_get = nullptr;
};

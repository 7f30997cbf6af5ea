#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"

class StepRow;

// A player's first month: a gift for each day, and goals in five kinds. Whatever is reached can be fetched at any time.
class NewPlayerActivityViewController final : public SimpleControllerBase {
public:
    NewPlayerActivityViewController();

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    void showTime();
    void showValue();
    void showSteps();

    TabBar* tabs_ = nullptr;
    ListView* list = nullptr;
    StepRow* next_ = nullptr;
    int kind_ = 1;  // NewActivityType
};

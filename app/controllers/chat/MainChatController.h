#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ListView.h"
#include "engine/widget/Label.h"

#include <cstdint>

// All talks, the kingdom's first. Below them anybody can be found by his number.
class MainChatController final : public SimpleControllerBase {
public:
    MainChatController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void search();
    void showHint(std::string_view key, bool isWrong);

    std::int64_t searched_ = 0;
    ListView* list = nullptr;
    EditBox* edit = nullptr;
    Label* lab_no_player = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// What one shop sells to those who are short of something: plans, cards, gems, experience.
class PropGetController final : public SimpleControllerBase {
public:
    struct Param {
        int managerid;        // the shop
        std::string title{};  // usually what is missing
        bool isCanUse = false;  // what is bought is used at once
    };
    explicit PropGetController(Param param);

private:
    void viewDidLoad() override;
    void addPropCell();

    Param param_;
    ListView* list = nullptr;
};

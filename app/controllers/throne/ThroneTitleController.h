#pragma once

#include "app/component/events/WorldEvents.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>

// The king, and whom he has given a title. He himself grants the free ones here, to one lord or to whom he chooses.
class ThroneTitleController final : public SimpleControllerBase {
public:
    explicit ThroneTitleController(std::int64_t king, std::int64_t receiver = 0);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void grant(int title);
    void tax();

    std::int64_t king_;
    std::int64_t receiver_;
    event_throne_Title titles_{};
    ListView* list = nullptr;
};

// The lords who have beaten most at the throne: whom the king honours, mocks or taxes.
class ThroneLordsController final : public SimpleControllerBase {
public:
    using Choose = std::function<void(std::int64_t player)>;

    explicit ThroneLordsController(std::string act = {}, Choose choose = {});

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    std::string act_;
    Choose choose_;
    ListView* list = nullptr;
};

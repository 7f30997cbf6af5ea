#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <vector>

// One rally: whom it is against, who rides along, and the places that are still free.
class AllianceBattleInfoController final : public SimpleControllerBase {
public:
    explicit AllianceBattleInfoController(std::int64_t declareID);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showPlaces();
    void showJoin();
    void join();

    std::int64_t declareID_;
    ListView* list = nullptr;
};

#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <set>

// The talks with partners, to pin them or to delete many at once. Here one also chooses whether others' lines come translated.
class ChatManageLayer final : public SimpleControllerBase {
public:
    ChatManageLayer();

    bool isTicked(std::int64_t key) const { return ticked_.contains(key); }
    void tick(std::int64_t key, bool isOn);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void tickAll();
    void showBar();

    std::set<std::int64_t> ticked_;
    ListView* list = nullptr;
};

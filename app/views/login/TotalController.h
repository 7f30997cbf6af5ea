#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"

#include <cstdint>

// For developers: logs in to a host of their own with any name, past the list of servers and the store's account.
// The settings "testHost" and "testPort" say where.
class TotalController final : public Node {
public:
    TotalController();

private:
    void login();
    void showReady(std::int64_t playerid);

    EditBox* edit_username = nullptr;
    Label* lab_state = nullptr;
    Button* start_login = nullptr;
    Button* start_test = nullptr;
};

#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/LoginPB.pb.h"

#include <functional>

// Which of several roles on one server to play. There is no way around the choice.
class SelectRoleWindow final : public WindowBase {
public:
    using Chosen = std::function<void(const NCLogin::LoginRolePB&)>;
    SelectRoleWindow(const NCLogin::LoginPB& reply, Chosen chosen);

private:
    void choose(int role);

    NCLogin::LoginPB reply_;
    Chosen chosen_;
};

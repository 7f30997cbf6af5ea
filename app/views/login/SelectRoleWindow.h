#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/LoginPB.pb.h"

#include <functional>

// The choice between several roles on one server. There is no way around it.
class SelectRoleWindow final : public WindowBase {
public:
    using Chosen = std::function<void(const NCLogin::LoginRolePB&)>;
    SelectRoleWindow(const NCLogin::LoginPB& reply, Chosen chosen);

private:
    void choose(int role);

    NCLogin::LoginPB reply_;
    Chosen chosen_;
};

#pragma once

#include "engine/base/Signal.h"

#include <cstdint>
#include <string>

namespace NCLogin {
class LoginPB;
class LoginRolePB;
}

struct TipWindow;

struct RoleChoice {
    bool result = false;  // false: the login was refused
    std::int64_t pid = 0;
    int key = 0;
    int errkey = 0;  // 1: this role may not enter
};

// Judges the reply to a login and finds the role that the player means: the only one, the one of last time, or the one
// that he picks in a window.
class LoginResultPorcess {
public:
    void Process(const NCLogin::LoginPB& reply, bool reselect);
    void GWProcess(bool passed);

    engine::Signal<const RoleChoice&> SELECT_RESULT;

private:
    void refuse(int errorcode);
    void tell(const TipWindow& tip);
    void choose(const NCLogin::LoginPB& reply, const NCLogin::LoginRolePB& role);

    engine::Listener tip_;
};

#pragma once

namespace NCLogin {
class LoginPB;
}

// The role of an account on one server that was chosen last, counted from 1; 0 for none.
int rememberedRole(const NCLogin::LoginPB& reply);
void rememberRole(const NCLogin::LoginPB& reply, int role);

#pragma once

namespace NCLogin {
class LoginPB;
}

// Which of an account's roles on one server was chosen last, counted from 1; 0 for none.
int rememberedRole(const NCLogin::LoginPB& reply);
void rememberRole(const NCLogin::LoginPB& reply, int role);

#pragma once

#include "net/AccountKey.h"

#include <string>
#include <string_view>

// Proves to the host that the account is ours, by a signature that is good for this one connection.
std::string proveAccount(std::string_view account, std::string_view challenge);

// Another key than the one in the player's folder, for a test that logs in as somebody else.
void useAccountKey(AccountKey key);

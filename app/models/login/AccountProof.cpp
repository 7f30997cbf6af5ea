/*
 * Signs a host's challenge for an account with one key per process, loaded or made at the first
 * proof unless useAccountKey has set one.
 */
#include "app/models/login/AccountProof.h"

#include "engine/base/Files.h"

#include <optional>

namespace {
std::optional<AccountKey> accountKey;
}

std::string proveAccount(std::string_view account, std::string_view challenge)
{
    if (!accountKey)
        accountKey = AccountKey::loadOrMake(engine::writableFolder() / "account.key");
    return accountKey->prove(account, challenge);
}

void useAccountKey(AccountKey key)
{
    accountKey = std::move(key);
}

/*
 * Keeps the chosen role in the preferences, one entry for each pair of account and server zone,
 * and reads it back by the same key.
 */
#include "app/models/player/RoleMemory.h"

#include "engine/Preferences.h"
#include "proto/LoginPB.pb.h"

#include <fmt/format.h>

namespace {

// Account "77" in zone 3 gives "selectRole77severid3". The spelling is part of the key: correcting
// it would lose the stored roles.
std::string keyOf(const NCLogin::LoginPB& reply)
{
    return fmt::format("selectRole{}severid{}", reply.has_accountid() ? reply.accountid() : "1",
                       reply.has_thissvrzoneid() ? reply.thissvrzoneid() : 1);
}

} // namespace

int rememberedRole(const NCLogin::LoginPB& reply)
{
    return static_cast<int>(engine::preferences().integer(keyOf(reply)));
}

void rememberRole(const NCLogin::LoginPB& reply, int role)
{
    engine::preferences().set(keyOf(reply), role);
}

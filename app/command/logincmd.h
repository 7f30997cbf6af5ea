#pragma once

#include <cstdint>
#include <string>

// What the login says to the host.
namespace logincmd {

void sendlogincmd(const std::string& account, const std::string& proof, int zoneId);
void sendgatewaycmd(std::int64_t roleId, int validateKey);

}

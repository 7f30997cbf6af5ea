#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// A player's number as a friend writes it down: 32 letters that nobody takes for one another, and one that checks the rest.
namespace inviteCode {

std::string of(std::int64_t player);
std::int64_t playerOf(std::string_view code);  // 0 for what is no code

}

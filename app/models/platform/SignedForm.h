#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

std::string_view serviceAt(std::string_view address);  // "/lowphp/getcode.php"

// A signed form for the service at that address, which gives something away: the text as `data`, then the signature that the
// account's own key makes of it and of the time, which follows. So nobody fetches what belongs to others.
std::vector<std::pair<std::string, std::string>> signedForm(std::string_view address, std::string_view text, std::string_view account);

#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

// What is sent to a service that gives something away: the text, and the signature that the account's own key makes of it.
// So nobody fetches what belongs to others.
std::vector<std::pair<std::string, std::string>> signedForm(std::string_view text, std::string_view account);

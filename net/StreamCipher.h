#pragma once

#include <string>
#include <string_view>

// The cipher that some services want their texts in. It keeps nobody out: what must stay secret travels over TLS.
// Without a key a text stays as it is.
std::string enciphered(std::string_view text, std::string_view key);  // in hexadecimal
std::string deciphered(std::string_view text, std::string_view key);  // empty for what is no hexadecimal text

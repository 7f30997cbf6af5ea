#pragma once

#include <string>
#include <string_view>

// The cipher that some services want their texts in. Who has the key reads them, so what must stay between two also travels
// over TLS. Without a key a text stays as it is.
std::string enciphered(std::string_view text, std::string_view key);  // in hexadecimal, and never the same twice
std::string deciphered(std::string_view text, std::string_view key);  // empty for what wasn't enciphered with this key

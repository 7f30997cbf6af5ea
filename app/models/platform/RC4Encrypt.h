#pragma once

#include <string>
#include <string_view>

// The cipher that some services want their texts in. It keeps nobody out: what must stay secret travels over HTTPS.
namespace RC4Encrypt {

std::string Encrypt(std::string_view text);  // in hexadecimal; the text itself while the settings have no "cipherKey"

}

#pragma once

#include <cstddef>
#include <string>

// Chat rules on which client and host agree: who may speak, and what of it is heard.
namespace ChatRules {

inline constexpr int speakingCastle = 2;  // level of the castle from which on people listen
inline constexpr int heraldCastle = 5;
inline constexpr std::size_t longestText = 160;  // bytes

inline constexpr int hornGood = 120021;  // sells one horn

std::string firstLine(const std::string& text);

// The text as others read it: one line, without the signs and words that nobody should see. Empty for
// what can't be said at all.
std::string heard(const std::string& text);

}

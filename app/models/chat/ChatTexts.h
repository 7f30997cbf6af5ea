#pragma once

#include "proto/ChatDataPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <optional>
#include <string>

// Texts of chat lines, in the player's language and with the names that are known by now. News travel as a kind (ChatCate) with
// fields between commas.
namespace ChatTexts {

std::string contentOf(const tutorial::ChatDataPB& line);
std::string speakerOf(const tutorial::ChatDataPB& line);  // who is named above it: a player, the herald or the alliance
std::string leadOf(const tutorial::ChatDataPB& line);     // "Anna:", where the words follow in the same line
std::string previewOf(const tutorial::ChatDataPB& line);  // in one line where all talks are listed

bool isNews(const tutorial::ChatDataPB& line);  // told about a player, not by him
int faceOf(const tutorial::ChatDataPB& line);   // "#12" stands for a face; 0 for any other text
inline constexpr int faces = 47;

std::optional<tutorial::MapPointPB> placeOf(const tutorial::ChatDataPB& line);  // that it shows
std::int64_t redBagOf(const tutorial::ChatDataPB& line);
std::int64_t battleLetterOf(const tutorial::ChatDataPB& line);  // of a shared battle

}

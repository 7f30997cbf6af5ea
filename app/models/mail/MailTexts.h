#pragma once

#include "proto/MailPB.pb.h"
#include "proto/WordsPB.pb.h"

#include <cstdint>
#include <string>
#include <string_view>

// Texts of a letter, in the player's language and with the names that are known by now.
struct MailTexts {
    std::string title;     // who writes, or how it ended
    std::string subtitle;  // what it is about
    std::string content;
};
MailTexts textsOf(const tutorial::Mail& letter);

// Names of those who fought, in a report's words: players by their names, all others by what they are.
std::string nameOf(const tutorial::MailBattleSidePB& side);
std::string nameOfFoe(int object);

// The host's own words. `part` is added to the key: "_title", "_content".
std::string textOf(const tutorial::WordsPB& words, std::string_view part);

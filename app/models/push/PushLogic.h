#pragma once

#include "app/constant/WholeDefineSystem.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A notification for the time when the game is not open.
struct PushEntry {
    std::int64_t remaining;  // seconds until it is shown
    std::string pushDesc;
    bool needPush = true;
};

// Hands notifications to the device, one kind at a time.
namespace PushLogic {

// Takes the place of everything that was scheduled for this player under the same name.
void addPushBase(const std::vector<PushEntry>& entries, const std::string& name);

// Something has happened just now: a toast tells whoever plays, the desktop whoever has minimised the game. Its text is the one
// that names the kind in the settings; a tap on the toast opens the listed screen, and its title says who it was.
void tell(PushType kind, std::string_view text, std::string_view screen = {}, std::int64_t lord = 0, std::function<bool()> isOver = {});

// In other words.
void tellNews(PushType kind, const std::string& name, const std::string& news, std::string_view screen, std::int64_t lord = 0,
              std::function<bool()> isOver = {});

std::string addEmoji(std::string_view name);

}

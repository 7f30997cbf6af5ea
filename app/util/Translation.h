#pragma once

#include <functional>
#include <string>

// Texts of others in the player's own language, by a service of the web.
namespace translation {

bool isOffered();  // the settings name a service
bool isAutomatic();  // every line of others comes translated
void setAutomatic(bool isOn);

// Answers nothing when the service fails. What was translated once is remembered until the game ends.
void ask(const std::string& text, std::function<void(const std::string&)> done);

}

#pragma once

#include <functional>
#include <string>

// Into a battle's scene through the clouds, and back to the screens from which it began.
void enterBattle(std::string scene);
void leaveBattle(std::function<void()> then = {});  // at home

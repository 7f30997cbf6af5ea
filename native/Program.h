#pragma once

#include <string>
#include <vector>

// Starts another program and doesn't wait for it. There is no shell, so nothing in a word is ever a command.
bool startProgram(std::vector<std::string> words);

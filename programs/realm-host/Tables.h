#pragma once

#include <string>
#include <vector>

extern const std::vector<std::string> tablesOfThisBuild;  // all that data/table had when the program was made

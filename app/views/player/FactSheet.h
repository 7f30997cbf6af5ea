#pragma once

#include "app/views/widget/Sheet.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

// Names and their values on vellum, below a title.
using Facts = std::vector<std::pair<std::string, std::string>>;
std::unique_ptr<Sheet> factSheet(const std::string& title, const Facts& facts);

#pragma once

#include "programs/gallery/Page.h"

#include <filesystem>

// All pages of the program, one after the other in a window.
void leafThroughPages();

// Each page (or each one wanted) as a picture, without a display. `before` begins the names of the files.
bool savePages(const std::filesystem::path& folder, const std::function<bool(const Page&)>& isWanted = {}, const std::string& before = {});

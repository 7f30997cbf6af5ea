#pragma once

#include "programs/gallery/Page.h"

#include <string>

// The actor that the pages about actors show.
void showActor(std::string name);
bool isAboutActor(const Page& page);

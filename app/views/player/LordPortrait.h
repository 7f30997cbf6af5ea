#pragma once

#include <string>

// A lord's face as large as a hero. Heads that are won by achievements belong to nobody in particular.
std::string portraitOf(int icon);

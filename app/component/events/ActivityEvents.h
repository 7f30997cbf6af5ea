#pragma once

#include <cstdint>

struct enent_lostrewarddata_back {};

struct event_discuss_back {};  // the back key while the forum is open

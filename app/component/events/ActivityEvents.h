#pragma once

#include <cstdint>

struct enent_lostrewarddata_back {};

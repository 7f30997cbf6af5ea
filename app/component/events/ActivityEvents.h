#pragma once

#include <cstdint>

struct enent_lostrewarddata_back {};
struct event_receive_diamond_data {};  // somebody has given the player diamonds

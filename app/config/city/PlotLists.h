#pragma once

#include <vector>

// Where a new building goes when the player is sent to build it: the numbers of the city's ground blocks (btn_ground_N),
// best first. Empty for a kind that takes the first free block of all.
const std::vector<int>& plotList(int kind);

// A ground block's tag by its number, and back; 0 for neither.
int plotTag(int number);
int plotNumber(int tag);

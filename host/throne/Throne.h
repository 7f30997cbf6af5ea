#pragma once

#include "app/logic/world/Tile.h"
#include "host/core/Request.h"

#include <cstdint>

struct Ground;

// The war for the throne: an hour a week, in which alliances hold the throne and its four barracks against each other. The
// leader of those who hold the throne at its end is king until the next one.
namespace throne {

void startClock(const Request& request, int kingdom);  // wars then begin and end by themselves

bool isSite(int cate);  // the throne, a barracks
int mayMarch(const Request& request, const Ground& ground);  // an ErrDefine: to a site or a guardian

inline constexpr int taxesOfADay = 3;
inline constexpr double taxShare = 0.05;  // of what somebody has

PlayerId kingOf(const Request& request, int kingdom);  // 0 for none
void greet(Request& king);  // everybody sees that he is here
void crown(Request& request, int kingdom, PlayerId king);  // with him the titles end that the last one has granted

}

#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/buff/BuffMgr.h"
#include "engine/node/Node.h"

#include <cstdint>
#include <functional>
#include <string>

struct ItemOffer;

// Buttons beside an item, and what they do. Whatever is sent lets the player wait for its answer.

bool isUsedFromBag(int item);  // everything else is used where it helps
void useFromBag(ObjectId item);
bool isUsedAtOnce(int item, std::int64_t owned);  // else a window asks how many
std::string useTitle(int item);  // "Open" where it holds several things

// Ask how many, if there is a choice. Whoever opened the window may have to close it. "needed" tells how many will do, where
// that sinks while the player chooses.
using Needed = std::function<std::int64_t()>;
engine::NodeRef<> useSome(int item, std::int64_t most, std::function<void(std::int64_t count)> send, Needed needed = {});
engine::NodeRef<> buySome(const ItemOffer& offer, std::int64_t most, std::function<void(std::int64_t count)> send, Needed needed = {});

TimeInfoPtr timeOfBonus(int item);  // how long the very bonus that the item gives still works
// Asks first where the item would end a bonus, or make it last longer.
void askBeforeCover(int item, std::function<void()> use);

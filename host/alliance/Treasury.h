#pragma once

#include "host/core/Request.h"

#include <cstdint>
#include <vector>

// The treasury: what an alliance owns together, beside what it has learnt, and who works for it.
namespace alliances {

struct Treasury {
    std::int64_t fund = 0;
    std::int64_t giftExp = 0;  // of all gifts that were ever opened

    int giftLevel() const;
};
Treasury treasury(const Request& request, std::int64_t aid);
void addToFund(Request& request, std::int64_t aid, std::int64_t amount);  // and tells the members
void tellPurses(Request& request);  // what the player has of each currency, and his alliance's fund
void addGiftExp(const Request& request, std::int64_t aid, std::int64_t amount);

std::vector<PlayerId> playing(engine::Database& db, std::int64_t aid);  // members whom somebody plays
std::vector<PlayerId> lords(engine::Database& db, std::int64_t aid);    // and all others

}

/*
 * Builds the mail body for a list of deaths, keeping one level in mylevellist at the same index as
 * each troop entry.
 */
#include "host/troop/DeathLetter.h"

#include <algorithm>

tutorial::Mail deathLetter(const Request& owner, const Soldiers& dead)
{
    tutorial::Mail letter;
    auto& news = *letter.mutable_deathtroop();
    for (const auto& [troop, count] : dead) {
        auto* const entry = news.add_troop();
        entry->set_key(troop);
        entry->set_value(count);
        news.add_mylevellist(std::max(1, troops::level(owner, troop)));
    }
    return letter;
}

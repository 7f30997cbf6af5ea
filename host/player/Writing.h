#pragma once

#include "host/core/Request.h"

#include <cstddef>
#include <span>
#include <vector>

// Texts that players write for others, and what stays of them.
namespace writing {

// The rate limit: it costs room, for each who reads it. Whoever writes more than anybody needs is refused for a while.
void pay(Request& request, std::size_t bytes, std::size_t readers = 1);

struct Entry {
    std::int64_t id;
    PlayerId writer;
};
// Surplus entries of a book that has only so much room, the oldest standing first: always one of whoever has written most. So
// nobody can write away what others wrote.
std::vector<std::int64_t> surplus(std::span<const Entry> book, std::size_t most);

}

/*
 * Replaces the program's operator new by one that counts, and demands that a battle leave the
 * count unchanged once it has run the same lineup before.
 */
#include "TestBattle.h"

#include <doctest/doctest.h>

#include <cstdlib>
#include <new>

#include "app/battleModule/battleDirector/RandomBattle.h"

namespace {

long allocations = 0;

}

void* operator new(std::size_t size)
{
    ++allocations;
    // malloc(0) may return null, which would look like a failure here, so at least one byte is
    // asked for.
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc{};
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    ++allocations;
    return std::malloc(size ? size : 1);
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}

TEST_CASE("a battle that has room asks for no memory, whatever happens in it")
{
    TestTables tables;
    fillWithEverything(tables);
    HBaseBattleArena battle{tables.tables()};
    for (std::uint64_t number = 0; number < 50; ++number) {
        RandomBattle lineup = RandomBattle::any(tables.tables(), number);
        lineup.casts.clear();
        // Three runs let the battle's memory grow to what this lineup needs; the fourth is the one
        // measured.
        for (int i = 0; i < 3; ++i)
            lineup.run(battle);
        const long before = allocations;
        lineup.run(battle);
        CHECK(allocations == before);
    }
}

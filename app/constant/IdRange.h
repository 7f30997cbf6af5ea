/*
 * Holds a range of ids with both ends included: {270, 275} contains 275 and has size 6.
 */
#pragma once

struct IdRange {
    int first;
    int last;

    constexpr bool contains(int id) const { return first <= id && id <= last; }
    constexpr int size() const { return last - first + 1; }
};

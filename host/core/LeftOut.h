#pragma once

#include "engine/base/Log.h"

#include <cstdint>

// What the world holds and no table knows any more is left out where it is read. It stays in the world: another version may
// know it again.
inline bool isKnown(const void* row, std::string_view what, std::int64_t number)
{
    if (!row)
        engine::logWarning("nobody knows the {} {}, so it is left out", what, number);
    return row;
}

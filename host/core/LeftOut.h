#pragma once

#include "engine/base/Log.h"

#include <cstdint>

// Records that no table knows any more are left out where they are read, but stay: another version may know them again.
inline bool isKnown(const void* row, std::string_view what, std::int64_t number)
{
    if (!row)
        engine::logWarning("nobody knows the {} {}, so it is left out", what, number);
    return row;
}

#pragma once

#include "engine/base/Database.h"

namespace engine {

// A damaged file can't be read any more, now or later. Whoever can do without it lays it aside.
class DamagedFile : public DiskError {
public:
    using DiskError::DiskError;
};

} // namespace engine

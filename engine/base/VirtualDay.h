#pragma once

#include <chrono>

namespace engine {

// Lets virtual time begin at another hour of its first day, for tests of what belongs to an hour. It must be there before
// the clock's first user.
class VirtualDay {
public:
    explicit VirtualDay(std::chrono::system_clock::duration hour);
    ~VirtualDay();
    VirtualDay(const VirtualDay&) = delete;
};

} // namespace engine

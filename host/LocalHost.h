#pragma once

#include "host/core/Host.h"

// The world of somebody who plays alone: a host inside the game's own program and thread.
class LocalHost {
public:
    LocalHost(const std::filesystem::path& world, engine::Scheduler& scheduler);

    // Leads to this host whatever address is asked for.
    PipeOpener opener();

    Host& host() { return host_; }

private:
    std::unique_ptr<engine::FileLock> lock_;
    Host host_;
    engine::Listener turns_;
};

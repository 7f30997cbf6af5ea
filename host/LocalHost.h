#pragma once

#include "host/core/Host.h"
#include "host/web/WebServer.h"

// The world of somebody who plays alone: a host inside the game's own program and thread.
class LocalHost {
public:
    LocalHost(const std::filesystem::path& world, engine::Scheduler& scheduler);

    // Leads to this host whatever address is asked for.
    PipeOpener opener();
    // The services over HTTP, on this machine only; without it a game asks them in some other way.
    int openWeb();

    Host& host() { return host_; }

private:
    std::unique_ptr<engine::FileLock> lock_;
    Host host_;
    std::unique_ptr<WebServer> web_;
    engine::Listener turns_;
};

#pragma once

#include <filesystem>
#include <string>

// The keys that this player's hosts showed at the first visit. A host that suddenly shows another one is not talked to:
// somebody may stand between.
class KnownHosts {
public:
    explicit KnownHosts(std::filesystem::path file) : file_(std::move(file)) {}

    // The certificate counts where a host became known before hosts were known by their keys.
    bool accept(const std::string& host, int port, const std::string& key, const std::string& certificate);

private:
    std::filesystem::path file_;
};

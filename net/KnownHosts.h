#pragma once

#include <filesystem>
#include <string>

// The certificates that this player's hosts showed at the first visit. A host that suddenly shows another one is not
// talked to: somebody may stand between.
class KnownHosts {
public:
    explicit KnownHosts(std::filesystem::path file) : file_(std::move(file)) {}

    bool accept(const std::string& host, int port, const std::string& fingerprint);

private:
    std::filesystem::path file_;
};

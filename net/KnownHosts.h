#pragma once

#include <filesystem>
#include <string>

// The keys that this player's hosts showed at the first visit. A host that suddenly shows another one is not talked to:
// somebody may stand between.
class KnownHosts {
public:
    explicit KnownHosts(std::filesystem::path file) : file_(std::move(file)) {}

    // Who came before hosts were known by their keys knows the certificate.
    bool accept(const std::string& host, int port, const std::string& key, const std::string& certificate);

private:
    std::filesystem::path file_;
};

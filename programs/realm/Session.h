#pragma once

#include "host/LocalHost.h"
#include "net/LNetCenter.h"

#include <filesystem>
#include <optional>
#include <string>

class ZeqApp;

struct Options {
    bool isControl = false;
    FirstCity firstCity = FirstCity::Grown;
    std::string server;  // where the host is; empty: a world of one's own, inside this program
};

// The game with whatever stands behind its line.
class Session {
public:
    explicit Session(const Options& options);
    ~Session();

    void cutLine(bool isCut) { isCut_ = isCut; }
    void restartHost();

private:
    PipeOpener opener();
    void answerServices();
    void findServer();

    Options options_;
    std::filesystem::path world_;
    bool isCut_ = false;
    std::optional<LocalHost> local_;
    std::optional<LNetCenter> net_;
    std::unique_ptr<ZeqApp> game_;
};

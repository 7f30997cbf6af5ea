#pragma once

#include "host/LocalHost.h"
#include "native/NativeAlert.h"
#include "net/LNetCenter.h"

#include <filesystem>
#include <optional>
#include <string>

class ZeqApp;

// A computer's system has no notices of its own for a game: they are windows of the game.
class GameAlert final : public NativeAlert {
public:
    void show(const std::string& title, const std::string& text, const std::vector<std::string>& buttons, std::function<void()> closed) override;
};

struct Options {
    bool isControl = false;
    bool hasFilm = false;
    FirstCity firstCity = FirstCity::New;
    std::string server;  // where the host is; empty: a world of one's own, inside this program
};

// The game with whatever stands behind its line.
class Session {
public:
    explicit Session(const Options& options);
    ~Session();

    void cutLine(bool isCut) { isCut_ = isCut; }
    void restartHost();
    void give(int object, double count);  // to whoever plays

private:
    PipeOpener opener();
    void answerServices();
    void findServer();
    void watchRoom();

    Options options_;
    std::filesystem::path world_;
    bool isCut_ = false;
    GameAlert alert_;
    std::optional<LocalHost> local_;
    std::optional<LNetCenter> net_;
    std::unique_ptr<ZeqApp> game_;
    engine::Listener watching_;
    bool isFull_ = false;  // the disk with the world
};

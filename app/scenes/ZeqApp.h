#pragma once

#include "app/resmgr/ExtraPictures.h"
#include "app/scenes/GameScreens.h"

class LNetCenter;

// The game itself, from its start to its end. A restart takes one down and builds the next.
class ZeqApp {
public:
    explicit ZeqApp(LNetCenter& net);
    ~ZeqApp();
    ZeqApp(const ZeqApp&) = delete;

    void run();  // to the login screen

private:
    GameScreens screens_;
    ExtraPictures pictures_;
};

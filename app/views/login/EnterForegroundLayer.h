#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

// After a long absence the game logs in anew behind closed clouds, and opens them over the city.
class EnterForegroundLayer final : public Node {
public:
    EnterForegroundLayer();

private:
    void loginCallBack();
    void checkversionCallback();
    void backToLogin();
    void serverMaintainCallback();

    Listener starting_;
};

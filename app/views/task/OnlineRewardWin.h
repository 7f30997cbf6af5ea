#pragma once

#include "engine/using.h"
#include "engine/node/Node.h"

// The gift for who stays a little, and what comes after it.
class OnlineRewardWin final : public Node {
public:
    OnlineRewardWin();

private:
    void refresh();
    void showTime();
    void showNext(int gift);
};

#pragma once

#include "engine/using.h"
#include "engine/widget/Label.h"

// A line of text in the middle of the screen, for one second.
class SimpleServerTipWindow final : public Node {
public:
    explicit SimpleServerTipWindow(const std::string& content);

private:
    Listener closing_;
};

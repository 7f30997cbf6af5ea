#pragma once

#include "app/views/WindowView/WindowBase.h"

// Some pictures are still on their way. The window follows the download and closes when all are here.
class ExtraResTipWindow final : public WindowBase {
public:
    ExtraResTipWindow();

    // For what can't do without them: opens the window if any are missing.
    static bool isNeeded();

private:
    void showProgress();

    Listener timer_;
};

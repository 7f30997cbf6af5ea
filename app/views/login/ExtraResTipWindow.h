#pragma once

#include "app/views/WindowView/WindowBase.h"

// Some pictures are still on their way. The window follows the download and closes when all are here.
class ExtraResTipWindow final : public WindowBase {
public:
    ExtraResTipWindow();

    static bool isNeeded();  // what can't do without them opens the window instead
    static void open();

private:
    void showProgress();

    Listener timer_;
};

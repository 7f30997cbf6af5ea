#pragma once

#include "app/views/WindowView/WindowBase.h"

// Some pictures are still on their way. The window follows the download and closes when all are here.
class ExtraResTipWindow final : public WindowBase {
public:
    ExtraResTipWindow();

private:
    void showProgress();

    Listener timer_;
};

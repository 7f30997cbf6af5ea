/*
 * Reads the launcher's download counters ten times a second and shows them as a text and a bar.
 * Once the launcher reports the extra files as loaded, the same step ends the timer and closes the
 * window.
 */
#include "app/views/login/ExtraResTipWindow.h"

#include "app/config/Text.h"
#include "app/util/Windows.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"
#include "launcher/Launcher.h"

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

// In per cent, with one decimal.
double progress()
{
    if (Launcher::_isExtraFileLoaded)
        return 100;
    // The division below needs a total above zero.
    if (Launcher::extraZipAllSize <= 0)
        return 0;
    // Multiplying by 1000 before dividing keeps one decimal and cuts off the rest: 1 of 3 gives
    // 333, then 33.3.
    return static_cast<double>(Launcher::extraZipCurSize * 1000 / Launcher::extraZipAllSize) / 10;
}

} // namespace

ExtraResTipWindow::ExtraResTipWindow()
{
    fitTo(190);
    addToWindow(loadLayout("extra_res"));
    showProgress();
    timer_ = scheduler().every(100ms, [this] { showProgress(); });
}

bool ExtraResTipWindow::isNeeded()
{
    return !Launcher::_isExtraFileLoaded;
}

void ExtraResTipWindow::open()
{
    functionCommon::addWidgetToCurWindowEx(std::make_unique<ExtraResTipWindow>());
}

void ExtraResTipWindow::showProgress()
{
    const double percent = progress();
    view().get<Label>("lab_tip").setText(textOf("res_extra_download_tip", {{"count", fmt::format("{}%", percent)}}));
    view().get<ProgressBar>("loading_bar").setPercent(static_cast<float>(percent));
    if (!Launcher::_isExtraFileLoaded)
        return;
    timer_.end();
    closeWindow();
}

/*
 * Fills its parent with the tip layout and starts a timer, held in closing_, that removes the node
 * when it fires.
 */
#include "app/views/login/SimpleServerTipWindow.h"

#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

using namespace std::chrono_literals;

SimpleServerTipWindow::SimpleServerTipWindow(const std::string& content)
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    addChild(loadLayout("server_tip")).get<Label>("lab_tip").setText(content);
    closing_ = scheduler().after(1s, [this] { remove(); });
}

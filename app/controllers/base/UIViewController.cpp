#include "app/controllers/base/UIViewController.h"

#include "app/component/gViewEvent.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/util/Keys.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Screen.h"

UIViewController::UIViewController()
{
    setSize(screen().size());  // until it stands in the stack, which may be of another size by then
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    keep(gViewEvent.addBackEventView([] {
        if (gNavigationController)
            gNavigationController->popViewControllerAnimated();
    }));
    functionCommon::tapOnReturn(*this, [this] { return functionCommon::questionOf(*this); });
}

void UIViewController::redrawLater()
{
    if (!redraw_)
        redraw_ = scheduler().after({}, [this] {
            redraw_.end();
            refreshViewdata();
        });
}

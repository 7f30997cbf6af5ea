#include "app/controllers/base/UIViewController.h"

#include "app/component/gViewEvent.h"
#include "app/controllers/base/UINavigationController.h"
#include "engine/node/Screen.h"

UIViewController::UIViewController()
{
    setSize(screen().size());
    keep(gViewEvent.addBackEventView([] {
        if (gNavigationController)
            gNavigationController->popViewControllerAnimated();
    }));
}

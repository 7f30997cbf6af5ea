#include "app/views/login/ExitQuestion.h"

#include "app/config/Text.h"
#include "app/models/base/ErrHandle.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativeServices.h"

void askToExit()
{
    if (Launcher::channel == Launcher::PlatformType::kiv2_yarp_android)
        nativeServices().call("yarpExit", {});  // which asks by itself
    else
        ErrHandle::SureTip({.content = textOf("isExit"), .lBtnCallback = [] { nativeLogin().Exit(); }});
}

/*
 * Puts the question whether to leave the game, and gives screens outside it a back key that leads
 * there.
 */
#include "app/views/login/ExitQuestion.h"

#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/models/base/ErrHandle.h"
#include "engine/node/Input.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativeServices.h"

void askToExit()
{
    // On this channel the native side shows a question itself, so a SureTip here would ask twice.
    if (Launcher::channel == Launcher::PlatformType::kiv2_yarp_android)
        nativeServices().call("yarpExit", {});  // which asks by itself
    else
        ErrHandle::SureTip({.content = textOf("isExit"), .lBtnCallback = [] { nativeLogin().Exit(); }});
}

engine::Listener answerBackKey()
{
    return engine::input().onBack([] {
        if (!gViewEvent.dispatchSecondLastEvent())
            askToExit();
        return true;
    });
}

/*
 * Starts the game's services, leads to the login screen, and takes everything down again. The
 * constructor sets up errors, language, texts and managers before run uses them; the destructor
 * removes the views before the managers they look at.
 */
#include "app/scenes/ZeqApp.h"

#include "app/component/Language.h"
#include "app/config/Text.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/city/OfflineResources.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/platform/ErrorReport.h"
#include "app/models/platform/sdkmodule.h"
#include "app/util/Scenes.h"
#include "app/util/Taps.h"
#include "app/views/guide/GuidePlayer.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativeServices.h"

ZeqApp::ZeqApp(LNetCenter& net)
{
    reportErrorsOfTheGame();
    functionCommon::setGameLanguage();
    useTexts([](std::string_view key) { return textOf(key); });
    // The controller is looked up at each call, because it may come and go after this line.
    functionCommon::guardTaps([]() -> Node* { return gNavigationController ? gNavigationController->topViewController() : nullptr; });
    gModuleMgr.init(net);
    sdkmodule::listen();
    functionCommon::setNoOnlineResstate(true);
}

// screens_ and pictures_ are members, so they outlive this body and still serve what is taken down
// in it.
ZeqApp::~ZeqApp()
{
    functionCommon::outGameSaveResInfo();
    // Screens look at managers, never the other way round.
    screen().enterScene(std::make_unique<Node>());
    UINavigationController::end();
    GuidePlayer::finish();
    screen().endFrame();
    sdkmodule::forget();
    gModuleMgr.clear();
    setErrorHandler({});
}

void ZeqApp::run()
{
    dataAnalysisMgr().BeforeLogin();
    // A phone that has never seen an account begins with a guest's.
    std::string hasUsers;
    // A guest only on Android, and there whenever the question fails or its answer is anything but
    // "true".
    const bool isGuest = Launcher::isAndroid() && !(nativeServices().ask("haveUsersList", hasUsers) && hasUsers == "true");
    gModuleMgr.getObject<PlayerRecord>().setIsGuest(isGuest);
    Launcher::needExtraFiles(Launcher::doFile("flist_extra").fileInfoList);
    app::enterScene("LoginScene");
    if (isGuest)
        nativeLogin().GuestLogin();
}

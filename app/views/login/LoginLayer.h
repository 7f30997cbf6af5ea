#pragma once

#include "app/views/login/EnterGameView.h"

// The login screen: the way in, then the progress of everything that a game needs, then on to the film or the city.
class LoginLayer final : public Node {
public:
    LoginLayer();

    // For developers; no button leads here.
    void addOpenidLab();        // a field for the account's number
    void testButtonCallBack();  // shows who tests

protected:
    void onCleanup() override;

private:
    void showPictures();
    void showHelpDesk();
    void linkUsCallback();
    void listen();
    void onResload(int value, bool isTextureRes);
    void loginCallBack();
    void checkversionCallback();
    void serverMaintainCallback();
    void leaveWhenReady();
    void enterMainScene();
    void checkNextDay();
    void showProgress();

    int loadingPercent_ = 0;
    bool textureResReady_ = false;
    bool dataReady_ = false;
    bool isTurnedAway_ = false;  // by a notice, which nothing may cover
    EnterGameView* enter_game_view = nullptr;
    Listener leaving_;
};

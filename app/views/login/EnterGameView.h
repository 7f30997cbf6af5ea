#pragma once

#include "app/component/Screens.h"
#include "app/models/httpnet/ServerMgr.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

// The panel at the foot of the login screen: which server, and the way in. Every login starts here: by a tap, or by
// itself for a player who has been in before.
class EnterGameView final : public Node {
public:
    EnterGameView();

    void refreshView();           // shows the server that is proposed now
    void loginAccountCallback();  // the account is known now
    void btnEnterGameCallback();

private:
    enum class By { Tap, Itself };

    void selectRecommendCallback();
    void showServer(ServerPtr server);
    void goOn();
    void enterStep(By who);
    void startGameEnsure(By who);
    bool mayStart(By who) const;
    void startGame(By who);
    void standReady();
    void showRetryWindow();

    ServerPtr select_server;
    bool isStartGame_ = false;
    bool wasTooQuick_ = false;
    std::shared_ptr<Screens::ShownTip> retryWindow_;
    Listener starting_;
    Listener patience_;

    Label* lab_server_name = nullptr;
    Label* lab_server_recommend = nullptr;
    Image* img_server_state = nullptr;
    Button* btn_server_recommend = nullptr;
    Button* btn_enter_game = nullptr;
};

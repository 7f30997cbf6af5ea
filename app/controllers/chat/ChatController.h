#pragma once

#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <string>

class ChatExpressionView;
class InputFieldLayer;

// One talk: the kingdom's with its news, the own alliance's, or the one with a partner. The newest line stands at the foot.
class ChatController final : public SimpleControllerBase {
public:
    explicit ChatController(int chatType = ChatType::COUNTRY_CHAT, const std::string& title = {}, std::int64_t partner = 0);

    static void showView(std::int64_t playerID, const std::string& title = {});  // the talk with this player

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void say(const std::string& text);
    void showFace(int face);
    void restFaces();
    void openFaces(bool isOpen);
    void scrollToNewest();

    const int chatChannel_;
    std::int64_t partner_;
    std::int64_t key_;  // ConversationKey, or the partner
    std::int64_t newest_ = -1;
    std::int64_t nextFace_ = 0;  // the second from which on a face may be shown again
    ListView* list = nullptr;
    InputFieldLayer* input = nullptr;
    ChatExpressionView* faces = nullptr;
    Listener scrolling_, resizing_;
    bool isAtNewest_ = true;  // until the player scrolls up
    Listener backKey_;  // closes the faces first
};

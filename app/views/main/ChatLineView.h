#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

// The newest message, on the strip that opens the chat. The strip turns a wheel until the chat is there.
class ChatLineView {
public:
    void bind(Node& bar);
    void refresh();
    void waitForChat(bool isWaiting);

private:
    Button* img_chat = nullptr;
    Image* img_vip = nullptr;
    Label* lab_player_name = nullptr;
    Label* lab_content = nullptr;
    Label* lab_chat_change = nullptr;
    Image* img_face = nullptr;
    NodeRef<> wheel_;
};

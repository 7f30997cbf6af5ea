#pragma once

#include "app/models/main/MainNews.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string>

// What the bottom bar says of a chat message, in one line.
namespace ChatLineText {

std::string content(const ChatLine& line);
std::string sender(const ChatLine& line);
int expression(const std::string& content);  // "#12" stands for a face; 0 for any other text

}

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

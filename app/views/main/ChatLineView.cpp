/*
 * Fills the chat strip from the newest record the chat manager holds. bind() has to come first, as
 * refresh() and waitForChat() use its nodes unchecked. A message is shown either as a face picture
 * or as text, and without any message the player's name gives way to lab_chat_change.
 */
#include "app/views/main/ChatLineView.h"

#include "app/models/chat/ChatMgr.h"
#include "app/models/chat/ChatTexts.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;

void ChatLineView::bind(Node& bar)
{
    bindNodes(bar, {{"img_chat", img_chat},
                    {"img_vip", img_vip},
                    {"lab_player_name", lab_player_name},
                    {"lab_content", lab_content},
                    {"lab_chat_change", lab_chat_change},
                    {"img_face", img_face}});
}

void ChatLineView::refresh()
{
    const ChatRecordPtr newest = chatMgr().newest();
    lab_player_name->setVisible(newest != nullptr);
    lab_chat_change->setVisible(!newest);
    // An empty message stands in when there is none, so the lines below need no test for null.
    const tutorial::ChatDataPB line = newest ? newest->line : tutorial::ChatDataPB{};
    img_vip->setVisible(line.vipactivation() && !ChatTexts::isNews(line));
    if (line.vipactivation())
        img_vip->setPicture("v" + std::to_string(line.viplevel()));
    const int face = ChatTexts::faceOf(line);
    img_face->setVisible(face > 0);
    if (face)
        img_face->setPicture("icon_gif" + std::to_string(face));
    lab_player_name->setText(ChatTexts::leadOf(line));
    lab_content->setVisible(newest && !face);  // an empty one would take the room before the face
    lab_content->setText(ChatTexts::previewOf(line));
}

void ChatLineView::waitForChat(bool isWaiting)
{
    img_chat->setTouchable(!isWaiting);
    if (!isWaiting && wheel_)
        wheel_->remove();
    // Repeated calls while waiting find wheel_ set and add no second wheel.
    if (isWaiting && !wheel_) {
        Image& wheel = img_chat->add<Image>("indicator");
        wheel.setPlacement({.right = 8, .middleY = true});
        wheel.setSize({24, 24});
        wheel.run(forever(rotateBy(1s, 300)));
        wheel_ = wheel;
    }
}

#pragma once

#include "app/models/chat/ChatMgr.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <cstdint>

// Shows who a talk is with, and its last words: nodes `icon`, `lab_tittle`, `lab_content`, `img_face` of any row.
void showTalk(Node& row, const ChatRow& talk);

// A talk among all. Drawn aside it shows what can be done with it.
class ChatControlCell final : public engine::Row {
public:
    ChatControlCell();

    static std::int64_t rowId(const ChatRow& talk) { return talk.key; }
    void setData(const ChatRow& talk);

private:
    void open();
    void slide(bool isOpen);
    void setSlide(float aside);

    ChatRow talk_{};
    float aside_ = 0;
    bool isSlidOpen_ = false;
};

#pragma once

#include "app/models/chat/ChatMgr.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <string>

// A line of a talk: who speaks, and what in a bubble as wide as its longest line. What the player said himself stands on the
// other side. Below special lines a link leads on: to a place, a battle, gold, an alliance.
class DialogCell final : public engine::Row {
public:
    DialogCell();

    static std::int64_t rowId(const ChatRecordPtr& record) { return record->realid; }
    void setData(const ChatRecordPtr& record);
    void playAudioSpx();  // offers to hear the line in place of its words

private:
    void showSpeaker();
    void showMarks();
    void showContent();
    void fitBubble();
    void showGarland(float width);
    void translate();

    ChatRecordPtr record_;
    std::function<void(Node&)> follow_;  // the link
    std::string translated_;        // what stands there in place of the line
};

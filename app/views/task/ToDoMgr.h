#pragma once

#include "engine/base/Clock.h"

#include <optional>
#include <string>

// The game's suggestions: something of the to-do list, or the goblin, who knows shops for those who have lost a battle.
class ToDoMgr final {
public:
    struct Suggestion {
        std::string text;
        int category;
    };

    void Refresh();

    std::optional<Suggestion> popTodoLayer() const;  // something that is ready; nothing during lessons
    void RevengepopTodoLayer(int kind);              // while no screen is open, unless the player wants no reminder
    void DailyRevengepopTodoLayer(int kind);         // also over a screen, but only for those who have asked for it

    // After the day's greeting or its offer: shops for those who have lost something, and an alliance for who has none.
    void goOnAfterGreeting();

    bool maySpeak(int kind, engine::Duration suggested);  // a lost battle can open three shops at once: one word is enough

    void setNeverPopCanDoDialogue() { isSilent_ = true; }  // until the next start of the game
    bool tipTag = true;  // off while a window is open that nobody may interrupt
    int tipTime = 1;     // the patrol's pause in units of its first: it grows with each word, whatever battles come between
    int toldChallenge = 0;  // the newest that the patrol has offered

private:
    bool isSilent_ = false;
    std::optional<engine::Duration> spoke_;
};

ToDoMgr& toDoMgr();

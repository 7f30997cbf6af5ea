#pragma once

#include "app/models/battle/ReplayMgr.h"
#include "engine/using.h"

#include <cstddef>

namespace engine {
class Button;
class ProgressBar;
}
class BattlePlayer;

// Plays the fights of a report one after the other, and says at the end what came of them.
class BattleLayer final : public Node {
public:
    explicit BattleLayer(ReplayMgr::Replay replay);

    void playNextPersion();  // the fight of the next two who met
    void replayBattle();     // from the first

private:
    int ownCamp() const;
    void tellStep(const std::string& step) const;
    void addPlayer();
    void nameFirstBlow();
    void refresh();
    void showEnd();
    void readBook();
    void setButtonVisible(bool isVisible);
    void btnQuitCallBack();

    ReplayMgr::Replay replay_;
    std::size_t position_ = 0;
    bool isLeaving_ = false;
    int round_ = 0;
    BattlePlayer* field_ = nullptr;
    std::int64_t fullOwn_ = 1, fullFoe_ = 1;

    Node *panel_field, *panel_foot;
    Label *lab_own_count, *lab_foe_count, *lab_round;
    ProgressBar *bar_own, *bar_foe;
    Button *btn_replay, *btn_book, *btn_quit;
};

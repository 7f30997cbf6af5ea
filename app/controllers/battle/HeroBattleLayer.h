#pragma once

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/controllers/battle/HeroBattleFace.h"
#include "app/models/trials/TrialsMgr.h"

#include <set>
#include <string_view>

std::string_view landOfZone(int zone);  // the ground on which it is fought for

// A fight of the hero trials, fought here and reported to the host. It goes on without a line: the report waits with the
// manager until it can be sent.
class HeroBattleLayer final : public Node {
public:
    explicit HeroBattleLayer(TrialsMgr::Fight fight);

    void SetStopGame(bool isStopped) { face_->hold(isStopped); }
    void giveUp();
    void btnQuitCallBack(std::function<void()> then = {});  // back to where the player came from

protected:
    void onExit() override;

private:
    void update(double seconds);
    void castWishes();
    void endOfWave();
    void nextWave();
    void endOfFight();
    tutorial::PVEBattlePB report() const;
    void sendReport();
    void answered(const TrialsEvent& event);
    void openPause();
    void onBack();

    TrialsMgr::Fight fight_;
    HBaseBattlePVE battle_;
    std::vector<FightMemberRow> members_;
    HeroBattleFace* face_;
    std::set<int> wishes_;  // great skills that couldn't begin when they were asked for
    int waves_ = 1;
    bool waitsForNext_ = false;
    bool isOver_ = false;
    bool isLeaving_ = false;
    Listener patience_;
};

// From the selection of heroes into the battle, behind clouds. The screens stay as they are for the way back.
void enterHeroBattle();

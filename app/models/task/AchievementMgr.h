/*
 * Keeps the player's achievements, two walls of four places and the unlocked powers, and uses
 * AchievementEvent to tell listeners which of the three has changed. The requests return nothing,
 * so a caller asks, waits for the event and then reads the accessors.
 */
#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "proto/GameTask.pb.h"

#include <array>
#include <cstdint>
#include <map>
#include <vector>

struct AchievementEvent {
    enum What { Achievements, Wall, Powers } what;
};

// The player's achievements, those that he shows on his wall, and the powers that they unlock.
class AchievementMgr final : public ModuleEvent<AchievementEvent> {
public:
    using Tasks = std::vector<tutorial::TaskPB>;

    explicit AchievementMgr(Svrconn& svrconn);
    void Refresh();

    void getAchievementList();
    const Tasks& achievements() const { return achievements_; }
    const tutorial::TaskPB* achievement(int id) const;
    int getAchievementCanGetNum() const;
    int getAchievementPointByType(int type) const;
    int getAchievementAllPoint() const;
    void getAchievementReward(int id);

    using Wall = std::array<int, 4>;  // achievements, 0 for a free place
    // This is a reference to the member itself, so whoever wants to compare old and new places
    // must copy the array first.
    const Wall& GetAchievementWallList() const { return wall_; }
    const Wall& GetOtherAchievementWallList() const { return otherWall_; }
    void getAchievementWall(int oldID, int newID);
    void getOtherAchievementList(std::int64_t playerID);

    enum class Power { Locked, Ready, On };
    Power powerOf(int specialID) const;
    void UseAchievementSpecial(int specialID);

private:
    void takeAchievements(const tutorial::AchievementListPB& list);
    void takePowers(const tutorial::AchievementListPB& list);

    Tasks achievements_;
    Wall wall_{};
    Wall otherWall_{};
    // Look up with find: operator[] would add a false entry and make a locked power look unlocked.
    std::map<int, bool> powers_;  // unlocked ones; true while on
    // Being declared last, it is destroyed first, while the data above still exists.
    CommandCallbacks callbacks_;
};

AchievementMgr& achievementMgr();

#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Exchange.h"
#include "proto/ChestPB.pb.h"

#include <cstdint>

struct ChestsEvent {};  // the chests have come, or changed

// The player's chests: those that were brought home, those that wait for a place, the free one and the points chest.
class ChestsMgr final : public ModuleEvent<ChestsEvent> {
public:
    explicit ChestsMgr(Svrconn& svrconn);
    void Refresh() { chests_.forget(); }

    void ReqChestsData() { chests_.ask(tutorial::ChestDataPB{}); }
    void ReqOpenChests(int type, int index = 0);  // ChestsType; places count from 0
    void ReqUnlockChests(int index, int num);

    struct Place {
        int chest = 0;  // none
        std::int64_t left = 0;  // seconds until it is open, or gone
        bool isOpening = false;
        bool isUnlocked = true;
        std::int64_t placeLeft = -1;  // seconds that the place stays open; -1: for good

        // Whether gold has opened the place: it still does, has done, or never did.
        enum LockType { LOCK, STAGING, OPEN, TIMEOUT };
        LockType lockType() const { return isUnlocked ? (placeLeft > 0 ? OPEN : TIMEOUT) : placeLeft > 0 ? STAGING : LOCK; }
    };
    Place place(int number) const;      // from 1
    Place tempPlace(int number) const;
    int tempCount() const;
    bool BoxisActivate() const;         // does one open now?

    int getfreeChestSelected() const { return chests_ ? chests_->freechestselected() : 0; }
    std::int64_t getFreeCountDown() const { return chests_ ? chests_.left(chests_->freecountdown()) : 0; }
    std::int64_t getIntegralChest() const { return chests_ ? chests_->integralchest() : 0; }
    std::int64_t getCoolingCountDown() const { return chests_ ? chests_.left(chests_->coolingcountdown()) : 0; }
    static int pointsNeeded();          // by the castle's level

    int GetCanOpenBoxCount() const;     // places that hold one
    int getDropChestListnum() const;    // those, and the two others when they are ready

private:
    void refresh();

    Exchange<tutorial::ChestDataPB> chests_;
    engine::Listener coming_;
    engine::Listener next_;  // asks when the next countdown ends
};

ChestsMgr& chestsMgr();

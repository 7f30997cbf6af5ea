#pragma once

#include "proto/BattleRecord.pb.h"
#include "proto/MailPB.pb.h"

#include <cstdint>
#include <functional>

// The one battle of troops that is being watched: what its report tells, and the fights it was made of.
class ReplayMgr {
public:
    void Refresh() {}

    struct Replay {
        tutorial::MailBattleResultPB report{};
        bool isFirstTime = false;  // it has just been fought, and nobody looks away
        std::int64_t sharer = 0;   // who has told others of it, when it isn't one's own
        tutorial::AllBattleRecordListPB battles{};
    };
    // Fetches the fights of the wish's report. One that nobody keeps any more is told.
    void fetch(Replay wish, const std::function<void()>& ready);
    const Replay& replay() const { return replay_; }

private:
    Replay replay_;
};

ReplayMgr& replayMgr();

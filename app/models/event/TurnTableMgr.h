/*
 * Holds the last known state of the lucky draw and two record lists behind read-only getters, and
 * reports the outcome of its requests as events.
 */
#pragma once

#include "app/component/ModuleEvent.h"
#include "engine/base/Clock.h"
#include "proto/RoulettePB.pb.h"

#include <cstdint>
#include <vector>

struct TurnTableEvent {
    // Refused stands for a request that failed as well as for a spin without a prize.
    enum What { List = 1, Spun, Records, Renewed, Refused } what;
};

// The great wheel of the lucky draw, as the host told it last.
class TurnTableMgr final : public ModuleEvent<TurnTableEvent> {
public:
    void Refresh();

    void ReqTurntableList();
    void ReqStartTurntable(int draws);  // 1, 3 or 10
    void ReqRefreshTurnTable();         // other prizes, for gold
    void ReqGetRecordList();

    const tutorial::LuckyDrawPB& getTurnTableData() const { return data_; }
    std::int64_t getTableRemainTime() const { return secondsTo(ends_); }  // seconds
    std::int64_t renewalLeft() const { return secondsTo(renews_); }
    // The latest spin first.
    const std::vector<tutorial::LuckyDrawRecordPB>& getRewardListP() const { return own_; }
    const std::vector<tutorial::LuckyDrawRecordPB>& getRewardListA() const { return all_; }

private:
    // The number of draws goes into each request as its draw type; those other than the spin leave
    // it at 0.
    void ask(int question, TurnTableEvent::What what, int draws = 0);
    void setTurnTableData(const tutorial::LuckyDrawPB& reply);
    static std::int64_t secondsTo(engine::Duration moment);

    tutorial::LuckyDrawPB data_;
    // Moments, not lengths of time: secondsTo() subtracts the present from them.
    engine::Duration ends_{}, renews_{};
    std::vector<tutorial::LuckyDrawRecordPB> own_, all_;
};

TurnTableMgr& turnTableMgr();

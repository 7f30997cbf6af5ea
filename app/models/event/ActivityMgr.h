#pragma once

#include "app/component/ModuleEvent.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/models/base/Exchange.h"
#include "proto/GMNoticePB.pb.h"
#include "proto/MiracleEventPB.pb.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

struct ActivityEvent {
    // The part that has come. Given: diamonds, or why they weren't.
    enum What { Contests, Notices, Time, FirstDays, Lanterns, Diamonds, Records, Given } what;
    int err = 0;
};

// Activities that go on in the kingdom for a while, as the host told them last: contests, the first days of a player, Lantern
// Days, gifts of diamonds, and the notices of them all.
class ActivityMgr final : public ModuleEvent<ActivityEvent> {
public:
    explicit ActivityMgr(Svrconn& svrconn);
    void Refresh();
    void ask();  // for everything of which the list of events tells

    // Contests, of lords (Solo_Player) or of alliances (Solo_Alliance). Positions count from 1.
    void RequestData(int soloType);
    int getSoloNum(int soloType) const;
    const tutorial::ActivityEventPB* contest(int soloType, int position) const;  // nothing where there is none
    std::int64_t GetLastTime(int soloType, int position) const;                  // seconds
    std::int64_t untilBegin(int soloType, int position) const;  // 0 once it runs
    bool GetIsThroneActivity(int position) const;  // among those of alliances: the war for the throne, which has no steps

    // The reward for telling others of the game, once.
    void RequestCommentStarActivityData();
    void RequestCommentStarReward();
    bool GetCommentStarStatus() const { return stars_ != nullptr; }
    std::vector<Gain> GetCommentStarReward() const;

    // The host sends each number back. The log tells when one is lost on the way, or another comes than was saved.
    void TestOne(int number);
    void SaveNum(int number) { savedNumber_ = number; }

    void getNoticeData() { notices_.ask(); }
    void ReqMarqueedata();
    std::vector<tutorial::GMNoticeDataPB> GetNoticeDataList() const;
    void getSeverTimeData() { time_.ask(); }
    std::int64_t serverTime() const;  // seconds, as convertToSecondByTimeStr counts them; 0 before it is known

    // The first days. Kinds are NewActivityType.
    struct Stage {
        const NewEventRow* row;
        bool isReached, isFetched;
    };
    void getNewPlayerData();
    void getNewPlayerRewardData(int id);
    std::int64_t getEventListValueByType(int kind) const;  // how far the player is
    std::vector<Stage> stagesOf(int kind) const;
    std::int64_t getEventEndTime(int kind) const;  // seconds left
    int waitingIn(int kind) const;                 // gifts to fetch
    int GetNewEventGetRewardNum() const;
    bool hasFirstDays() const;

    // Lantern Days: where the treasure lies, as long as the player may dig.
    void GetRanadanData() { lanterns_.ask(); }
    void GetRanadanReward();
    std::optional<tutorial::MapPointPB> GetRanadanPos() const;
    std::int64_t GetRanadantime() const;  // seconds left
    int GetRanadanNum() const { return lanterns_ ? lanterns_->remainnum() : 0; }
    std::vector<int> GetRanadanList() const;  // digs a day, by VIP level from 1
    std::string GetRanadanBandE(bool isEnd) const;

    void getOwnDiamondData() { diamonds_.ask(); }
    void getSendDiamondRecordData() { records_.ask(); }
    void getSendDiamondData(std::int64_t playerID, int item, std::int64_t count, int shopID = 0);
    std::int64_t GetDiamondActivityID() const { return diamonds_ ? diamonds_->curid() : 0; }  // 0: none runs
    std::int64_t getFreeCountInfo() const { return diamonds_ ? diamonds_->freecount() : 0; }
    std::int64_t getRemainingTimeInfo() const { return diamonds_ ? diamonds_.left(diamonds_->remainingtime()) : 0; }
    std::vector<tutorial::DiamondRecordDayPB> getSendRecordInfo() const;

private:
    template <class Reply>
    void tellOf(Exchange<Reply>& exchange, ActivityEvent::What what);
    void TestOneRsp(int number);
    void takeDays(const std::shared_ptr<tutorial::NewPlayerEventListPB>& news);

    Exchange<tutorial::ActivityEventListPB> ofLord_;
    Exchange<tutorial::ActivityEventListPB> ofAlliance_;
    Exchange<tutorial::GMNoticeDataListPB> notices_;
    Exchange<tutorial::TimeInfoPB> time_;
    Exchange<tutorial::RamadanEventListPB> lanterns_;
    Exchange<tutorial::DiamondRankPB> diamonds_;
    Exchange<tutorial::DiamondRankPB> records_;

    int savedNumber_ = 0, lastNumber_ = 0;
    std::set<std::int64_t> told_;  // by the marquee
    std::vector<engine::Listener> listeners_;
    std::shared_ptr<const tutorial::NewPlayerEventListPB> daysNow_;
    std::shared_ptr<const tutorial::EventExistPB> stars_;  // while they are offered
};

ActivityMgr& activityMgr();

std::int64_t presentTime();  // serverTime(), or until that is known this device's: a player's clock may be hours off

#pragma once

#include "app/component/ModuleEvent.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/models/base/Exchange.h"
#include "app/models/time/TimerItem.h"
#include "proto/ArenaPB.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct ArenaEvent {
    enum Kind {
        State,      // fights left, rest, teams
        Opponents,  // the ladder and who stands on it, both
        Log,
        Record,  // a battle has been chosen to be watched
        Refused,
    } kind;
};

// The player's place in the arena, his opponents, and the one battle that is watched.
class ArenaMgr final : public ModuleEvent<ArenaEvent> {
public:
    explicit ArenaMgr(Svrconn& svrconn);
    void Refresh();

    struct Ready {
        bool baseData;
        bool opponents;
    };
    Ready isArenaBaseDataReady() const { return {bool(base_), bool(ladder_)}; }
    void ReqArenaBaseDataMgr() { base_.ask(); }
    enum class Opponents : std::uint8_t { Same, Others };
    void ReqArenaChallengeListMgr(Opponents whom = Opponents::Same);
    void ReqArenaRewardList() { rewards_.ask(); }
    void ReqArenaCountMgr() const;
    void ReqArenaCollCleanMgr();
    void ReqArenaFormationMgr(const std::vector<ObjectId>& heroes);
    void ReqArenaRankListMgr() const;  // before the ranking of teams; nobody reads its answer
    void ReqArenaBattleMgr(std::int64_t enemy, int rank, const std::vector<ObjectId>& heroes);
    void ReqArenaBattleListMgr() { log_.ask(); }
    void ReqArenaShareBattle(const std::string& battleKey) const;
    void ReqArenaRefreShop() const;  // for coins; new goods come by themselves at midnight
    std::int64_t refreshShopcond() const { return base_ && !base_->refreshcond().empty() ? base_->refreshcond(0).value() : 0; }
    std::int64_t refreshShopTime() const { return base_ ? base_.left(base_->refreshshoptimeinfo().remaining()) : 0; }

    int getCurrentRank() const { return ladder_ ? ladder_->currank() : 0; }
    int getArenaVitality() const { return base_ ? base_->challengecount() : 0; }
    int getHaveBuyCount() const { return base_ ? base_->buychallengecountlimitcount() : 0; }
    std::int64_t restLeft() const;    // seconds until the next fight
    std::int64_t getChangeCoolTime() const;  // seconds until he may ask for other opponents again
    static const ArenaBaseDataRow& rules();  // at his VIP level
    std::int64_t getArenaChallengeRewardTime() const { return ladder_ ? ladder_.left(ladder_->rewardcd()) : 0; }
    std::vector<const tutorial::ArenaRankEntry*> opponents() const;
    const tutorial::ArenaRankEntry* ownEntry() const;
    const tutorial::ArenaTeamData* getOtherPlayerDataEx(std::int64_t player) const;
    std::vector<ObjectId> formation(arenaTroopType kind) const;
    const tutorial::RankRewardListPB* rewards() const { return rewards_ ? &*rewards_ : nullptr; }
    bool hasLog() const { return bool(log_); }
    std::vector<tutorial::ArenaLogEntry> battlerecordList() const;  // the newest first

    // Chooses a battle to be watched: at once if it was fetched before, else it asks the host. ArenaEvent::Record follows.
    void watch(const std::string& battleKey);
    bool getBattleRecordData(const std::string& battleKey);
    const std::shared_ptr<const tutorial::PVEBattleRecordPB>& batteRecord() const { return record_; }
    bool getIsPlayRecord() const { return isStored_; }  // else it has just been fought
    const tutorial::NotityArenaRankData& getHistoryRankChange() const { return rankChange_; }

private:
    void takeFormations(const tutorial::HeroFormationsSaveConfigPB& teams);
    void takeTeams(const tutorial::NotityArenaTeamListPB& push);
    void takeRankChange(const tutorial::NotityArenaRankData& push);
    void rested();
    void choose(std::shared_ptr<const tutorial::PVEBattleRecordPB> record, bool isStored);

    Exchange<tutorial::ArenaPlayerBaseData> base_;
    Exchange<tutorial::RankListPB> ladder_;
    Exchange<tutorial::RankRewardListPB> rewards_;
    Exchange<tutorial::ArenaBattleResultListPB> log_;
    bool isRested_ = false;
    std::optional<engine::Duration> othersAsked_;
    tutorial::HeroFormationsSaveConfigPB teams_;
    std::map<std::int64_t, tutorial::ArenaTeamData> others_;
    std::map<std::string, std::shared_ptr<const tutorial::PVEBattleRecordPB>> records_;
    std::shared_ptr<const tutorial::PVEBattleRecordPB> record_;
    bool isStored_ = true;
    tutorial::NotityArenaRankData rankChange_;
    engine::Listener baseCame_, logCame_;
    CommandCallbacks callbacks_;
};

ArenaMgr& arenaMgr();

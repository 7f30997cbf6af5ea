#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Svrconn.h"
#include "proto/ArmyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/MiracleEventPB.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

enum class TrialKind : std::uint8_t { Fight, Sweep };  // a fight is watched, a sweep only told

struct TroopTrialsEvent {
    enum Kind {
        Chapters,
        Marched,  // an army is on its way to a fight or a sweep
        Result,   // a fight is over: getBattleResultData()
        Refused,  // it never began
    } kind;
};

// The troop trials as the host told them last, and what comforts those who lose.
class TroopTrialsMgr final : public ModuleEvent<TroopTrialsEvent> {
public:
    explicit TroopTrialsMgr(Svrconn& svrconn);
    void Refresh();

    void getChapterList() const;
    const tutorial::ChapterListPB& getChapterListdata() const { return chapters_; }
    const tutorial::ChapterPB* getChapterDataByID(int chapter) const;
    bool checkChapterIsOpenByID(int chapter) const;
    const tutorial::ChapterZonePB* GetPVEZoneIDInfoPVP(int zone) const;
    bool isZoneOpen(int zone) const;
    bool CheckZoneIsCrossPVP(int zone) const;  // won once
    int nextZone() const;  // the first that hasn't been won, 0 when all have

    using Troops = std::vector<tutorial::ArmyTroopPB>;
    void reqPveBattle(int zone, const Troops& troops, TrialKind kind);
    void getSaodanBattleResult();  // the last sweep once more
    bool isSweep() const { return last_ == TrialKind::Sweep; }
    int sweptZone() const { return sweptZone_; }  // in that one; 0 before the first
    const tutorial::MailBattleResultPB& getBattleResultData() const { return lastResult_; }
    bool takeResultNews() { return std::exchange(isResultNew_, false); }  // whoever shows it takes it
    bool hasEndedChapter(const tutorial::MailBattleResultPB& report) const
    {
        return !lastOfChapter_.empty() && report.battlerecordid() == lastOfChapter_;
    }
    void getBattleReward(int chapter, int zone) const;  // the chest at a chapter's end
    void getVitality() const;

    const tutorial::PVPLostPB& lostReward() const { return lost_; }
    bool takeComfortNews() { return std::exchange(isComfortNew_, false); }  // whoever shows it takes it
    const tutorial::MailBattleResultPB& lostTrial() const { return lostTrial_; }  // in which the comforted were beaten
    int lostZone() const { return int(lostTrial_.definfo().id()); }               // 0 if it wasn't in a trial
    void GetLostReward();

private:
    void takeChapters(const tutorial::ChapterListPB& reply);
    void fight(int question, const tutorial::ArmyPB& wish, TrialKind kind);
    void takeResult(const tutorial::Mail& push);
    bool endsChapter(const tutorial::MailBattleResultPB& result) const;
    void askForComfort();
    void takeComfort(const tutorial::PVPLostPB& push);
    void offerComfort();

    tutorial::ChapterListPB chapters_;
    tutorial::MailBattleResultPB lastResult_;
    tutorial::PVPLostPB lost_;
    tutorial::MailBattleResultPB lostTrial_;  // outlives a lost line, which the host's word for it doesn't
    std::int64_t loser_ = 0;
    tutorial::MailBattleResultPB beaten_;  // the same, until the host has said what comfort there is
    std::string lastOfChapter_;  // the battle that won it
    TrialKind last_ = TrialKind::Fight;
    int sweptZone_ = 0;
    bool isResultNew_ = false;
    bool isFighting_ = false;     // what comes of it is watched first
    bool isComfortNew_ = false;  // nobody has been shown it yet
    CommandCallbacks callbacks_;

    friend struct TroopTrialsStart;
};

TroopTrialsMgr& troopTrialsMgr();

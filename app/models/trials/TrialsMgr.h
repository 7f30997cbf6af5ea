#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineTrials.h"
#include "app/models/base/Svrconn.h"
#include "app/models/time/TimerItem.h"
#include "proto/HeroData.pb.h"
#include "proto/ZoneChapter.pb.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct TrialsEvent {
    enum Kind {
        Zones,       // the zones have come, or changed
        Begun,       // there is a code to fight with, or an error
        Ended,       // a fight's report was answered
        Swept,       // so many fights were won without fighting
        Formations,
    } kind;
    int err = 0;
};

// The hero trials as the host told them last, and the fight that the player is in. A fight outlives the line and the login:
// its report is sent until it is answered.
class TrialsMgr final : public ModuleEvent<TrialsEvent> {
public:
    explicit TrialsMgr(Svrconn& svrconn);
    void Refresh();

    // --- zones and chapters; nothing, false and 0 for what nobody has told yet
    void ReqPVEZoneData() const;
    const tutorial::ChapterListPB& GetPVEZoneData() const { return zones_; }
    const tutorial::ChapterZonePB* GetPVEZoneIDInfo(int zone) const;
    const tutorial::ChapterPB* GetPVEChapterIDInfo(int chapter) const;
    bool CheckZoneIsOpen(int zone) const;
    bool CheckZoneIsCross(int zone) const;  // won once
    bool CheckZoneCanSweep(int zone) const;
    bool CheckChapterIsOpen(int chapter) const;
    bool CheckChapterIsCross(int chapter) const;

    struct Round {
        int zone;
        bool isCross;
    };
    Round GetPVERoundIndex(PVEZoneType kind) const;  // the last zone that is open
    int GetPVEChapterIndex(PVEZoneType kind) const;  // its chapter
    bool isTooHard(int zone) const;                  // lost, and the heroes are no stronger since

    // Where the map of a chapter was left; `index` is its land, 1 to 8. Both kinds of trials share the one place.
    struct ZonePos {
        engine::Vec2 pos;
        int index;
    };
    void SetPVEZonePos(engine::Vec2 pos, int index) { zonePos_ = {pos, index}; }
    const std::optional<ZonePos>& GetPVEZonePos() const { return zonePos_; }

    // New chapters and won zones since `SaveOldZoneDataPVE()`, which is called before a fight and before a sweep.
    void SaveOldZoneDataPVE();
    bool GetIsNewChapterOpen() const { return isNewChapterOpen_; }
    bool GetIsNewZoneCross() const { return isNewZoneCross_; }
    void resetNewZoneCross();  // has been shown

    // --- a fight
    struct Fight {
        int zone = 0;
        std::int64_t code = 0;  // also the seed; 0 when it is over
        std::vector<tutorial::HeroDetailPB> heroes{};  // as they stand on the stage
        std::vector<tutorial::KeyValuePB> finds{};     // what lies there to be won
    };
    void ReqPVERandcode(int zone, const std::vector<ObjectId>& heroes, int slot);
    const Fight& fight() const { return fight_; }
    void ReqPVEZoneBattleEnd(tutorial::PVEBattlePB report);  // without its code, which stands here
    void giveUp();
    const tutorial::PVEBattlePB& lastEnd() const { return lastEnd_; }
    bool waitsForEnd() const { return !report_.empty(); }

    void ReqClaimSweepReward(int zone, int times);
    const tutorial::CalimRewardPB& lastSweep() const { return lastSweep_; }

    // --- formations
    void ReqSaveHeroFormations(const std::vector<ObjectId>& heroes, int slot);
    std::vector<ObjectId> GetFormationsByIndex(int slot = 0) const;
    int GetPVEChapterSelectShowHeroID() const;  // who walks on the map: the strongest of the first formation

    // --- stamina
    void ReqBuyPVEVitality() const;
    void ReqBuyPVEExploreNum(int zone) const;
    void ReqGetPveVitalityTimeData();
    const TimeInfoPtr& GetVitalityTimer() const { return growth_; }  // until the next point
    void ReqGetPveVitalityData();
    void ReqGetPveVitalityReward(int meal);
    int getVitalityState(int meal) const;  // RewardState
    int getPVEVitalityIndex() const;       // the next meal
    const tutorial::FreePVEHeroVitalityReward& getPVEVitalityList() const { return meals_; }

private:
    void takeZones(const tutorial::ChapterListPB& reply);
    void takeFormations(const tutorial::HeroFormationsSaveConfigPB& reply);
    void takeTeam(const tutorial::HeroDetailListPB& push);
    void ended(const tutorial::PVEBattlePB& reply);
    void takeMeals(const tutorial::FreePVEHeroVitalityReward& reply);
    void buy(int question, const tutorial::SingleDataPB& wish) const;
    void firstRequests();
    void sendReport();
    tutorial::PVEBattlePB withoutResult() const;
    void keepReport(const std::string& report);
    std::int64_t strength() const;

    tutorial::ChapterListPB zones_;
    std::map<int, const tutorial::ChapterZonePB*> byZone_;
    tutorial::ChapterListPB before_;
    bool isNewChapterOpen_ = false;
    bool isNewZoneCross_ = false;
    std::optional<ZonePos> zonePos_;

    Fight fight_;
    std::vector<tutorial::HeroDetailPB> team_;  // for the next fight, as the host knows them
    std::string report_;  // that nobody has answered yet
    tutorial::PVEBattlePB lastEnd_;
    tutorial::CalimRewardPB lastSweep_;

    tutorial::HeroFormationsSaveConfigPB formations_;
    tutorial::FreePVEHeroVitalityReward meals_;
    engine::Listener nextMeal_;
    TimeInfoPtr growth_;
    TimerItem growthTimer_;
    CommandCallbacks callbacks_;

    friend struct TrialsStart;
};

TrialsMgr& trialsMgr();

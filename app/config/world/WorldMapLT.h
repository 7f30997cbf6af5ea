#pragma once

#include <map>
#include <optional>
#include <string>

#include "app/config/TableRow.h"

// A kind of monster on the world map.
struct MonsterRow {
    int BlockID;
    int Lv;
    ResultList Troop;   // kind, level, count
    ResultList Reward;  // one of these drops, each with its chance
    int count;
    int RefreshTime;  // seconds until another one comes
    double ExpRatio;  // of the enemies' power, to whoever leads
    PairList lvRate;  // in which rings of the map it roams
    int Time;         // seconds that it stays in one place; 0 for good

    static MonsterRow read(const TableRow& row);
};

// A kind of field to gather from.
struct ResourceGatherRow {
    int BlockID;
    int Lv;
    int BaseGatherSpeed;  // an hour
    PairList TotalResource;
    ResultList Reward;
    int count;
    PairList lvRate;  // in which rings of the map it lies

    static ResourceGatherRow read(const TableRow& row);
};

// A zone of the troop trials.
struct ZoneChapterRow {
    int ZoneID;
    int ChapterID;
    std::optional<int> UnlockZone;  // the one to clear before
    PairList EnterCond;
    ResultList TroopList;
    ResultList BaseReward;
    int Vitality;
    int Lv;
    int row, column;  // its place on the chapter's map
    int Map;

    static ZoneChapterRow read(const TableRow& row);
};

// A zone of the hero trials, with its three waves.
struct PVEZoneRow {
    int ZoneID;
    int ChapterID;
    int Type;  // PVEZoneType
    bool AgainAttack;
    PairList UnlockCond;
    PairList EnterCond, SweepCond, FailCond;
    ResultList MonsterI, MonsterII, MonsterIII;  // monster, level, PVERoleType
    int PVEExp;
    ResultList BaseReward, SpecialReward, SweepReward;
    int ExploreNum;

    static PVEZoneRow read(const TableRow& row);
};

struct FreeVitalityWindow {
    int Index;
    int beginSecond, endSecond;  // of the day
    PairList Reward;

    static FreeVitalityWindow read(const TableRow& row);
};

class WorldMapLT {
public:
    // Tiles
    static std::optional<int> GetLV(int block);  // of a field
    static const ZoneChapterRow* GetTrialZone(int block);  // on the map of a trials' chapter; nothing for others
    static std::optional<int> GetBaseGatherSpeed(int block);
    static const PairList* GetTotalResource(int block);
    static const ResultList* GetReward(int block);
    static std::optional<int> Getcount(int block);
    static std::optional<int> GetMLV(int block);  // of a monster
    static const ResultList* GetRewardData(int block);
    static const ResultList* GetTroop(int block);
    static std::optional<int> GetMCount(int block);
    static const std::map<int, MonsterRow>& Monster();
    static const std::map<int, ResourceGatherRow>& ResourceGather();
    static bool isPosCanBuild(int x, int y);

    // March looks that have a figure of their own: true for an army, false for a single hero.
    static std::optional<bool> GetArmyViewConfig(int look);

    // Troop trials
    using Zones = std::vector<const ZoneChapterRow*>;
    static const std::vector<ZoneChapterRow>& L_ZoneChapter();
    static const Zones* GetChapterInfoByID(int chapter);
    static const ZoneChapterRow* GetChapterInfoByZoneID(int zone);
    static std::optional<int> GetChapterZoneLockCond(int chapter, int zone);
    static std::optional<int> GetChapterZoneCond(int chapter, int zone);  // what a fight costs
    static int GetChapterMap(int chapter);
    static std::optional<int> GetBuyValue();

    // Hero trials
    struct ZoneMonster {
        int monsterID;
        int monsterLv;
        int monsterType;
    };
    struct ZonePlace {
        int ZoneID;
        int ChapterID;
    };
    static const PVEZoneRow* GetPVEZoneInfo(int zone);
    static bool CheckAgainAttack(int zone);
    static Pair GetPVEZoneEnterCond(int zone);
    static int GetPVEZoneExploreNum(int zone);
    static std::vector<ZoneMonster> GetPVEZoneMonster(int zone, int wave = 1);
    static std::vector<ZoneMonster> GetPVEZoneMonsterIII(int zone) { return GetPVEZoneMonster(zone, 3); }
    static int GetPVEZoneMonsterNum(int zone);
    static bool CheckMonsterIsBoss(int zone, int monster);
    static std::vector<Pair> GetBaseRewardList(int zone);
    static std::vector<Pair> GetSpecialRewardList(int zone);
    static std::vector<const PVEZoneRow*> GetNormalChapterList(int chapter);
    static std::vector<const PVEZoneRow*> GetEliteChapterList(int chapter);
    static std::vector<ZonePlace> GetGoodsPathList(int object);                    // where it can be won again and again
    static std::map<int, ZoneMonster> GetAllMonsterByChapterID(int chapter = 1);  // each as it is first met

    // Vitality for the trials, as it is bought and grows back.
    static int GetPVEVitalityNum();
    static int GetPVEVitalityTimeVal();  // seconds for one point
    static int GetPVEVitalityMaxNum(int castleLv);
    static int GetPVEVitalitySingleNum();
    static const PairList& GetPVEVitalityMoney();  // by purchase, from 1
    static const PairList& GetPVEVitalityBuyMax();  // by VIP level
    static int GetPVEExploreSingleNum();
    static const PairList& GetPVEExploreMoney();  // by purchase, from 1
    static const PairList& GetPVEExploreBuyMax();
    static const std::vector<FreeVitalityWindow>& L_FreePVEHeroVitalityReward();
};

// The throne and the barracks around it, with the army that guards each until somebody takes it.
struct ThroneSite {
    int BlockID;
    int x, y;
    int Exploit;  // earned every AddExploitInterval seconds by whoever holds it
    int AddExploitInterval;
    PairList NPCTroop;

    static ThroneSite read(const TableRow& row);
};
const std::vector<ThroneSite>& L_Throne();

// Stands beside the barracks, and guards them by being there.
struct GuardianRow {
    int BlockID;
    int x, y;
    PairList NPCTroop;
    int RefreshTime;  // seconds until he has recovered

    static GuardianRow read(const TableRow& row);
};
const std::vector<GuardianRow>& L_Guardian();

const PairList& L_Surroundings();       // what lies around a new city: kinds of monsters and fields, and how many
const PairList& L_SpeedUpBattleQueue();  // items that hurry a march, and which share of the remaining time each takes

// Animations on the fields of the map, by the number of a field's picture.
struct ResAnimationRow {
    std::string json;       // file, armature and action of a skeleton
    std::string frames;     // atlas, prefix, count, place and scale of a frame animation
    std::string particles;  // file, place and scale of each effect
};
const std::map<int, ResAnimationRow>& L_ResAnimation();
const std::map<int, int>& L_MonsterAnimation();  // frames of a monster's idle animation

// The city of the opening movie.
struct CitySimulation {
    int ObjectID;
    int PrivateID;
    int lv;
    int tag;  // its ground block

    static CitySimulation read(const TableRow& row);
};
const std::vector<CitySimulation>& L_CitySimulations();

#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "app/config/Table.h"
#include "app/config/battle/HBattleRows.h"
#include "app/config/hero/HeroRows.h"

// An object and how many of it.
struct ObjectCount {
    int key;
    int value;

    bool operator==(const ObjectCount&) const = default;
};

// The tavern's offers while the server has not said anything else.
struct HeroTarvenHeroConfig {
    std::vector<ObjectCount> recruitOnceCost, recruitContinuousCost;  // in gold
    std::vector<ObjectCount> onceCost, continuousCost;                // in silver
    std::vector<ObjectCount> exReward;
    int OnceRewardTimes;
    int maxRecruitTimes;
    int free;
};

// A skill as a hero begins with it; the hero model fills in the level.
struct HeroSkillEntry {
    int ObjectID_;
    int lv_ = 0;
    bool UnLock_ = false;
    int MaxLv_;
};

// A slot skill that asks for company in the march.
struct SpecialSkillCond {
    std::optional<int> troopCate, troopRace, needNum;
};

// Everything fixed about heroes: who they are, how they learn as leaders, and how they grow in the trials.
// "Nothing" means that no row exists; it is a null pointer, an empty optional or, where said, an empty list.
class HeroLT {
public:
    // Heroes and their experience. Totals exceed 32 bits.
    static std::optional<int> GetHeroPost(int hero);
    static std::optional<int> GetHeroCate(int hero);
    static std::optional<int> GetHeroAdventureSkill(int hero);
    static int GetHeroRace(int hero);
    static std::optional<std::vector<int>> GetHeros(int cate);
    static std::vector<int> GetPostByCate(int cate);
    static std::map<int, int> GetHeroList();  // every hero with a 0, for the caller to mark

    static const Table<HeroExpRow>& HeroExpList();  // no row means the top level
    static int GetHeroExp(int lv);
    static const PairList* GetHeroReward(int lv);
    static std::int64_t GetHeroExpByLv(int lv);  // the total at which the level begins
    static int GetHeroLv(double totalExp);
    static int GetHeroMp(int lv);

    static HeroTarvenHeroConfig GetHeroTarvenHeroConfig();
    static ObjectCount GetHeroTarvenExtraReward();
    static const HeroTarvenHeroConfigRow& TarvenConfig(int type);  // what the server charges
    static const std::deque<HeroTarvenDrawRow>& TarvenDraws();     // and what it gives

    // Heroes for pieces.
    static std::optional<int> GetHeroObjectIDByPieceId(int piece);
    static std::optional<int> GetHeroPieceIDbyObjectID(int hero);
    static std::optional<int> GetHeroPieceByObjectID(int hero);  // how many
    static std::optional<int> GetShopIndexByObjectID(int hero);
    static std::optional<ObjectCount> GetPveHeroPieceByObjectID(int hero);
    static std::optional<int> GetPveShopIndexByObjectID(int hero);

    // The skill trees.
    static const HeroSkillRow* GetHeroSkill(int skill, int lv);
    static int GetHeroSkillMaxLv(int skill);
    static std::optional<int> GetHeroSkillCate(int skill, int lv);
    static const PairList* GetHeroSkillResult(int skill, int lv);
    static const PairList& GetUnlockCond(int skill, int lv);
    static PairList GetHeroSkillResearchCond(int skill, int lv);  // to get beyond this level
    static std::map<int, HeroSkillEntry> GetHeroSkillList(int hero);

    // Slot skills and the active skill. Lists of two are the object to pay or to reach, and the number.
    static int GetPubHeroMaxLv(int skill);
    static const SkillDataRow* GetSkillData(int skill, int lv);
    static std::pair<std::string, std::string> GetSkillRange(int skill, int lv);
    static std::pair<std::chrono::seconds, std::optional<int>> GetCdTimeAndLiveCound(int skill, int lv);
    static const std::vector<int>& GetSkillDataPosCond(int skill);
    static bool GetSkillDataWhenTheTrigger(int skill);
    static std::pair<bool, SpecialSkillCond> GetSpecialSkillCond(int skill);
    static std::vector<SkillRandomRow> GetHeroSkillRandomListByIndex(int slot, int type);
    static std::vector<int> GetHeroSkillSlotConfigByHeroIdAndIndex(int hero, int slot, std::string_view which = {});
    static std::vector<int> GetHeroAliveSkillSlotConfigByHeroID(int hero, int slot, std::string_view which = {});
    static std::optional<ObjectCount> GetHeroAliveUnlockCond(int hero, int slot);
    static std::optional<std::vector<int>> GetSkillUpCond(int hero, int slot, int lv, int type);

    // Growth in the trials: levels, layers 310 to 322, stars 1 to 5, skills of four slots and their points.
    static const PVEHeroExpLvRow* GetPveExpLvData(int lv);
    static std::optional<int> GetPveHeroExpByLv(int lv);  // nothing at the top level, 0 beyond it
    static std::optional<int> GetPveHeroMaxLevelByBuildLv(int castleLv);
    static std::optional<int> GetCurMaxLvNeedExp(int first, int last);
    static int GetPveHeroMaxTopLevel();
    static const OrderLevelRow* GetOrderLevelInfo(int layer);
    static std::optional<int> GetPveHeroMaxLevel(int layer);
    static int GetPveHeroOrderByMinLv(int lv);

    static const PairList& GetPveLayerCond(int hero, int layer);
    static const PairList& GetPveUpgradeLayerAddProperty(int hero, int layer);
    static const std::vector<int>& GetPveUpgradeLayerUnlockSkill(int hero, int layer);
    static const PairList& GetPveStarCond(int hero, int star);
    static const PVEHeroStarRow* GetPveStarInfo(int hero, int star);

    static const PVEHeroSkillRow* GetPveHeroSkill(int slot, int lv);
    static int GetPveHeroSkillMaxLv(int slot);
    static const PairList& GetPveLimitCond(int slot, int lv);
    static const PairList& GetPveUpgradeCond(int slot, int lv);
    static std::optional<int> GetPveSkillUpNeedPoint(int slot, int lv);
    static std::map<int, HeroSkillEntry> GetPveHeroSkillList(int hero);
    static std::optional<int> GetPveHeroSkillSlotId(int hero, int skill);

    static int GetPveHeroPointBuyNum();
    static int GetPveHeroPointBuyMoney(int purchase);
    static std::chrono::seconds GetPveHeroPointRefreshTime();
    static int GetPveHeroLimitPoint();
    static const PairList& GetPveHeroAddPoint();
    static int GetPveHeroLimitPointAddVip(int vipLv, bool vipActive);

    static const HBattleHeroRow* GetPveHeroPropertyBase(int hero);
    static int GetPveHeroPosType(int hero);
    static double GetPveHeroHateType(int hero);

    // Equipment of the trials.
    static std::optional<int> GetHeroOriEquipId(int hero, int slot);
    static const std::vector<int>* GetPveSlotListData(int hero, int slot);
    static PairList GetPveEquipmentLayerUpCond(int equip, int layer);  // materials only
    static std::optional<int> GetPveEquipmentLayerLimitHeroLv(int equip, int layer);
    static int GetPveEquipmentPower(int equip, int layer);
    static const PairList& GetPveEquipmentBaseProperty(int equip, int layer = 310);
    static const std::vector<PairList>& GetPveEquipmentProperty(int equip, int layer = 310);
    static double GetPveEquipmentProValue(int equip, int prop, int layer);
};

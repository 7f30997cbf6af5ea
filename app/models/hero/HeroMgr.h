#pragma once

#include "app/component/ModuleEvent.h"
#include "app/logic/hero/HeroLogic.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/Ageing.h"
#include "app/models/base/Exchange.h"
#include "app/models/hero/HeroItem.h"
#include "proto/HeroTarven.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/SkillPB.pb.h"

#include <deque>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

struct HeroEvent {
    enum What {
        Joined,
        Changed,  // anything of his, also his post
        Tavern,
        TrialPoints,
        Others,  // somebody else's heroes have come
    };
    What what;
    ObjectId hero{};
};

// A hero who has risen some levels, for the window that celebrates it.
struct HeroGrowth {
    HeroLine line;
    ObjectId hero;
    tutorial::HeroData before;
    bool isWished = false;  // by the player, who looks at him right now
};

// The new hero, who has just joined or come home. He is marked where the next team for the trials is chosen.
inline constexpr std::string_view newHeroKey = "TRIALS_PVE_NEW_HERO";

// The player's heroes, what they may learn, and the tavern. Heroes come and change with the store house; replies only tell
// errors.
class HeroMgr final : public ModuleEvent<HeroEvent> {
public:
    using Heroes = std::vector<const HeroItem*>;

    explicit HeroMgr(Svrconn& svrconn);
    void Refresh();

    const HeroItem* GetHeroItemByID(ObjectId hero) const;  // nothing for one who isn't the player's
    const HeroItem* ofKind(int kind) const;
    const Heroes& GetSelfHeroItemListByType(HeroLine line) const { return line == HeroLine::Leader ? leaders_ : trials_; }
    Heroes GetHeroListByState(HeroState state) const;
    Heroes GetExporeHeroList() const;  // who is on an adventure first, then who could go
    std::vector<ObjectId> strongestTeam() const;  // who fights in the trials and in the arena until somebody chooses others
    int GetMaxHeroLV() const;
    double GetPercentage(int addid, std::span<const ObjectId> heroes) const;
    std::int64_t getHeroPvpPower() const;  // all leaders' part of the player's power

    // Somebody else's, as far as they are known. HeroEvent::Others tells of each answer.
    const HeroItem* otherHero(std::int64_t player, ObjectId hero);
    const Heroes* otherHeroes(std::int64_t player);
    void askForOther(std::int64_t player, ObjectId hero);  // he has just changed

    // The growth of a hero who has risen. The window that shows it takes it.
    const HeroGrowth* GetFristHeroUpInfo() const { return growth_.empty() ? nullptr : &growth_.front(); }
    int heroWithSkillPoints() const;  // the first one's object id, or 0
    bool RemoveFristHeroUpInfo();  // was there one?

    // A new rank or star, at once: its page celebrates it.
    engine::Signal<HeroGrowth> ROSE;

    // The hero whose skill could open or grow with the seals that have just come. event_open_hero_skill_layer tells of it.
    std::optional<ObjectId> takeSkillNews();

    // Points for the skills of the trials: one comes back every ten minutes.
    struct TrialPoints {
        std::int64_t count = 0;
        std::int64_t limit = 0;
        std::int64_t nextIn = 0;  // seconds; 0 at the limit
        int price = 0;            // in gold, of the next purchase
        std::int64_t bought = 0;  // today
    };
    TrialPoints getPveSkillPointData() const;
    void sendBuyPveSkillPoint();

    const Exchange<tutorial::HeroTarvenInfo>& tavern() const { return tavern_; }
    void ReqHeroTarvenInfo() { tavern_.ask(); }
    std::int64_t GetFreeRecruitNum() const;  // that could be had now
    void ReqRecruitOnce(int type, bool isFree = false);
    void ReqRecruitContinuous(int type);
    void ReqExtraRecruitReward();
    void ReqExploreHero(ObjectId hero);
    void cancelAdventure(ObjectId hero);
    int adventuresAtOnce() const;

    // Steps of growth. What they ask stands in HeroLogic.
    void UpgradeSkill(ObjectId hero, int skill);
    void UpgradeAllSkill(ObjectId hero, int skill);
    void ResetSkillPoint(ObjectId hero, int goodToBuy = 0);
    void ReqUnlockSkill(ObjectId hero);
    void ReqRefreshSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind);
    void ReqReplaceSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind);
    void ReqUpdateSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind);
    void ReqAliveSkill(ObjectId hero);
    void ReqCancelSkill(ObjectId hero);
    void ReqBuymagic(ObjectId hero);
    void sendUpgradePveHerolayer(ObjectId hero);
    void sendUpgradePveHerostar(ObjectId hero);
    void sendUpgradePveHeroSkill(ObjectId hero, int skill);
    void UsePropAddHeroEXP(ObjectId hero, HeroLine line, int item, std::int64_t count, int goodToBuy = 0);

    void SetHeroPosition(ObjectId hero, int post);
    void ReqReviveHero(ObjectId hero);
    void NameHero(ObjectId hero, const std::string& name);
    void NamePrisoner(int index, const std::string& name);

    void AddData(const StoreRecord& record);
    void UpdateData(const StoreRecord& record);

private:
    struct Other {
        std::unique_ptr<HeroItem> item;  // somebody may look at him: he stays the same
        Ageing age;
    };
    struct Others {
        std::map<ObjectId, Other> items;
        std::optional<Heroes> heroes;  // all of them; nothing until they have come
        Ageing age;
    };

    void sort();
    void noteSeals(int seal);
    void noteGrowth(const tutorial::HeroData& before, const HeroItem& hero);
    void celebrate(HeroGrowth growth);
    void takePost(const tutorial::HeroPostPB& reply);
    void offerExchange(ObjectId hero, int post);  // where no place is free
    void tellExperience(const tutorial::AddExpPB& reply) const;
    void UpdatePveSkillPoint(const tutorial::UpdadeSkillPointPB& news);
    void takeOthers(const std::shared_ptr<tutorial::HeroDetailListPB>& reply);
    const HeroItem* takeOther(std::int64_t player, const std::shared_ptr<void>& reply, tutorial::HeroDetailPB& detail);

    std::map<ObjectId, std::unique_ptr<HeroItem>> herolist_;
    Heroes leaders_, trials_;
    std::map<std::int64_t, Others> others_;
    std::deque<HeroGrowth> growth_;
    bool hasRead_ = false;  // a book: what comes of it is shown at once
    std::optional<ObjectId> skillNews_;
    engine::Listener seals_;
    ObjectId called_;  // back from the dead, by the player
    std::vector<engine::Listener> ransoms_;  // to tell of, soon after the start
    Exchange<tutorial::HeroTarvenInfo> tavern_;
    Exchange<tutorial::RecoverSkillPointPB> trialPoints_;
    engine::Listener tavernCame_, pointsCame_, vipLevel_, vipTime_, nextRound_;
    CommandCallbacks callbacks_;
};

HeroMgr& heroMgr();

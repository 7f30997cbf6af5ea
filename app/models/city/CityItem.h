#pragma once

#include "app/constant/WholeDefineHero.h"
#include "app/models/city/BuildingItem.h"
#include "engine/base/Registry.h"

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

// One of the player's cities, to the rules a CityView.
class CityItem final : public Item, public CityView {
public:
    // Registries for what the city leaves to others. Beside their managers, in their .cpp files:
    //
    //     const CityItem::UpKeep rations{[] { return barracksMgr().GetTroopUpKeep(); }};
    struct UpKeep : engine::Registry<UpKeep> {  // food that is eaten in an hour
        explicit UpKeep(double (*perHour)()) : Registry(this), perHour(perHour) {}
        double (*const perHour)();
    };
    struct WonZones : engine::Registry<WonZones> {
        explicit WonZones(bool (*isWon)(int zone)) : Registry(this), isWon(isWon) {}
        bool (*const isWon)(int zone);
    };
    struct Part : engine::Registry<Part> {  // of the city's record in the store house
        explicit Part(void (*take)(const tutorial::CityDataPB&)) : Registry(this), take(take) {}
        void (*const take)(const tutorial::CityDataPB&);
    };

    explicit CityItem(ObjectId id) : Item(id) {}

    void UpdateData(const std::shared_ptr<tutorial::CityDataPB>& record);  // the whole city, as the store house holds it
    void UpdateBuildinds(const std::shared_ptr<tutorial::CityDataPB>& push);
    void UpdateBuildQueue(const TimeInfoPtr& timeInfo);
    void SetResources(const tutorial::CityResourcePB& resources);
    void refreshOutput();  // after anything that changes what the city makes in an hour
    void tick();  // a second has passed
    void setTroops(const tutorial::CityDataPB& push);  // where the soldiers are, and the armies outside
    void setMapBlock(const tutorial::CityBlockPB& block) { mapBlock_ = block; }
    void SetCityPos(const tutorial::MapPointPB& point) { *mapBlock_.mutable_posinfo() = point; }

    int GetCityBlockState() const { return mapBlock_.blockstate(); }
    int GetCityLevel() const { return mapBlock_.lv(); }
    const tutorial::CityBlockPB& mapBlock() const { return mapBlock_; }

    std::vector<const BuildingItem*> all() const;
    const BuildingItem* GetBuilding(ObjectId building) const;  // nothing for one that doesn't stand
    const BuildingItem* onTag(int tag) const;
    BuildingView GetBuildingLevel(int kind) const;  // the highest of exactly this kind; level 0 when there is none
    bool IsBuildingExist(int kind) const;  // and isn't locked any more
    int GetBuildingNum(int kind) const;
    const BuildingItem* GetBuildingLessThanLv(int kind, int lv) const;  // the highest below that level, of any people

    struct ToOpen {
        int level = 0;
        ObjectId building{};
        bool isRebuilding = false;
    };
    // The building of a kind that a jump opens. All barracks count as one kind.
    ToOpen GetBuildingLevelWithoutRebuilding(int kind, bool alsoParalysed = true) const;

    int GetMarchSize(int kind) const;  // without paralysed barracks
    int GetMarchSizeWithoutParalysis(int kind) const;
    int GetMarchSizeSingle(ObjectId building) const;
    double GetPercentage(int addid) const;     // what the buildings would add, were they whole
    double GetPercentageNew(int addid) const;  // what they add
    int GetHieronSate() const;                 // state of the altar

    std::vector<ObjectId> GetHeroListByPosition(int post) const;
    std::vector<ObjectId> GetHeroList() const;
    void SetHeroPosition(ObjectId hero, int post);
    const tutorial::CityPositionPB& armyConfigs() const { return positions_; }
    const auto& GetArmyList() const { return record_->armylist(); }
    std::vector<tutorial::ArmyTroopPB> idleTroops() const;  // troops and traps in the city that can fight

    const tutorial::PrisonDataPB& GetPrisonData() const { return *prison_; }
    void SetPrisonData(const std::shared_ptr<tutorial::PrisonDataPB>& prison);
    std::int64_t GetExecutionBuffTime() const { return prison_->timeinfo().remaining(); }

    // CityView, for the rules shared with the host.
    const std::vector<BuildingView>& buildings() const override;
    double storedIn(ObjectId building, int resource) const override;
    double ownedCount(ObjectId object) const override;
    double additionPercentage(int addid) const override;
    bool hasBuff(int addid) const override;
    double troopUpKeep() const override;
    bool isZonePassed(int zone) const override;
    bool isMonsterBeaten(int monster) const override;

    double resourceAmount(int resource) const;  // grows from second to second
    bool hasResource(int resource) const { return stocks_.contains(resource); }
    std::int64_t keptGoods(int resource) const;  // that no cart may take away yet

private:
    struct Stock {
        double amount = 0;
        double perHour = 0;
        double capacity = 0;
        engine::Duration since{};

        double now() const;
    };

    void addBuilding(const std::shared_ptr<tutorial::BuildingDataPB>& record);
    void SetBuildingList(const std::shared_ptr<tutorial::CityDataPB>& record);
    std::vector<const BuildingItem*> ofKind(int kind) const;  // of all barracks for any of them
    template <class Counts>
    int marchSize(int kind, Counts counts) const;

    std::map<ObjectId, std::unique_ptr<BuildingItem>> buildings_;
    mutable std::vector<BuildingView> views_;
    std::map<int, Stock> stocks_;
    std::map<int, std::int64_t> given_;
    tutorial::CityBlockPB mapBlock_;
    tutorial::CityPositionPB positions_;
    std::map<int, std::vector<ObjectId>> heroPosts_;
    std::shared_ptr<tutorial::CityDataPB> record_ = std::make_shared<tutorial::CityDataPB>();
    std::shared_ptr<tutorial::PrisonDataPB> prison_ = std::make_shared<tutorial::PrisonDataPB>();
    std::vector<std::unique_ptr<TimerItem>> prisonTimers_;
};

#pragma once

#include "app/component/ModuleEvent.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/technology/TechnologyItem.h"
#include "app/models/time/QueueJobs.h"

#include <map>
#include <memory>
#include <vector>

struct TechnologyEvent {
    OperateType type;
    ObjectId technology;
};

// Technologies that the player has learned, and what his scholars are at; to the rules a ResearchView.
class ResearchInstituteMgr final : public Item, public ModuleEvent<TechnologyEvent>, public ResearchView {
public:
    ResearchInstituteMgr() { Refresh(); }
    void Refresh();

    const TechnologyItem* GetTechnologyByID(int technology) const;  // nothing for one that doesn't exist
    int GetTechnologyLevel(int technology) const;
    std::vector<const TechnologyItem*> GetTechnologyListByCate(int cate) const;
    std::vector<const TechnologyItem*> GetSealTechnologyList() const;
    bool checkSealTechnology() const { return !GetSealTechnologyList().empty(); }
    double GetPercentage(int addid) const;

    void ResearchTechnology(ObjectId technology, ProductionMode researchWay = ProductionMode::PM_Resources);
    void SendSealTechnologyRelieve(ObjectId technology, std::int64_t timeID);

    // ResearchView, for the rules of TechnologyLogic.
    std::vector<TechnologyView> technologies() const override;
    int highestHeroLevel() const override;

    // Called by the store house and the time queues.
    void AddData(const StoreRecord& record);
    void UpdateData(const StoreRecord& record);
    void UpdateTimeQueue(const TimeInfoPtr& timeInfo);
    void RemoveTimeQueue(std::int64_t timeID);
    std::vector<QueueJob> jobs() const;

private:
    TechnologyItem* itemOf(const StoreRecord& record);

    std::map<int, std::unique_ptr<TechnologyItem>> technologylist_;
};

ResearchInstituteMgr& researchInstituteMgr();

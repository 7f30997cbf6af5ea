#pragma once

#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/city/BuildingViewBaseController.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/models/time/TimeInfo.h"

// A damaged building: what the city lacks because of it, how long it mends by itself, and what mends it at once.
class BuildDamageController : public BuildingViewBaseController {
protected:
    explicit BuildDamageController(ObjectId building);

    virtual std::string_view explanation() const = 0;
    virtual GeneralLogic::CondCheck cost(const CityView& city) const = 0;
    virtual TimeInfoPtr countdown() const = 0;
    virtual void repair() = 0;
    virtual bool isOver(OperateType type, QueueType queueType) const = 0;  // the damage, with this news of a queue

    const ObjectId building_;

private:
    void viewDidLoad() override;
    void refresh();
    void refreshCosts();
    void leave();

    Button* btn_conform = nullptr;
    bool isLeaving_ = false;
};

// A paralysed building doesn't work at all.
class BuildParalysisLayer final : public BuildDamageController {
public:
    explicit BuildParalysisLayer(ObjectId building) : BuildDamageController(building) {}

private:
    std::string_view explanation() const override;
    GeneralLogic::CondCheck cost(const CityView& city) const override;
    TimeInfoPtr countdown() const override;
    void repair() override;
    bool isOver(OperateType type, QueueType queueType) const override;
};

// A slowed building yields less.
class BuildSlowLayer final : public BuildDamageController {
public:
    explicit BuildSlowLayer(ObjectId building) : BuildDamageController(building) {}

private:
    std::string_view explanation() const override { return "attack_by_fairy_tip"; }
    GeneralLogic::CondCheck cost(const CityView& city) const override;
    TimeInfoPtr countdown() const override;
    void repair() override;
    bool isOver(OperateType type, QueueType queueType) const override;
};

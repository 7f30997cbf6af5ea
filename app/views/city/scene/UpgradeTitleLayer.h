#pragma once

#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/logic/city/BuildingLogic.h"
#include "engine/node/Node.h"
#include "engine/using.h"

#include <functional>

// Heads a screen about a job of the builders or the scholars: how far its subject is, how long it takes, and the ways to
// begin. While goods are missing, only gold does it.
class UpgradeTitleLayer final : public Node {
public:
    struct Job {
        BuildingUpgradeBaseEnum kind = BuildingUpgradeBaseEnum::Upgrade;
        ObjectId subject;  // the building or the technology; without a number a kind that doesn't stand yet
        ObjectId old{};    // the building that becomes it
    };
    UpgradeTitleLayer(const Job& job, std::function<void(ProductionMode)> start);

    static BuildingLogic::UpgradeCheck check(const Job& job);

private:
    void refresh();
    bool showSubject();  // false: it can't rise any more

    Job job_;
};

#pragma once

#include "app/config/PairList.h"
#include "app/logic/city/CityView.h"
#include "app/logic/troop/TroopView.h"

#include <cstdint>
#include <optional>
#include <vector>

// The hospital: who lies there, and what it takes to get him well. Healing takes its resources in full; gold only saves time.
namespace HospitalLogic {

struct Wounded {
    int ObjectID;
    std::int64_t injured;
    std::int64_t inCure;
    int level;
};
struct HospitalInfo {
    std::vector<Wounded> troops;  // by kind
    int MarchSize = 0;            // beds
    std::int64_t InjuredCount = 0;
    std::int64_t CureCount = 0;
};
HospitalInfo GetHospitalInfo(const CityView& city, const TroopView& troops);

struct CureInfo {
    Soldiers CureList;
    PairList ResourceCond;
    std::int64_t RecruitTime = 0;              // seconds
    std::optional<std::int64_t> InstantCraft;  // gold; nothing when time can't be bought
};
CureInfo GetTroopCureInfo(const CityView& city, const TroopView& troops, const Soldiers& list);
// As many as the resources heal, the lowest kinds first.
CureInfo GetAllTroopCureInfo(const CityView& city, const TroopView& troops);
// The most of one kind when other choices have already taken `reserved`.
std::int64_t GetCanCureMaxSize(const CityView& city, const TroopView& troops, int troop, const PairList& reserved = {});

// The same where gold makes up for missing resources.
CureInfo GetTroopCureInfoWithoutRes(const CityView& city, const TroopView& troops, const Soldiers& list);
CureInfo GetAllTroopCureInfoWithoutRes(const CityView& city, const TroopView& troops);
std::int64_t GetCanCureMaxSizeWithoutRes(const TroopView& troops, int troop);

}

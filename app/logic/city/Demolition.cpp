#include "app/logic/city/Demolition.h"

#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"

#include <algorithm>
#include <array>

namespace {

using namespace Build_Cate;

// What no city can do without. The place of prayer couldn't even be built again.
constexpr std::array standForEver{
    Build_Wall,         Build_Castle, Build_Storehouse, Build_Bunker,   Build_GoblinShop, Build_Prison, Build_WarHalls, Build_Watchtower,
    Build_HeroCemetery, Build_Altar,  Build_Embassy,    Build_Hospital, Build_Institute,  Build_Pub,    Build_Pray};

} // namespace

bool BuildingLogic::mayBeDemolished(int kind)
{
    return std::ranges::none_of(standForEver, [kind](int needed) {
        const auto& variants = BuildLT::GetBuildtoRebuildList(needed);
        return kind == needed || std::ranges::find(variants, kind) != variants.end();
    });
}

#include "app/views/city/scene/RingEntries.h"

#include "app/constant/BuildCate.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/views/city/BuildingFacts.h"

#include <map>

namespace {

using namespace Build_Cate;

constexpr RingEntry details{"icon_function_detail", "details", RingAction::Details};
constexpr RingEntry upgrade{"icon_function_upgrade", "building_btn_upgrade", RingAction::Upgrade};
constexpr RingEntry speedUp{"icon_function_speedup", "btn_title_speedup", RingAction::SpeedUp};
constexpr RingEntry rebuild{"icon_replace_bk", "reconstruction_btn_recons", RingAction::Rebuild};

const std::map<int, std::string_view> jobSpeedUpIcons{
    {Build_Wall, "icon_function_trap_speedup"},
    {Build_Barrack, "icon_function_troop_speedup"},
    {Build_Hospital, "icon_function_cure_speedup"},
    {Build_Institute, "icon_function_research_speedup"},
};

// What only one kind of building does.
const std::map<int, std::vector<RingEntry>> extras{
    {Build_Castle, {{"icon_function_maincity", "overview", RingAction::Screen}}},
    {Build_Wall,
     {{"icon_function_trap_defense", "defend", RingAction::WallDefence},
      {"icon_function_trap_produce", "troop_btn_train", RingAction::Screen},
      {"icon_boom", "citywall_prosperity", RingAction::WallProsperity}}},
    {Build_Barrack, {{"icon_function_troop_train", "more_help_train", RingAction::Screen}}},
    {Build_Hospital, {{"icon_function_hospital", "hospital_home_btn_heal", RingAction::Screen}}},
    {Build_Embassy, {{"icon_function_embassy", "buiding_function_embassy", RingAction::Screen}}},
    {Build_Prison, {{"icon_function_prison", "buiding_function_prison", RingAction::Screen}}},
    {Build_Smithy, {{"icon_function_forge", "lab_queue_craft", RingAction::Screen}}},
    {Build_Institute, {{"icon_function_academy", "push_technology", RingAction::Screen}}},
    {Build_Watchtower, {{"icon_function_collect", "buiding_function_tower", RingAction::Screen}}},
    {Build_WarHalls, {{"icon_function_palace", "items_type_war", RingAction::Screen}}},
    {Build_Market, {{"icon_function_resource_help", "help", RingAction::Screen}}},
    {Build_Pub, {{"icon_function_pub", "pub_hero", RingAction::Screen}}},
    {Build_Bunker, {{"icon_function_protect", "bunker_to_protect", RingAction::Screen}}},
};

} // namespace

std::vector<RingEntry> ringEntries(const RingState& state)
{
    if (!state.stands)
        return state.isWorkedOn ? std::vector{details, speedUp} : std::vector{details};

    const int kind = plainKind(state.kind);
    std::vector<RingEntry> entries;
    const auto job = jobSpeedUpIcons.find(kind);
    if (state.isMaxLevel && state.isJobRunning && job != jobSpeedUpIcons.end())
        entries.push_back({job->second, "btn_title_speedup", RingAction::JobSpeedUp});
    entries.push_back(details);
    if (state.isWorkedOn)
        entries.push_back(speedUp);
    else if (!state.isMaxLevel)
        entries.push_back(upgrade);
    if (const auto own = extras.find(kind); own != extras.end())
        entries.insert(entries.end(), own->second.begin(), own->second.end());
    if (state.canRebuild && !state.isWorkedOn)
        entries.push_back(rebuild);
    return entries;
}

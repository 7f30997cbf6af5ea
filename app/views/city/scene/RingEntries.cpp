/*
 * Turns a building's state into the ordered list of buttons for its ring. Fixed entries come from
 * constants, the icon for hurrying a job from a map by kind, and one more from the door that the
 * kind may have. The order of the pushes is the order of the result, and nothing is kept between
 * calls.
 */
#include "app/views/city/scene/RingEntries.h"

#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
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

constexpr RingEntry wallDefence{"icon_function_trap_defense", "defend", RingAction::WallDefence};
constexpr RingEntry wallProsperity{"icon_boom", "citywall_prosperity", RingAction::WallProsperity};

} // namespace

std::vector<RingEntry> ringEntries(const RingState& state)
{
    // A building that doesn't stand yet gets nothing that depends on its kind.
    if (!state.stands)
        return state.isWorkedOn ? std::vector{details, speedUp} : std::vector{details};

    const int kind = plainKind(state.kind);
    std::vector<RingEntry> entries;
    const auto job = jobSpeedUpIcons.find(kind);
    if (state.isMaxLevel && state.isJobRunning && job != jobSpeedUpIcons.end())
        entries.push_back({job->second, "btn_title_speedup", RingAction::JobSpeedUp});
    entries.push_back(details);
    // Work goes before level: a building at its highest level that is being rebuilt still gets the
    // speed-up, while an idle one there gets neither entry.
    if (state.isWorkedOn)
        entries.push_back(speedUp);
    else if (!state.isMaxLevel)
        entries.push_back(upgrade);
    if (kind == Build_Wall)
        entries.push_back(wallDefence);
    // An entry holds only views, so the door's texts must outlive the list.
    if (const BuildingDoor* const door = BuildingScreen::doorTo(kind))
        entries.push_back({door->icon, door->label, RingAction::Screen});
    if (kind == Build_Wall)
        entries.push_back(wallProsperity);
    if (state.canRebuild && !state.isWorkedOn)
        entries.push_back(rebuild);
    return entries;
}

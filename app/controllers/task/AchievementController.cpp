/*
 * Builds the achievement page and the screen for a single kind from what achievementMgr() holds.
 * Both listen to its events and rebuild their contents on each one, so no copy of the progress is
 * kept here. The page has a tile for each kind, the wall and a short list of the latest; tapping a
 * kind pushes the detail screen, which also asks the host for the list when it loads. The only
 * state of its own is open_, the task that is folded out there.
 */
#include "app/controllers/task/AchievementController.h"

#include "app/config/Text.h"
#include "app/config/task/TaskLT.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/task/AchievementCell.h"
#include "app/views/task/AchievementSetIconWindow.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>

namespace {

// A picture for each kind.
constexpr std::array pictures{363, 20002, 357, 80000, 30500, 1000000, 424};
constexpr std::size_t latestCount = 10;

// The detail screen needs a kind, which the name alone does not give. Opened by name it shows
// Build_Achievement; the tiles on the page pass their own kind instead.
const ListedScreens achievementScreen{[](ScreenList& list) {
    list.add<AchievementDetailController>("AchievementDetailController", [] {
        return std::make_unique<AchievementDetailController>(AchievementType::Build_Achievement);
    });
}};

std::string typeName(int type)
{
    return textOf("achievement_type_" + std::to_string(type));
}

std::string pointsText(int points, int all)
{
    return textOf("achievement_cru_all_point",
                  {{"curNumber", functionCommon::convertkDecimalStyle(points)}, {"allNumber", functionCommon::convertkDecimalStyle(all)}});
}

void showPoints(ProgressBar& bar, int points, int all)
{
    // 30 of 120 points fill the bar to 25 percent. A total of 0 gives an empty bar instead of a
    // division by zero.
    bar.setPercent(all ? 100.0f * float(points) / float(all) : 0);
}

void showPointsOf(ProgressBar& bar, int type)
{
    const int points = achievementMgr().getAchievementPointByType(type), all = TaskLT::GetAchievementTypePoints(type);
    showPoints(bar, points, all);
    bar.setText(pointsText(points, all));
}

// Finished ones first, the latest of them before the others; then those that are paid.
AchievementMgr::Tasks latest()
{
    // A copy, because the steps below remove and reorder entries and the manager's own list must
    // stay as it is.
    AchievementMgr::Tasks reached = achievementMgr().achievements();
    std::erase_if(reached, [](const tutorial::TaskPB& each) { return each.status() == EmpireTaskStates::PendingQuest; });
    std::ranges::stable_sort(reached, [](const tutorial::TaskPB& a, const tutorial::TaskPB& b) {
        // States are compared by their number, so finished ones lead only as long as FinishQuest
        // is smaller than ClaimQuest. Within one state the later overtime comes first.
        return a.status() != b.status() ? a.status() < b.status() : a.overtime() > b.overtime();
    });
    // Cut only after sorting, so the front of the order survives. With 12 finished ones, 10 of
    // them are shown and no paid one.
    if (reached.size() > latestCount)
        reached.resize(latestCount);
    return reached;
}

NodePtr<> typeTile(int type)
{
    NodePtr<> tile = loadLayout("achievement_type");
    // The kind is the index into pictures, so it must lie between 0 and 6. A new kind needs a
    // picture too, or at() throws.
    tile->get<ItemIcon>("icon").setIconByOid(pictures.at(static_cast<std::size_t>(type)));
    tile->get<Label>("lab_name").setText(typeName(type));
    showPointsOf(tile->get<ProgressBar>("bar"), type);
    const auto& list = achievementMgr().achievements();
    // The badge counts the achievements of this kind that are finished but not yet paid out.
    BadgeLayer::show(tile->get("img_bk"), static_cast<int>(std::ranges::count_if(list, [type](const tutorial::TaskPB& each) {
                         return each.achievetype() == type && each.status() == EmpireTaskStates::FinishQuest;
                     })));
    tile->get("img_bk").onTap([type] { gNavigationController->pushNew<AchievementDetailController>(type); });
    return tile;
}

NodePtr<> wallTile()
{
    NodePtr<> tile = loadLayout("achievement_wall_tile");
    for (const int achievement : achievementMgr().GetAchievementWallList()) {
        auto& icon = tile->get("wall").add<ItemIcon>(0, 46.0f);
        showAchievement(icon, achievement);
        icon.closeTip();
    }
    tile->get("btn_wall").onTap([] { openWindow<AchievementSetIconWindow>(); });
    return tile;
}

} // namespace

AchievementController::AchievementController()
{
    addChild(loadLayout("achievement_page"));
    keep(achievementMgr().addModuleEventListener([this] { refresh(); }));
    refresh();
}

// Everything is built anew, so the old children have to go first; otherwise each event would add a
// second set of tiles and cells. The wall tile is added last and stands after the kinds.
void AchievementController::refresh()
{
    const int points = achievementMgr().getAchievementAllPoint();
    const int all = TaskLT::GetAchievementTotalPoints();
    get<Label>("lab_points").setText(pointsText(points, all));
    showPoints(get<ProgressBar>("bar_points"), points, all);

    Node& types = get("types");
    types.removeChildren();
    for (int type = AchievementType::General_Achievement; type <= AchievementType::Technology_Achievement; ++type)
        types.addChild(typeTile(type));
    types.addChild(wallTile());

    Node& list = get("latest");
    list.removeChildren();
    // These cells stay folded, and a tap opens a window instead. The ID is captured by value,
    // since the list from latest() is gone after the loop.
    for (const tutorial::TaskPB& achievement : latest())
        list.add<AchievementCell>().setData({achievement, false, [id = achievement.taskid()] { openWindow<AchievementDetailWin>(id); }});
}

AchievementDetailController::AchievementDetailController(int type) : type_(type)
{
    title = typeName(type);
    setHorizon("horizon");
    addChild(loadLayout("achievement_kind"));
}

void AchievementDetailController::viewDidLoad()
{
    // The listener stands before the request, so the answer leads to a refresh. Until then the
    // call below shows what the manager already has.
    keep(achievementMgr().addModuleEventListener([this] { refresh(); }));
    achievementMgr().getAchievementList();
    refresh();
}

void AchievementDetailController::refresh()
{
    std::vector<AchievementCell::Data> shown;
    // One pass for each state gives the order: finished, then pending, then paid. Within a state
    // the manager's order is kept.
    for (const int state : {EmpireTaskStates::FinishQuest, EmpireTaskStates::PendingQuest, EmpireTaskStates::ClaimQuest})
        for (const tutorial::TaskPB& each : achievementMgr().achievements())
            if (each.achievetype() == type_ && each.status() == state)
                shown.push_back({each, each.taskid() == open_, [this, id = each.taskid()] {
                                     // Tapping the open one closes it, as 0 means none. With 7
                                     // open, a tap on 9 sets open_ to 9, and the refresh folds 7
                                     // in because its ID no longer matches.
                                     open_ = open_ == id ? 0 : id;
                                     refresh();
                                 }});
    get<ListView>("list").show<AchievementCell>(std::move(shown));
    showPointsOf(get<ProgressBar>("bar_points"), type_);
}

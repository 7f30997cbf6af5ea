/*
 * Shows a wall of achievements, the player's own or another's, and for the own one also a list of
 * what could hang there. Everything is drawn by refresh(), which runs at the start, after each
 * event of achievementMgr() and when a place is tapped. A choice acts on the place that place_
 * names: it only sends a request, and a later event draws the result. Another's wall is asked for
 * in the constructor, has no choices and can't be tapped.
 */
#include "app/views/task/AchievementSetIconWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/task/AchievementMgr.h"
#include "app/views/task/AchievementCell.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

#include <algorithm>

namespace {

constexpr float wallHeight = 232;

const ListedScreens achievementSetIcon{[](ScreenList& list) { list.add<AchievementSetIconWindow>("AchievementSetIconWindow"); }};

struct Choice {
    int achievement;  // 0 takes down what hangs there
    std::function<void()> choose;
};

class ChoiceCell final : public Row {
public:
    ChoiceCell() : Row("achievement_wall_cell") {}
    static int rowId(const Choice& choice) { return choice.achievement; }
    void setData(const Choice& choice)
    {
        const int id = choice.achievement;
        showAchievement(get<ItemIcon>("icon"), id);
        // 0 is no achievement and has no name to look up, so the cell says what choosing it does.
        get<Label>("lab_name").setText(id ? DescriptionLT::GetName(id) : textOf("btn_unequip"));
        get("img_bk").onTap(choice.choose);
    }
};

// The host puts what comes for a free place into the first one, so of the free ones only that can be chosen.
std::size_t firstFree(const AchievementMgr::Wall& wall)
{
    // {7, 0, 0, 5} gives 1. A full wall gives 0, so that the result can be used as an index either
    // way.
    const auto free = std::ranges::find(wall, 0);
    return free == wall.end() ? 0 : static_cast<std::size_t>(free - wall.begin());
}

} // namespace

AchievementSetIconWindow::AchievementSetIconWindow(std::optional<std::int64_t> otherPlayer)
    : WindowBase(textOf("achievement_on_show"), otherPlayer ? "Small" : "Full"), isOwn_(!otherPlayer)
{
    Node& layout = addToWindow(loadLayout("achievement_wall"));
    layout.get("panel_choice").setVisible(isOwn_);
    if (isOwn_)
        layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    else
        fitTo(wallHeight);
    place_ = firstFree(achievementMgr().GetAchievementWallList());
    keep(achievementMgr().addModuleEventListener([this] { refresh(); }));
    if (otherPlayer)
        achievementMgr().getOtherAchievementList(*otherPlayer);
    refresh();
}

void AchievementSetIconWindow::refresh()
{
    const AchievementMgr::Wall& wall = isOwn_ ? achievementMgr().GetAchievementWallList() : achievementMgr().GetOtherAchievementWallList();
    // A tap on the third place of {7, 0, 0, 5} sets place_ to 2; as nothing hangs there, it goes
    // back to 1. A place that holds something stays chosen, to be filled anew or emptied.
    if (isOwn_ && !wall[place_])
        place_ = firstFree(wall);
    showWall(wall);
    if (!isOwn_)
        return;
    std::vector<Choice> choices;
    const auto offer = [&](int id) {
        choices.push_back({id, [this, id] {
                               // The wall and place_ are read at the tap, not when the list was
                               // made. Taking down where nothing hangs asks for nothing.
                               if (const int hung = achievementMgr().GetAchievementWallList()[place_]; hung || id)
                                   achievementMgr().getAchievementWall(hung, id);
                           }});
    };
    offer(0);  // always, so that nothing moves under a finger
    for (const tutorial::TaskPB& each : achievementMgr().achievements())
        if (each.status() != EmpireTaskStates::PendingQuest && std::ranges::find(wall, each.taskid()) == wall.end())
            offer(each.taskid());
    // What hangs on the wall counts, too, or the window would change its height with each choice.
    constexpr float aboveChoices = 288, row = 172;
    constexpr std::size_t columns = 4;
    // With 6 choices and 2 on the wall this is 8, which makes 2 rows and a height of 288 + 2 * 172
    // = 632. After hanging one more it is 5 and 3, still 8.
    const std::size_t most = choices.size() + wall.size() - std::size_t(std::ranges::count(wall, 0));
    fitTo(aboveChoices + row * float((most + columns - 1) / columns));
    get<ListView>("list").show<ChoiceCell>(std::move(choices));
}

void AchievementSetIconWindow::showWall(const AchievementMgr::Wall& wall)
{
    Node& row = get("wall");
    row.removeChildren();
    const bool isBare = !isOwn_ && std::ranges::count(wall, 0) == std::ssize(wall);
    get("lab_bare").setVisible(isBare);
    if (isBare)
        return;
    for (std::size_t i = 0; i < wall.size(); ++i) {
        Node& place = row.addChild(loadLayout("achievement_wall_place"));
        showAchievement(place.get<ItemIcon>("icon"), wall[i]);
        place.get<Label>("lab_name").setText(wall[i] ? DescriptionLT::GetName(wall[i]) : "");
        place.get("img_chosen").setVisible(isOwn_ && i == place_);
        if (isOwn_)
            place.get("btn_place").onTap([this, i] {
                place_ = i;
                refresh();
            });
    }
}

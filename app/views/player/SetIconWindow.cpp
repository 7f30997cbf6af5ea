/*
 * Builds the list of portraits to choose from and the window that explains a locked one. Owned
 * portraits come first and set themselves on a tap; the rest of the achievement portraits follow
 * as locked and open IconLockWindow instead. The list is built anew whenever the player's ICON
 * object changes, which moves the mark of the current portrait.
 */
#include "app/views/player/SetIconWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/player/IconCellLayer.h"
#include "app/views/task/AchievementCell.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr int someLockedIcon = 7003;

// IconLockWindow cannot be made without an icon, so its entry in the list supplies a fixed one.
const ListedScreens setIcon{[](ScreenList& list) {
    list.add<SetIconWindow>("SetIconWindow");
    list.add<IconLockWindow>("IconLockWindow", [] { return std::make_unique<IconLockWindow>(someLockedIcon); });
}};

// Special items with a count of zero do not count as won. The ids of the others go to
// GetAllIcon(), whose answer is reduced to the icon indices.
std::vector<int> ownIcons()
{
    std::vector<int> won;
    for (const OwnedItem& item : itemMgr().GetItemsByCateID(objectCateID::Special_ICON))
        if (item.count > 0)
            won.push_back(item.objectid.ObjectID);
    std::vector<int> icons;
    for (const PlayerLT::Avatar& avatar : PlayerLT::GetAllIcon(won))
        icons.push_back(avatar.Index);
    return icons;
}

} // namespace

SetIconWindow::SetIconWindow() : WindowBase(textOf("more_help_seticon"), "Large")
{
    addToWindow(loadLayout("icon_choice"));
    keep(playerMgr().addObjectIDEventListener(objectCateID::ICON, 0, [this] { refresh(); }));
    refresh();
}

void SetIconWindow::refresh()
{
    auto& player = playerMgr();
    std::vector<IconChoice> choices;
    const std::vector<int> own = ownIcons();
    for (const int icon : own)
        choices.push_back({icon, false, icon == player.GetIcon(), [&player, icon] { player.SetIcon(icon); }});
    // An achievement portrait that is already won is in own and is skipped here, so it does not
    // appear a second time as locked.
    for (const auto& [icon, achievement] : PlayerLT::AchieveIconList())
        if (std::ranges::find(own, icon) == own.end())
            choices.push_back({icon, true, false, [locked = icon] {
                                   functionCommon::addWidgetToCurWindow(std::make_unique<IconLockWindow>(locked), SceneOrder::Order_Window2);
                               }});
    get<ListView>("list").show<IconCellLayer>(std::move(choices));
}

IconLockWindow::IconLockWindow(int icon, bool isMarch) : WindowBase(textOf("achievement_title_2"))
{
    const auto& heads = PlayerLT::AchieveIconList();
    // Marches and portraits look up their achievement in different tables; either way 0 stands for
    // none found, and the texts below are then asked for with 0.
    const int achievement = isMarch ? PlayerLT::getMarchViewLockCond(icon).value_or(0) : lookUp(heads, icon, 0);
    Node& layout = addToWindow(loadLayout("icon_lock"));
    showAchievement(setThing(std::make_unique<ItemIcon>()), achievement);
    layout.get<Label>("lab_name").setText(DescriptionLT::GetName(achievement));
    layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(achievement));
    layout.get<Label>("lab_gift").setText(textOf(isMarch ? "achievement_look_des" : "achievement_icon_des"));
    settle();
    // The height is read last, once the texts are in and settle() has run, so that the window fits
    // the filled layout.
    fitTo(layout.height());
}

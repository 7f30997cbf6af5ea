/*
 * The player browses the looks of marching armies here, sees the chosen one walk, reads its bonus,
 * and puts it to use or goes to get it. The screen's own state is look_: choose sets it, rebuilds
 * the walking preview and calls refresh for the texts, button and list. Events of armyMgr call
 * refresh alone, so a change there leaves the animation running. Whether a look is owned or in use
 * is not stored by the controller but asked of armyMgr through stateOf at each redraw and tap.
 * Taps in the list and in the window both come back to choose, through a callback carried by each
 * entry.
 */
#include "app/controllers/march/MarchViewController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/march/ArmyMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/march/MarchCompany.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/SetIconWindow.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Figure.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <functional>

namespace {

// Declared ahead because the screen list just below builds this window before its definition.
std::unique_ptr<WindowBase> makeShowWindow(std::function<void(int look)> choose);

// The window listed by itself has no controller behind it, so it gets a callback that ignores the
// choice.
const ListedScreens march{[](ScreenList& list) {
    list.add<MarchViewController>("MarchViewController");
    list.add<WindowBase>("MarchViewShowWindow", [] { return makeShowWindow([](int) {}); });
}};

// A look that armyMgr does not list counts as noHasType, so callers need no separate case for an
// absent one.
int stateOf(int look)
{
    const auto& owned = armyMgr().getMarchviewList();
    const auto entry = std::ranges::find(owned, look, &ArmyMgr::MarchView::iconID);
    return entry == owned.end() ? int{MARCHVIEWTYPE::noHasType} : entry->status;
}

// The callback travels with the data, so a cell needs no knowledge of who shows it. It may capture
// a controller or window by address, so an entry must not be used after that owner is gone.
struct LookEntry {
    int look;
    int state;
    bool isChosen;
    std::function<void(int)> choose;
};

class LookCell final : public engine::Row {
public:
    LookCell() : Row("march_look_cell")
    {
        get("panel_colours").onTap([this] { entry_.choose(entry_.look); });
    }

    static int rowId(const LookEntry& entry) { return entry.look; }
    void setData(const LookEntry& entry)
    {
        // The tap handler is set once in the constructor and reads entry_ only when tapped, so
        // this copy decides which look a tap chooses.
        entry_ = entry;
        get<ItemIcon>("icon").setIconByOid(entry.look);
        get("panel_colours").setOpacity(entry.state == MARCHVIEWTYPE::noHasType ? 0.5f : 1);  // their colours tell them apart
        get("img_lock").setVisible(entry.state == MARCHVIEWTYPE::noHasType);
        get("img_used").setVisible(entry.state == MARCHVIEWTYPE::usedType);
        get("img_chosen").setVisible(entry.isChosen);
    }

private:
    LookEntry entry_{};
};

// Gives an entry for every look in the config, owned or not, in the order of the config. Each
// entry gets its own copy of the callback.
std::vector<LookEntry> looksFor(const std::function<void(int)>& choose, int chosen)
{
    std::vector<LookEntry> entries;
    for (const PlayerLT::MarchView& view : PlayerLT::getAllMarchViewList())
        entries.push_back({view.iconID, stateOf(view.iconID), view.iconID == chosen, choose});
    return entries;
}

// The same looks with their names, three in a row.
class NamedLookCell final : public engine::Row {
public:
    NamedLookCell() : Row("march_look_named")
    {
        get("panel_colours").onTap([this] { entry_.choose(entry_.look); });
    }

    static int rowId(const LookEntry& entry) { return entry.look; }
    void setData(const LookEntry& entry)
    {
        entry_ = entry;
        get<ItemIcon>("icon").setIconByOid(entry.look);
        get<Label>("lab_name").setText(DescriptionLT::GetName(entry.look));
        get("img_lock").setVisible(entry.state == MARCHVIEWTYPE::noHasType);
        // Emptied first, so that setting data again neither stacks a second highlight nor leaves
        // one on a look that is no longer in use.
        Node& frame = get("panel_frame");
        frame.removeChildren();
        if (entry.state == MARCHVIEWTYPE::usedType)
            frame.add<Effect>("highlight").loop();
    }

private:
    LookEntry entry_{};
};

std::unique_ptr<WindowBase> makeShowWindow(std::function<void(int look)> choose)
{
    auto window = std::make_unique<WindowBase>(textOf("marchview_moreinfo_title"), "Medium");
    auto& list = window->addToWindow(std::make_unique<ListView>());
    list.setName("list");
    list.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    list.setColumns(3);
    // The reference is to the window itself, not to the local unique_ptr, so it stays valid when
    // ownership passes to the caller.
    const auto take = [choose = std::move(choose), &own = *window](int look) {
        own.closeWindow();
        choose(look);
    };
    list.show<NamedLookCell>(looksFor(take, MarchLogic::plainLook));
    return window;
}

}

// Starts with the look now in use, or the plain one when armyMgr names none. The layout must be
// loaded before bindNodes can find the list and button in it, and btn_lock is null until then.
MarchViewController::MarchViewController() : look_(armyMgr().getCurMarchviewIconID().value_or(MarchLogic::plainLook))
{
    title = textOf("more_help_marchview");
    setHorizon("horizon_camp");
    hasMoreInfo = true;
    addChild(loadLayout("march_view"));
    bindNodes(*this, {{"list", list}, {"btn_lock", btn_lock}});
    btn_lock->onTap([this] { btnCallback(); });
}

void MarchViewController::viewDidLoad()
{
    auto& armies = armyMgr();
    // Listening starts before the request, so that its answer cannot come unheard. The call to
    // choose at the end draws at once from what armyMgr already holds.
    keep(armies.addModuleEventListener([this] { refresh(); }));
    armies.ReqArmyViewInfoList();
    choose(look_);
}

void MarchViewController::choose(int look)
{
    look_ = look;
    showMarch();
    refresh();
}

void MarchViewController::showMarch()
{
    Node& panel = get("panel_march");
    // The former company goes first, or each choice would add another one to the panel.
    panel.removeChildren();
    auto& company = panel.add<MarchCompany>(look_, false, 2.0f);
    // In a panel of 600 by 400 this gives x 430 and y 90, or x 210 when the text runs from right
    // to left.
    company.setPosition({panel.width() / 2 + (engine::isRightToLeft() ? -90 : 130), panel.height() / 2 - 110});  // beside what is told of it
    company.play("walk");
}

void MarchViewController::refresh()
{
    get<Label>("lab_march_name").setText(DescriptionLT::GetName(look_));
    std::string bonus;
    // A null list means a look without bonuses, which leaves the text empty and the panel low.
    // Line breaks go only between entries: two additions give one break.
    if (const PairList* const additions = PlayerLT::getMarchViewBuff(look_))
        for (const Pair& addition : *additions)
            bonus += (bonus.empty() ? "" : "\n") + valueText(DescriptionLT::GetName(addition.key), functionCommon::convertPercent(addition.value));
    get<Label>("lab_buff_desc").setText(bonus);
    get("panel_about").setHeight(bonus.empty() ? 52 : 96);
    const int state = stateOf(look_);
    const auto achievement = PlayerLT::getMarchViewLockCond(look_);
    std::string hint;
    if (state == MARCHVIEWTYPE::noHasType)
        hint = achievement ? textOf("marchview_lock_des", {{"achname", DescriptionLT::GetName(*achievement)}}) : textOf("march_view_tip_3");
    get<Label>("lab_desc_name").setText(hint.empty() ? textOf("march_view_tip") : hint);
    // An owned look offers its use; one not owned leads to its achievement if it has one, else to
    // the shop. btnCallback must branch in the same way, or the title would promise something
    // else. In the state usedType the button is disabled, as there is nothing left to do.
    btn_lock->setTitle(textOf(state != MARCHVIEWTYPE::noHasType ? "items_lab_use" : achievement ? "achievement_title_2" : "items_shop"));
    btn_lock->setEnabled(state == MARCHVIEWTYPE::hasLockType || state == MARCHVIEWTYPE::noHasType);

    list->show<LookCell>(looksFor([this](int look) { choose(look); }, look_));
}

void MarchViewController::btnMoreInfoCallback()
{
    functionCommon::addWidgetToCurWindowEx(makeShowWindow([this](int look) { choose(look); }));
}

void MarchViewController::btnCallback()
{
    if (stateOf(look_) == MARCHVIEWTYPE::noHasType && PlayerLT::getMarchViewLockCond(look_)) {
        openWindow<IconLockWindow>(look_, true);
        return;
    }
    // Looks tied to an achievement have already returned above, so only those to be got as items
    // come here, with the shown look passed on as the one sought.
    if (stateOf(look_) == MARCHVIEWTYPE::noHasType) {
        gNavigationController->pushNew<PropGetController>(PropGetController::Param{
            .managerid = objectCateID::MARCH_VIEW_SHOP_ITEM, .title = DescriptionLT::GetName(objectCateID::MARCH_VIEW_SHOP_ITEM), .sought = look_});
        return;
    }
    // Only owned looks get this far.
    WaitingView::startWaiting(btn_lock);
    armyMgr().ReqUseArmyView(look_);
}

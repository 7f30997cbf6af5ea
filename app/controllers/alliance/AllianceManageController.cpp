/*
 * Builds the alliance's settings page and the form for its name, language and sign. A table gives
 * each row its text, picture, screen and range of ranks. On a redraw, refreshViewdata first has
 * showMenu build the rows that fit the player's rank, if that has changed, and then has showValues
 * write the current values into them. The order counts, for a new menu holds no values until
 * showValues has run.
 */
#include "app/controllers/alliance/AllianceManageController.h"

#include "app/config/Text.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/util/NumberTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/alliance/CreateAllianceView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/Image.h"

#include <array>

namespace {

using enum position_num::PositionNum;

const ListedScreens allianceManage{[](ScreenList& list) {
    list.add<AllianceManageController>("AllianceManageController");
    list.add<AllianceRenameController>("AllianceRenameController");
    // This and the next name open the same form as AllianceRenameController; only the text key of
    // the title differs.
    list.add<AllianceRenameController>("AllianceLanguageController", [] { return std::make_unique<AllianceRenameController>("alliance_right_12"); });
    list.add<AllianceRenameController>("AllianceSignController", [] { return std::make_unique<AllianceRenameController>("alliance_right_8"); });
}};
const AllianceEntry management{{.place = 140, .name = "btn_manage", .title = "alliance_manage", .picture = "icon_key_silver", .open = [] {
                                    functionCommon::openListed("AllianceManageController");
                                }}};

// A row's number makes its node name and, but for Door, its text key: 12 gives entry_12 and
// alliance_right_12. Numbers must stay unique, or find could meet the wrong row.
struct Entry {
    int number;  // of its text
    std::string_view sign;
    std::string_view screen;
    int lowest;
    int highest = AORG_APOS_PRESIDENT;
};
enum EntryNumber { Blocked = 2, Door = 7, Dissolve = 10, Leave = 11, Language = 12 };
// Rows appear in this order, and both bounds of rank are included. A vice president gets 6, 1, 2,
// 3, 4 and 11, a president all but 11: Leave ends just below the rank where Dissolve begins, so
// nobody sees both.
constexpr std::array entries{
    Entry{5, "sign_pencil", "AllianceRenameController", AORG_APOS_PRESIDENT},
    Entry{8, "sign_flag_variant", "AllianceSignController", AORG_APOS_PRESIDENT},
    Entry{Language, "sign_translate", "AllianceLanguageController", AORG_APOS_PRESIDENT},
    Entry{6, "sign_script", "AllianceDescribeController", AORG_APOS_VICEPRESIDENT},
    Entry{Door, "sign_home", "AllianceSetRecruitController", AORG_APOS_PRESIDENT},
    Entry{1, "sign_account_plus", "AllianceApplicationController", AORG_APOS_VICEPRESIDENT},
    Entry{Blocked, "sign_lock", "AllianceShieldController", AORG_APOS_VICEPRESIDENT},
    Entry{3, "sign_key", "AlianceNewRightController", AORG_APOS_MEMBER},
    Entry{4, "sign_shield", "AllianceInfoController", AORG_APOS_MEMBER},
    Entry{9, "sign_crown", "AllianceDemiseController", AORG_APOS_PRESIDENT},
    Entry{Leave, "sign_exit_to_app", "AllianceExitController", AORG_APOS_MEMBER, AORG_APOS_VICEPRESIDENT},
    Entry{Dissolve, "sign_delete", "AllianceDismissController", AORG_APOS_PRESIDENT},
};

std::string nameOf(int entry)
{
    return "entry_" + std::to_string(entry);
}

}

AllianceManageController::AllianceManageController()
{
    title = textOf("alliance_manage");
    setHorizon("place_council");
    addChild(loadLayout("alliance_manage"));
}

void AllianceManageController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    refreshViewdata();
}

void AllianceManageController::refreshViewdata()
{
    const int post = allianceBaseMgr().GetPlayerPos();
    // exchange stores the new rank and returns the old one, so the menu is built only on a change.
    // shownFor_ starts at 0, so the first rank other than 0 builds it.
    if (std::exchange(shownFor_, post) != post)
        showMenu();
    if (const auto* const own = allianceBaseMgr().GetAllianceInfo())
        showValues(*own);
}

void AllianceManageController::showMenu()
{
    Node& menu = get("menu");
    // Without this, a change of rank would put the new rows below the old ones.
    menu.removeChildren();
    for (const Entry& entry : entries) {
        if (shownFor_ < entry.lowest || shownFor_ > entry.highest)
            continue;
        Node& row = menu.addChild(loadLayout("alliance_manage_row"));
        row.setName(nameOf(entry.number));
        row.get<Image>("img_sign").setPicture(entry.sign);
        auto& title = row.get<Label>("lab_title");
        title.setText(textOf(entry.number == Door ? "alliance_recruit_tips" : "alliance_right_" + std::to_string(entry.number)));
        if (entry.number == Leave || entry.number == Dissolve)
            applyStyle(title, "label.missing");
        // The handler may hold a view, because it points to a literal of the table, which lasts as
        // long as the program.
        row.get("btn_open").onTap([screen = entry.screen] { functionCommon::openListed(screen); });
        if (entry.number == Door)
            showDoor(row);
    }
}

// The tick stands in its row; the words lead to its page.
void AllianceManageController::showDoor(Node& row)
{
    row.get("img_more").setVisible(false);
    auto& check = row.get<CheckBox>("check_open");
    check.setVisible(true);
    // The tap has already turned the tick when this runs, so turning it back shows the old state
    // again. A later showValues sets it from the alliance's data.
    keep(check.changed().connect([&check](bool isOpen) {
        check.setChecked(!isOpen);  // until the host agrees
        allianceBaseMgr().SetAutoJoin(isOpen);
    }));
}

void AllianceManageController::showValues(const AllianceBaseMgr::Alliance& own)
{
    const tutorial::AllianceInfoPB& info = own.info;
    get<Image>("img_badge").setPicture(AllianceLogic::badgePicture(info.topurl()));
    get<Label>("lab_name").setText(nameWithTag(info.sign(), info.name()));
    get<Label>("lab_introduction").setText(AllianceBaseMgr::introduction(info));
    // A rank that has no such row gets null from find, and there is nothing to fill.
    if (Node* const row = find(nameOf(Language)))
        row->get<Label>("lab_value").setText(AllianceLogic::languageName(info.language()));
    // A blacklist that is not there leaves the text blank, while an empty one shows 0.
    if (Node* const row = find(nameOf(Blocked)))
        row->get<Label>("lab_value").setText(own.blacklist ? std::to_string(own.blacklist->size()) : "");
    if (Node* const row = find(nameOf(Door)))
        row->get<CheckBox>("check_open").setChecked(info.isautojoin() != 0);
}

AllianceRenameController::AllianceRenameController(std::string_view what)
{
    title = textOf(what);
    setHorizon("place_council");
    add<CreateAllianceView>(true).setPlacement({.left = 0, .right = 0, .top = titleBarHeight, .bottom = 0});
}

#include "app/controllers/alliance/AllianceManageController.h"

#include "app/config/Text.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/views/alliance/CreateAllianceView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

namespace {

using enum position_num::PositionNum;

const ListedScreens allianceManage{[](ScreenList& list) {
    list.add<AllianceManageController>("AllianceManageController");
    list.add<AllianceRenameController>("AllianceRenameController");
    list.add<AllianceRenameController>("AllianceLanguageController", [] { return std::make_unique<AllianceRenameController>("alliance_right_12"); });
    list.add<AllianceRenameController>("AllianceSignController", [] { return std::make_unique<AllianceRenameController>("alliance_right_8"); });
}};
const AllianceEntry management{{.place = 140, .name = "btn_manage", .title = "alliance_manage", .picture = "icon_key_silver", .open = [] {
                                    functionCommon::openListed("AllianceManageController");
                                }}};

struct Entry {
    int number;  // of its text
    std::string_view picture;
    std::string_view screen;
    int lowest;
    int highest = AORG_APOS_PRESIDENT;
};
constexpr std::array entries{
    Entry{1, "sign_account_plus", "AllianceApplicationController", AORG_APOS_VICEPRESIDENT},
    Entry{2, "attack_net", "AllianceShieldController", AORG_APOS_VICEPRESIDENT},
    Entry{3, "icon_scroll_red", "AlianceNewRightController", AORG_APOS_MEMBER},
    Entry{4, "icon_shield_steel", "AllianceInfoController", AORG_APOS_MEMBER},
    Entry{5, "item_stone_tablet", "AllianceRenameController", AORG_APOS_PRESIDENT},
    Entry{6, "icon_book", "AllianceDescribeController", AORG_APOS_VICEPRESIDENT},
    Entry{7, "icon_home_back", "AllianceSetRecruitController", AORG_APOS_PRESIDENT},
    Entry{8, "item_orcish_flag", "AllianceSignController", AORG_APOS_PRESIDENT},
    Entry{9, "icon_crown", "AllianceDemiseController", AORG_APOS_PRESIDENT},
    Entry{10, "item_bones", "AllianceDismissController", AORG_APOS_PRESIDENT},
    Entry{11, "icon_sandals", "AllianceExitController", AORG_APOS_MEMBER, AORG_APOS_VICEPRESIDENT},
    Entry{12, "item_ornate1", "AllianceLanguageController", AORG_APOS_PRESIDENT},
};

}

AllianceManageController::AllianceManageController()
{
    title = textOf("alliance_manage");
    setHorizon("horizon_camp");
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
    if (std::exchange(shownFor_, post) == post)
        return;
    Node& menu = get("menu");
    menu.removeChildren();
    for (const Entry& entry : entries) {
        if (post < entry.lowest || post > entry.highest)
            continue;
        Node& cell = menu.addChild(loadLayout("alliance_menu_cell"));
        cell.setName("entry_" + std::to_string(entry.number));
        cell.get<ItemIcon>("icon").setIconName(entry.picture);
        cell.get<Label>("lab_title").setText(textOf("alliance_right_" + std::to_string(entry.number)));
        cell.get<Button>("btn_open").onTap([screen = entry.screen] { functionCommon::openListed(screen); });
    }
}

AllianceRenameController::AllianceRenameController(std::string_view what)
{
    title = textOf(what);
    setHorizon("horizon_camp");
    add<CreateAllianceView>(true).setPlacement({.left = 0, .right = 0, .top = 104, .bottom = 0});
}

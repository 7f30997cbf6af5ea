#include "app/controllers/main/MoreHelpController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace {

const ListedScreens listed{[](ScreenList& list) { list.add<MoreHelpController>("MoreHelpController"); }};

struct Entry {
    std::string title;
    std::string_view picture;
    std::string_view screen{};  // listed by this name
    int building = 0;           // or the best of this kind
    std::function<void()> open{};
};

std::vector<Entry> entries()
{
    return {{textOf("more_help_hero"), "icon_hero", "HeroViewController"},
            {textOf("more_help_train"), "icon_expedition", {}, Build_Cate::Build_Barrack},
            {textOf("more_help_citydefence"), "icon_city_defense", {}, Build_Cate::Build_Wall},
            {textOf("more_help_technology"), "icon_academy", {}, Build_Cate::Build_Institute},
            {DescriptionLT::GetName(Build_Cate::Build_Smithy), "icon_blacksmith", {}, Build_Cate::Build_Smithy},
            {textOf("alliance_house_title"), "icon_alliance_big", "AllianceViewController"},
            {textOf("achieventment_title"), "icon_achievement_big", "AchievementViewController"},
            {textOf("more_help_marchview"), "icon_march_view", "MarchViewController"},
            {textOf("more_help_rank"), "icon_top_ten", "RankController"},
            {textOf("more_help_blacklist"), "icon_block_list", "BlackListController"},
            {textOf("more_help_perinfo"), "icon_player_info", {}, 0,
             [] { functionCommon::openFor(PlayerInfoWish{gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid()}); }},
            {textOf("more_help_setting"), "icon_settings_new", "NewSettingController"}};
}

}

MoreHelpController::MoreHelpController()
{
    title = textOf("more_help_title");
    addChild(loadLayout("more_help"));
    for (const Entry& entry : entries()) {
        if (!entry.screen.empty() && !screenList().has(entry.screen))
            continue;
        Node& cell = get("entries").addChild(loadLayout("more_cell"));
        cell.setName("btn_" + std::string{entry.picture});
        cell.get<Image>("img_icon").setPicture(entry.picture);
        cell.get<Label>("lab_name").setText(entry.title);
        cell.onTap([entry] {
            if (entry.open)
                entry.open();
            else if (entry.building != 0)
                functionCommon::openBuildingLayerByObjID(entry.building);
            else
                functionCommon::openListed(entry.screen);
        });
    }
}

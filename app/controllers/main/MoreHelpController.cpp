/*
 * Fills a menu of shortcuts to other screens, buildings and windows. entries() describes the whole
 * menu afresh from the present state of the game, and refreshViewdata throws away the old cells
 * and builds one for each entry that is shown. The entries go into two groups, those of the realm
 * and those of the program, each in the order of the list. Since titles, pictures and badges are
 * read only while building, the constructor listens to the managers they come from and redraws on
 * their changes.
 */
#include "app/controllers/main/MoreHelpController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/settings/Forum.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/player/SetIconWindow.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "native/NativeServices.h"

#include <algorithm>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace {

const ListedScreens moreHelp{[](ScreenList& list) { list.add<MoreHelpController>("MoreHelpController"); }};

// Several entries are filled by position, so the order of the first four fields is part of how
// they are written: the forum's fourth value is isShown. The defaults give a visible entry of the
// realm without a badge.
struct Entry {
    std::string title;
    std::string picture;
    std::function<void()> open;
    bool isShown = true;
    int badge = 0;
    std::string name{};     // of its button, where that isn't the picture's
    bool isOfRealm = true;  // else it belongs to the program, and stands below the rest
};

// The callback keeps only a view of the screen's name, not a copy, so the name must outlive the
// menu. String literals do; a temporary string would leave it dangling by the time of the tap.
Entry toScreen(std::string title, std::string picture, std::string_view screen)
{
    return {std::move(title), std::move(picture), [screen] { functionCommon::openListed(screen); }};
}

Entry withBadge(Entry entry, int count)
{
    entry.badge = count;
    return entry;
}

Entry toBuilding(std::string title, std::string picture, int kind)
{
    return {std::move(title), std::move(picture), [kind] { functionCommon::openBuildingLayerByObjID(kind); }};
}

// The alliance's data may be null even when the player has an alliance id; the badge picture is
// then asked for with 0, while the tap still leads to the alliance's own screen. Without an id it
// leads to the one for creating an alliance.
Entry toAlliance()
{
    const auto* const own = ownAlliance::id() != 0 ? allianceBaseMgr().GetAllianceInfo() : nullptr;
    Entry entry = toScreen(textOf("alliance_title"), AllianceLogic::badgePicture(own ? own->info.topurl() : 0),
                           ownAlliance::id() != 0 ? "AllianceViewController" : "AllianceCreateController");
    // The picture changes with the alliance's badge, so the button gets a fixed name to be found
    // by.
    entry.name = "icon_alliance_big";
    return entry;
}

Entry ofProgram(Entry entry)
{
    entry.isOfRealm = false;
    return entry;
}

bool onChannel(std::initializer_list<std::string_view> channels)
{
    return std::ranges::find(channels, Launcher::channel) != channels.end();
}

// A list of exceptions: a channel that isn't named here has the invitation.
bool mayInvite()
{
    return !onChannel({"vorel_cn_ios", "vorel_cn_android", "kiv2_vorel_arb_ios", "kiv2_vorel_arb_google", "kiv2_tollan_cn_android",
                       "kiv2_tollan_cn_ios", "kiv2_brisaplay_arb_google", "kiv2_dorvo_arb_android"});
}

// Whoever leaves goes back to the gate; only one with an account of his own finds his city again on another device.
void leave()
{
    // Logging out hangs on the window's left button; opening the window alone changes nothing.
    openWindow<SimpleWindow>(
        {.title = textOf("tip_default_title"), .content = textOf("tip_account"), .lBtnCallback = [] { nativeLogin().Logout(); }});
}

// Conditions are settled here, at each rebuild. An entry that doesn't apply is either replaced by
// an empty one with isShown off or built in full and switched off, as the forum is; both are
// skipped when cells are made. New entries appear where they stand in this list, within their
// group.
std::vector<Entry> entries()
{
    // Held in a local so that the tap's callback can take its own copy; an empty address hides the
    // forum's row.
    const std::string forum = forumAddress();
    return {
        toScreen(textOf("more_help_hero"), "icon_hero", "HeroViewController"),
        toBuilding(textOf("more_help_train"), "icon_expedition", Build_Cate::Build_Barrack),
        toBuilding(textOf("more_help_citydefence"), "icon_city_defense", Build_Cate::Build_Wall),
        toBuilding(textOf("more_help_technology"), "icon_academy", Build_Cate::Build_Institute),
        toBuilding(DescriptionLT::GetName(Build_Cate::Build_Smithy), "icon_blacksmith", Build_Cate::Build_Smithy),
        withBadge(toAlliance(), MainNews::count(MainPart::Alliance)),
        onChannel({"vorel_cn_ios", "vorel_zh_ios"}) ? Entry{.isShown = false}
                                                    : toScreen(textOf("invitation_code_title"), "rec_chest", "InvitationCodeController"),
        withBadge(toScreen(textOf("achieventment_title"), "icon_achievement_big", "AchievementViewController"),
                  achievementMgr().getAchievementCanGetNum()),
        Launcher::_isExtraFileLoaded ? toScreen(textOf("more_help_marchview"), "icon_march_view", "MarchViewController") : Entry{.isShown = false},
        mayInvite() ? toScreen(textOf("send_to_friend"), "icon_friends", "FBSharedController") : Entry{.isShown = false},
        toScreen(textOf("more_help_rank"), "icon_top_ten", "RankController"),
        {.title = textOf("more_help_seticon"), .picture = playerMgr().GetIconPng(), .open = [] { openWindow<SetIconWindow>(); }, .name = "portrait"},
        ofProgram(toScreen(textOf("move_sever_title"), "icon_move_server", "MoverServerController")),
        ofProgram(toScreen(textOf("more_help_blacklist"), "icon_block_list", "BlackListController")),
        ofProgram(withBadge(toScreen(textOf("more_help_perinfo"), "icon_player_info", "PlayerInfoController"), commentMgr().getNewComment())),
        ofProgram(toScreen(textOf("more_help_setting"), "icon_settings_new", "NewSettingController")),
        ofProgram(toScreen(textOf("lab_set_language"), "icon_language", "SettingLanguageController")),
        ofProgram({textOf("more_help_forum"), "icon_forum", [forum] { nativeServices().openURL(forum); }, !forum.empty()}),
        ofProgram({textOf("more_help_loginout"), "icon_loginout", leave,
                   !onChannel({"kiv2_tollan_cn_android", "kiv2_tollan_cn_ios", "kiv2_dorvo_arb_android"})}),
    };
}

}

MoreHelpController::MoreHelpController()
{
    title = textOf("more_help_title");
    // The layout must be in place before refreshViewdata runs below, as that looks up its two
    // groups by name.
    addChild(loadLayout("more_help"));
    keep(playerMgr().addObjectIDEventListener(objectCateID::ICON, 0, [this] { refreshViewdata(); }));
    redrawOn(commentMgr());
    redrawOn(achievementMgr());
    redrawOn(allianceBaseMgr());
    refreshViewdata();
    keep(mainNews().changed.connect([this](int) { redrawLater(); }));
}

void MoreHelpController::refreshViewdata()
{
    // Both groups are emptied first, or each redraw would add the whole menu once more.
    for (const char* const group : {"entries", "program"})
        get(group).removeChildren();
    for (const Entry& entry : entries()) {
        if (!entry.isShown)
            continue;
        Node& cell = get(entry.isOfRealm ? "entries" : "program").addChild(loadLayout(entry.isOfRealm ? "more_cell" : "more_row"));
        // The picture names the button unless the entry has a name of its own: "icon_hero" becomes
        // "btn_icon_hero", while the player's portrait, whose picture varies, is "btn_portrait".
        // Changing a fixed picture therefore renames its button as well.
        cell.setName("btn_" + (entry.name.empty() ? entry.picture : entry.name));
        cell.get<Image>("img_icon").setPicture(entry.picture);
        cell.get<Label>("lab_name").setText(entry.title);
        cell.onTap(entry.open);
        BadgeLayer::show(cell, entry.badge);
    }
}

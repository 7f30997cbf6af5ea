/*
 * Builds the settings page as groups of switches, each under a heading: first music and sounds,
 * then one switch for each kind of push message. The push switches come from a table of kinds and
 * text keys. Everything is made once in the constructor, and each row gets its own Setting to work
 * with.
 */
#include "app/controllers/settings/NewSettingController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/base/ScreenList.h"
#include "app/views/settings/NewSettingCell.h"
#include "engine/layout/Layout.h"

#include <array>

namespace {

// Both names open the same page, because SettingController is just another name for this class.
const ListedScreens newSetting{[](ScreenList& list) {
    list.add<NewSettingController>("NewSettingController");
    list.add<SettingController>("SettingController");
}};

// The text is a key, not the words, so the table can be constant while the words are looked up
// when the page is made.
struct PushRow {
    PushType kind;
    std::string_view text;
};
// The order here is the order on the page. A new switch needs just a new row, as the array takes
// its size from the rows.
constexpr std::array pushRows{
    PushRow{PushType::PushBuildFinish, "push_build"},
    PushRow{PushType::PushArmyFinish, "push_army"},
    PushRow{PushType::PushTrapFinish, "push_trap"},
    PushRow{PushType::PushTechnologyFinish, "push_tec"},
    PushRow{PushType::PushTreatFinish, "push_treat"},
    PushRow{PushType::PushBeAttack, "push_beAttack"},
    PushRow{PushType::PushBeHelpArmyFinish, "push_beHelpArmy"},
    PushRow{PushType::PushBackCityFinish, "push_ackCity"},
    PushRow{PushType::PushResourceMadeLimit, "push_resourceMadeLimit"},
    PushRow{PushType::PushGetAllianceGift, "push_getAllianceGift"},
    PushRow{PushType::PushBoxRefresh, "push_boxRefresh"},
    PushRow{PushType::PushProtectExpire, "push_protectExpire"},
    PushRow{PushType::PushBenisonExpire, "push_benisonExpire"},
    PushRow{PushType::PushVipExpire, "push_vipExpire"},
    PushRow{PushType::PushAllyRally, "push_allyRally"},
    PushRow{PushType::PushAllyRequestResource, "push_allyRequestResource"},
    PushRow{PushType::PushDailyTaskRefresh, "push_dailyTaskRefresh"},
    PushRow{PushType::PushAllianceTaskRefresh, "push_allianceTaskRefresh"},
    PushRow{PushType::PushHeroBeCaptive, "push_heroBeCaptive"},
    PushRow{PushType::PushHeroBekill, "push_heroBekill"},
    PushRow{PushType::PushPersonActivityFinish, "push_personActivityFinish"},
    PushRow{PushType::PushAllianceActivityFinish, "push_allianceActivityFinish"},
    PushRow{PushType::PushVitalityFree, "push_vitality_free"},
    PushRow{PushType::PushVitalityMax, "push_vitality_max"},
    PushRow{PushType::PushSkillPointMax, "push_skill_point_max"},
};

}

NewSettingController::NewSettingController()
{
    title = textOf("setting_title");
    addChild(loadLayout("settings"));
    // The layout must be in place by now, because add() looks for the node "rows" in it.
    add("setting_music", {musicSetting(), soundSetting()});
    std::vector<Setting> pushes;
    for (const PushRow& row : pushRows)
        pushes.push_back(pushSetting(row.kind, textOf(row.text)));
    add("setting_put", pushes);
}

// This name hides the inherited add that other pages use to add views to themselves. Here views
// are added through the rows node instead.
void NewSettingController::add(std::string_view heading, const std::vector<Setting>& settings)
{
    Node& rows = get("rows");
    // Headings and cells go into the same node one after another, so the order of the calls is the
    // order on the page. With no settings the heading would stand alone.
    rows.addChild(loadLayout("heading")).get<Label>("lab_title").setText(textOf(heading));
    for (const Setting& setting : settings)
        rows.add<NewSettingCell>(setting);
}

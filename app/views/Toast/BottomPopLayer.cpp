#include "app/views/Toast/BottomPopLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/objectCateID.h"
#include "app/models/general/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

using namespace std::chrono_literals;
using functionCommon::convertkDecimalStyle;

namespace BottomPopLayer {

namespace {

Lines finishedTask(std::string icon, std::string_view category)
{
    return {.icon = std::move(icon),
            .strTitle = textOf("bottom_pop_info_finish_task"),
            .strDesc = textOf("bottom_pop_info_finish_type", {{"name", textOf(category)}})};
}

Lines aboutGem(int gem, std::string_view text)
{
    const PairList* const properties = EquipGemLT::GetGemProperty(gem);
    if (!properties || properties->empty())
        return {.object = gem, .strTitle = textOf("equipinfo_property_add")};
    const Pair& first = properties->front();
    return {.object = gem,
            .strTitle = textOf("equipinfo_property_add"),
            .strDesc = textOf(text, {{"name", DescriptionLT::GetName(first.key)},
                                     {"count", functionCommon::convertPercent(first.value)}})};
}

Lines vip(const Toast& toast)
{
    // The level at which the experience was earned, not the one that it led to.
    const auto level = gModuleMgr.sharedMgr<PlayerMgr>().GetGoodsCount(objectCateID::VIP_LV) - toast.levels;
    return {.icon = "vip_lv" + std::to_string(level),
            .strTitle = "VIP",
            .strDesc = textOf("vip_exp_add", {{"num", convertkDecimalStyle(toast.value)}})};
}

Lines heroExperience(const Toast& toast)
{
    Lines lines{.object = toast.objectID, .strTitle = textOf("mail_getexp")};
    if (!toast.name.empty())
        lines.strDesc = textOf("bottom_pop_info_hero_exp", {{"heroname", toast.name}, {"count", convertkDecimalStyle(toast.value)}});
    return lines;
}

}

std::string getAllianceHelpIcon(QueueType queue)
{
    switch (queue) {
    case QueueType::BuildingProQue:
    case QueueType::AllianceQuestProQue: return "icon_alliance";
    case QueueType::ArmyProQue: return "icon_expedition";
    case QueueType::TechProQue: return "icon_academy";
    case QueueType::TrapProQue: return "icon_city_defense";
    case QueueType::EquipMergeProQue: return "icon_blacksmith";
    case QueueType::CureProQue: return "status_heal";
    case QueueType::DailyQuestProQue: return "icon_daily_task";
    default: return {};
    }
}

Lines linesOf(const Toast& toast)
{
    const int object = toast.objectID;
    const std::string name = object ? DescriptionLT::GetName(object) : std::string{};
    switch (toast.type) {
    case InfoType::EmpireTask: return finishedTask("icon_empire_quest", "task_cate_2610");
    case InfoType::DailyTask: return finishedTask("icon_daily_task", "task_cate_2611");
    case InfoType::AllianceTask: return finishedTask("icon_alliance", "task_cate_2612");
    case InfoType::UseItem:
        return {.object = object, .strTitle = textOf("bottom_pop_info_use_item"), .strDesc = name + textOf("bottom_pop_info_use_name")};
    case InfoType::SkillUp:
        return {.object = object,
                .strTitle = textOf("bottom_pop_info_skill_up"),
                .strDesc = textOf("bottom_pop_info_skill_info", {{"name", name}, {"level", toast.value}})};
    case InfoType::ChangeName:
        return {.object = object,
                .strTitle = textOf("bottom_pop_info_change_name"),
                .strDesc = textOf("bottom_pop_info_new_name", {{"name", functionCommon::KillSign(toast.name)}})};
    case InfoType::CityMove:
        return {.object = object,
                .strTitle = textOf("bottom_pop_info_city_move"),
                .strDesc = textOf("bottom_pop_info_city_info", {{"k", toast.place.k}, {"x", toast.place.x}, {"y", toast.place.y}})};
    case InfoType::AllianceHelp:
        return {.icon = getAllianceHelpIcon(QueueType(toast.value)),
                .strTitle = textOf("alliance_alliance_help"),
                .strDesc = textOf("bottom_pop_info_alliance_help")};
    case InfoType::AllianceHelpBK:
        return {.icon = PlayerLT::GetIcon(int(toast.value)),
                .strTitle = textOf("alliance_alliance_help"),
                .strDesc = textOf("alliance_alliance_help_back", {{"name", toast.name}})};
    case InfoType::HeroExp:
    case InfoType::PrayExp: return heroExperience(toast);
    case InfoType::VIP_EXP: return vip(toast);
    case InfoType::Monster_warning:
        return {.object = object,
                .strTitle = textOf("bottom_pop_title_monster_warning"),
                .strDesc = textOf("bottom_pop_desc_monster_warning")};
    case InfoType::Favorites: return {.strTitle = toast.name, .strDesc = textOf("collect_ok")};
    case InfoType::LimitedChallenge:
        return {.strTitle = textOf("limited_title"), .strDesc = textOf("limited_finish_tip", {{"desc", name}})};
    case InfoType::EquipGem: return aboutGem(object, "bottom_pop_desc_equip_gem");
    case InfoType::DownGem: return aboutGem(object, "bottom_pop_desc_down_gem");
    case InfoType::HeroRevive:
        return {.object = object, .strTitle = textOf("hero_revive_title"), .strDesc = textOf("hero_revive_desc", {{"name", toast.name}})};
    case InfoType::SpecialIcon:
        return {.object = object, .strTitle = textOf("lab_specialicon_title"), .strDesc = textOf("lab_specialicon_des", {{"name", name}})};
    case InfoType::Extortion:
        return {.strTitle = textOf("text_email_extortion_title"), .strDesc = textOf("extortion_strDesc", {{"name", toast.name}})};
    case InfoType::Achievement:
        return {.object = object, .strTitle = textOf("achieventment_title"), .strDesc = textOf("achieventment_finish_tip", {{"name", name}})};
    default: return {};
    }
}

void show(const Toast& toast)
{
    const Lines lines = linesOf(toast);
    Node& layer = functionCommon::addWidgetToCurWindow(loadLayout("huo_de_wu_pin"), SceneOrder::Order_Toast);
    auto& icon = layer.get<ItemIcon>("icon");
    icon.setVisible(lines.object || !lines.icon.empty());
    icon.setIconByOid(lines.object);
    if (!lines.icon.empty())
        icon.setIconName(lines.icon);
    auto& title = layer.get<Label>("lab_title");
    title.setText(lines.strTitle);
    if (toast.type == InfoType::Monster_warning)
        applyStyle(title, "label.toast.warning");
    layer.get<Label>("lab_desc").setText(lines.strDesc);

    layer.setAnchor({0.5f, 0.5f});
    layer.setScale(Vec2{1, 0});
    layer.run(sequence(scaleTo(500ms, Vec2{1, 1}), delay(1s), scaleTo(500ms, Vec2{1, 0}), removeSelf()));
}

}

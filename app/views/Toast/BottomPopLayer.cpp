/*
 * Turns a Toast into a picture and two texts, and unfolds them as a panel in the current window
 * layer. show() gets the content from linesOf(), which finds the toast's type in a table and fills
 * the places of its text with name, numbers and coordinates; fill() then writes it into the
 * layout. Where windows or warnings are concerned, the toast is placed at the height that covers
 * the fewest buttons. Timed actions do the rest: the panel unfolds, stands and folds, while the
 * layer counts the same time and removes itself.
 */
#include "app/views/Toast/BottomPopLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Button.h"

#include <algorithm>
#include <array>
#include <set>

using namespace std::chrono_literals;
using functionCommon::convertkDecimalStyle;

namespace BottomPopLayer {

namespace {

constexpr float aboveWindows = 8;
// The area in which whereFewestButtons looks for buttons. It isn't applied to the layout, so a
// toast of another size needs a change here too.
constexpr Size sizeOfToast{560, 108};

// Title and text are keys for textOf. Without a title the toast's own name stands there; without a
// text the description stays empty.
struct Kind {
    InfoType type;
    std::string_view title;
    std::string_view text;
    std::string_view icon = {};  // else that of the object, if there is one
};
// Searched by type, so the order of the rows doesn't matter. Rows for alliance help and VIP
// experience name no icon, because iconOf derives it from the toast.
constexpr std::array kinds{
    Kind{InfoType::EmpireTask, "bottom_pop_info_finish_task", "bottom_pop_info_finish_type", "icon_empire_quest"},
    Kind{InfoType::DailyTask, "bottom_pop_info_finish_task", "bottom_pop_info_finish_type", "icon_daily_task"},
    Kind{InfoType::AllianceTask, "bottom_pop_info_finish_task", "bottom_pop_info_finish_type", "icon_alliance"},
    Kind{InfoType::UseItem, "bottom_pop_info_use_item", "bottom_pop_info_use_name"},
    Kind{InfoType::SkillUp, "bottom_pop_info_skill_up", "bottom_pop_info_skill_info"},
    Kind{InfoType::ChangeName, "bottom_pop_info_change_name", "bottom_pop_info_new_name"},
    Kind{InfoType::CityMove, "bottom_pop_info_city_move", "bottom_pop_info_city_info"},
    Kind{InfoType::AllianceHelp, "alliance_alliance_help", "bottom_pop_info_alliance_help"},
    Kind{InfoType::AllianceHelpBK, "alliance_alliance_help", "alliance_alliance_help_back"},
    Kind{InfoType::HeroExp, "mail_getexp", "bottom_pop_info_hero_exp"},
    Kind{InfoType::PrayExp, "mail_getexp", "bottom_pop_info_hero_exp"},
    Kind{InfoType::VIP_EXP, "main_vip", "vip_exp_add"},
    Kind{InfoType::Monster_warning, "bottom_pop_title_monster_warning", "bottom_pop_desc_monster_warning"},
    Kind{InfoType::Favorites, "", "collect_ok"},
    Kind{InfoType::Goto, "", ""},
    Kind{InfoType::LimitedChallenge, "limited_title", "limited_finish_tip"},
    Kind{InfoType::EquipGem, "equipinfo_property_add", "bottom_pop_desc_equip_gem"},
    Kind{InfoType::DownGem, "equipinfo_property_add", "bottom_pop_desc_down_gem"},
    Kind{InfoType::HeroRevive, "hero_revive_title", "hero_revive_desc"},
    Kind{InfoType::HeroFreed, "hero_freed_title", "hero_freed_desc"},
    Kind{InfoType::SpecialIcon, "lab_specialicon_title", "lab_specialicon_des"},
    Kind{InfoType::Extortion, "text_email_extortion_title", "extortion_strDesc"},
    Kind{InfoType::Achievement, "achieventment_title", "achieventment_finish_tip"},
    Kind{InfoType::News, "bottom_pop_title_news", "bottom_pop_desc_news", "icon_letter"},
    Kind{InfoType::Alarm, "bottom_pop_title_alarm", "bottom_pop_desc_news", "icon_attack"},
    Kind{InfoType::Absence, "bottom_pop_title_absence", "bottom_pop_desc_news", "icon_letter"},
};

// The bonus that a gem gives; nothing for what is no gem.
const Pair* gemProperty(const Toast& toast)
{
    // Of several properties the first one counts. The pointer leads into the list that EquipGemLT
    // handed out, and is null where there is none, so callers test it.
    const bool isGem = toast.type == InfoType::EquipGem || toast.type == InfoType::DownGem;
    const PairList* const properties = isGem ? EquipGemLT::GetGemProperty(toast.objectID) : nullptr;
    return properties && !properties->empty() ? &properties->front() : nullptr;
}

// What the text calls {name}.
std::string nameIn(const Toast& toast)
{
    // For tasks {name} is the kind of task, and a name in the toast is passed over.
    switch (toast.type) {
    case InfoType::EmpireTask: return textOf("task_cate_2610");
    case InfoType::DailyTask: return textOf("task_cate_2611");
    case InfoType::AllianceTask: return textOf("task_cate_2612");
    default: break;
    }
    if (!toast.name.empty())
        return firstNames::read(functionCommon::KillSign(toast.name));
    // For a gem {name} becomes the property that it raises, not the gem itself. Without gem or
    // object the name is empty.
    const Pair* const property = gemProperty(toast);
    const int object = property ? property->key : toast.objectID;
    return object ? DescriptionLT::GetName(object) : std::string{};
}

std::string iconOf(const Toast& toast, const Kind& kind)
{
    // What toast.value means depends on the type: for a request for help it is the queue, for help
    // given it is the id whose icon is looked up, with 0 leading to the alliance's sign.
    switch (toast.type) {
    case InfoType::AllianceHelp: return getAllianceHelpIcon(QueueType(toast.value));
    case InfoType::AllianceHelpBK: return toast.value ? PlayerLT::GetIcon(int(toast.value)) : "icon_alliance";
    case InfoType::VIP_EXP: {
        // The level at which the experience was earned, not the one that it led to.
        const auto level = playerMgr().GetGoodsCount(objectCateID::VIP_LV) - toast.levels;
        // At level 7 with levels = 2 this gives "vip_lv5". BottomPopControl adds up the levels of
        // toasts that it merges, so the subtraction still reaches back to before the first of
        // them.
        return "vip_lv" + std::to_string(level);
    }
    default: return std::string{kind.icon};
    }
}

bool isScreenOpen()
{
    return gNavigationController && gNavigationController->GetLayerLength() > 0;
}

bool isPowerShown()
{
    // Tells whether a change of power is on display at this moment; show() then starts its search
    // below the title bar.
    return std::ranges::any_of(functionCommon::currentWindowLayer().children(), [](const NodePtr<>& child) {
        return child->order() == SceneOrder::Order_PowerChange;
    });
}

// A tab or a window's cross may stand at the usual height.
float whereFewestButtons(float usual)
{
    // A grid of points 36 apart is tested over the toast's area: 16 columns, and with top = 8 the
    // rows 8, 44, 80 and 116. A button smaller than a step can slip through between the points.
    constexpr float step = 36, lower = 68;
    const auto buttonsAt = [](float top) {
        // One button is hit by many points; the set counts it once. Tops are measured downwards,
        // so y is turned round with whole.height - y before the input is asked.
        std::set<const Node*> found;
        const Size whole = screen().size();
        for (float x = (whole.width - sizeOfToast.width) / 2; x <= (whole.width + sizeOfToast.width) / 2; x += step)
            for (float y = top; y <= top + sizeOfToast.height; y += step)
                for (const Node* const node : screen().input().touchableAt({x, whole.height - y})) {
                    // The button is noted before the test below, since it may itself be the node
                    // that ends the search at this point.
                    if (dynamic_cast<const Button*>(node))
                        found.insert(node);
                    if (node->answersTouch() || node->swallows())
                        break;  // what lies behind isn't seen
                }
        return found.size();
    };
    // Of equal counts the first wins, so the toast moves down only if that uncovers something.
    // From 8 the choices are 8, 76 and 144; with 2, 0 and 0 buttons there it takes 76.
    return std::ranges::min(std::array{usual, usual + lower, usual + 2 * lower}, {}, buttonsAt);
}

bool isWarning(const Toast& toast)
{
    // Both kinds are placed like toasts over a window even when none is open, and share the style
    // of a warning.
    return toast.type == InfoType::Monster_warning || toast.type == InfoType::Alarm;
}

void fill(Node& layer, const Toast& toast, const Lines& lines)
{
    auto& icon = layer.get<ItemIcon>("icon");
    // With neither object nor picture the whole icon is hidden. The object is set first and the
    // named picture after it, so that the picture has the last word.
    icon.setVisible(lines.object || !lines.icon.empty());
    icon.setIconByOid(lines.object);
    if (!lines.icon.empty())
        icon.setIconName(lines.icon);
    auto& title = layer.get<Label>("lab_title");
    title.setText(lines.strTitle);
    // The lord's name replaces the general title as soon as it is known: tried at once, and again
    // whenever otherMgr reports something. The listener is kept by the layer because it holds a
    // reference to the layer's title and mustn't outlive it.
    if (toast.type == InfoType::News && toast.value) {  // of a lord, who may still be unknown here
        const auto showWho = [&title, lord = toast.value] {
            if (const OtherMgr::Answer who = otherMgr().GetPlayerData(lord); who.found)
                title.setText(who.player->playername());
        };
        showWho();
        layer.keep(otherMgr().addModuleEventListener(showWho));
    }
    auto& text = layer.get<Label>("lab_desc");
    text.setText(lines.strDesc);
    if (isWarning(toast)) {
        applyStyle(title, "label.toast.warning");
        applyStyle(text, "label.missing");
    } else if (toast.type == InfoType::Goto) {
        applyStyle(text, "label.toast.goto");
    }
}

}

// Windows and screens have at their foot what the player wants to read and tap.
bool isSomethingOpen()
{
    // BottomPopControl asks this too, to hold back the news of an absence until nothing is open.
    // Celebrations have another order and don't count as windows here.
    return isScreenOpen() || std::ranges::any_of(functionCommon::currentWindowLayer().children(), [](const NodePtr<>& child) {
               return child->order() == SceneOrder::Order_Window;
           });
}

std::string getAllianceHelpIcon(QueueType queue)
{
    // For a queue without a picture the result is empty; fill() then falls back on the object's
    // icon, or hides the icon if there is no object.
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
    // A type that has no row gives empty Lines: no icon and no texts.
    const auto kind = std::ranges::find(kinds, toast.type, &Kind::type);
    if (kind == kinds.end())
        return {};
    const std::string name = nameIn(toast);
    const Pair* const property = gemProperty(toast);
    // A gem's bonus is written as a percentage, any other value as a plain number with the usual
    // formatting. Only {level} gets the value unformatted.
    const std::string count = property ? functionCommon::convertPercent(property->value) : convertkDecimalStyle(toast.value);
    // Every text takes those places that it has.
    std::string text =
        kind->text.empty()
            ? std::string{}
            : textOf(kind->text,
                     {{"name", name},
                      {"heroname", name},
                      {"desc", name},
                      {"level", toast.value},
                      {"count", count},
                      {"num", count},
                      {"k", toast.place.k},
                      {"x", toast.place.x},
                      {"y", toast.place.y}});
    // Favorites and Goto have no title of their own and show toast.name there; Goto has no text
    // either, so the name is all it says.
    return {
        .icon = iconOf(toast, *kind),
        .object = toast.objectID,
        .strTitle = kind->title.empty() ? toast.name : textOf(kind->title),
        .strDesc = std::move(text),
    };
}

void show(const Toast& toast)
{
    const Lines lines = linesOf(toast);
    // Asked once and kept, so that waiting and placing go by the same answer even if the window
    // closes meanwhile.
    const bool isOverOther = isSomethingOpen();
    const bool isNews = isWarning(toast) || toast.type == InfoType::News;
    Node& layer = functionCommon::addWidgetToCurWindow(loadLayout("huo_de_wu_pin"), isNews ? SceneOrder::Order_News : SceneOrder::Order_Toast);
    // The starting height is worked out at each call, so a screen opened or closed during the wait
    // is taken into account. The layer is held by reference: call this only while the layer
    // exists, as from the action of its own panel.
    const auto placeAbove = [&layer] {  // where one's power stands while it grows, as soldiers are ready
        layer.setPlacement({.left = 40, .right = 40, .top = whereFewestButtons(isScreenOpen() || isPowerShown() ? belowTitleBar : aboveWindows)});
    };
    // Other toasts stay where the layout puts them. Over a window the place is chosen again after
    // the wait, when its buttons may have changed.
    if (isOverOther || isWarning(toast))  // also over the window that attacks him
        placeAbove();
    fill(layer, toast, lines);

    // What others do to him, or ask of him, he reads for the first time: it stays longer, and a tap leads there.
    Node& panel = layer.get("panel_toast");
    // The screen's name is copied, as the tap comes long after show() has returned. The layer is
    // just hidden here, because the running handler belongs to a panel inside it; the sequence at
    // the end removes it.
    if (!toast.screen.empty())
        panel.onTap([&layer, screen = toast.screen] {
            layer.setVisible(false);
            functionCommon::openListed(screen);
        });
    // Width stays at full size and height starts at zero, so the panel opens like a fold.
    panel.setScale(Vec2{1, 0});
    const Duration wait = isOverOther ? 900ms : 0ms;  // first comes what the player has just done there
    // An alarm stands for four seconds with or without a screen to open; for the others a screen
    // makes the difference between two seconds and one.
    const Duration stands = toast.type == InfoType::Alarm ? 4s : toast.screen.empty() ? 1s : 2s;
    panel.run(sequence(delay(wait), call([placeAbove, isOverOther] {
                           if (isOverOther)
                               placeAbove();
                       }),
                       scaleTo(500ms, Vec2{1, 1}), delay(stands), scaleTo(500ms, Vec2{1, 0})));
    // The extra second is the unfolding and folding of 500 ms each, so the two sequences must be
    // changed together or the folding is cut off. An alarm over a window takes 0.9 + 4 + 1 = 5.9
    // s, just within the two turns of 3 s that BottomPopControl leaves it.
    layer.run(sequence(delay(wait + stands + 1s), removeSelf()));
}

}

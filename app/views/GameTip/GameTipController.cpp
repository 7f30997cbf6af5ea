/*
 * Builds the small panel that explains an object or an arena opponent and shows it over the
 * running scene. Each show fills a layout through objectPanel or opponentPanel, then wraps it in a
 * controller node as large as the screen, which catches the touches that end the tip. The
 * constructor places the panel last, since its height follows from the lines already added to the
 * column and its position from that height.
 */
#include "app/views/GameTip/GameTipController.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/hero/SkillValues.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Quality.h"
#include "app/util/SkillTexts.h"
#include "app/util/Windows.h"
#include "app/views/widget/ObjectTip.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <tuple>

using namespace std::chrono_literals;
using functionCommon::convertkDecimalStyle;

namespace {

constexpr float padding = 22;
constexpr float margin = 12;        // to the edges of the screen
constexpr float fromFinger = 56;
constexpr std::size_t mostLines = 4;  // of bonuses, likewise of a set's
constexpr int heroesInTeam = 5;

bool isOfTrials(int category)
{
    switch (category) {
    case objectCateID::HERO:
    case objectCateID::HBATTLE_MONSTER:
    case objectCateID::PVE_EQUIPMENT:
    case objectCateID::PVE_HERO_SKILL:
    case objectCateID::PVEHERO_PIECES:
    case objectCateID::PVE_MATERIAL:
    case objectCateID::PVE_GEM: return true;
    default: return false;
    }
}

bool isFighter(int category)
{
    return category == objectCateID::HERO || category == objectCateID::HBATTLE_MONSTER;
}

// A cell of the trials shows what was found: whoever taps it wants to know how much he has of it.
bool isCounted(int category, bool isInCell)
{
    // Fighters, trial skills and armies show no count even in a cell, so this comes before the
    // rule for cells.
    if (isFighter(category) || category == objectCateID::PVE_HERO_SKILL || category == objectCateID::ARMY)
        return false;
    return isInCell || isOfTrials(category);
}

void addLine(Node& column, std::string_view style, const std::string& text)
{
    auto& line = column.add<Label>(text);
    applyStyle(line, style);
}

std::string bonus(const Pair& property)
{
    return DescriptionLT::GetName(property.key) + " +" + functionCommon::convertPercent(property.value, 1);
}

void addEquipment(Node& column, int equipment)
{
    if (const auto properties = EquipGemLT::GetEquipProperty(equipment)) {
        addLine(column, "label.tip.heading", textOf("equipinfo_property_add"));
        std::size_t lines = 0;
        for (const Pair& property : *properties)
            if (lines++ < mostLines)
                addLine(column, "label.tip.gain", bonus(property));
    }
    const auto ofSet = EquipGemLT::GetEquipSuitProperty(equipment);
    if (!ofSet || ofSet->empty())
        return;
    addLine(column, "label.tip.heading", textOf("equipinfo_suit_add"));
    // Counted across the whole set, not per step: with two bonuses each at 2, 4 and 6 pieces,
    // listed in that order, only those for 2 and 4 are shown.
    std::size_t lines = 0;
    for (const auto& [pieces, properties] : *ofSet)
        for (const Pair& property : properties)
            if (lines++ < mostLines)
                addLine(column, "label.tip", textOf("suit_num", {{"num", pieces}, {"bonus", bonus(property)}}));
}

void addSkill(Node& column, int skill, int level)
{
    if (const std::string& kind = DescriptionLT::GetTip(skill); !kind.empty())
        addLine(column, "label.tip", kind);
    // Level 0, the default of GameTipController::show, reads the values of level 1.
    const std::vector<std::string> values = HBattleDataLogic::valuesOf(skill, std::max(level, 1));
    const std::string key = "skill_" + std::to_string(skill);
    if (!hasText(key) || values.empty())
        return;
    addLine(column, "label.tip.gain", textOf(key, {{"num1", values[0]}, {"num2", values.size() > 1 ? values[1] : ""}}));
}

// The cell comes by value because its fields are changed for the icon. Together with the category,
// isInCell decides whether the amount owned is shown.
NodePtr<> objectPanel(PveEquipCell::Cell cell, int level, bool isInCell)
{
    const int object = cell.objectID.ObjectID;
    NodePtr<> panel = loadLayout("battlefield_tip");
    const int category = ItemLibClassify::GetCateIDOID(object);
    Node& place = panel->get("panel_icon");
    // Trial skills and equipment get the full cell in any case, a fighter only if its cell carries
    // a layer; the rest get a plain icon by id.
    if (category == objectCateID::PVE_HERO_SKILL || category == objectCateID::PVE_EQUIPMENT || (isFighter(category) && cell.layer)) {
        cell.lv.reset();  // stands beside it
        cell.isTopTip = cell.isEventListener = false;
        auto& icon = place.add<PveEquipCell>(cell, 84.f);
        icon.placeAt({0, 0});
        icon.showStarPanel();
    } else {
        place.add<ItemIcon>(object, 84.f).placeAt({0, 0});
    }
    // front() is the icon just added only as long as the layout leaves panel_icon without
    // children.
    place.children().front()->setTouchable(false);

    auto& name = panel->get<Label>("lab_name");
    name.setText(DescriptionLT::GetName(object));
    if (category == objectCateID::EQUIPMENT)
        name.setColor(functionCommon::getQualityColor(object));
    auto& owned = panel->get<Label>("lab_own");
    // isCounted excludes fighters, so amount and level never compete for the label. Where neither
    // applies it keeps the layout's own text, and it hides only if that is empty.
    if (isCounted(category, isInCell)) {
        const auto count = playerMgr().GetGoodsCount(object);
        owned.setText(textOf("items_lab_own", {{"num", convertkDecimalStyle(count)}}));
    } else if (isFighter(category) && level > 0) {
        owned.setText(textOf("prison_lv", {{"lv", level}}));
    }
    owned.setVisible(!owned.text().empty());
    auto& text = panel->get<Label>("lab_value");
    text.setText(functionCommon::getSkillName(object, true, std::max(level, 1)));  // other texts have no place for values
    text.setVisible(!text.text().empty());

    Node& column = panel->get("column");
    if (category == objectCateID::EQUIPMENT)
        addEquipment(column, object);
    if (category == objectCateID::PVE_HERO_SKILL)
        addSkill(column, object, level);
    return panel;
}

NodePtr<> opponentPanel(const ArenaOpponent& opponent)
{
    NodePtr<> panel = loadLayout("arena_other_data");
    panel->get<Image>("img_head").setPicture(PlayerLT::GetIcon(opponent.icon));
    panel->get<Label>("lab_name").setText(opponent.playerName);
    auto& alliance = panel->get<Label>("lab_alliance");
    alliance.setText(textOf("worldmap_alliance", {{"alliance", opponent.allianceName}}));
    alliance.setVisible(!opponent.allianceName.empty());
    panel->get<Label>("lab_rank").setText(textOf("arena_cur_rank", {{"rank", convertkDecimalStyle(opponent.playerRank)}}));
    panel->get<Label>("lab_win").setText(textOf("arena_win_num", {{"rank", convertkDecimalStyle(opponent.victoryNum)}}));
    panel->get<Label>("lab_power").setText(convertkDecimalStyle(opponent.formationPower));
    // Without heroes both panels are hidden, though the five empty cells are still built below.
    panel->get("panel_power").setVisible(!opponent.heroData.empty());
    panel->get("panel_hero").setVisible(!opponent.heroData.empty());

    // From the rear to the front.
    auto heroes = opponent.heroData;
    // The id breaks ties, so heroes of one hate type stand in order of id.
    std::ranges::sort(heroes, {}, [](const ArenaOpponent::Hero& hero) {
        return std::tuple(HeroLT::GetPveHeroHateType(hero.heroID.ObjectID), hero.heroID.ObjectID);
    });
    // Five cells are made whatever the team: three heroes leave the last two empty, and a sixth
    // would not be shown.
    for (int i = 0; i < heroesInTeam; ++i) {
        auto& cell = panel->get("panel_hero").add<PveEquipCell>(72.f);
        cell.setTouchable(false);
        if (i >= int(heroes.size())) {
            cell.SetEmptyCell();
            continue;
        }
        const auto& hero = heroes[std::size_t(i)];
        cell.refreshData({.objectID = hero.heroID, .layer = hero.pveLayer, .lv = hero.pveLv, .pveStar = hero.pveStar});
        cell.showStarPanel();
    }
    return panel;
}

}

void showObjectTip(int objID, Vec2 point, int level, const std::string& name)
{
    GameTipController::show(point, objID, level, name);
}

void showObjectTip(const PveEquipCell& cell, int level)
{
    GameTipController::show(cell.worldBox().middle(), cell.cell(), level);
}

// Passes false for isInCell, so the amount owned appears only for trial categories; a name given
// here replaces the object's own.
void GameTipController::show(Vec2 point, int objectID, int level, const std::string& name)
{
    NodePtr<> panel = objectPanel({.objectID = {objectID, 0}}, level, false);
    if (!name.empty())
        panel->get<Label>("lab_name").setText(name);
    functionCommon::addWidgetToCurWindow(std::make_unique<GameTipController>(std::move(panel), point), SceneOrder::Order_ItemTip);
}

void GameTipController::show(Vec2 point, const PveEquipCell::Cell& cell, int level)
{
    functionCommon::addWidgetToCurWindow(std::make_unique<GameTipController>(objectPanel(cell, level, true), point), SceneOrder::Order_ItemTip);
}

void GameTipController::show(Vec2 point, const ArenaOpponent& opponent)
{
    functionCommon::addWidgetToCurWindow(std::make_unique<GameTipController>(opponentPanel(opponent), point), SceneOrder::Order_ItemTip);
}

GameTipController::GameTipController(NodePtr<> panel, Vec2 point) : panel_(addChild(std::move(panel)))
{
    // place() measures against width() and height(), so the size has to be set before it is
    // called.
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setSwallows(false);
    onTouch({.began = [this](const Touch&) {
        remove();
        return false;
    }});
    // Who touches the tip itself wants to read on; the next touch ends it, wherever it falls.
    panel_.onTouch({.began = [this](const Touch&) {
        // Once the panel is untouchable, the next touch on it goes to the handler above, which
        // removes the tip.
        panel_.setTouchable(false);
        return true;
    }});
    keep(gViewEvent.addBackSecondEventView([this] { remove(); }));
    place(point);
}

void GameTipController::place(Vec2 point)
{
    // The layout is settled before the column's height is read; the panel then gets that height
    // plus 44 for the padding.
    settle();
    panel_.setHeight(panel_.get("column").height() + 2 * padding);
    const Size size = panel_.size();
    // Heights grow upwards. On a screen 640 high, a panel of 200 and a finger at 500 need 756,
    // more than the 628 allowed, so the panel goes below at 500 - 56 - 200 = 244.
    const bool fitsAbove = point.y + fromFinger + size.height < height() - margin;
    // Centred on the finger, then kept 12 from both sides: on a width of 960, a panel of 300 with
    // the finger at 50 would start at -100 and is moved to 12. std::clamp needs its bounds in
    // order, so the panel may be at most the screen's width less 24.
    const float x = std::clamp(point.x - size.width / 2, margin, width() - size.width - margin);
    // If there is no room below either, the panel sits on the lower margin and may cover the
    // finger.
    const float y = fitsAbove ? point.y + fromFinger : std::max(point.y - fromFinger - size.height, margin);
    panel_.placeAt({x, y});
    panel_.setOpacity(0);
    panel_.run(fadeIn(100ms));
}

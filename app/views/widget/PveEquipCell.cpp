/*
 * Draws a square cell for a hero, a piece of equipment, a jewel or another object, with its level
 * or count, layer, stars and marks. refreshData stores the cell's data and resets the looks, and
 * the other methods read that stored data, so it has to come first. Marks, stars and the
 * experience bar are made when first needed; refreshData hides the marks and stars and removes the
 * bar, so they must be asked for again afterwards. The layout is drawn for a side of 100 and
 * scaled to the size wanted.
 */
#include "app/views/widget/PveEquipCell.h"

#include "app/component/macros.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/widget/ObjectTip.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

constexpr float designSide = 100;
constexpr float sideForWords = 60;  // a smaller cell only tells who it is
constexpr auto fillTime = 500ms;

const Placement inTheMiddle{.middleX = true, .middleY = true};
const Color dimmed = Color::hex(0x707070);

// The cut tells apart the two levels of jewels that share a colour.
std::string cutOf(int object)
{
    constexpr std::array<std::string_view, 6> cuts{"I", "II", "III", "IV", "V", "VI"};
    if (ItemLibClassify::GetCateIDOID(object) != objectCateID::GEM)
        return {};
    const auto level = static_cast<std::size_t>(EquipGemLT::GetGemLV(object).value_or(0));
    // Level 3 gives "III". A missing level counts as 0 and gives no text, as do levels above 6; a
    // negative one becomes huge in the cast and is refused as well.
    return level >= 1 && level <= cuts.size() ? std::string{cuts[level - 1]} : std::string{};
}

// Trial heroes and their equipment rise in layers: white, green, green +1, green +2, blue...
struct Layer {
    Colors quality;
    int step;
};
// Tested from the highest colour down, since a high layer passes the lower tests too. The distance
// from a colour's first layer is the step, so NEW_BLUE + 1 is blue with step 1. A value below
// NEW_WHITE is taken as a colour itself.
Layer toLayer(int layer)
{
    if (layer >= ObjectNewColor::NEW_PURPLE)
        return {Colors::PURPLE, layer - ObjectNewColor::NEW_PURPLE};
    if (layer >= ObjectNewColor::NEW_BLUE)
        return {Colors::BLUE, layer - ObjectNewColor::NEW_BLUE};
    if (layer >= ObjectNewColor::NEW_GREEN)
        return {Colors::GREEN, layer - ObjectNewColor::NEW_GREEN};
    return {layer >= ObjectNewColor::NEW_WHITE ? Colors::WHITE : static_cast<Colors>(layer), 0};
}

// What the plate at the foot of a cell tells: nothing, a level, a shortened count, or a count of
// pieces written in full.
enum class Panel { None, Level, Count, Pieces };
Panel panelOf(int objID)
{
    switch (ItemLibClassify::GetCateIDOID(objID)) {
    case objectCateID::HERO:
    case objectCateID::HBATTLE_MONSTER:
    case objectCateID::ARMY:
    case objectCateID::TRAP_ARMY:
    case objectCateID::EQUIPMENT: return Panel::Level;
    case objectCateID::PVE_EQUIPMENT:
    case objectCateID::PVE_HERO_SKILL: return Panel::None;
    case objectCateID::PVEHERO_PIECES:
    case objectCateID::HERO_PIECE: return Panel::Pieces;
    default: return Panel::Count;
    }
}

} // namespace

PveEquipCell::PveEquipCell(float side)
{
    setAnchor({0.5f, 0.5f});
    setSize({side, side});
    // Everything keeps its proportions, whatever the size.
    layout_ = &addChild(loadLayout("pve_hero_equip"));
    layout_->setPlacement({});
    layout_->setScale(side / designSide);
    bindNodes(*layout_, {{"icon", icon},
                         {"img_sub", img_sub},
                         {"lbl_layer", lbl_layer},
                         {"img_select", img_select},
                         {"img_lv_bk", img_lv_bk},
                         {"lab_lv", lab_lv},
                         {"img_error_state", img_error_state}});
    // A side of 50 scales the layout by 0.5, and a factor of 2 makes up for it. Larger cells let
    // their words grow along.
    if (side < designSide)
        keepWordsLarge(designSide / side);
}

// Whatever the cell's size, its words are read. The plate of the level grows down, away from the stars.
void PveEquipCell::keepWordsLarge(float factor)
{
    constexpr float topOfLevel = 23;
    // Both sizes are read before either changes. The plate may not grow wider than the cell, while
    // its height takes the whole factor.
    const Size level = img_lv_bk->size(), layer = img_sub->size();
    img_lv_bk->setSize({std::min(level.width * factor, designSide), level.height * factor});
    // The upper edge stays at 23 above the cell's foot: a plate 20 high with factor 2 becomes 40
    // high and gets a bottom of -17.
    img_lv_bk->setPlacement({.bottom = topOfLevel - level.height * factor, .middleX = true});
    lab_lv->setPlacement({.left = 3, .right = 3, .middleY = true});
    img_sub->setSize({layer.width * factor, layer.height * factor});
    for (Label* const word : {lab_lv, lbl_layer})
        word->setFontSize(word->textStyle().size * factor);
}

PveEquipCell::PveEquipCell(const Cell& cell, float side) : PveEquipCell(side)
{
    refreshData(cell);
}

// The mark is a reference to the caller's member, so the image made on the first call is found
// there on the next. Later calls only show it again; picture, side and place count the first time.
void PveEquipCell::showMark(Image*& mark, std::string_view picture, float side, const Placement& where)
{
    if (!mark) {
        mark = &layout_->add<Image>(picture);
        mark->setSize({side, side});
        mark->setPlacement(where);
    }
    mark->setVisible(true);
}

void PveEquipCell::refreshData(const Cell& cell)
{
    // Stored before anything else, because showLayer, showPanel and the tap handler read cell_
    // rather than the parameter.
    cell_ = cell;
    // A cell may be filled again, so what belonged to the former object goes. Marks that were
    // never asked for are still null.
    for (Node* const mark : {static_cast<Node*>(img_boss), static_cast<Node*>(img_yes), pnl_star, img_error_state})
        if (mark)
            mark->setVisible(false);
    if (exp_)
        std::exchange(exp_, nullptr)->remove();
    icon->setVisible(true);
    icon->setIconByOid(cell_.objectID.ObjectID);
    icon->setAmountOnTop(true);
    icon->setGrey(cell_.lock);
    // Also takes away the dimming that SetCellSelect may have left on the icon.
    icon->setTint(cell_.lock ? dimmed : Color{});
    if (cell_.lock)
        showMark(img_lock, "sign_lock_grey", 48, inTheMiddle);
    else if (img_lock)
        img_lock->setVisible(false);
    img_select->setVisible(cell_.tanhao);
    showLayer();
    showPanel();

    // Switched off first, so that a cell filled again with neither a callback nor a tip doesn't
    // keep reacting.
    setTouchable(false);
    const bool isTroop = ItemLibClassify::GetCateIDOID(cell_.objectID.ObjectID) == objectCateID::ARMY;
    if (cell_.isEventListener || cell_.isTopTip)
        functionCommon::addUIWidgetTouchEventListener(*this, [this, isTroop] {
            // The callback is copied before the call, so it may refill this cell without
            // destroying the function that is running. Troops skip it and get the tip, if one is
            // wanted. The tip's level is the skill's when that isn't 0, otherwise the cell's,
            // otherwise 0.
            if (const auto callback = cell_.callback; callback && !isTroop)
                callback(*this);
            else if (cell_.isTopTip)
                showObjectTip(*this, cell_.skillLv ? cell_.skillLv : static_cast<int>(cell_.lv.value_or(0)));
        });
}

void PveEquipCell::showLayer()
{
    const Layer layer = toLayer(cell_.layer);
    const Panel panel = panelOf(cell_.objectID.ObjectID);
    // Layer 0 means none is given, and the icon keeps the frame it has. Objects that show a count
    // keep theirs too.
    if (cell_.layer && (panel == Panel::None || panel == Panel::Level))
        icon->setFrameBGLayer(layer.quality);
    const std::string cut = cutOf(cell_.objectID.ObjectID);
    // A jewel's cut and a step share one sign, and the cut goes first. The "+0" written for step 0
    // isn't seen, as the sign is hidden then.
    img_sub->setVisible((layer.step > 0 || !cut.empty()) && width() >= sideForWords);
    lbl_layer->setText(cut.empty() ? fmt::format("+{}", layer.step) : cut);
}

void PveEquipCell::showPanel()
{
    const Panel panel = panelOf(cell_.objectID.ObjectID);
    setLvPanelVisible(panel != Panel::None && cell_.lv);
    if (!cell_.lv)
        return;
    // The same field holds a level for some objects and an amount for others; panelOf tells which.
    const std::int64_t count = *cell_.lv;
    if (panel == Panel::Level) {
        lab_lv->setText(textOf("prison_lv", {{"lv", count}}));
        return;
    }
    const auto written = [&](std::int64_t number) {
        return panel == Panel::Pieces ? std::to_string(number) : functionCommon::convertNumberToK(double(number));
    };
    // Reads as owned / needed: 3 of 10 gives "3 / 10" with the 3 in the colour for missing. Owning
    // exactly as many as needed counts as enough.
    if (cell_.ownCount)
        lab_lv->setText({{written(*cell_.ownCount), *cell_.ownCount < count ? macros::COLOR_MISSING : macros::COLOR_ENOUGH},
                         {" / " + written(count), lab_lv->color()}});
    else
        lab_lv->setText(written(count));
}

void PveEquipCell::setLvPanelVisible(bool visible)
{
    img_lv_bk->setVisible(visible);
}

void PveEquipCell::UpdateTanhaoState()
{
    const auto isOwned = [&](const Pair& need) { return playerMgr().GetGoodsCount(need.key) >= need.value; };
    const int equip = cell_.objectID.ObjectID;
    // The upper bound keeps the lookup below from asking for a layer beyond the last, as && stops
    // before it.
    const bool canRise = ItemLibClassify::GetCateIDOID(equip) == objectCateID::PVE_EQUIPMENT && cell_.layer && cell_.layer < WholeDefine::maxPveLayer;
    // At layer 3 the goods for layer 4 are looked up, and the player must own enough of each. An
    // empty list of needs counts as met.
    img_select->setVisible(cell_.tanhao && canRise && std::ranges::all_of(HeroLT::GetPveEquipmentLayerUpCond(equip, cell_.layer + 1), isOwned));
}

void PveEquipCell::showStarPanel()
{
    const int cate = ItemLibClassify::GetCateIDOID(cell_.objectID.ObjectID);
    // Other objects, and heroes in a fight between players, leave the panel as it is, which may
    // mean it was never made. Callers must therefore expect a null pnl_star.
    if (cell_.isPvp || (cate != objectCateID::HERO && cate != objectCateID::HBATTLE_MONSTER))
        return;
    if (!pnl_star)
        pnl_star = &layout_->addChild(loadLayout("pve_hero_stars"));
    pnl_star->setVisible(true);
    // A pveStar of 3 gives three full stars and two empty ones.
    for (int star = 1; star <= 5; ++star)
        pnl_star->get<Image>(fmt::format("img_star_{}", star)).setPicture(star <= cell_.pveStar ? "sign_star" : "sign_star_empty");
}

void PveEquipCell::closeStarPanel()
{
    if (pnl_star)
        pnl_star->setVisible(false);
}

// Needs no new data: the tick and the dimming lie over what is shown, and CancelCellSelect takes
// both away.
void PveEquipCell::SetCellSelect()
{
    showMark(img_yes, "sign_check_green", 56, inTheMiddle);
    icon->setTint(dimmed);
}

void PveEquipCell::CancelCellSelect()
{
    if (img_yes)
        img_yes->setVisible(false);
    icon->setTint({});
}

// Changes the looks alone; cell_ keeps its data until the next refreshData.
void PveEquipCell::SetEmptyCell()
{
    icon->setIconByOid(0);
    setLvPanelVisible(false);
}

// To be called after refreshData, which hides the crown.
void PveEquipCell::SetBOSSImg()
{
    showMark(img_boss, "sign_crown", 34, {.right = -4, .bottom = 20});
}

void PveEquipCell::setExpBarAndLable(std::int64_t gained, std::optional<std::int64_t> levelTotal, std::int64_t now,
                                     std::function<void(int, int)> limited)
{
    // A second gain replaces the first display instead of lying over it.
    if (exp_)
        exp_->remove();
    exp_ = &addChild(loadLayout("hero_exp_gain"));
    // The bar hangs on the cell itself and not on layout_, so it has to be scaled on its own.
    exp_->setScale(width() / designSide);
    auto& bar = exp_->get<ProgressBar>("progressbar");
    auto& label = exp_->get<Label>("lab_exp");
    label.setText(textOf("lab_add_exp", {{"EXP", gained}}));

    // The share of the level reached at the end: 30 of 120 gives 0.25. A missing or zero total
    // gives a full bar, which also avoids a division by zero.
    const auto part = levelTotal && *levelTotal > 0 ? std::clamp(float(now) / float(*levelTotal), 0.0f, 1.0f) : 1.0f;
    const auto fill = [&bar](float to) { return eachPart(fillTime, [&bar, to](float time) { bar.setPercent(100 * to * time); }); };
    const bool isHighest = cell_.lv == HeroLT::GetPveHeroMaxTopLevel();
    // Holding less than was just gained means that a level was passed. A gain of 50 with 20 left
    // fills the bar once and then up to 20. At the highest level there is no second filling.
    if (now >= gained) {
        bar.run(fill(part));
    } else {
        // The gain passed a level: once full, then what is left of it.
        playEffect(*this, "Shengji_mao");
        bar.run(isHighest ? fill(1) : sequence(fill(1), fill(part)));
    }

    const auto sayFull = [&](std::string_view text) {
        bar.setPictures("trough", "bar_blue");
        label.setText(textOf(text, {{"lv", textOf("hero_lv_max")}}));
        applyStyle(label, "word.missing");
    };
    if (isHighest)
        sayFull("suit_lv");
    const int castleLv = cityMgr().GetBuildCastleLv();
    const auto cap = HeroLT::GetPveHeroMaxLevelByBuildLv(castleLv);
    // The castle's level limits that of heroes. This applies when the hero is at the limit and the
    // bar is exactly full, and its text replaces the one for the highest level if both hold. The
    // callback gets the castle's level and the limit, and may be empty.
    if (cap && cell_.lv && *cap <= *cell_.lv && levelTotal == now) {
        sayFull("lab_des_exp");
        if (limited)
            limited(castleLv, *cap);
    }
}

void PveEquipCell::showSubEffect()
{
    // Shown even where showLayer hid it, so that the effect has something to play on.
    img_sub->setVisible(true);
    playEffect(*img_sub, "jinjie_chenggong_txxj");
    playEffect(*this, "shine");
}

void PveEquipCell::showStarEffect()
{
    // Fills the stars anew first, so the effect plays on the new one. Where no panel exists, even
    // the shine is left out.
    showStarPanel();
    if (!pnl_star)
        return;
    // With no stars there is no node of that name, and just the shine plays.
    if (Node* const star = pnl_star->find(fmt::format("img_star_{}", cell_.pveStar)))
        playEffect(*star, "jinjie_chenggong_txxj");
    playEffect(*this, "shine");
}

/*
 * Plays a full-screen celebration as a chain of delayed steps. start() builds the layout and waits
 * for the title, then showNextStep() leads, by way of showChange() or directly, to
 * showPropertyInfo(), which adds the value rows one by one and ends in
 * showNextAfterPropertyInfo(). Subclasses change the steps by overriding these hooks. The rows are
 * fetched once at the start and read later by index, so propertyList_ must not change while the
 * chain runs.
 */
#include "app/views/Toast/BaseUpgradeLayer.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/util/Keys.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/views/widget/NumJump.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <charconv>
#include <cmath>

using namespace std::chrono_literals;
using functionCommon::addFrameEndCallFunc;
using functionCommon::convertkDecimalStyle;

namespace {

// Moments in thirtieths of a second.
constexpr int titleStands = 10;
constexpr int arrowStands = 8;
// Counted from the moment the new cell appears, like the rows after showChange(). Six rows begin
// at 11 to 41 and fade in for 6 more, so the sign comes last; an eighth row would begin at 53 and
// still be fading at 55.
constexpr int signsRevealed = 55;
constexpr int firstRow = 11;
constexpr int betweenRows = 6;
constexpr std::size_t mostRows = 6;

std::string_view titleOf(UpgradeType step)
{
    switch (step) {
    case UpgradeType::Evolved: return "evolved_success";
    case UpgradeType::Transcended: return "transcended_success";
    default: return "upgraded_success";
    }
}

// Reads leading digits only: "12" gives 12, while a word or a number too large for int leaves 0.
int toNumber(const std::string& key)
{
    int number = 0;
    std::from_chars(key.data(), key.data() + key.size(), number);
    return number;
}

// Levels and counts that stay as they are, while other values are rounded down.
bool isPlain(const std::string& key)
{
    return key == "2" || key == "3" || key == "4";
}

std::string valueText(const BaseUpgradeLayer::Row& row, double value)
{
    if (row.isPercent)
        return functionCommon::convertPercent(value);
    // A plain key keeps its fraction; any other value is cut first, so 1234.9 is formatted as
    // 1234.
    return isPlain(row.key) ? functionCommon::numberText(value) : convertkDecimalStyle(std::int64_t(std::floor(value)));
}

}

BaseUpgradeLayer::BaseUpgradeLayer(const Param& param) : param_(param)
{
    setSize(screen().size());
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

// Calls virtual hooks, so it belongs in the subclass constructor: during the base constructor they
// would not reach the overrides.
void BaseUpgradeLayer::start()
{
    // Runs before bindNodes(), so an override of refreshProperList() must not use panel_more,
    // which is still null.
    propertyList_ = refreshProperList();
    Node& layout = addChild(loadLayout("jinjie_chenggong"));
    bindNodes(layout, {{"panel_change", panel_change}, {"panel_rows", panel_rows}, {"panel_more", panel_more}, {"lab_tip", lab_tip}});
    layout.get<Label>("lab_title").setText(textOf(titleOf(param_.layerType)));
    auto& level = layout.get<Label>("lab_level");
    level.setVisible(param_.showLv.has_value());
    level.setText(std::to_string(param_.showLv.value_or(0)));
    playEffect(layout.get("panel_banner"), "WIN_upgrade", "Win");

    Node& close_view = layout.get("close_view");
    close_view.onTap([this] { closeWindow(); });
    keep(gViewEvent.addBackSecondEventView([this] { backPressed(); }));
    functionCommon::tapOnReturn(*this, [this, &close_view] { return functionCommon::questionOf(*this, &close_view); });
    initLayer();
    addFrameEndCallFunc(this, titleStands, [this] { showNextStep(); });
}

void BaseUpgradeLayer::initLayer()
{
    functionCommon::playSoundDeffect(Sound::Victory);
}

// Leads on to showPropertyInfo() by itself, so a showNextStep() that calls this must not call that
// too, or the rows would appear twice.
void BaseUpgradeLayer::showChange(const PveEquipCell::Cell& before, const PveEquipCell::Cell& after)
{
    panel_change->setVisible(true);
    addCell("panel_before", before);
    // after is copied, because the caller's cell may be gone when the delay is over.
    addFrameEndCallFunc(this, arrowStands, [this, after] {
        PveEquipCell& now = addCell("panel_after", after);
        now.setScale(0.4f);
        // backOut overshoots the full size a little before it settles.
        now.run(eased(ease::backOut, scaleTo(300ms, 1)));
        playEffect(panel_change->get("panel_after"), "UI_Promote");
        revealLast(now);
        showPropertyInfo();
    });
}

PveEquipCell& BaseUpgradeLayer::addCell(std::string_view place, const PveEquipCell::Cell& cell)
{
    Node& holder = panel_change->get(place);
    auto& added = holder.add<PveEquipCell>(cell, holder.width());
    added.placeAt({0, 0});
    if (ItemLibClassify::GetCateIDOID(cell.objectID.ObjectID) == objectCateID::HERO)
        added.showStarPanel();
    return added;
}

// The sign that is new shows up after everything else.
void BaseUpgradeLayer::revealLast(PveEquipCell& now)
{
    // Applies only if the cell already shows img_sub; a hidden one stays hidden.
    if (param_.layerType == UpgradeType::Evolved && now.img_sub->isVisible()) {
        now.img_sub->setVisible(false);
        addFrameEndCallFunc(&now, signsRevealed, [&now] { now.showSubEffect(); });
    }
    if (param_.layerType == UpgradeType::Transcended) {
        // addCell() has just opened the star panel for a hero, so it is closed again until its
        // effect is due.
        now.closeStarPanel();
        addFrameEndCallFunc(&now, signsRevealed, [&now] { now.showStarEffect(); });
    }
}

// Three rows start at 11, 17 and 23, and the next step follows at 23 together with the last row.
// Without rows it follows at once. Rows beyond mostRows are dropped.
void BaseUpgradeLayer::showPropertyInfo()
{
    const int rows = int(std::min(propertyList_.size(), mostRows));
    for (int i = 0; i < rows; ++i)
        addFrameEndCallFunc(this, firstRow + i * betweenRows, [this, i] { addRow(propertyList_[std::size_t(i)]); });
    if (rows == 0)
        showNextAfterPropertyInfo();
    else
        addFrameEndCallFunc(this, firstRow + (rows - 1) * betweenRows, [this] { showNextAfterPropertyInfo(); });
}

void BaseUpgradeLayer::addRow(const Row& row)
{
    Node& line = panel_rows->addChild(loadLayout("jinjie_chenggong_row"));
    line.get<Label>("lab_name").setText(getLabDes(row));
    const bool hasValues = row.value1 && row.value2;
    line.get("panel_values").setVisible(hasValues);
    if (hasValues) {
        // An equal or lower value still shows both numbers, but without arrow, grown style or
        // counting.
        const bool grows = *row.value2 > *row.value1;
        line.get<Label>("lab_before").setText(valueText(row, *row.value1));
        line.get("img_arrow").setVisible(grows);
        auto& now = line.get<Label>("lab_now");
        now.setText(row.key == "random" && row.isPercent ? textOf("polish_mybe") : valueText(row, *row.value2));
        if (grows)
            applyStyle(now, "label.grown");
        // The counting label takes the place of lab_now, which is therefore hidden. It works in
        // whole numbers: 1200.7 to 1500.2 counts from 1200 to 1500. Percentages and plain keys
        // stay as still text.
        if (grows && !row.isPercent && !isPlain(row.key)) {
            constexpr auto grouped = CountingLabel::Digits::Grouped;
            auto& counting = line.get("panel_values").add<NumJumpUpgrade>(std::int64_t(*row.value1), grouped);
            applyStyle(counting, "label.grown");
            counting.refresh(std::int64_t(*row.value2));
            now.setVisible(false);
        }
    }
    line.setOpacity(0);
    line.run(fadeIn(200ms));
}

// A text of its own for the key wins, hero_property_define_ before property_name_. Only then is
// the key taken as the word "random" or as a number for DescriptionLT.
std::string BaseUpgradeLayer::getLabDes(const Row& row) const
{
    for (const char* family : {"hero_property_define_", "property_name_"})
        if (hasText(family + row.key))
            return textOf(family + row.key);
    return row.key == "random" ? textOf("polish_mybe") : DescriptionLT::GetName(toNumber(row.key));
}

// An override of showNextAfterPropertyInfo() has to call this itself if the tip is to appear.
void BaseUpgradeLayer::refreshTip()
{
    lab_tip->setVisible(true);
}

void BaseUpgradeLayer::closeWindow()
{
    // A second tap or back key during the closing ends here, so the event goes out once. The
    // dispatch after remove() uses no member of the layer.
    if (!isAlive())
        return;
    remove();
    gViewEvent.dispatchEvent(event_close_hero_up_back{});
}

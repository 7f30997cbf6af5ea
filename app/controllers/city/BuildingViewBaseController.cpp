/*
 * Fills the layout that the building screens share, one part per method, as the derived screens
 * call them. The text and the facts take turns: each method that shows one panel hides the other,
 * so the last call decides. Facts are always built anew, from emptying the node to fitting the
 * panel around the new rows. Conditions are split into small tiles and rows with a remedy, and the
 * number of rows then decides how much room the list asks of the building's place.
 */
#include "app/controllers/city/BuildingViewBaseController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/util/NumberTexts.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/city/BuildingFactRow.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/city/CostTiles.h"
#include "app/views/city/ResourceRewardLayer.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>

BuildingViewBaseController::BuildingViewBaseController()
{
    // The layout comes first, since bindNodes looks for the place in it. showBuilding() and
    // shareRoom() use place_ without a test.
    addChild(loadLayout("building_detail"));
    bindNodes(*this, {{"place", place_}});
}

void BuildingViewBaseController::showBuilding(int kind, int lv, int next)
{
    place_->show(kind, lv, next);
    // No next level is passed, so this also hides the label and picture of one. A screen that
    // wants both, or other words, calls showLevel() after showBuilding().
    showLevel(textOf("prison_lv", {{"lv", lv}}));
}

void BuildingViewBaseController::showLevel(const std::string& level, const std::string& next)
{
    get<Label>("lab_build_level").setText(level);
    get<Label>("lab_level_next").setText(next);
    get("lab_level_next").setVisible(!next.empty());
    get("img_next_level").setVisible(!next.empty());
}

// An empty text hides both panels, which leaves the room below the level free.
void BuildingViewBaseController::showDescription(const std::string& text)
{
    get("panel_facts").setVisible(false);
    get("panel_desc").setVisible(!text.empty());
    get<Label>("lab_desc").setText(text);
}

void BuildingViewBaseController::showFacts(const std::vector<BuildingFacts::Line>& lines)
{
    Node& facts = emptyFacts();
    for (const auto& line : lines) {
        Node& row = facts.addChild(loadLayout("building_change"));
        // The number is the count of children after adding, and explanations count too. If the
        // first of two lines has an explanation, the rows are called fact_1 and fact_3.
        row.setName("fact_" + std::to_string(facts.children().size()));
        // The dividing line belongs above a row, so the first has none.
        row.get("img_line").setVisible(facts.children().size() > 1);
        row.get<Label>("lab_name").setText(line.name);
        row.get<Label>("lab_now").setText(line.now);
        row.get<Label>("lab_next").setText(line.next);
        row.get("img_next").setVisible(!line.next.empty());
        row.get("btn_help").setVisible(line.isUpKeep);
        row.get("btn_help").onTap(tellOfUpKeep);
        if (!line.explanation.empty())
            facts.addChild(loadLayout("building_explanation")).get<Label>("lab_explanation").setText(line.explanation);
    }
    fitFacts();
}

void BuildingViewBaseController::showGains(const std::vector<BuildingFacts::Line>& lines, const std::vector<BuildingFacts::Unlock>& unlocks,
                                           const ShopRow* gift)
{
    constexpr std::size_t longNumbers = 14;
    // Counts the bytes of both values together: "120,000" and "135,000" make 14 and still pass as
    // short, while "1,200,000" and "1,350,000" make 18 and are long. One long line is enough to
    // keep three lines out of three columns.
    const bool areLong = std::ranges::any_of(lines, [](const auto& line) { return line.now.size() + line.next.size() > longNumbers; });
    const bool isThree = lines.size() == 3 && !areLong;
    const std::size_t columns = isThree ? 3 : 2;
    Node& facts = emptyFacts();
    Node* row = nullptr;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const auto& line = lines[i];
        // A new row begins at each multiple of columns. Five lines in two columns start rows at 0,
        // 2 and 4, and the last row holds one cell. As 0 is always such a multiple, row is set
        // before its first use.
        if (i % columns == 0)
            row = &facts.addChild(loadLayout("building_gains"));
        Node& cell = row->addChild(loadLayout("building_gain"));
        cell.setName("fact_" + std::to_string(i + 1));
        cell.get<Label>("lab_name").setText(line.name);
        cell.get<Label>("lab_now").setText(line.now);
        cell.get<Label>("lab_next").setText(line.next);
        // Equal values show only the present one. A line without a present value shows only the
        // next, without the picture between them.
        const bool changes = line.now != line.next;
        cell.get("lab_now").setVisible(!line.now.empty());
        cell.get("img_next").setVisible(changes && !line.now.empty());
        cell.get("lab_next").setVisible(changes);
        if (isThree) {
            cell.setHeight(94);
            cell.get<Label>("lab_name").setMaxLines(2);
        }
        // Smaller figures are for cells that share a row. One long line alone keeps the sizes of
        // its layout.
        if (isThree || (areLong && lines.size() > 1)) {
            cell.get<Label>("lab_now").setFontSize(19);
            cell.get<Label>("lab_next").setFontSize(28);
        }
    }
    // All unlocks share one row. It is null only when there are none, and then the loop below
    // doesn't run.
    Node* const opening = unlocks.empty() ? nullptr : &facts.addChild(loadLayout("building_gains"));
    for (const auto& unlock : unlocks) {
        Node& opened = opening->addChild(loadLayout("building_unlock"));
        if (unlocks.size() > 1)
            opened.get("lab_unlock").setPlacement({.grow = 1});
        opened.get<Label>("lab_unlock").setText(unlock.text);
        opened.get("img_unlock").setVisible(!unlock.picture.empty());
        if (!unlock.picture.empty())
            opened.get<Image>("img_unlock").setPicture(unlock.picture);
    }
    if (gift)
        facts.addChild(loadLayout("building_gift")).get<RewardLine>("gifts").show(gainsOf(gift->Result));
    fitFacts();
}

Node& BuildingViewBaseController::emptyFacts()
{
    Node& facts = get("facts");
    facts.removeChildren();
    return facts;
}

// Must come after the last row is added, because the panel takes its height from the content: 130
// of facts make a panel of 150, with the border above and below.
void BuildingViewBaseController::fitFacts()
{
    constexpr float border = 10;
    get("panel_facts").setHeight(get("facts").height() + 2 * border);
    get("panel_facts").setVisible(true);
    get("panel_desc").setVisible(false);
}

void BuildingViewBaseController::showRewards(const PairList& rewards)
{
    int place = 0;
    for (const Pair& reward : rewards) {
        // The layout has a fixed number of panels, gain_1 onwards. find() may come back with null,
        // and then the remaining rewards are left out.
        Node* const panel = find("gain_" + std::to_string(++place));
        if (!panel)
            break;
        panel->setVisible(true);
        panel->get<Image>("img_gain").setPicture(DescriptionLT::GetIcon(reward.key));
        panel->get<Label>("lab_gain").setText("+" + functionCommon::convertkDecimalStyle(reward.value));
        // The id is copied, since the reward is gone by the time of a tap. The panel's position is
        // read only at the tap, so the tip appears where the panel stands then.
        panel->onTap([panel, id = reward.key] { GameTipController::show(panel->worldBox().middle(), id); });
    }
}

// What is missing has a row with its remedy, the rest are small tiles. So nobody has to search among ticks.
void BuildingViewBaseController::showConditions(std::vector<Condition> conditions)
{
    // Only goods and prepositions can become tiles. A condition of another kind keeps its row even
    // when it is met.
    const auto isThere = [](const Condition& condition) {
        return (condition.kind == Condition::Kind::Preposition || condition.kind == Condition::Kind::Resource) && condition.isMet();
    };
    // Stable, so both groups keep the order they came in. With wood met, stone missing and food
    // met, the tiles are wood and food, and stone gets the row.
    const auto missing = std::stable_partition(conditions.begin(), conditions.end(), isThere);
    // The rows are copied out before erase destroys them in the first list.
    std::vector<Condition> rows{missing, conditions.end()};
    conditions.erase(missing, conditions.end());
    get<CostTiles>("costs").show(std::move(conditions), !rows.empty());
    auto& list = get<ResourceRewardLayer>("ScrollView");
    list.setVisible(!rows.empty());
    // A low screen gives up the frame, and with rows to show also the second line of the purpose,
    // in favour of the list. On a high one the frame goes only when there are more than four rows.
    const bool isLow = screen().size().height < 1050;
    constexpr std::size_t manyRows = 4;
    get("img_frame").setVisible(!isLow && rows.size() <= manyRows);
    get<Label>("lab_purpose").setMaxLines(isLow && !rows.empty() ? 1 : 2);
    // Has to stay ahead of the next call, which moves the rows away and with them their count.
    shareRoom(list, rows.size());
    list.setConditions(std::move(rows));
}

void BuildingViewBaseController::shareRoom(Node& list, std::size_t rows)
{
    constexpr float heightOfRow = 56, gap = 6;
    // There are gaps only between rows: three of them ask for 3 * 62 - 6 = 180. The last value is
    // one row with its gap, 62.
    place_->shareRoom(list, float(rows) * (heightOfRow + gap) - gap, heightOfRow + gap);
}

void BuildingViewBaseController::usePanels(std::string_view buttons, std::string_view list)
{
    // At most one of the three panels stays visible; a name that is none of them hides all three.
    for (const std::string_view panel : {"panel_bottom", "panel_bottom_detail", "panel_bottom_home"})
        get(panel).setVisible(panel == buttons);
    get("list_facts").setVisible(list == "list_facts");
}

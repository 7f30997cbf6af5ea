/*
 * Draws a strip of level buttons and, below it, a table that sets the rights of one's own level
 * beside those of the chosen one. A tap goes to choose, which stores the level and redraws head,
 * strip and table in that order. Subclasses supply the own level and the rights, and may fill the
 * head.
 */
#include "app/controllers/vip/LevelRightsController.h"

#include "app/config/Text.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

namespace {
constexpr int shownAtOnce = 8;
constexpr float pitch = 78;  // of the levels' buttons
}

// Nothing is drawn yet, as ownLevel and rightsOf are still pure virtual here. The subclass calls
// choose at the end of its own constructor.
LevelRightsController::LevelRightsController(std::string_view head, int levels) : levels_(levels)
{
    addChild(loadLayout("level_rights"));
    get("panel_head").addChild(loadLayout(head));
}

void LevelRightsController::choose(int level)
{
    // Callers may pass 0 or one past the top: with 10 levels, 0 becomes 1 and 11 becomes 10. There
    // must be at least one level, or clamp has no valid range.
    chosen_ = std::clamp(level, 1, levels_);
    refreshViewdata();
}

void LevelRightsController::refreshViewdata()
{
    showHead();
    showLevels();
    showRights();
}

// Levels that are still to come are dim.
void LevelRightsController::showLevels()
{
    auto& strip = get<ScrollView>("levels");
    Node& row = strip.content();
    // Buttons are made once, on the first draw; later draws find them by name and only restyle
    // them.
    const bool isFirst = row.children().empty();
    for (int level = 1; level <= levels_; ++level) {
        if (isFirst) {
            Node& made = row.addChild(loadLayout("level_tab"));
            made.setName("level_" + std::to_string(level));
            made.onTap([this, level] { choose(level); });
        }
        auto& button = get<Button>("level_" + std::to_string(level));
        applyStyle(button, level == chosen_ ? "button.level.chosen" : "button.level");
        button.setTitle(std::to_string(level));
        button.titleLabel().setOpacity(level == chosen_ || level <= ownLevel() ? 1.0f : 0.45f);
    }
    if (isFirst && levels_ > shownAtOnce) {
        // With 10 levels and 9 chosen, 9 - 4 = 5 is cut to 2, the last start that still fills the
        // strip. Only the first draw scrolls, so later taps leave the strip where it is.
        const int first = std::clamp(chosen_ - shownAtOnce / 2, 0, levels_ - shownAtOnce);
        const float middle = pitch * float(first) + strip.width() / 2;
        strip.showPoint({engine::isRightToLeft() ? row.width() - middle : middle, 0});
    }
}

void LevelRightsController::showRights()
{
    const int own = ownLevel();
    // At level 0, or when one's own level is chosen, there is nothing to compare and the own
    // column stays blank.
    const bool isCompared = own != chosen_ && own > 0;
    get<Label>("lab_own").setText(isCompared ? textOf("vip_level", {{"lv", own}}) : "");
    get<Label>("lab_chosen").setText(textOf("vip_level", {{"lv", chosen_}}));
    const std::vector<Right> now = own > 0 ? rightsOf(own) : std::vector<Right>{};
    Node& rows = get("rights");
    rows.removeChildren();
    std::vector<Right> shown = rightsOf(chosen_);
    for (const Right& right : now)  // those that a lower level doesn't have
        if (std::ranges::find(shown, right.id, &Right::id) == shown.end())
            shown.push_back({right.id, right.name, 0, "-"});
    for (const Right& right : shown) {
        const auto mine = std::ranges::find(now, right.id, &Right::id);
        // A right that one doesn't have yet counts as 0, so a positive value turns green.
        const double before = mine == now.end() ? 0 : mine->value;
        Node& row = rows.addChild(loadLayout("level_right"));
        row.get<Label>("lab_name").setText(right.name);
        row.get<Label>("lab_own").setText(!isCompared ? "" : mine == now.end() ? "-" : mine->text);
        auto& next = row.get<Label>("lab_chosen");
        next.setText(right.text);
        applyStyle(next, right.value > before && own != chosen_ ? "label.enough" : "label");
    }
}

/*
 * Arranges the steps of an event in lines: two tiles side by side, one wide tile, or a row with a
 * button. StepLines groups the steps and then makes and fills a node for each line, either on
 * demand for a ListView or all at once for a plain column. The first step of a line decides its
 * kind, and making and filling both go by it.
 */
#include "app/views/event/StepRow.h"

#include "app/util/NodeEffects.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <array>

namespace {

enum Line : std::uint8_t { Pair, Wide, WithButton };

// The button goes first: a gift that can be fetched gets its row even with six rewards. Otherwise
// four rewards still fit a tile and five take a whole line. A fetch that isn't possible yet counts
// as a tile.
Line lineOf(const EventStep& step)
{
    constexpr std::size_t mostInTile = 4;
    return step.fetch && step.canFetch ? WithButton : step.rewards.size() > mostInTile ? Wide : Pair;
}

class TilePair final : public Arrange {
public:
    TilePair()
    {
        setGap(8);
        for (StepRow*& tile : tiles_) {
            tile = &add<StepRow>("event_step_tile");
            tile->setPlacement({.grow = 1});
        }
        // Grows like a tile, so that a single step keeps to its half of the line.
        free_ = &add<Node>();
        free_->setPlacement({.grow = 1});
    }
    void setData(const std::vector<EventStep>& steps)
    {
        free_->setVisible(steps.size() < tiles_.size());
        for (std::size_t i = 0; i < tiles_.size(); ++i) {
            tiles_[i]->setVisible(i < steps.size());
            if (i >= steps.size())
                continue;
            tiles_[i]->setName("row_" + std::to_string(steps[i].id));
            tiles_[i]->setData(steps[i]);
        }
    }

private:
    std::array<StepRow*, 2> tiles_{};
    Node* free_ = nullptr;  // beside a last one
};

class StepLines final : public ListSource {
public:
    // Looks only at the last line, so the order of the steps is kept. Small, small, small, wide,
    // small becomes four lines: a pair, a single, the wide one and another single.
    void replace(const std::vector<EventStep>& steps)
    {
        lines_.clear();
        for (const EventStep& step : steps)
            if (lineOf(step) == Pair && !lines_.empty() && lines_.back().size() == 1 && lineOf(lines_.back().front()) == Pair)
                lines_.back().push_back(step);
            else
                lines_.push_back({step});
    }
    std::size_t count() const override { return lines_.size(); }
    NodePtr<> makeRow(std::size_t index) override
    {
        if (rowKind(index) == Pair)
            return std::make_unique<TilePair>();
        if (rowKind(index) == Wide)
            return std::make_unique<StepRow>("event_step_tile");
        auto row = std::make_unique<StepRow>();
        auto& button = row->get<Button>("btn_get");  // the page's green one is another
        functionCommon::setButtonLook(button, "button_slate_small");
        applyStyle(button, "button.beside");
        return row;
    }
    // The casts are unchecked: the row has to come from makeRow() for a line of the same kind.
    void fillRow(Node& row, std::size_t index, bool) override
    {
        if (rowKind(index) == Pair)
            static_cast<TilePair&>(row).setData(lines_[index]);
        else
            static_cast<StepRow&>(row).setData(lines_[index].front());
    }
    std::string rowName(std::size_t index) const override
    {
        return (rowKind(index) == Pair ? "tiles_" : "row_") + std::to_string(lines_[index].front().id);
    }
    // Safe to call front(), as replace() starts each line with a step.
    int rowKind(std::size_t index) const override { return lineOf(lines_[index].front()); }

private:
    std::vector<std::vector<EventStep>> lines_;
};

} // namespace

StepRow::StepRow(std::string_view layout) : Row(layout) {}

void StepRow::setData(const EventStep& step)
{
    get<Label>("lab_title").setText(step.title);
    get<RewardLine>("rewards").show(step.rewards);
    if (Node* const tick = find("img_done"))
        tick->setVisible(step.isDone);
    // Not all layouts have the button; a null from find() stays null through the cast.
    if (auto* const button = static_cast<Button*>(find("btn_get"))) {
        button->setVisible(step.fetch != nullptr);
        button->setEnabled(step.canFetch);
        button->onTap(step.fetch);
    }
}

void showStepTiles(ListView& list, const std::vector<EventStep>& steps)
{
    // Gives null for a list without a source or with one of another type, which then gets a new
    // one.
    if (auto* const same = dynamic_cast<StepLines*>(list.source())) {
        same->replace(steps);
        return list.refresh();
    }
    auto lines = std::make_unique<StepLines>();
    lines->replace(steps);
    list.setSource(std::move(lines));
}

// Appends to what the column holds. The source is needed only while the rows are built.
void addStepTiles(Node& column, const std::vector<EventStep>& steps)
{
    StepLines lines;
    lines.replace(steps);
    for (std::size_t line = 0; line < lines.count(); ++line) {
        Node& row = column.addChild(lines.makeRow(line));
        lines.fillRow(row, line, false);
    }
}

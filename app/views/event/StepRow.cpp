#include "app/views/event/StepRow.h"

#include "app/util/NodeEffects.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"

#include <array>

namespace {

bool waits(const EventStep& step)
{
    return step.fetch && step.canFetch;
}

class TilePair final : public Arrange {
public:
    TilePair()
    {
        setGap(8);
        for (StepRow*& tile : tiles_)
            tile = &add<StepRow>("event_step_tile");
    }
    void setData(const std::vector<EventStep>& steps)
    {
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
};

class StepLines final : public ListSource {
public:
    void replace(const std::vector<EventStep>& steps)
    {
        lines_.clear();
        for (const EventStep& step : steps)
            if (waits(step) || lines_.empty() || lines_.back().size() == 2 || waits(lines_.back().front()))
                lines_.push_back({step});
            else
                lines_.back().push_back(step);
    }
    std::size_t count() const override { return lines_.size(); }
    NodePtr<> makeRow(std::size_t index) override
    {
        if (!isRow(index))
            return std::make_unique<TilePair>();
        auto row = std::make_unique<StepRow>();
        auto& button = row->get<Button>("btn_get");  // the page's green one is another
        functionCommon::setButtonLook(button, "button_slate_small");
        applyStyle(button, "button.beside");
        return row;
    }
    void fillRow(Node& row, std::size_t index, bool) override
    {
        if (isRow(index))
            static_cast<StepRow&>(row).setData(lines_[index].front());
        else
            static_cast<TilePair&>(row).setData(lines_[index]);
    }
    std::string rowName(std::size_t index) const override { return (isRow(index) ? "row_" : "tiles_") + std::to_string(lines_[index].front().id); }
    int rowKind(std::size_t index) const override { return isRow(index) ? 1 : 0; }

private:
    bool isRow(std::size_t index) const { return waits(lines_[index].front()); }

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
    if (auto* const button = static_cast<Button*>(find("btn_get"))) {
        button->setVisible(step.fetch != nullptr);
        button->setEnabled(step.canFetch);
        button->onTap(step.fetch);
    }
}

void showStepTiles(ListView& list, const std::vector<EventStep>& steps)
{
    if (auto* const same = dynamic_cast<StepLines*>(list.source())) {
        same->replace(steps);
        return list.refresh();
    }
    auto lines = std::make_unique<StepLines>();
    lines->replace(steps);
    list.setSource(std::move(lines));
}

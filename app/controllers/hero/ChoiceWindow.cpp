/*
 * Shows a grid of heroes or pieces, three in a row, and runs the function of the one that is
 * tapped. The constructor pairs each choice with the window, and the list hands the pairs to its
 * cells, so a cell can close the window before it runs the choice.
 */
#include "app/controllers/hero/ChoiceWindow.h"

#include "app/controllers/equip/Jewels.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ListView.h"

#include <algorithm>

namespace {

constexpr std::size_t inRow = 3, rowsAtOnce = 4;

// The window closes first: the choice may open another screen.
struct OfferedChoice {
    ChoiceWindow::Choice choice;
    ChoiceWindow* window;
};

class ChoiceCell final : public Row {
public:
    ChoiceCell() : Row("hero_choice")
    {
        panel = &get<Button>("panel");
        panel->onTap([this] {
            // Copied to a local first: closing the window may take this cell and its offer_ along,
            // and the function must outlive both.
            const auto choose = offer_.choice.choose;
            offer_.window->closeWindow();
            choose();
        });
    }
    static std::string rowId(const OfferedChoice& offer) { return offer.choice.id; }
    void setData(const OfferedChoice& offer)
    {
        offer_ = offer;
        panel->setName(offer.choice.id);
        Node& place = get("place");
        // A cell can be given new data, so the picture of the former choice has to go first.
        place.removeChildren();
        auto& cell = place.add<PveEquipCell>(offer.choice.cell, place.width());
        cell.setPlacement({.middleX = true, .middleY = true});
        // Otherwise the picture could take the tap that is meant for the panel.
        cell.setTouchable(false);
        showJewels(cell, offer.choice.cell.objectID);  // of a piece
        get<Label>("lab_name").setText(offer.choice.name);
    }

private:
    OfferedChoice offer_{};
    Button* panel = nullptr;
};

} // namespace

ChoiceWindow::ChoiceWindow(const std::string& title, std::vector<Choice> choices) : WindowBase(title)
{
    constexpr float cell = 164, gap = 10;
    // Rounds up to whole rows: 7 choices give 3. More than 12 stay at 4 rows, a height of 4 * 174
    // - 10 = 686.
    const std::size_t rows = std::min(rowsAtOnce, (choices.size() + inRow - 1) / inRow);
    auto& list = addToWindow(std::make_unique<ListView>());
    list.setColumns(inRow);
    list.setGap({gap, gap});
    list.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    fitTo(float(rows) * (cell + gap) - gap);
    std::vector<OfferedChoice> offers;
    for (Choice& choice : choices)
        offers.push_back({std::move(choice), this});
    list.show<ChoiceCell>(std::move(offers));
}

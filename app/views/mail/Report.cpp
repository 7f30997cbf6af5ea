/*
 * Fills a column with sections made from layouts. Each call appends nodes at the end, so the order
 * of the calls is the order in the letter, and a second call adds to what stands there instead of
 * replacing it. The data passed in is written into the nodes at once; the class has no fields of
 * its own.
 */
#include "app/views/mail/Report.h"

#include "app/config/DescriptionLT.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardCells.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

// Runs at static initialisation, so layouts can create the kind by its name; the comma turns the
// call into a value that a constant can hold.
const bool isKnownToLayouts = (addKind<Report>("report"), true);

std::string nameOr(const std::string& given, int object)
{
    return given.empty() ? DescriptionLT::GetName(object) : given;
}

}

Report::Report() : Arrange(Kind::Column)
{
    setGap(8);
    setStretch(true);
}

void Report::heading(const std::string& title, const std::string& right)
{
    Node& heading = addChild(loadLayout("report_heading"));
    heading.get<Label>("lab_title").setText(title);
    heading.get<Label>("lab_right").setText(right);
    heading.get("lab_right").setVisible(!right.empty());
}

void Report::note(const std::string& text)
{
    Label& note = add<Label>(text);
    applyStyle(note, "label.secondary");
    note.setAlign(Align::Middle);
}

void Report::things(const std::vector<Thing>& things)
{
    constexpr std::size_t columns = 2;
    Arrange* row = nullptr;
    for (std::size_t i = 0; i < things.size(); ++i) {
        // Even indices open a row, so five things stand as 2, 2 and 1, and row is set at index 0
        // before its first use.
        if (i % columns == 0) {
            row = &add<Arrange>(Kind::Row);
            row->setGap(8);
        }
        const Thing& thing = things[i];
        Node& cell = row->addChild(loadLayout("report_good"));
        cell.get<ItemIcon>("icon").setIconByOid(thing.object);
        cell.get<Label>("lab_name").setText(nameOr(thing.name, thing.object));
        Label& amount = cell.get<Label>("lab_amount");
        amount.setText(thing.amount);
        if (thing.isLost)
            applyStyle(amount, "label.missing");
        if (thing.amount.empty())
            cell.get("lab_name").setPlacement({.left = 62, .right = 12, .middleY = true});
    }
}

void Report::lines(const std::vector<Line>& lines)
{
    for (const Line& line : lines) {
        Node& row = addChild(loadLayout("report_line"));
        ItemIcon& icon = row.get<ItemIcon>("icon");
        // A picture's name wins over the object's icon.
        if (line.picture.empty())
            icon.setIconByOid(line.object);
        else
            icon.setIconName(line.picture);
        icon.setTipName(line.name);
        row.get<Label>("lab_name").setText(nameOr(line.name, line.object));
        row.get<Label>("lab_middle").setText(line.middle);
        row.get<Label>("lab_value").setText(line.value);
    }
}

void Report::gifts(const std::vector<Gain>& gains)
{
    constexpr std::size_t columns = 4;
    constexpr float rowHeight = 166, edges = 24;
    Node& panel = addChild(loadLayout("report_gifts"));
    // Rounds up to whole rows: five gifts give (5 + 3) / 4 = 2 rows and a height of 24 + 2 * 166 =
    // 356.
    panel.setHeight(edges + rowHeight * float((gains.size() + columns - 1) / columns));
    panel.get<Arrange>("gifts").setColumns(int(std::min(gains.size(), columns)));
    for (const Gain& gain : gains)
        panel.get("gifts").add<PubGoodsItem>(gain.objectid, gain.count).setName("gift_" + std::to_string(gain.objectid));
}

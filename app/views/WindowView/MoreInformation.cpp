/*
 * Flattens sections of descriptions and tables into one list of lines, which a ListView shows
 * through a single kind of row. The constructor turns each section into heading, description, head
 * and table, in this order; addTable adds the rows with their stripes and the mark of the present
 * level. Each line carries its own columns, so tables of different shape can follow one another.
 */
#include "app/views/WindowView/MoreInformation.h"

#include "app/config/Text.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/ListView.h"

#include <algorithm>
#include <cctype>

namespace {

constexpr Color stripe = Color::hex(0x8A6A34, 40);
constexpr Color betweenColumns = Color::hex(0x8A6A34, 110);
constexpr Color present = Color::hex(0x1C6B43, 80);

using Columns = std::vector<MoreInformation::Column>;

// The columns decide how many cells are drawn: a missing cell is left blank, and a surplus one
// isn't shown.
struct Line {
    std::string style;
    std::vector<std::string> cells;
    Columns columns;
    Color ground{0, 0, 0, 0};
};

// setData throws away the old cells and builds new ones, so a row can be filled again with a line
// of another shape.
class MoreInfoLine final : public Row {
public:
    MoreInfoLine() : Row("more_info_line"), cells_(get("cells")) {}

    void setData(const Line& line)
    {
        ground_ = line.ground;
        cells_.removeChildren();
        for (std::size_t i = 0; i < line.columns.size(); ++i)
            addCell(line, i);
    }

protected:
    void draw(Canvas& canvas, const Paint& paint) override
    {
        // Both colours are multiplied by the paint handed in, so that the row fades together with
        // what surrounds it.
        Paint own = paint;
        own.color = paint.color * ground_;
        if (ground_.a != 0)
            drawFrame(canvas, pictures().frame("white"), {0, 0, width(), height()}, own);
        own.color = paint.color * betweenColumns;
        for (const auto& cell : cells_.children()) {
            // The rule stands in the gap before each cell but the first. From right to left that
            // gap is on the right: 3.5 plus the rule's 1.5 gives the same 5 as on the left.
            const float before = engine::isRightToLeft() ? cell->box().right() + 3.5f : cell->box().x - 5;
            if (cell != cells_.children().front())
                canvas.rectangle({cells_.box().x + before, 0, 1.5f, height()}, own);
        }
    }

private:
    static constexpr float lineWidth = 456;

    void addCell(const Line& line, std::size_t number)
    {
        const auto& column = line.columns[number];
        auto& cell = cells_.add<Arrange>(Arrange::Kind::Row);
        // Eight units of each share are left free: a third of the line is 152, and its cell 144
        // wide.
        cell.setWidth(lineWidth * column.scale - 8);
        cell.setSpread(column.align);
        cell.setGap(6);
        if (!column.img.empty())
            cell.add<Image>(column.img).setSize({24, 24});
        auto& label = cell.add<Label>(number < line.cells.size() ? line.cells[number] : "");
        applyStyle(label, line.style);
        label.setAlign(column.align);
        if (column.img.empty())
            label.setWidth(cell.width());  // wraps there
    }

    Node& cells_;
    Color ground_{0, 0, 0, 0};
};

std::string withSeparators(const std::string& cell)
{
    // Fewer than 18 digits surely fit into 64 bits, so stoll can't overflow. Anything with a sign,
    // a point or a letter stays as it is.
    const bool isNumber = !cell.empty() && cell.size() < 18 && std::ranges::all_of(cell, [](unsigned char letter) { return std::isdigit(letter); });
    return isNumber ? functionCommon::convertkDecimalStyle(std::int64_t{std::stoll(cell)}) : cell;
}

void addTable(std::vector<Line>& lines, const MoreInformation::Section& section, const std::optional<std::string>& presentLevel)
{
    if (section.tbData.empty()) {
        // A section with a description and neither head nor rows is complete as it is; otherwise
        // the reader is told that there is nothing to list.
        if (section.desc.empty() || !section.tbHead.empty())  // else it only explains something
            lines.push_back({"label.fact.row", {textOf("troop_lab_no_strongvs")}, {{.scale = 1}}});
        return;
    }
    // Without a head all columns are equally wide.
    std::size_t count = 1;
    // The longest row sets the number: with four cells each column gets a quarter.
    for (const auto& row : section.tbData)
        count = std::max(count, row.size());
    const Columns equal(count, {.scale = 1 / float(count)});
    bool isStriped = false;
    for (const auto& row : section.tbData) {
        isStriped = !isStriped;
        Line line{"label.fact.row", {}, section.tbHead.empty() ? equal : section.tbHead};
        // Pictures belong to the head; without this they would be repeated in every row.
        for (auto& column : line.columns)
            column.img.clear();
        std::ranges::transform(row, std::back_inserter(line.cells), withSeparators);
        // Compared as text, before separators are put in: level 1000 matches "1000", not its
        // formatted form. The mark replaces the stripe, but the alternation goes on.
        if (presentLevel && !row.empty() && row.front() == *presentLevel)
            line.ground = present;
        else if (isStriped)
            line.ground = stripe;
        lines.push_back(std::move(line));
    }
}

}

MoreInformation::MoreInformation(const std::string& title, const std::vector<Section>& info) : WindowBase(title, "Large")
{
    // The last section with a level decides for all tables on the page, also for those that bring
    // none. Negative means no level.
    std::optional<std::string> presentLevel;
    for (const Section& section : info)
        if (section.currLv >= 0)
            presentLevel = std::to_string(section.currLv);

    std::vector<Line> lines;
    for (const Section& section : info) {
        if (!section.subTitle.empty())
            lines.push_back({"label.fact.heading", {section.subTitle}, {{}}});
        if (!section.desc.empty())
            lines.push_back({"label.fact.row", {section.desc}, {{.align = Align::Start}}});
        if (!section.tbHead.empty()) {
            Line head{"label.fact.head", {}, section.tbHead};
            for (const Column& column : section.tbHead)
                head.cells.push_back(column.text);
            // Titles are centred whatever the column's alignment, which still holds for the rows
            // below.
            for (Column& column : head.columns)
                column.align = Align::Middle;
            lines.push_back(std::move(head));
        }
        addTable(lines, section, presentLevel);
    }
    addToWindow(loadLayout("more_information")).get<ListView>("list").show<MoreInfoLine>(std::move(lines));
}

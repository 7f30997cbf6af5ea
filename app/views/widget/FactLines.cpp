/*
 * Builds the rows, headings and buttons that present facts. CellTwoLab turns a table of texts into
 * striped lines, whose arrangement depends on cellType and on how many texts a line has.
 * StarTextWidget passes its texts to a ListView with a cell type of its own. LabelsView spreads
 * labels over a row by shares of its width, and BuildingFormView adds a LabelsTitleView and then
 * such rows.
 */
#include "app/views/widget/FactLines.h"

#include "app/config/Text.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr float lineWidth = 610;
constexpr float lineHeight = 40;
constexpr float lineGap = 3;
constexpr float lineEdge = 20;
constexpr float titleHeight = 40;

const Color brass = Color::hex(0xF7E3AE);

// Only a text that is a whole number throughout is restyled; 15%, 1.5 or a number beyond 64 bits
// comes back as it is.
std::string groupedNumber(const std::string& number)
{
    std::int64_t value = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    return error == std::errc{} && end == number.data() + number.size() ? functionCommon::convertkDecimalStyle(value) : number;
}

} // namespace

CellTwoLab::CellTwoLab(const Param& param) : Arrange(Kind::Column)
{
    setGap(lineGap);
    for (std::size_t i = 0; i < param.tbData.size() && param.cellType > 0; ++i)
        addLine(param.tbData[i], param, i % 2 == 0);
}

void CellTwoLab::addLine(const std::vector<std::string>& texts, const Param& param, bool isStriped)
{
    Node& line = add<Node>();
    line.setSize({lineWidth, lineHeight});
    if (isStriped)
        line.add<Image>("row").setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto put = [&](const std::string& text, const Placement& where, std::optional<Color> color = {}) -> Label& {
        Label& label = line.add<Label>(text, param.fontSize);
        label.setMaxLines(1);
        label.setShrinks(true);
        label.setPlacement(where);
        if (color)
            label.setColor(*color);
        return label;
    };
    // A line without texts keeps its height and its stripe, so the pattern goes on.
    if (texts.empty())
        return;
    if (param.cellType == 4) {
        // The name ends 311 from the right edge and the number starts 311 from the left, which
        // leaves 12 between them on a width of 610.
        put(texts[0] + " :", {.right = lineWidth / 2 + 6, .middleY = true}, param.color);
        put(texts.size() > 1 ? groupedNumber(texts[1]) : "", {.left = lineWidth / 2 + 6, .middleY = true}, brass);
        return;
    }
    // A line with fewer texts than cellType is laid out by what it has: two texts under cellType 3
    // become a pair.
    const std::size_t count = std::min(texts.size(), std::size_t(param.cellType));
    if (count == 1) {
        put(texts[0], {.left = lineEdge, .right = lineEdge, .middleY = true}, param.color).setAlign(Align::Middle);
        return;
    }
    // A long name gives way to what it has.
    float taken = put(texts[count - 1], {.right = lineEdge, .middleY = true}, brass).width() + 2 * lineEdge;
    // The middle text is centred 610 / 3, about 203, from the right edge. If it is 80 wide, the
    // name must end 203 + 40 + 20 = 263 from that edge. In a pair, a last text of 90 takes 90 + 40
    // = 130.
    if (count == 3) {
        const Label& second = put(texts[1], {.left = lineWidth / 6, .middleX = true, .middleY = true}, param.color);
        taken = lineWidth / 3 + second.width() / 2 + lineEdge;
    }
    put(texts[0], {.left = lineEdge, .right = taken, .middleY = true}, param.color);
}

StarTextWidgetCell::StarTextWidgetCell() : Row("star_text")
{
    bindNodes(*this, {{"lab_text", lab_text}});
}

// Delegating first binds lab_text, which setData() and the colour need.
StarTextWidgetCell::StarTextWidgetCell(const std::string& text, std::optional<Color> color) : StarTextWidgetCell()
{
    setData(text);
    if (color)
        lab_text->setColor(*color);
}

void StarTextWidgetCell::setData(const std::string& text)
{
    lab_text->setText(text);
}

StarTextWidget::StarTextWidget(Size viewSize, std::vector<std::string> textList)
{
    setSize(viewSize);
    list_view = &add<ListView>();
    list_view->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    refreshView(std::move(textList));
}

void StarTextWidget::refreshView(std::vector<std::string> textList)
{
    list_view->show<StarTextWidgetCell>(std::move(textList));
}

SubTitleWidget::SubTitleWidget(const std::string& title)
{
    setSize({lineWidth, titleHeight});
    lab_title = &add<Label>();
    applyStyle(*lab_title, "label.heading");
    lab_title->setPlacement({.top = 0, .middleX = true});
    add<Image>("rule").setPlacement({.bottom = 0, .middleX = true});
    setTitleText(title);
}

void SubTitleWidget::setTitleText(const std::string& text)
{
    lab_title->setText(text);
}

BtnMoreInfoWidget::BtnMoreInfoWidget(std::function<void()> callback, Size size)
{
    setSize(size);
    btn_moreinfo = &add<Button>();
    applyStyle(*btn_moreinfo, "button.slate");
    btn_moreinfo->setTitle(textOf("btn_title_moreinfo"));
    btn_moreinfo->setSize({260, 64});
    btn_moreinfo->setPlacement({.middleX = true, .middleY = true});
    // An empty callback is allowed; the tap then does nothing.
    btn_moreinfo->onTap([callback = std::move(callback)] {
        if (callback)
            callback();
    });
}

LabelsView::LabelsView(const Param& param)
{
    // The row is at least 40 high, and more if the size asks for it or a label needs it: a wrapped
    // label of 52 makes it 52.
    float height = std::max(param.size.height, lineHeight);
    for (const Entry& entry : param.list) {
        Label& label = add<Label>(entry.text, entry.fontSize);
        label.setAlign(Align::Middle);
        // The width is set before the height is read, as wrapping depends on it.
        label.setWidth(entry.width);
        if (entry.color)
            label.setColor(*entry.color);
        height = std::max(height, label.height());
        lab_view.push_back(&label);
    }
    // Without entries the row gets neither size nor ground from here.
    if (param.list.empty())
        return;
    setSize({param.size.width, height});
    // A scale of 0.25 on a width of 600 puts the label at 150.
    for (std::size_t i = 0; i < lab_view.size(); ++i)
        lab_view[i]->setPlacement({.atX = param.size.width * param.list[i].scale, .middleY = true});
    const auto ground = [&](std::string_view picture) {
        // The order -1 puts the picture behind the labels, although they were added first.
        addChild(std::make_unique<Image>(picture), -1).setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    };
    if (param.bkVisible)
        ground(param.customBkImg);
    if (param.selected)
        ground("tab_open");
}

LabelsTitleView::LabelsTitleView(const std::string& title)
    : LabelsView({.list = {{.text = title, .color = brass, .scale = 0.5f}}, .size = {600, titleHeight}, .bkVisible = true, .customBkImg = "row_dark"})
{}

void BuildingFormView::initWidget()
{
    // A second call would add the title and the rows once more.
    add<LabelsTitleView>(title_);
    for (const LabelsView::Param& row : list_)
        add<LabelsView>(row);
}

#include "app/views/WindowView/WindowWithALabel.h"

#include "engine/layout/Layout.h"

namespace {
constexpr float leastHeight = 180;
}

WindowWithALabel::WindowWithALabel(const std::string& title, const std::string& text, std::string_view wType,
                                   const std::string& coordinate)
    : WindowBase(title, wType)
{
    Node& layout = addToWindow(loadLayout("window_text"));
    bindNodes(layout, {{"lab_tip", lab_tip}, {"lab_coordinate", lab_coordinate}, {"lab_small_tip", lab_small_tip},
                       {"panel_buttons", panel_buttons}});
    lab_coordinate->setText(coordinate);
    lab_coordinate->setVisible(!coordinate.empty());
    setLabelText(text);
}

void WindowWithALabel::setLabelText(const std::string& text)
{
    lab_tip->setText(text);
    fitToText();
}

void WindowWithALabel::fitToText()
{
    settle();
    const Node& texts = *lab_tip->parent();
    const float buttons = panel_buttons->isVisible() ? panel_buttons->height() : 0;
    fitTo(std::max(leastHeight, texts.height() + buttons + 48));
}

Node& WindowWithALabel::buttonRow()
{
    panel_buttons->setVisible(true);
    return *panel_buttons;
}

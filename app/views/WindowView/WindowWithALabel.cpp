/*
 * Shows a text in a scrolling area and makes the window as high as the text needs. Each change of
 * text, small tip or buttons goes through fitToText(), which measures the content and passes the
 * height on to fitTo(). The speaker is chosen when the window enters, from the page on top at that
 * moment.
 */
#include "app/views/WindowView/WindowWithALabel.h"

#include "app/controllers/base/UINavigationController.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {
constexpr float leastHeight = 130;
constexpr float gap = 20;
constexpr float border = 8;
}

WindowWithALabel::WindowWithALabel(const std::string& title, const std::string& text, const std::string& coordinate) : WindowBase(title)
{
    Node& layout = addToWindow(loadLayout("window_text"));
    bindNodes(layout, {{"scroll_text", scroll_text}, {"lab_tip", lab_tip}, {"lab_coordinate", lab_coordinate}, {"lab_small_tip", lab_small_tip}});
    lab_coordinate->setText(coordinate);
    lab_coordinate->setVisible(!coordinate.empty());
    setLabelText(text);
}

void WindowWithALabel::onEnter()
{
    const auto* const page = gNavigationController && gNavigationController->isAttached() ? gNavigationController->topViewController() : nullptr;
    setSpeaker(page ? std::string_view{page->speaker} : WhoSpeaks::steward);
    WindowBase::onEnter();
}

void WindowWithALabel::setLabelText(const std::string& text)
{
    lab_tip->setText(text);
    fitToText();
}

void WindowWithALabel::addSmallTip(const std::string& text)
{
    lab_small_tip->setText(text);
    lab_small_tip->setVisible(!text.empty());
    fitToText();
}

Node& WindowWithALabel::addButtons(std::string_view layout)
{
    buttons_ = &addToWindow(loadLayout(layout));
    fitToText();
    return *buttons_;
}

void WindowWithALabel::fitToText()
{
    // The layout must be settled first, or the height would be that of the old text.
    settle();
    const float buttons = buttons_ ? buttons_->height() + gap : 0;
    const float needed = scroll_text->content().height() + border;
    // Short texts are padded to 130. If 90 is needed, 40 is free: 16 of it goes above the text,
    // after the border of 8, so the top is 24. With no buttons the window is fitted to 130.
    const float free = std::max(0.0f, leastHeight - needed);
    scroll_text->setPlacement({.left = 0, .right = 0, .top = border + 0.4f * free, .bottom = buttons});  // a little above the middle
    fitTo(needed + free + buttons);
}

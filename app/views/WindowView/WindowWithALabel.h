#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ScrollView.h"

// A title and a text, and a second, larger line for coordinates where there is one. It is as high as they need; a text
// that is longer than the screen scrolls. Whoever belongs to the page below it speaks.
class WindowWithALabel : public WindowBase {
public:
    WindowWithALabel(const std::string& title, const std::string& text, const std::string& coordinate = {});

    void setLabelText(const std::string& text);
    void addSmallTip(const std::string& text);  // a warning below

    Label* lab_tip = nullptr;

protected:
    void onEnter() override;
    Node& addButtons(std::string_view layout);

private:
    void fitToText();

    ScrollView* scroll_text = nullptr;
    Label* lab_coordinate = nullptr;
    Label* lab_small_tip = nullptr;
    Node* buttons_ = nullptr;
};

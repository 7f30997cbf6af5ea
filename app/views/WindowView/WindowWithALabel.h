#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <optional>

// A title and a text, with a second, larger line for coordinates where there is one.
class WindowWithALabel : public WindowBase {
public:
    WindowWithALabel(const std::string& title, const std::string& text, std::string_view wType = "Small",
                     const std::string& coordinate = {});

    void setLabelText(const std::string& text);
    Label* lab_tip = nullptr;

protected:
    Node& buttonRow();  // made on first use, at the lower edge
    void fitToText();

private:
    Label* lab_coordinate = nullptr;
    Label* lab_small_tip = nullptr;
    Node* panel_buttons = nullptr;
    friend class SimpleWindow;
};

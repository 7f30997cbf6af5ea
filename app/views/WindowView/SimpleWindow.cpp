#include "app/views/WindowView/SimpleWindow.h"

#include "app/config/Text.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"

SimpleWindow::SimpleWindow(Param param)
    : WindowWithALabel(param.title, param.content, param.wType, param.coordinate)
{
    Node& buttons = buttonRow().addChild(loadLayout("window_two_buttons"));
    bindNodes(buttons, {{"btn_left", btn_left}, {"btn_right", btn_right}});
    btn_left->setTitle(param.lBtnTitle.empty() ? textOf("btn_title_sure") : param.lBtnTitle);
    btn_right->setTitle(param.rBtnTitle.empty() ? textOf("btn_title_cancel") : param.rBtnTitle);

    const auto answer = [this](Button& button, std::function<void()> callback) {
        functionCommon::registerButtonEvent(button, [this, callback = std::move(callback)] {
            if (callback)
                callback();
            closeWindow();
        });
    };
    answer(*btn_left, std::move(param.lBtnCallback));
    answer(*btn_right, std::move(param.rBtnCallback));
    fitToText();
}

void SimpleWindow::addSmallTip(const std::string& text)
{
    lab_small_tip->setText(text);
    lab_small_tip->setVisible(!text.empty());
    fitToText();
}

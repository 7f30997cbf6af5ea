/*
 * Fills a window with an object's picture, name and description, and fits the window to the
 * result. Without a title the object's name takes its place, and the separate name label is hidden
 * so that it isn't read twice.
 */
#include "app/views/WindowView/SimpleObjInfoWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "engine/layout/Layout.h"

SimpleObjInfoWindow::SimpleObjInfoWindow(const ObjectInfoSimpleView::Param& param, const std::string& title)
    : WindowBase(title.empty() ? DescriptionLT::GetName(param.oid) : title)
{
    setThing(param.oid);
    Node& layout = addToWindow(loadLayout("object_window"));
    layout.get<Label>("lab_object_name").setText(DescriptionLT::GetName(param.oid));
    layout.get("lab_object_name").setVisible(!title.empty());  // else it is the title
    layout.get<Label>("lab_desc").setText(DescriptionLT::GetDes(param.oid));
    layout.get("panel_button").setVisible(param.isShowBtn);
    auto& button = layout.get<Button>("btn_down");
    button.setTitle(param.btnTitle.empty() ? textOf("btn_unequip") : param.btnTitle);
    if (param.callback)
        button.onTap(param.callback);
    // Height is taken last, after all texts and the visibility of the button panel are set.
    settle();
    fitTo(layout.height());
}

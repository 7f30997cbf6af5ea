#include "app/views/WindowView/SimpleObjInfoWindow.h"

#include "app/config/DescriptionLT.h"

SimpleObjInfoWindow::SimpleObjInfoWindow(const ObjectInfoSimpleView::Param& param, const std::string& title)
    : WindowBase(title.empty() ? DescriptionLT::GetName(param.oid) : title)
{
    fitTo(addToWindowTop(std::make_unique<ObjectInfoSimpleView>(param)).height());
}

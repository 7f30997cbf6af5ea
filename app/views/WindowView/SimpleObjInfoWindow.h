#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/ObjectInfoSimpleView.h"

// An object's picture, name and description, and a button where something can be done with it.
class SimpleObjInfoWindow final : public WindowBase {
public:
    explicit SimpleObjInfoWindow(const ObjectInfoSimpleView::Param& param, const std::string& title = {});
};

#include "app/controllers/base/SimpleControllerBase.h"

#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

SimpleControllerBase::SimpleControllerBase()
{
    img_top_banner = &addChild(loadLayout("common_bk")).get("img_top_banner");
}

void SimpleControllerBase::setHorizon(std::string_view picture)
{
    horizon_.setPicture(picture);
    invalidateLayout();
}

void SimpleControllerBase::settled()
{
    horizon_.fill();
}

CommonController::CommonController(std::string_view img)
{
    Node& header = addChild(loadLayout("exchange_shop_main"));
    header.get("lab_countdown").setVisible(false);
    header.get<Image>("img_icon").setPicture(img);
}

void CommonController::setDescription(const std::string& text)
{
    get<Label>("lab_desc").setText(text);
}

#include "app/controllers/base/SimpleControllerBase.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <utility>

SimpleControllerBase::SimpleControllerBase()
{
    img_top_banner = &addChild(loadLayout("common_bk")).get("img_top_banner");
}

void SimpleControllerBase::setHorizon(std::string_view picture)
{
    get<Image>("img_horizon").setPicture(picture);
}

void WritingPage::popConfirmExitWin(std::function<void()> goOn)
{
    const NodeRef<WritingPage> page{*this};
    isConfirmExit = false;  // who goes back from the question, too, has been warned
    const auto leave = [page, goOn = std::move(goOn)] {
        if (page)
            goOn();
    };
    const auto stay = [page] {
        if (page)
            page->isConfirmExit = true;
    };
    screens().showTip({.title = textOf("tip_default_title"), .content = textOf("written_lost"), .callback = leave, .asks = true, .refused = stay});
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

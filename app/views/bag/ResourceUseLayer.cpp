#include "app/views/bag/ResourceUseLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const ListedScreens windows{[](ScreenList& list) {
    list.add<ResourceUseLayer>("ResourceUseLayer", [] { return std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{.id = 46000}); });
}};

} // namespace

ResourceUseLayer::ResourceUseLayer(Param param)
    : WindowBase(textOf(param.isUse ? "items_lab_use" : "items_lab_buy")), param_(std::move(param)), slideMax(std::max<std::int64_t>(1, param_.maxNum))
{
    addToWindow(loadLayout("resource_use_cell"));
    bindNodes(*this, {{"slider", slider}, {"lab_num", lab_num}});
    get<Label>("lab_desc").setText(param_.name.empty() ? DescriptionLT::GetName(param_.id) : param_.name);
    get<Button>("btn_use").setTitle(textOf(param_.isUse ? "items_lab_use" : "items_lab_buy"));
    slider->setRange(0, double(slideMax));
    keep(slider->changed().connect([this](double value) {
        slideNum = std::int64_t(value);
        initData();
    }));
    const auto step = [this](int by) {
        slideNum = std::clamp<std::int64_t>(slideNum + by, 0, slideMax);
        initData();
    };
    get<Button>("btn_down").onTap([step] { step(-1); });
    get<Button>("btn_up").onTap([step] { step(1); });
    get<Button>("btn_use").onTap([this] { btnUseCallBack(); });
    initData();
}

void ResourceUseLayer::initData()
{
    lab_num->setText(std::to_string(slideNum) + "/" + std::to_string(slideMax));
    slider->setValue(double(slideNum));
}

void ResourceUseLayer::btnUseCallBack()
{
    if (slideNum > 0 && param_.callback)
        param_.callback(slideNum);
    closeWindow();
}

/*
 * Lets the player choose a count on a slider and hands it to the caller's callback. Each change of
 * the slider redraws the count and the total price through initData. Meanwhile refreshMost lowers
 * or raises the limit as goods, gold or the need change, and closes the window when nothing is
 * left to choose.
 */
#include "app/views/bag/ResourceUseLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Taps.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <chrono>

namespace {

const ListedScreens resourceUse{[](ScreenList& list) {
    list.add<ResourceUseLayer>("ResourceUseLayer", [] { return std::make_unique<ResourceUseLayer>(ResourceUseLayer::Param{.id = 46000}); });
}};

std::string verbOf(const ResourceUseLayer::Param& param)
{
    return !param.title.empty() ? param.title : textOf(param.isUse ? "items_lab_use" : "items_lab_buy");
}

} // namespace

// verbOf reads param before it is moved, as the base class is initialised first.
ResourceUseLayer::ResourceUseLayer(Param param) : WindowBase(verbOf(param)), param_(std::move(param))
{
    if (param_.id != 0)
        setThing(param_.id);
    addToWindow(loadLayout("resource_use_cell"));
    bindNodes(*this, {{"count", count}, {"lab_num", lab_num}});
    get<Label>("lab_desc").setText(param_.name.empty() ? DescriptionLT::GetName(param_.id) : param_.name);
    get<Button>("btn_use").setTitle(verbOf(param_));
    // At least 1, so that the count of 1 set next fits the range.
    count->setMost(std::max<std::int64_t>(1, param_.maxNum));
    count->setCount(1);
    keep(count->changed().connect([this](std::int64_t) { initData(); }));
    get<Button>("btn_use").onTap([this] { btnUseCallBack(); });
    // What is used up is the item itself or the currency. A purchase without a currency has
    // nothing to listen to.
    if (const int spent = param_.isUse ? param_.id : param_.currency)
        keep(playerMgr().addObjectIDEventListener(spent, 0, [this] { refreshMost(); }));
    // The need can sink by time alone, without any change in the goods, so it is asked each
    // second.
    if (param_.needed)
        keep(scheduler().every(std::chrono::seconds{1}, [this] { refreshMost(); }));
    initData();
}

// The goods may go, or the gold for them, while somebody still chooses.
void ResourceUseLayer::refreshMost()
{
    // A price of 0 is divided as 1, which avoids a division by zero.
    const std::int64_t left =
        param_.isUse ? itemMgr().wholeCount(param_.id) : playerMgr().GetGoodsCount(param_.currency) / std::max<std::int64_t>(1, param_.price);
    // With maxNum 10, 950 gold at 200 each and a need of 3, the smallest of 10, 4 and 3 leaves 3.
    const std::int64_t most = std::min({param_.maxNum, left, param_.needed ? param_.needed() : param_.maxNum});
    if (most < 1)
        return closeWindow();
    if (most == count->most())
        return;  // a finger may lie on the slider
    count->setMost(most);
    // The limit is part of the label, so it is redrawn even if the count stayed the same.
    initData();
}

void ResourceUseLayer::initData()
{
    lab_num->setText(std::to_string(count->count()) + "/" + std::to_string(count->most()));
    functionCommon::setPrice(get("btn_use"), param_.currency, count->count() * param_.price);
}

void ResourceUseLayer::btnUseCallBack()
{
    // The callback runs before the window closes, while param_ surely still exists.
    if (count->count() > 0 && param_.callback)
        param_.callback(count->count());
    closeWindow();
}

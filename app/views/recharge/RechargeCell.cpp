/*
 * Shows one recharge product as a goods window. paramOf turns the product into the window's
 * parameters, the constructor listens to the recharge manager, and closeWindow hands on to the
 * to-do manager. The callbacks hold the product's id, not the product, and look it up anew for the
 * remaining time, the purchase and each manager event. When an event finds the id no longer known,
 * the window removes itself.
 */
#include "app/views/recharge/RechargeCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/views/recharge/FirstPayCell.h"
#include "app/views/task/ToDoMgr.h"

namespace {

const MakerOf<RechargeOffer> offer{[](const RechargeOffer& offered) -> NodePtr<> {
    // A null lookup makes a null node, so a product the manager doesn't know opens no window.
    const RechargeProduct* const product = rechargeMgr().GetRechargeInfo(offered.product);
    return product ? std::make_unique<RechargeCell>(*product) : nullptr;
}};
const ListedScreens rechargeScreen{[](ScreenList& list) {
    list.add<RechargeCell>("RechargeCell", [] {
        RechargeProduct some;
        some.toAmount = 1000;
        some.scales = 100;
        some.priceStr = "$4.99";
        some.other = {{46200, 5}, {97010, 2}};
        some.activityID = 201;
        some.maxCount = 1;
        return std::make_unique<RechargeCell>(rechargeMgr().GetRechargeList().empty() ? some : rechargeMgr().GetRechargeList().front(), true);
    });
}};

std::string aboutOf(const RechargeProduct& product)
{
    std::string about = DescriptionLT::GetDes(product.activityID);
    // A limited product with count 0 and maxCount 1 adds a line whose number reads "0 / 1".
    if (product.isLimited())
        about += "\n" + textOf("first_pay_xiangou", {{"num", std::to_string(product.count) + " / " + std::to_string(product.maxCount)}});
    if (const std::string note = playMoney(); !note.empty())
        about += "\n" + note;
    return about;
}

GoodsWindow::Param paramOf(const RechargeProduct& product)
{
    // Gold comes first, then the other goods in their own order. The sample above becomes 1000
    // gold, 5 of 46200 and 2 of 97010.
    std::vector<Gain> goods{{objectCateID::GOLD, product.toAmount}};
    goods.insert(goods.end(), product.other.begin(), product.other.end());
    GoodsWindow::Param param{
        .title = nameOf(product),
        .picture = "purse",
        .about = aboutOf(product),
        .sections = {{.goods = goods}},
        .act = product.priceStr,
        .tap = [id = product.id](int) {
                                 // As it is sold now: it may have been bought meanwhile.
            if (const RechargeProduct* const current = rechargeMgr().GetRechargeInfo(id))
                rechargeMgr().Recharge(*current);
        }};
    // A fixed product gets no time function, and GoodsWindow then hides its time panel.
    if (!product.fixed)
        param.time = [id = product.id] { return functionCommon::getTimeStringBySeconds(rechargeMgr().GetActivityTime(id)); };
    return param;
}

}

RechargeCell::RechargeCell(const RechargeProduct& product, bool isGreeting) : GoodsWindow(paramOf(product)), isGreeting_(isGreeting)
{
    keep(rechargeMgr().addModuleEventListener([this, id = product.id] {
        if (rechargeMgr().GetRechargeInfo(id))
            return;
        remove();
        toDoMgr().tipTag = true;
    }));
}

void RechargeCell::closeWindow()
{
    GoodsWindow::closeWindow();
    toDoMgr().tipTag = true;
    if (isGreeting_)
        toDoMgr().goOnAfterGreeting();
}

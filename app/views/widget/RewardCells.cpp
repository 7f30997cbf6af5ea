/*
 * Fills two layouts that tell of a reward: an icon with its name, count and level, and a row for
 * what a new level brings. Either constructor loads its layout, takes over its size and pins it to
 * the four edges, so that node and content stay equally large. The first cell is filled while it
 * is made; the second shows its data once setData() is called, and can be given other data later.
 */
#include "app/views/widget/RewardCells.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/widget/ObjectTip.h"
#include "engine/layout/Layout.h"

PubGoodsItem::PubGoodsItem(int goodID, std::int64_t count, int level, std::function<void()> callback)
{
    setAnchor({0.5f, 0.5f});
    Node& layout = addChild(loadLayout("pub_goods_item"));
    setSize(layout.size());
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"icon", icon}});
    icon->setIconByOid(goodID);
    icon->setTouchEventCallback(std::move(callback));
    layout.get<Label>("lab_name").setText(DescriptionLT::GetName(goodID));

    layout.get("img_num_frame").setVisible(count != 1);
    layout.get<Label>("lab_number").setText(functionCommon::convertkDecimalStyle(count));
    icon->setAmountOnTop(count != 1);
    auto& levelText = layout.get<Label>("lab_level");
    levelText.setVisible(level != 0);
    levelText.setText(textOf("hero_lv_short", {{"lv", level}}));
}

MainCityUpCell::MainCityUpCell()
{
    Node& layout = addChild(loadLayout("main_city_up_cell"));
    setSize(layout.size());
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"icon", icon}, {"lab_des", lab_des}, {"lab_num", lab_num}});
    // The listener reads data_ when the tap comes, so this one registration also serves data set
    // later. A feature has no object whose tip could open.
    functionCommon::addUIWidgetTouchEventListener(*this, [this] {
        if (data_.rType != LevelUpType::HERO_LEVEL_UP)
            showObjectTip(data_.key, icon->worldBox().middle());
    });
}

void MainCityUpCell::setData(const Data& data)
{
    data_ = data;
    const bool isFeature = data.rType == LevelUpType::HERO_LEVEL_UP;
    // A feature uses neither key nor value: its picture and text come from icon and name, and the
    // number is hidden.
    icon->setIconByOid(isFeature ? 0 : data.key);
    if (isFeature)
        icon->setIconName(data.icon);
    lab_des->setText(isFeature ? data.name : DescriptionLT::GetName(data.key));
    lab_num->setVisible(!isFeature);
    lab_num->setText(functionCommon::convertkDecimalStyle(data.value));
}

#include "app/views/main/SideButtons.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/models/general/ItemMgr.h"
#include "app/models/general/MainNews.h"
#include "app/models/general/ModuleMgr.h"
#include "app/models/general/Neighbours.h"
#include "app/views/main/MainLayer.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

using Makers = std::map<int, std::function<NodePtr<>(MainLayer&)>>;

Makers& makers()
{
    static Makers all;
    return all;
}

} // namespace

SideButton::SideButton(std::string_view picture, std::string name, std::function<void()> tap)
{
    Node& layout = addChild(loadLayout("side_button"));
    setSize(layout.size());
    layout.get<Image>("img_icon").setPicture(picture);
    layout.get<Label>("lab_name").setText(std::move(name));
    layout.onTap(std::move(tap));
}

void SideButton::setCount(int count)
{
    BadgeLayer::show(*this, count);
}

SideButtonMaker::SideButtonMaker(int slot, std::function<NodePtr<>(MainLayer&)> make)
{
    makers()[slot] = std::move(make);
}

SideButtons::SideButtons(MainLayer& mainLayer) : Arrange(Kind::Column), mainLayer_(mainLayer)
{
    setName("side_buttons");
    setGap(6);
    for (const auto& [slot, make] : makers())
        addChild(make(mainLayer), slot);
    if (!makers().contains(SideSlot::Reward))
        reward_ = &addOwn(SideSlot::Reward, "btn_reward", std::make_unique<SideButton>("item_chest_open", textOf("main_reward"), [this] {
            mainLayer_.initNavigationController("TimeRewardController");
        }));
    if (!makers().contains(SideSlot::Help))
        help_ = &addOwn(SideSlot::Help, "btn_help", std::make_unique<SideButton>("icon_alliance_help", textOf("main_help"), [this] {
            mainLayer_.initNavigationController(neighbours.allianceID() ? "AllianceHelpController" : "AllianceCreateController");
        }));
    keep(mainNews().changed.connect([this](int part) {
        if (part == MainPart::Rewards || part == MainPart::AllianceHelp)
            refresh();
    }));
    refresh();
    updateTreasureData();
}

SideButton& SideButtons::addOwn(int slot, std::string name, std::unique_ptr<SideButton> button)
{
    button->setName(std::move(name));
    return addChild(std::move(button), slot);
}

void SideButtons::refresh()
{
    if (reward_)
        reward_->setCount(MainNews::count(MainPart::Rewards));
    if (help_) {
        const int requests = MainNews::count(MainPart::AllianceHelp);
        help_->setCount(requests);
        help_->setVisible(requests > 0);
    }
}

void SideButtons::updateTreasureData()
{
    const auto boxes = gModuleMgr.sharedMgr<ItemMgr>().GetItemsByCateID(objectCateID::HOLIDAY_BOX);
    if (boxes.empty()) {
        if (treasureBtn_)
            std::exchange(treasureBtn_, nullptr)->remove();
        return;
    }
    if (!treasureBtn_)
        treasureBtn_ = &addOwn(SideSlot::HolidayBox, "btn_treasure",
                               std::make_unique<SideButton>("chest4", textOf("main_holiday"), [this] { mainLayer_.openTreasure(); }));
    treasureBtn_->setCount(static_cast<int>(boxes.size()));
}

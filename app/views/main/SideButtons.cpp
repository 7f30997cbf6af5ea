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
        addButton(slot, make(mainLayer));
    if (!buttons_.contains(SideSlot::Reward)) {
        auto button = std::make_unique<SideButton>("item_chest_open", textOf("main_reward"),
                                                   [this] { mainLayer_.initNavigationController("TimeRewardController"); });
        reward_ = button.get();
        addButton(SideSlot::Reward, std::move(button)).setName("btn_reward");
    }
    if (!buttons_.contains(SideSlot::Help)) {
        auto button = std::make_unique<SideButton>("icon_alliance_help", textOf("main_help"), [this] {
            mainLayer_.initNavigationController(neighbours.allianceID() ? "AllianceHelpController" : "AllianceCreateController");
        });
        help_ = button.get();
        addButton(SideSlot::Help, std::move(button)).setName("btn_help");
    }
    keep(mainNews().changed.connect([this](int part) { refresh(part); }));
    refresh(MainPart::Rewards);
    refresh(MainPart::AllianceHelp);
    updateTreasureData();
}

Node& SideButtons::addButton(int slot, NodePtr<> button)
{
    Node& added = addChild(std::move(button), slot);
    buttons_[slot] = &added;
    return added;
}

void SideButtons::refresh(int part)
{
    if (part == MainPart::Rewards && reward_)
        reward_->setCount(MainNews::count(part));
    if (part == MainPart::AllianceHelp && help_) {
        const int requests = MainNews::count(part);
        help_->setCount(requests);
        help_->setVisible(requests > 0);
    }
}

void SideButtons::updateTreasureData()
{
    const auto boxes = gModuleMgr.sharedMgr<ItemMgr>().GetItemsByCateID(objectCateID::HOLIDAY_BOX);
    if (boxes.empty()) {
        if (treasureBtn_) {
            buttons_.erase(SideSlot::HolidayBox);
            std::exchange(treasureBtn_, nullptr)->remove();
        }
        return;
    }
    if (!treasureBtn_) {
        auto button = std::make_unique<SideButton>("chest4", textOf("main_holiday"), [this] { mainLayer_.openTreasure(); });
        treasureBtn_ = button.get();
        addButton(SideSlot::HolidayBox, std::move(button)).setName("btn_treasure");
        treasureBtn_->setVisible(isInCity_);
    }
    treasureBtn_->setCount(static_cast<int>(boxes.size()));
}

void SideButtons::setInCity(bool isInCity)
{
    isInCity_ = isInCity;
    for (const auto& [slot, button] : buttons_)
        if (slot != SideSlot::Help)
            button->setVisible(isInCity);
    refresh(MainPart::Rewards);
}

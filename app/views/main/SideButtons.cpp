/*
 * Builds the column of buttons on the main screen and keeps its badges up to date. Features enter
 * a maker under their slot in a shared map, which has to happen before the column is constructed;
 * the constructor runs these makers and adds the buttons for rewards, help and holiday boxes
 * itself. News about rewards or alliance help leads to refresh(), whereas updateTreasureData()
 * runs once in the constructor and after that when somebody outside calls it.
 */
#include "app/views/main/SideButtons.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/main/MainNews.h"
#include "app/views/main/MainLayer.h"
#include "app/views/main/NewsBadge.h"
#include "engine/base/Enrol.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

using Makers = std::map<int, std::function<NodePtr<>(MainLayer&)>>;

// Made at the first call, because a SideButtonMaker in another .cpp may be constructed before the
// statics of this one.
Makers& makers()
{
    static Makers all;
    return all;
}

} // namespace

NodePtr<> makeSideButton(std::string name, std::string_view picture, std::string title, std::function<void()> tap)
{
    NodePtr<> button = loadLayout("side_button");
    button->setName(std::move(name));
    button->get<Image>("img_icon").setPicture(picture);
    button->get<Label>("lab_name").setText(std::move(title));
    // The callback holds the node itself, since the pointer `button` is given away on return.
    button->onTap([&self = *button, tap = std::move(tap)] {
        newsBadge::look(self);
        tap();
    });
    return button;
}

SideButtonMaker::SideButtonMaker(int slot, std::function<NodePtr<>(MainLayer&)> make)
{
    enrol(makers(), slot, std::move(make), "side buttons");
}

SideButtons::SideButtons(MainLayer& mainLayer) : Arrange(Kind::Column), mainLayer_(mainLayer)
{
    setName("side_buttons");
    setGap(14);
    for (const auto& [slot, make] : makers())
        addChild(make(mainLayer), slot);
    addChild(std::make_unique<Node>(), SideSlot::Gap).setSize({1, 2});
    reward_ = &addChild(makeSideButton("btn_reward", "good_coin_purse", textOf("main_reward"),
                                       [this] { mainLayer_.initNavigationController("TimeRewardController"); }),
                        SideSlot::Reward);
    // The alliance is asked for at the tap, so joining one later changes which screen opens.
    help_ = &addChild(
        makeSideButton("btn_help", "64014", textOf("main_help"),
                       [this] { mainLayer_.initNavigationController(ownAlliance::id() ? "AllianceHelpController" : "AllianceCreateController"); }),
        SideSlot::Help);
    keep(mainNews().changed.connect([this](int part) {
        if (part == MainPart::Rewards || part == MainPart::AllianceHelp)
            refresh();
    }));
    // The signal tells of later changes, so the first numbers are fetched by hand.
    refresh();
    updateTreasureData();
}

// The lower ones first: a picture that hops passes behind the name above it.
void SideButtons::drawAll(engine::Canvas& canvas, const engine::Paint& paint)
{
    const auto buttons = children();
    // Counts down without falling below zero: three buttons are painted as 2, 1, 0, and an empty
    // column not at all.
    for (std::size_t i = buttons.size(); i-- > 0;)
        buttons[i]->paint(canvas, paint);
}

void SideButtons::refresh()
{
    const int rewards = MainNews::count(MainPart::Rewards);
    newsBadge::show(*reward_, rewards);
    reward_->get("img_glow").setVisible(rewards > 0);
    const int requests = MainNews::count(MainPart::AllianceHelp);
    newsBadge::show(*help_, requests);
    help_->setVisible(requests > 0);
}

void SideButtons::updateTreasureData()
{
    const auto boxes = itemMgr().GetItemsByCateID(objectCateID::HOLIDAY_BOX);
    if (boxes.empty()) {
        // The pointer is cleared along with the button, so that the next box makes a new one.
        if (treasureBtn_)
            std::exchange(treasureBtn_, nullptr)->remove();
        return;
    }
    if (!treasureBtn_)
        treasureBtn_ = &addChild(makeSideButton("btn_treasure", "good_paper_lantern", textOf("main_holiday"), [this] { mainLayer_.openTreasure(); }),
                                 SideSlot::HolidayBox);
    newsBadge::show(*treasureBtn_, static_cast<int>(boxes.size()));
}

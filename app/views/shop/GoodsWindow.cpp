/*
 * Builds a window from a Param: sections of goods, a choice among the first section's goods if
 * asked for, and a button with or without a price in gold. The constructor keeps the Param in the
 * window, since its functions are called later, then adds the sections, starts a refresh every
 * second and fits the height. choose records a place, act refuses until hasToChoose is false, and
 * showNumbers decides which of the two buttons is seen.
 */
#include "app/views/shop/GoodsWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ErrHandle.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/widget/RewardCells.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// Up to nine goods stand in three columns; from ten on there are four, with narrower items and
// smaller gaps.
constexpr std::size_t columns = 3, manyGoods = 9;
constexpr float belowContent = 104;  // the button with some air above it

const ListedScreens goodsWindow{[](ScreenList& list) {
    list.add<GoodsWindow>("GoodsWindow", [] {
        return std::make_unique<GoodsWindow>(GoodsWindow::Param{
            .title = textOf("box_info"),
            .picture = "chest_gold",
            .about = textOf("box_select_reward_content"),
            .sections = {{"", {{46000, 2}, {42001, 1}, {90004, 3}, {58500, 12}}}},
            .time = [] { return "08:00:00"; },
            .price = [] { return 66; },
            .act = textOf("get")});
    });
}};
const MakerOf<AllGoodsWish> all{[](const AllGoodsWish& wish) {
    return std::make_unique<GoodsWindow>(GoodsWindow::Param{.title = textOf("reward"), .sections = {{.goods = wish.goods}}});
}};

}

// The base is built before the members, so it reads param.title before param is moved into param_.
GoodsWindow::GoodsWindow(Param param) : WindowBase(param.title, "Large"), param_(std::move(param))
{
    if (!param_.picture.empty())
        setChest(param_.picture);
    Node& layout = addToWindow(loadLayout("goods_window"));
    bindNodes(layout, {{"content", content}, {"panel_time", panel_time}, {"lab_time", lab_time}, {"btn_act", btn_act}, {"btn_pay", btn_pay}});
    layout.get("lab_about").setVisible(!param_.about.empty());
    layout.get<Label>("lab_about").setText(param_.about);
    // The address tells which section is the first, so the loop must go over param_.sections
    // itself and not over copies. Only that section can offer the choice.
    for (const Section& section : param_.sections)
        addSection(section, !param_.choose.empty() && &section == &param_.sections.front());

    btn_act->setTitle(param_.act);
    for (Button* const button : {btn_act, btn_pay})
        button->onTap([this] { act(); });
    functionCommon::askOnlyIf(*btn_pay, [this] { return !hasToChoose(); });
    keep(scheduler().every(1s, [this] { showNumbers(); }));
    // The numbers are set before settle, so that the layout is measured with the texts and buttons
    // that will be seen.
    showNumbers();
    settle();
    auto& scroll = layout.get<ScrollView>("scroll");
    // Content 300 high makes a window of 404 with a button and of 300 without one.
    const float below = param_.act.empty() ? 0 : belowContent;
    scroll.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = below});
    fitTo(scroll.content().height() + below);
}

// The one thing that is certain, with its words beside it.
void GoodsWindow::addCertain(const Section& section)
{
    const Gain& gain = section.goods.front();
    Node& row = content->addChild(loadLayout("goods_certain"));
    auto& icon = row.get<ItemIcon>("icon");
    icon.setIconByOid(gain.objectid);
    icon.setAmountVisible(false);
    row.get<Label>("lab_title").setText(section.title);
    const std::string amount = section.amount.empty() ? functionCommon::convertkDecimalStyle(gain.count) : section.amount;
    row.get<Label>("lab_number").setText(amount + " " + DescriptionLT::GetName(gain.objectid));
}

void GoodsWindow::addSection(const Section& section, bool isChoice)
{
    // A single thing under a title gets the certain row, unless it has to be chosen: that row has
    // no tap and adds nothing to places_.
    if (!section.title.empty() && section.goods.size() == 1 && !isChoice)
        return addCertain(section);
    if (!section.title.empty())
        content->addChild(loadLayout("heading")).get<Label>("lab_title").setText(section.title);
    auto& grid = content->add<Arrange>(Arrange::Kind::Grid);
    const bool areMany = section.goods.size() > manyGoods;
    const std::size_t inRow = areMany ? columns + 1 : columns;
    // Two goods take two columns, five take three and twelve take four. An empty section still
    // counts as one column, not zero.
    grid.setColumns(int(std::clamp<std::size_t>(section.goods.size(), 1, inRow)));
    grid.setGap(areMany ? Vec2{8, 4} : Vec2{24, 12});
    for (const Gain& gain : section.goods) {
        // The place counts on through all sections. It matches the index within the choice section
        // because that one is added first.
        const int place = int(places_.size());
        auto& item =
            grid.add<PubGoodsItem>(gain.objectid, gain.count, 0, isChoice ? std::function<void()>([this, place] { choose(place); }) : nullptr);
        if (areMany)
            item.setWidth(122);
        item.setName("good_" + std::to_string(gain.objectid));
        places_.push_back(item.icon);
    }
}

void GoodsWindow::choose(int place)
{
    chosen_ = place;
    // Only one frame exists at a time: the old one goes before the new one is added to the chosen
    // icon.
    if (img_chosen)
        img_chosen->remove();
    img_chosen = &places_[std::size_t(place)]->add<Image>("frame_orange");
    img_chosen->setPlacement({.left = -6, .right = -6, .top = -6, .bottom = -6});
}

void GoodsWindow::act()
{
    if (hasToChoose())
        return ErrHandle::PopupTip({.content = param_.choose});
    // Both are copied before closeWindow, since the window and its members may be gone when tap is
    // called. Where no choice was asked for, chosen is -1.
    const auto tap = param_.tap;
    const int chosen = chosen_;
    if (param_.done.empty()) {
        closeWindow();
    } else {
        btn_act->setTitle(param_.done);
        btn_act->setEnabled(false);
    }
    if (tap)
        tap(chosen);
}

void GoodsWindow::showNumbers()
{
    const std::string time = param_.time ? param_.time() : std::string{};
    panel_time->setVisible(!time.empty());
    lab_time->setText(time);
    const std::int64_t price = param_.price ? param_.price() : 0;
    // A price of 0, or no price function, shows btn_act; 66 shows btn_pay instead; an empty act
    // shows neither. As this runs every second, a price that changes swaps the buttons while the
    // window is open.
    btn_act->setVisible(!param_.act.empty() && price == 0);
    btn_pay->setVisible(!param_.act.empty() && price > 0);
    functionCommon::setPrice(*btn_pay, objectCateID::GOLD, price);
    get<Label>("lab_pay").setText(param_.act);
}

/*
 * Shows the player's holiday boxes and opens the chosen one for gold. refresh() reads the boxes
 * from the bag into dataList, sorts them and builds the row, then select() fills the large view
 * from the box at selected_, and open() has that same box used. Each event_receive_treasure runs
 * refresh() again. The taps in the row carry indices into dataList, so list and row have to be
 * rebuilt together.
 */
#include "app/views/bag/TreasureLayer.h"

#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/bag/SingleCell.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <limits>

using namespace std::chrono_literals;

namespace {

const MakerOf<event_receive_treasure> maker{[](const event_receive_treasure&) { return std::make_unique<TreasureLayer>(); }};
const ListedScreens treasure{[](ScreenList& list) { list.add<TreasureLayer>("TreasureLayer"); }};

constexpr float content = 586;
constexpr float contentLine = 56;
constexpr float emptyContent = 200;
constexpr float boxSide = 84;

// A box without timeInfo has no end; the largest number puts it behind those that have one.
std::int64_t timeLeft(const OwnedItem& box)
{
    return box.timeInfo ? box.timeInfo->remaining() : std::numeric_limits<std::int64_t>::max();
}

// Without a condition list the price is 0, and then select() enables the button even for a player
// with no gold.
std::int64_t priceOf(const OwnedItem& box)
{
    const PairList* const cond = ObjectLT::GetCond(box.objectid.ObjectID);
    return cond ? std::int64_t(cond->value(objectCateID::GOLD)) : 0;
}

// A box with a single result comes out empty here and so adds no line to the window.
ResultList contentsOf(const OwnedItem& box)
{
    const ResultList* const result = ObjectLT::GetResult(box.objectid.ObjectID);
    return result ? SingleCell::sure(*result) : ResultList{};
}

}

TreasureLayer::TreasureLayer() : WindowBase(textOf("main_holiday"))
{
    setSpeaker(WhoSpeaks::goblin);
    addToWindow(loadLayout("open_treasure"));
    bindNodes(*this, {{"img_chest", img_chest},
                      {"lab_box", lab_box},
                      {"lab_instruction", lab_instruction},
                      {"lab_time", lab_time},
                      {"lab_money", lab_money},
                      {"btn_money", btn_money},
                      {"btn_next", btn_next},
                      {"btn_last", btn_last},
                      {"panel_contents", panel_contents},
                      {"panel_row", panel_row}});
    btn_money->onTap([this] { open(); });
    // btn_last goes forward and btn_next goes back. select() hides each at its end of the row,
    // which also keeps the unsigned selected_ - 1 from wrapping round at 0.
    btn_last->onTap([this] { select(selected_ + 1); });
    btn_next->onTap([this] { select(selected_ - 1); });
    keep(gViewEvent.addEventListener<event_receive_treasure>([this](const auto&) { refresh(); }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    refresh();
}

void TreasureLayer::refresh()
{
    dataList = itemMgr().GetItemsByCateID(objectCateID::HOLIDAY_BOX);
    // Stable, so that boxes with equal time, such as all those without an end, keep the order in
    // which the bag gave them.
    std::ranges::stable_sort(dataList, {}, timeLeft);
    panel_row->removeChildren();
    for (std::size_t i = 0; i < dataList.size(); ++i) {
        auto& box = panel_row->add<ItemIcon>(dataList[i].objectid.ObjectID, boxSide);
        box.setName("box_" + std::to_string(i + 1));
        box.setTouchEventCallback([this, i] { select(i); });
    }
    std::size_t lines = 0;  // the button stays where it is while one looks from box to box
    for (const OwnedItem& box : dataList)
        lines = std::max(lines, contentsOf(box).size());
    // With one box of 3 lines and one of none the height is 586 + 56 * 3 = 754 for both.
    fitTo(dataList.empty() ? emptyContent : content + contentLine * float(lines));
    get("panel_box").setVisible(!dataList.empty());
    get("lab_none").setVisible(dataList.empty());
    // When the last box is gone, a window on the screen closes. The call from the constructor
    // comes before the window is running, so it stays and shows lab_none.
    if (!dataList.empty())
        select(0);
    else if (isRunning())
        closeWindow();
}

void TreasureLayer::select(std::size_t index)
{
    selected_ = index;
    // at() throws for an index past the end; refresh() therefore calls this only when there is a
    // box.
    const OwnedItem& box = dataList.at(index);
    const int object = box.objectid.ObjectID;
    img_chest->setIconByOid(object);
    lab_box->setText(DescriptionLT::GetName(object));
    lab_instruction->setText(DescriptionLT::GetDes(object));
    panel_contents->removeChildren();
    for (const Result& held : contentsOf(box))
        panel_contents->add<SingleCell>(held.key, held.value);
    functionCommon::setPrice(*btn_money, objectCateID::GOLD, priceOf(box), "lab_money");
    btn_money->setEnabled(playerMgr().GetGoodsCount(objectCateID::GOLD) >= priceOf(box));
    btn_next->setVisible(index > 0);
    btn_last->setVisible(index + 1 < dataList.size());
    // The row's children stand in the order of dataList, so the same index finds the box and its
    // icon.
    for (std::size_t i = 0; i < panel_row->children().size(); ++i)
        panel_row->children()[i]->setOpacity(i == index ? 1 : 0.5f);
    showTime();
}

void TreasureLayer::showTime()
{
    // The tick goes on when the list has become empty, and selected_ still holds the old index
    // then, so the list is asked first.
    const TimeInfoPtr time = dataList.empty() ? nullptr : dataList[selected_].timeInfo;
    lab_time->setVisible(static_cast<bool>(time));
    if (time)
        lab_time->setText(textOf("treasure_time_tip", {{"time", functionCommon::getTimeStringBySeconds(time->remaining())}}));
}

// Nothing is taken out of dataList here: the box stays on view until refresh() reads the bag
// again.
void TreasureLayer::open()
{
    WaitingView::startWaiting_widget(btn_money);
    const ObjectId box = dataList.at(selected_).objectid;
    itemCenter().UseItem(box.ObjectID, box.PrivateID, 1);
}

/*
 * The common frame of pages that show a list of goods above a bottom panel with texts and up to
 * two buttons. A derived page supplies the list through goods and fills in the rest in show, using
 * helpers such as tell, offer and showCell. A tap on a good goes through choose, which stores it,
 * lets the page react in chosenNow and redraws. Changes of equipment and notices of new items lead
 * to a redraw as well.
 */
#include "app/controllers/equip/GoodsPage.h"

#include "app/constant/objectCateID.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/equip/Jewels.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

namespace {

constexpr std::size_t columns = 5;
constexpr float side = 104;
constexpr Size sizeOfGood{side, side + 4};

// Carries the selection and the tap handler along with the good, so a cell needs no link to the
// page.
struct Good {
    PveEquipCell::Cell cell;
    bool isChosen;
    std::function<void(ObjectId)> choose;
};

class GoodCell final : public Node {
public:
    GoodCell()
    {
        setSize(sizeOfGood);
        cell_ = &add<PveEquipCell>(side);
        cell_->setPlacement({.top = 0, .middleX = true});
        wearer_ = &add<ItemIcon>(0, 40.0f);
        wearer_->setPlacement({.right = 0, .top = 0});
        wearer_->setTouchable(false);
        // Reads good_ at the time of the tap, so the handler stays right after setData has given
        // the cell another good.
        onTap([this] { good_.choose(good_.cell.objectID); });
    }
    // Both ids are needed: two pieces of the same kind differ in PrivateID alone.
    static std::string rowId(const Good& good) { return fmt::format("{}_{}", good.cell.objectID.ObjectID, good.cell.objectID.PrivateID); }
    void setData(const Good& good)
    {
        good_ = good;
        cell_->refreshData(good.cell);
        showJewels(*cell_, good.cell.objectID);
        // Goods without equipment data give null here and count as not worn. Visibility and
        // selection are set in both directions, so that nothing remains from an earlier good.
        const auto piece = equipCardMgr().GetEquipInfo(good.cell.objectID);
        const bool isWorn = piece && !piece->belonglist().belonglist().empty();
        wearer_->setVisible(isWorn);
        if (isWorn)
            wearer_->setIconByOid(piece->belonglist().belonglist(0).belongid().objectid());
        if (good.isChosen)
            cell_->SetCellSelect();
        else
            cell_->CancelCellSelect();
    }

private:
    Good good_;
    PveEquipCell* cell_ = nullptr;
    ItemIcon* wearer_ = nullptr;  // one hero's piece looks like another's
};

} // namespace

// An upper layout with height 0 means a hall, whose height shareRoom works out. Any other height
// is fixed: the panel of goods is moved down by it once and then left alone.
GoodsPage::GoodsPage(std::string name, std::string heading, std::string_view upper, float height) : hasHall_(!upper.empty() && height == 0)
{
    title = std::move(name);
    speaker = WhoSpeaks::smith;
    if (!hasHall_)
        setHorizon("place_smithy");
    addChild(loadLayout("goods_page"));
    bindNodes(*this, {{"list", list}});
    get<Label>("lab_goods").setText(heading);
    Node& above = get("upper");
    above.setHeight(height);
    if (!upper.empty())
        above.addChild(loadLayout(upper));
    Placement where = *get("panel_goods").placement();
    where.top += height;
    get("panel_goods").setPlacement(where);
    keep(screen().resized().connect([this] { shareRoom(); }));
}

// The goods have what their rows need. A list that has to scroll ends within a row, so that one sees that there are more.
void GoodsPage::shareRoom()
{
    if (!hasHall_)
        return;
    constexpr float heading = 56, row = 118, below = 10, withoutGoods = 116;
    constexpr float lowDisplay = 1050, lowHall = 396, highHall = 474;
    constexpr float leastOfLast = 0.25f, mostOfLast = 0.75f;
    const float display = screen().size().height;
    const float foot = get("panel_goods").placement()->bottom;
    // Rounds up in whole numbers before the conversion: 12 goods in 5 columns give (12 + 4) / 5 =
    // 3 rows, which want 56 + 3 * 118 + 10 = 420.
    const auto rows = static_cast<float>((list->count() + columns - 1) / columns);
    const float wanted = rows > 0 ? heading + row * rows + below : withoutGoods;
    float given = std::min(wanted, display - titleBarHeight - foot - (display < lowDisplay ? lowHall : highHall));
    if (given < wanted) {
        // Keeps between a quarter and three quarters of the last row in view. If 400 is given,
        // 2.92 rows would fit; less the quarter that is 2.67, so whole is 2 and the rest is capped
        // at 0.5. The result is 2.75 rows, or 380.5.
        const float shown = (given - heading) / row - leastOfLast, whole = std::floor(shown);
        given = heading + row * (whole + leastOfLast + std::min(shown - whole, mostOfLast - leastOfLast));
    }
    Placement where = *get("panel_goods").placement();
    where.top = display - foot - given;
    get("panel_goods").setPlacement(where);
    get("upper").setHeight(where.top - titleBarHeight);
}

void GoodsPage::viewDidLoad()
{
    redrawOn(equipCardMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    refreshViewdata();
}

void GoodsPage::refreshViewdata()
{
    // The order counts: the selection is matched against the new goods and dropped if it is gone,
    // shareRoom needs the count of the filled list, and show comes last so that it sees the final
    // state and may overrule it.
    std::vector<Good> all;
    for (const PveEquipCell::Cell& cell : goods())
        all.push_back({cell, cell.objectID == chosen_, [this](ObjectId good) { choose(good); }});
    if (std::ranges::none_of(all, &Good::isChosen))
        chosen_.reset();
    get("lab_none").setVisible(all.empty());
    list->show<GoodCell>(std::move(all));
    shareRoom();
    show();
}

void GoodsPage::choose(ObjectId good)
{
    chosen_ = good;
    // Called before the redraw, so that whatever the page changes here is drawn with it.
    chosenNow(good);
    refreshViewdata();
}

void GoodsPage::showCell(Node& place, int object, float width, std::function<void()> tap)
{
    place.removeChildren();
    // PrivateID 0 asks for the kind of object and not for a certain piece.
    PveEquipCell::Cell good{.objectID = {object, 0}};
    if (tap) {
        good.isEventListener = true;
        good.callback = [tap = std::move(tap)](PveEquipCell&) { tap(); };
    }
    auto& cell = place.add<PveEquipCell>(good, width);
    cell.setPlacement({.middleX = true, .middleY = true});
    if (object == 0)
        cell.SetEmptyCell();
    else
        cell.setLvPanelVisible(false);
}

void GoodsPage::tell(const std::string& name, const std::string& text, bool isLacking)
{
    get<Label>("panel_bottom/lab_name").setText(name);
    auto& below = get<Label>("panel_bottom/lab_text");
    below.setText(text);
    applyStyle(below, isLacking ? "word.missing" : "word.secondary");
}

void GoodsPage::offer(int number, Offer offer)
{
    auto& button = get<Button>(fmt::format("btn_{}", number));
    button.setVisible(true);
    functionCommon::setButtonLook(button, offer.style);
    button.setTitle(offer.title);
    button.setEnabled(offer.isEnabled);
    // A button may have shown a price before, so that is hidden and set to 0 first. offerForGold
    // counts on this order: it calls offer and then turns the price on again.
    if (Node* const price = button.find("for_gold")) {
        price->setVisible(false);
        functionCommon::setPrice(button, objectCateID::GOLD, 0);
    }
    button.onTap(std::move(offer.run));
}

void GoodsPage::offerForGold(std::int64_t price, Offer forGold)
{
    // Taking the title out leaves the button's own title blank; otherwise it would stand there
    // twice.
    const std::string title = std::exchange(forGold.title, {});  // stands beside the price
    forGold.style = "button_gold";
    offer(2, std::move(forGold));
    Node& words = get("btn_2/for_gold");
    words.setVisible(true);
    words.get<Label>("lab_title").setText(title);
    functionCommon::setPrice(get("btn_2"), objectCateID::GOLD, price);
}

void GoodsPage::offerNothing(int number)
{
    get(fmt::format("btn_{}", number)).setVisible(false);
}

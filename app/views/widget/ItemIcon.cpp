/*
 * Draws an icon in layers: the ground, the picture, the edge, the mark of a piece and the plate of
 * the amount. The setters store frames and flags and ask for a redraw, or for a new layout when
 * the amount moves. setIconByOid fills everything from one object, so a picture, quality, amount
 * or tip name of the caller's own has to be set after it. The amount is a child label while its
 * plate is painted in draw; both take their size from largestPlate, which keeps them together.
 */
#include "app/views/widget/ItemIcon.h"

#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/views/widget/ObjectLook.h"
#include "app/views/widget/ObjectTip.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

// The comma turns the call into a value for the constant, so the kind gets registered while the
// globals are initialised.
const bool isIconKnown = (addKind<ItemIcon>("icon"), true);

constexpr float smallSide = 56;      // below it the frames have finer edges
constexpr float edgePart = 0.04f;    // how far the picture stays inside of its frame
constexpr float markSide = 0.36f;     // of the side
constexpr float plusSide = 0.4f;      // likewise, where something may be put

// An amount is read on small icons, too: there it takes more of the picture.
Size largestPlate(Size icon)
{
    // An icon of 100 gets a plate of 86 by 26. For one of 76 the height would be 19.76, less than
    // 24, so the plate takes the full width of 76 and is 24 high.
    constexpr float height = 0.26f, width = 0.86f, lowest = 24;
    return icon.height * height < lowest ? Size{icon.width, lowest} : Size{icon.width * width, icon.height * height};
}

// The largest place in `area` that has the picture's own shape.
Rect fit(const Frame& frame, const Rect& area)
{
    // The smaller factor keeps both sides inside: a frame of 200 by 100 in an area of 92 by 92
    // gets 0.46 and becomes 92 by 46. Both sides of the frame divide here and must be above zero.
    const float factor = std::min(area.width / frame.size.width, area.height / frame.size.height);
    const Size size{frame.size.width * factor, frame.size.height * factor};
    return {area.middle().x - size.width / 2, area.middle().y - size.height / 2, size.width, size.height};
}

} // namespace

ItemIcon::ItemIcon(int objID, float side)
{
    setAnchor({0.5f, 0.5f});
    setSize({side, side});
    onTap([this] { tappedIcon(); });
    setIconByOid(objID);
}

void ItemIcon::setIconByOid(int objID)
{
    objID_ = objID;
    // A name given for the previous object must not turn up in the tip of the next one.
    tipName_.clear();
    // Id 0 needs no lookup but goes on with a default look, so the steps below still replace what
    // the last object left.
    const ObjectLook look = objID ? lookOf(objID) : ObjectLook{};
    picture_ = look.picture.empty() ? nullptr : &pictures().frame(look.picture);
    // What raises a hero of the trials is a medal, what brings a leader a part of his seal.
    const bool isMedal = ItemLibClassify::GetCateIDOID(objID) == objectCateID::PVEHERO_PIECES;
    mark_ = look.isPiece ? &pictures().frame(isMedal ? "sign_medal" : "sign_piece") : nullptr;
    // Also asks for the redraw that the new picture and mark need.
    setFrameBGLayer(look.quality);
    setAmount(look.amount);
}

void ItemIcon::setIconName(std::string_view picture)
{
    picture_ = &pictures().frame(picture);
    redraw();
}

void ItemIcon::setFrameBGLayer(Colors quality)
{
    const std::string ground = qualityPicture("slot", quality);
    const std::string edge = qualityPicture("frame", quality);
    // Both variants are fetched because the icon can change its size later; draw chooses between
    // them each time.
    ground_[0] = &pictures().frame(ground);
    ground_[1] = &pictures().frame(ground + "_small");
    edge_[0] = &pictures().frame(edge);
    edge_[1] = &pictures().frame(edge + "_small");
    redraw();
}

void ItemIcon::setBkVisible(bool visible)
{
    isFramed_ = visible;
    redraw();
}

void ItemIcon::setAmount(const std::string& amount)
{
    // The label is made for the first amount that has a text, so icons without one carry no child.
    // Later an empty amount only hides it.
    if (!amount.empty() && !amount_) {
        amount_ = &add<Label>();
        amount_->setAlign(Align::Middle);
        amount_->setMaxLines(1);
        amount_->setShrinks(true);
        amount_->setColor(Color::hex(0xF7E3AE));
        plate_ = &pictures().frame("level_plain");
        invalidateLayout();
    }
    if (amount_) {
        amount_->setText(amount);
        amount_->setVisible(!amount.empty());
    }
}

void ItemIcon::setAmountVisible(bool visible)
{
    // An empty amount stays hidden whatever is asked for. The wish isn't stored: the next
    // setAmount with a text shows the label again.
    if (amount_)
        amount_->setVisible(visible && !amount_->text().empty());
}

void ItemIcon::setAmountOnTop(bool onTop)
{
    amountOnTop_ = onTop;
    invalidateLayout();
}

void ItemIcon::closeTip()
{
    onTap({});
    setTouchable(false);  // last: whoever hears taps can be touched
}

void ItemIcon::tappedIcon()
{
    // The caller's callback goes before the tip. With neither a callback nor an id, as after
    // setIconName alone, a tap does nothing.
    if (callback_)
        callback_();
    else if (objID_)
        showObjectTip(objID_, worldBox().middle(), 0, tipName_);
}

std::string ItemIcon::shownText() const
{
    return amount_ && amount_->isVisible() ? amount_->text() : std::string();
}

void ItemIcon::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    // The object comes first because it sets a picture of its own, which the "picture" attribute
    // may then replace.
    if (int objID = 0; attributes.read("object", objID))
        setIconByOid(objID);
    if (std::string name; attributes.read("picture", name))
        setIconName(name);
    if (bool framed = true; attributes.read("framed", framed))
        setBkVisible(framed);
    if (bool takesTaps = true; attributes.read("tip", takesTaps) && !takesTaps)
        closeTip();
}

Size ItemIcon::measure(Size given)
{
    // A side that isn't given takes the other's length: 76 by 0 becomes 76 by 76.
    const float side = std::max(given.width, given.height);
    return {given.width > 0 ? given.width : side, given.height > 0 ? given.height : side};
}

void ItemIcon::layOut()
{
    Node::layOut();
    if (!amount_)
        return;
    const Size plate = largestPlate(size());
    amount_->setFontSize(plate.height * 0.75f);
    amount_->setSize({plate.width * 0.93f, plate.height});
    amount_->setPosition({width() / 2, amountOnTop_ ? height() - plate.height / 2 : plate.height / 2});
}

void ItemIcon::draw(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    const Rect all{0, 0, size.width, size.height};
    const float edge = isFramed_ ? size.width * edgePart : 0;
    // Also serves as an index: false takes the usual frame, true the small one.
    const bool isSmall = size.width < smallSide;

    // What is locked or lost is grey, but its frame still tells the quality.
    Paint bright = paint;
    bright.grey = false;
    if (isFramed_)
        drawFrame(canvas, *ground_[isSmall], all, bright);
    if (picture_)
        drawFrame(canvas, *picture_, fit(*picture_, {edge, edge, size.width - 2 * edge, size.height - 2 * edge}), paint);
    if (isFramed_)
        drawFrame(canvas, *edge_[isSmall], all, bright);
    if (!picture_ && callback_) {
        const float plus = size.width * plusSide;
        drawFrame(canvas, pictures().frame("sign_plus_grey"), {(size.width - plus) / 2, (size.height - plus) / 2, plus, plus}, paint);
    }
    if (mark_) {
        const float side = size.width * markSide;
        drawFrame(canvas, *mark_, {edge, size.height - edge - side, side, side}, paint);
    }
    if (amount_ && amount_->isVisible()) {
        const Size most = largestPlate(size);
        // The plate follows its text up to the largest width: at a side of 100, a text of 30 gets
        // a plate of 60, while one of 70 stops at 86.
        const float breadth = std::min(most.width, amount_->textSize().width + size.width * 0.3f);
        drawFrame(canvas, *plate_, {(size.width - breadth) / 2, amountOnTop_ ? size.height - most.height : 0, breadth, most.height}, paint);
    }
}

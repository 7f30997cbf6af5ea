/*
 * Shows either a plain picture or a whole ItemIcon inside a clip. setImgByKey hides the picture
 * and shows the icon, which is made on first need and then kept; setImg goes the other way. The
 * piece mark is a child of the node and not of the clip, so the shape doesn't cut it.
 */
#include "app/views/widget/ItemIconClipping.h"

#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/ObjectLook.h"

namespace {

constexpr float markPart = 0.4f;

} // namespace

ItemIconClipping::ItemIconClipping(const Param& param) : objID_(param.objID), scale_(param.scale), cut_(param.clippingSize)
{
    setAnchor({0.5f, 0.5f});
    setSize(cut_);
    const Vec2 middle{cut_.width / 2, cut_.height / 2};
    if (!param.bgLayer.empty()) {
        Image& ground = add<Image>(param.bgLayer);
        ground.setPosition(middle);
    }
    clip_ = &add<ClipNode>();
    clip_->setSize(cut_);
    if (param.clippingImg == "clipping_circle")
        clip_->setShape(Clip::Shape::Circle);  // cheaper than by its picture
    else
        clip_->setPicture(param.clippingImg);
    if (!param.bkgImg.empty()) {
        clippingbkg = &clip_->add<Image>(param.bkgImg);
        fit(*clippingbkg, 1);
    }
    clippingicon = &clip_->add<Image>();
    // Has to follow the creation of clippingicon, which setImg writes to.
    setImg(param.iconImg.empty() ? lookOf(objID_).picture : param.iconImg);
    piece_ = &add<Image>("sign_piece");
    piece_->setSize({cut_.width * markPart, cut_.height * markPart});
    piece_->placeAt({0, cut_.height * (1 - markPart)});
    piece_->setVisible(false);
}

void ItemIconClipping::fit(Image& image, float scale)
{
    image.setSize({cut_.width * scale, cut_.height * scale});
    image.setPosition({cut_.width / 2, cut_.height / 2});
}

void ItemIconClipping::setImg(std::string_view picture, std::optional<float> scale)
{
    // A scale given once stays in force for later calls without one.
    scale_ = scale.value_or(scale_);
    // Only a visible icon is swapped for the picture. After setIconState(false) alone, a new
    // picture is set but stays hidden.
    if (item_ && item_->isVisible()) {
        item_->setVisible(false);
        setIconState(true);
    }
    clippingicon->setPicture(picture);
    fit(*clippingicon, scale_);
}

void ItemIconClipping::setBackground(std::string_view picture)
{
    if (clippingbkg)
        clippingbkg->setPicture(picture);
}

void ItemIconClipping::setImgByKey(int objID)
{
    // This hides the piece mark as well, and setImg doesn't bring it back: setHeroPieces has to be
    // called again.
    setIconState(false);
    if (!item_) {
        item_ = &clip_->add<ItemIcon>(objID, cut_.width);
        item_->setPosition({cut_.width / 2, cut_.height / 2});
    }
    item_->setIconByOid(objID);
    item_->setVisible(true);
}

void ItemIconClipping::setHeroPieces(bool visible)
{
    piece_->setVisible(visible && clippingicon->isVisible());
}

void ItemIconClipping::setIconState(bool visible)
{
    clippingicon->setVisible(visible);
    if (!visible)
        piece_->setVisible(false);
}

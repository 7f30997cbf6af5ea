/*
 * Shows a text with ornaments beside it and makes itself as high as the text needs. setLabel()
 * applies the properties that are given and then measures the label again. The constructor sets
 * the width and binds the label before that, since the room for the text is taken from the width.
 */
#include "app/views/widget/DescriptionWidget.h"

#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

namespace {

constexpr float ornamentRoom = 100;
constexpr float tallText = 60;
constexpr float smallFont = 18;
constexpr float emptyHeight = 48;

} // namespace

DescriptionNewWidget::DescriptionNewWidget(const Param& param) : DescriptionNewWidget(param, "newdescription") {}

DescriptionNewWidget::DescriptionNewWidget(const Param& param, std::string_view layoutName)
{
    setAnchor({0.5f, 0.5f});
    setWidth(param.width);
    Node& layout = addChild(loadLayout(layoutName));
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"lab_desc", lab_desc}});
    lab_desc->setText(param.text);
    setLabel(param.labProperty);
}

void DescriptionNewWidget::setLabel(const LabelProperty& property)
{
    if (property.text)
        lab_desc->setText(*property.text);
    if (property.hAlign)
        lab_desc->setAlign(*property.hAlign);
    if (property.fontSize)
        lab_desc->setFontSize(*property.fontSize);
    if (property.color)
        lab_desc->setColor(*property.color);
    wMargin_ = property.wMargin.value_or(wMargin_);
    hMargin_ = property.hMargin.value_or(hMargin_);

    // As wide as its text, so that the ornaments stand close to a short one.
    const float room = width() - ornamentRoom - wMargin_;
    const auto fit = [&] {
        // Width 0 lets the label take its natural width, which is capped only if it exceeds the
        // room: 616 - 100 - 20 = 496 by default.
        lab_desc->setWidth(0);
        if (lab_desc->width() > room)
            lab_desc->setWidth(room);
    };
    fit();
    // A text more than 60 high is set to size 18 and fitted again, as smaller letters may need
    // less width.
    if (lab_desc->height() > tallText) {
        lab_desc->setFontSize(smallFont);
        fit();
    }
    // With the default margin a text 44 high gives 44 + 20 = 64; an empty one gives 48, without
    // margins.
    setHeight(lab_desc->text().empty() ? emptyHeight : lab_desc->height() + hMargin_);
}

void DescriptionNewWidget::setFigureVisible(bool visible)
{
    get("img_zs1").setVisible(visible);
    get("img_zs2").setVisible(visible);
}

void DescriptionWidget::setImgBkTexture(std::string_view picture)
{
    get<Image>("img_bk").setPicture(picture);
}

/*
 * Fills the heading of a section and shares out its width between the title and the texts beside
 * it. Both kinds of heading go through the protected constructor and differ there in the layout
 * they load. The setters for texts, bar size and button end in makeRoom(), which measures the
 * labels again and moves the title's panel.
 */
#include "app/views/widget/TitleNewLayer.h"

#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

constexpr float gap = 12;

} // namespace

TitleNewLayer::TitleNewLayer(Param param) : TitleNewLayer(std::move(param), "title_new_layer") {}

TitleNewLayer::TitleNewLayer(Param param, std::string_view layoutName)
{
    setAnchor({0.5f, 0.5f});
    Node& layout = addChild(loadLayout(layoutName));
    setSize(layout.size());
    layout.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    bindNodes(layout, {{"lab_center", lab_center},
                       {"lab_left", lab_left},
                       {"lab_right", lab_right},
                       {"btn_tip", btn_tip},
                       {"img_bk", img_bk},
                       {"img_title_bk", img_title_bk},
                       {"panel_title", panel_title}});
    // An empty listener is allowed; a tap then does nothing.
    btn_tip->onTap([listener = std::move(param.listener)] {
        if (listener)
            listener();
    });
    setTitleLabText(param.title);
    lab_left->setText(param.left);
    lab_right->setText(param.right);
    // setTitleLabText() has already made room once, but before the side texts were there to be
    // measured.
    makeRoom();
}

void TitleNewLayer::setTitleLabText(const std::string& text)
{
    lab_center->setText(text);
    makeRoom();
}

void TitleNewLayer::setLeftLabText(const std::string& text)
{
    lab_left->setText(text);
    makeRoom();
}

void TitleNewLayer::setRightLabText(const std::string& text)
{
    lab_right->setText(text);
    makeRoom();
}

// The title stays in the middle, so both sides give way to the longer one of them, and a long title is written smaller.
void TitleNewLayer::makeRoom()
{
    // With a left text of 80, a right one of 60 and a button of 40, `button` is 52, `side` is
    // max(80, 112) = 112 and `room` is 136 at both ends. With no side text and no button, `room`
    // is 0 and the panel spans the whole bar.
    const float button = btn_tip->isVisible() ? btn_tip->width() + gap : 0;
    lab_right->setPlacement({.right = gap + button, .middleY = true});
    const float side = std::max(lab_left->width(), lab_right->width() + button);
    const float room = side > 0 ? side + 2 * gap : 0;
    panel_title->setPlacement({.left = room, .right = room, .top = 0, .bottom = 0});

    constexpr float ornaments = 120;
    // In the example above a bar of 616 leaves 616 - 272 - 120 = 224 for the title. The lower
    // bound of 60 keeps the limit positive when the side texts fill the bar.
    const float most = std::max(width() - 2 * room - ornaments, 60.0f);
    // The earlier limit is lifted first, so that the label is measured by its own text; otherwise
    // a title once narrowed would stay so after the sides got shorter.
    lab_center->setWidth(0);
    if (lab_center->width() > most)
        lab_center->setWidth(most);
}

void TitleNewLayer::setTitleLabNewColor(Color color)
{
    lab_center->setColor(color);
}

void TitleNewLayer::setTitleLabFontSize(float size)
{
    lab_center->setFontSize(size);
}

void TitleNewLayer::addOneImgeInTitle(std::string_view picture)
{
    auto& image = get<Image>("img_title");
    image.setPicture(picture);
    image.setVisible(true);
}

void TitleNewLayer::setBKsize(float width, float height)
{
    // The width goes to the whole node, the height to the panel alone. A new width changes the
    // title's limit, hence makeRoom().
    setWidth(width);
    img_bk->setHeight(height);
    makeRoom();
}

Size TitleNewLayer::getBKsize() const
{
    return img_bk->size();
}

void TitleNewLayer::setBkVisible(bool visible)
{
    img_bk->setVisible(visible);
}

void TitleNewLayer::setBtn(bool visible)
{
    btn_tip->setVisible(visible);
    makeRoom();
}

void TitleLayer::setBKsize(float width, float height)
{
    TitleNewLayer::setBKsize(width, height);
    // A height of 0 hides the panel, another one shows it again, even after setBkVisible(false).
    setBkVisible(height != 0);
}

void TitleLayer::setZhuanshi(bool visible)
{
    get("img_zs1").setVisible(visible);
    get("img_zs2").setVisible(visible);
}

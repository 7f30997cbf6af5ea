/*
 * Builds a column on a vellum frame: a head with icon and title from a layout, then the text.
 * Title and icon setters end in showHead(), which hides the head when neither is there to be seen.
 * What is added later comes below, because the constructor adds head and text first.
 */
#include "app/views/widget/Sheet.h"

#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

namespace {

const bool isSheetKnown = (addKind<Sheet>("sheet"), true);

} // namespace

Sheet::Sheet(const std::string& text, const std::string& title) : Arrange(Kind::Column)
{
    setAnchor({0.5f, 0.5f});
    setWidth(616);
    setPadding({28, 24, 28, 26});
    setGap(12);
    setStretch(true);
    head = &addChild(loadLayout("sheet_head"));
    bindNodes(*head, {{"icon", icon}, {"lab_title", lab_title}});
    lab_text = &add<Label>();
    applyStyle(*lab_text, "label.sheet");
    // The setters need the nodes bound above. Going through them also hides the label of an empty
    // text.
    setTitle(title);
    setText(text);
}

void Sheet::setText(const std::string& text)
{
    lab_text->setText(text);
    lab_text->setVisible(!text.empty());
}

void Sheet::setTitle(const std::string& title)
{
    lab_title->setText(title);
    showHead();
}

void Sheet::setPicture(int objID)
{
    icon->setIconByOid(objID);
    // An id of 0 takes the picture away; the head then stays for a title alone.
    icon->setVisible(objID != 0);
    showHead();
}

void Sheet::setAvatar(std::string_view picture)
{
    icon->setIconName(picture);
    icon->setVisible(true);
    showHead();
}

void Sheet::showHead()
{
    head->setVisible(icon->isVisible() || !lab_title->text().empty());
}

void Sheet::draw(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    drawFrame(canvas, pictures().frame("vellum"), {0, 0, size.width, size.height}, paint);
}

void Sheet::apply(const Attributes& attributes)
{
    Arrange::apply(attributes);
    // Read into a local, so that a layout without this attribute leaves the present title alone.
    if (std::string text; attributes.read("title", text))
        setTitle(text);
    if (std::string text; attributes.read("text", text))
        setText(text);
}

/*
 * A button of fixed size that fills a layout with its picture and name, and changes its look
 * through setChosen() and setMark().
 */
#include "app/views/widget/ChoiceTile.h"

#include "engine/layout/Layout.h"

#include <string>

ChoiceTile::ChoiceTile(std::string_view picture, std::string_view text)
{
    engine::applyStyle(*this, "button.tile");
    setSize({200, 130});
    addChild(engine::loadLayout("choice_tile"));
    get<engine::Image>("img_choice").setPicture(picture);
    get<engine::Label>("lab_choice").setText(std::string{text});
}

void ChoiceTile::setChosen(bool isChosen)
{
    setPictures(isChosen ? "tab_open" : "row", "tab_open", "row_dark");
}

void ChoiceTile::setMark(std::string_view sign)
{
    auto& mark = get<engine::Image>("img_mark");
    // An empty sign hides the mark and leaves its last picture in place.
    mark.setVisible(!sign.empty());
    if (!sign.empty())
        mark.setPicture(sign);
}

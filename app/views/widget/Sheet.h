#pragma once

#include "engine/using.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Label.h"

#include <string>

// A sheet of vellum as high as what is written on it: a title over a line, then the text, then whatever a layout or the
// code adds below. Without a title the line is missing, too.
//
//     {"name": "sheet", "kind": "sheet", "left": 12, "right": 12, "top": 118, "title": "@mail_feast", "text": "@mail_feast_text"}
//
// What may be longer than the screen stands in a scroll whose content is a column that stretches.
class Sheet final : public Arrange {
public:
    explicit Sheet(const std::string& text = {}, const std::string& title = {});

    void setText(const std::string& text);
    void setTitle(const std::string& title);
    void setPicture(int objID);  // who writes, or what it is about, beside the title
    void setAvatar(std::string_view picture);

    std::string_view kind() const override { return "sheet"; }
    std::string shownText() const override { return {}; }
    void apply(const Attributes& attributes) override;

    Label* lab_title = nullptr;
    Label* lab_text = nullptr;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;

private:
    void showHead();

    class ItemIcon* icon = nullptr;
    Node* head = nullptr;
};

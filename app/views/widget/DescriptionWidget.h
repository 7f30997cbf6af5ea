#pragma once

#include "engine/using.h"
#include "engine/widget/Label.h"

#include <optional>
#include <string>
#include <string_view>

// The description of a screen, in a few lines below its title. It is as high as its text needs; a long one is written smaller.
class DescriptionNewWidget : public Node {
public:
    struct LabelProperty {
        std::optional<std::string> text{};
        std::optional<Align> hAlign{};
        std::optional<float> fontSize{};
        std::optional<Color> color{};
        std::optional<float> wMargin{};  // beside the text, both sides together
        std::optional<float> hMargin{};  // above and below
    };
    struct Param {
        float width = 616;
        std::string text{};
        LabelProperty labProperty{};
    };
    explicit DescriptionNewWidget(const Param& param);

    void setLabel(const LabelProperty& property);
    void setText(const std::string& text) { setLabel({.text = text}); }
    void setTitleLabColor(Color color) { lab_desc->setColor(color); }
    void setFigureVisible(bool visible);  // the ornaments beside the text

    Label* lab_desc = nullptr;

protected:
    DescriptionNewWidget(const Param& param, std::string_view layout);

private:
    float wMargin_ = 20;
    float hMargin_ = 20;
};

// The same on a ground of its own.
class DescriptionWidget final : public DescriptionNewWidget {
public:
    explicit DescriptionWidget(const Param& param) : DescriptionNewWidget(param, "description") {}
    void setImgBkTexture(std::string_view picture);
};

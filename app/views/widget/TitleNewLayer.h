#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"

#include <functional>
#include <string>
#include <string_view>

// Heads a section: a title between two lines, a text at either side where there is something to say, and a button that
// explains. It is as wide as a section, 616, unless told otherwise. Its place is that of its middle.
class TitleNewLayer : public Node {
public:
    struct Param {
        std::string title{};
        std::string left{};
        std::string right{};
        std::function<void()> listener{};  // of the help button
    };
    explicit TitleNewLayer(Param param);

    void setTitleLabText(const std::string& text);
    void setLeftLabText(const std::string& text);
    void setRightLabText(const std::string& text);
    void setTitleLabNewColor(Color color);
    void setTitleLabFontSize(float size);
    void addOneImgeInTitle(std::string_view picture);  // before the title

    // The bar's width, and the height of the panel that hangs below it round the section.
    virtual void setBKsize(float width, float height);
    Size getBKsize() const;
    void setBkVisible(bool visible);
    void setBtn(bool visible);

    Label* lab_center = nullptr;

protected:
    TitleNewLayer(Param param, std::string_view layout);

    Node* img_bk = nullptr;

private:
    void makeRoom();

    Node* img_title_bk = nullptr;
    Node* panel_title = nullptr;
    Label* lab_left = nullptr;
    Label* lab_right = nullptr;
    Button* btn_tip = nullptr;
};

// The older one: on a strip, with its panel shown as soon as it has a height.
class TitleLayer final : public TitleNewLayer {
public:
    explicit TitleLayer(Param param) : TitleNewLayer(std::move(param), "zen_ca_bao_gao_huadong") {}

    void setBKsize(float width, float height) override;
    void setZhuanshi(bool visible);  // the ornaments beside the title
    void setTitleLabColor(Color color) { setTitleLabNewColor(color); }
};

#pragma once

#include "engine/using.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

// Striped lines of facts, as high as there are lines. How many texts a line has decides where they stand: one in the
// middle, a name and its value at both edges, a third text between them.
class CellTwoLab final : public Arrange {
public:
    struct Param {
        std::vector<std::vector<std::string>> tbData{};
        int cellType = 2;  // the most texts in a line; 4: a name and a number, side by side in the middle
        float fontSize = 22;
        std::optional<Color> color{};
    };
    explicit CellTwoLab(const Param& param);

private:
    void addLine(const std::vector<std::string>& texts, const Param& param, bool isStriped);
};

// One point of a list.
class StarTextWidgetCell final : public Row {
public:
    StarTextWidgetCell();
    explicit StarTextWidgetCell(const std::string& text, std::optional<Color> color = {});

    void setData(const std::string& text);
    Label* lab_text = nullptr;
};

class StarTextWidget final : public Node {
public:
    StarTextWidget(Size viewSize, std::vector<std::string> textList);

    void refreshView(std::vector<std::string> textList);
    ListView* list_view = nullptr;
};

// A small title over a line.
class SubTitleWidget final : public Node {
public:
    explicit SubTitleWidget(const std::string& title = {});
    void setTitleText(const std::string& text);

private:
    Label* lab_title = nullptr;
};

// The button that asks for more to read, at the end of a list.
class BtnMoreInfoWidget final : public Node {
public:
    explicit BtnMoreInfoWidget(std::function<void()> callback, Size size = {600, 100});
    Button* btn_moreinfo = nullptr;
};

// Texts side by side, each at its part of the row's width.
class LabelsView : public Node {
public:
    struct Entry {
        std::string text{};
        float fontSize = 24;
        std::optional<Color> color{};
        float scale = 1;  // 0 to 1: where its middle stands
        float width = 0;  // wraps there
    };
    struct Param {
        std::vector<Entry> list{};
        Size size{600, 0};
        bool bkVisible = false;
        std::string customBkImg = "row";
        bool selected = false;
    };
    explicit LabelsView(const Param& param);

    std::vector<Label*> lab_view;
};

class LabelsTitleView final : public LabelsView {
public:
    explicit LabelsTitleView(const std::string& title);
};

// A title with rows of labels below it.
class BuildingFormView final : public Arrange {
public:
    BuildingFormView(std::string title, std::vector<LabelsView::Param> list) : Arrange(Kind::Column), title_(std::move(title)), list_(std::move(list))
    {}
    void initWidget();

private:
    std::string title_;
    std::vector<LabelsView::Param> list_;
};

#pragma once

#include "engine/node/Node.h"

namespace engine {

// Places its children side by side, below each other, or in a grid. Hidden children take no room. Without a width or
// height it is as large as they need. Children with "grow" share what is left over.
class Arrange : public Node {
public:
    enum class Kind : std::uint8_t { Row, Column, Grid };

    explicit Arrange(Kind kind = Kind::Row) : kind_(kind) {}

    void setGap(float gap) { setGap(Vec2{gap, gap}); }
    void setGap(Vec2 gap);          // between neighbours, across and up
    void setPadding(Insets padding);
    void setColumns(int columns);   // of a grid
    void setAlign(Align align);     // across the line: where lower children stand in a row
    void setSpread(Align spread);   // along the line, where room is left over
    void setStretch(bool stretch);  // children fill the line's whole height (of a row) or width (of a column)

    std::string_view kind() const override;
    void apply(const Attributes& attributes) override;

protected:
    Size measure(Size given) override;
    void layOut() override;
    bool arrangesChildren() const override { return true; }

private:
    // A line runs along its main axis; for a column that is the way down.
    struct Item {
        Node* node;
        float length;
        float breadth;
        float grow;
    };
    std::vector<Item> items() const;
    Size measureLine(Size given);
    Size measureGrid(Size given);
    void layOutLine();
    void layOutGrid();

    Kind kind_;
    Align align_ = Align::Middle;
    Align spread_ = Align::Start;
    bool stretch_ = false;
    int columns_ = 1;
    Vec2 gap_;
    Insets padding_;
};

}  // namespace engine

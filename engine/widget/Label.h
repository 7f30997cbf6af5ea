#pragma once

#include "engine/node/Node.h"

namespace engine {

// Written text. Without a width it is as wide as its text and breaks only at "\n". With one it wraps there, or with
// maxLines it is cut and ends with " ...". One line of size 24 is 24 high.
class Label : public Node {
public:
    explicit Label(std::string text = {}, float size = 22);

    void setText(std::string text);
    void setText(std::vector<TextSpan> spans);  // runs of different colour
    std::string text() const;
    void setFontSize(float size);
    void setColor(Color color);  // of the letters alone; setTint() colours outline and children too
    Color color() const { return request_.style.color; }
    void setOutline(float width, Color color = Color::hex(0x0A1113));
    void setAlign(Align align);
    void setVerticalAlign(Align align);  // Start is the top
    void setMaxLines(int lines);         // 0: as many as it takes
    void setShrinks(bool shrinks);       // to seven tenths at the least, once its lines are filled
    void setTextStyle(const TextStyle& style);
    const TextStyle& textStyle() const { return request_.style; }
    Size textSize() const;  // of the letters, also where the label is larger
    Vec2 cornerOfText() const;  // its lower left, in the label
    bool isCut() const;
    Vec2 cursorPlace(std::size_t byte) const;  // lower left of the input mark before this byte of the text

    std::string_view kind() const override { return "label"; }
    std::string shownText() const override { return text(); }
    void apply(const Attributes& attributes) override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;

private:
    const TextBlock& block() const;
    void shape(Size given);

    TextRequest request_;
    std::shared_ptr<const TextBlock> block_;
    Align verticalAlign_ = Align::Middle;
    bool shrinks_ = false;
};

// Reads font, size, color, outline... of a layout.
bool readTextStyle(const Attributes& attributes, TextStyle& style);

}  // namespace engine

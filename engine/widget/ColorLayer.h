#pragma once

#include "engine/node/Node.h"

namespace engine {

// A plain area, or one that changes from its upper to its lower colour: the dimming under a window, a line, a shade.
class ColorLayer : public Node {
public:
    explicit ColorLayer(Color color = {}, Size size = {});

    void setColor(Color color) { setColors(color, color); }
    void setColors(Color upper, Color lower);

    std::string_view kind() const override { return "color"; }
    void apply(const Attributes& attributes) override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;

private:
    Color upper_;
    Color lower_;
};

}  // namespace engine

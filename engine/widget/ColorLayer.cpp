/*
 * Paints a node's rectangle in one colour or as a vertical gradient, with every colour change
 * passing through setColors.
 */
#include "engine/widget/ColorLayer.h"

#include "engine/layout/Attributes.h"

namespace engine {

ColorLayer::ColorLayer(Color color, Size size) : upper_(color), lower_(color)
{
    setSize(size);
}

void ColorLayer::setColors(Color upper, Color lower)
{
    upper_ = upper;
    lower_ = lower;
    redraw();
}

void ColorLayer::draw(Canvas& canvas, const Paint& paint)
{
    const Size size = this->size();
    if (upper_ == lower_) {
        Paint own = paint;
        own.color = own.color * upper_;
        canvas.rectangle({0, 0, size.width, size.height}, own);
        return;
    }
    // Here y grows upwards, so y = 0 is the lower edge. The two triangles share the diagonal from
    // lowerRight to upperLeft.
    const Vertex lowerLeft{{0, 0}, {}, lower_};
    const Vertex lowerRight{{size.width, 0}, {}, lower_};
    const Vertex upperLeft{{0, size.height}, {}, upper_};
    const Vertex upperRight{{size.width, size.height}, {}, upper_};
    const Vertex corners[] = {lowerLeft, lowerRight, upperLeft, upperLeft, lowerRight, upperRight};
    canvas.triangles(nullptr, corners, paint);
}

void ColorLayer::apply(const Attributes& attributes)
{
    Node::apply(attributes);
    if (Color color; attributes.read("color", color))
        setColor(color);
    // Read after "color", which sets both ends, so a layout can give both: "color" then remains
    // only as the upper one.
    if (Color lower; attributes.read("color_bottom", lower))
        setColors(upper_, lower);
}

}  // namespace engine

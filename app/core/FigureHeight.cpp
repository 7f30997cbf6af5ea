/*
 * Measures the painted part of a figure's first standing frame, relative to its foot where a
 * position is asked for.
 */
#include "app/core/FigureHeight.h"

#include "engine/Canvas.h"

namespace {

const engine::Frame& standing(std::string_view figure)
{
    const engine::Motion* const motion = engine::pictures().motion(figure, "stand");
    // Without a standing motion, or with an empty one, the figure's single frame is measured.
    return motion && !motion->frames.empty() ? *motion->frames.front() : engine::pictures().frame(figure);
}

}

float headOf(std::string_view figure)
{
    const engine::Frame& frame = standing(figure);
    // Painted from 4 with height 100 and the foot at 10, this gives 94.
    return frame.painted.y + frame.painted.height - frame.foot.y;
}

float widthOf(std::string_view figure)
{
    return standing(figure).painted.width;
}

float middleOf(std::string_view figure)
{
    const engine::Frame& frame = standing(figure);
    return frame.painted.x + frame.painted.width / 2 - frame.foot.x;
}

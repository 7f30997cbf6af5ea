/*
 * Chains "idle" and "attack" by their callbacks; a figure that lacks either is left untouched.
 */
#include "app/util/Figures.h"

#include "engine/effect/Figure.h"

void functionCommon::exercise(engine::Figure& figure)
{
    if (!figure.canDo("idle") || !figure.canDo("attack"))
        return;
    figure.playOnce("idle", [&figure] { figure.playOnce("attack", [&figure] { exercise(figure); }); });
}

#include "app/util/Figures.h"

#include "engine/effect/Figure.h"

void functionCommon::exercise(engine::Figure& figure)
{
    if (!figure.canDo("idle") || !figure.canDo("attack"))
        return;
    figure.play("idle", false, [&figure] { figure.play("attack", false, [&figure] { exercise(figure); }); });
}

#pragma once

#include "app/core/Walker.h"

// Somebody on the map of a trial's chapter: waits, walks to the next place, drops from the sky or falls in battle. Taps
// are the node's own: onTap, with functionCommon::setTapSound for its sound.
class ChapterFigure : public Walker {
public:
    explicit ChapterFigure(std::string_view figure) : Walker(figure) {}

    void initAnimation() { play("idle"); }
    void initAnimationWithDelay();  // several on one map don't breathe together

    // Waits for that time, then walks for as long to each of the points.
    void runToNextPos(Seconds time, Vec2 point) { runToNextPosWithLine(time, {point}); }
    void runToNextPosWithLine(Seconds time, std::vector<Vec2> points);
    void playFall(Vec2 point);  // from the sky
    void playDie();             // and is gone
    void setModelFaceing(Vec2 end, Vec2 begin) { lookTo(end - begin); }

private:
    void runToNext(Seconds time, std::vector<Vec2> points);
};

// Signs of the place to go next. They go on until the node leaves.
void beginRotation(Node& node);
void beginFade(Node& node);
void beginMoveUp(Node& node);

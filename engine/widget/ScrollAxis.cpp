/*
 * Moves one offset by one cause at a time: a finger between hold() and release(), else a glide,
 * else the spring beyond an end, else momentum. step() tries them in that order and must be called
 * each frame until it returns false. An end that was passed is remembered in reached_ until it is
 * taken.
 */
#include "engine/widget/ScrollAxis.h"

#include <algorithm>

namespace engine {

void ScrollAxis::setLimit(double limit)
{
    // Content smaller than its view gives a negative limit, which becomes 0. In motion the offset
    // is left alone, and the spring brings it back.
    limit_ = std::max(limit, 0.0);
    if (!held_ && !glide_ && speed_ == 0)
        offset_ = std::clamp(offset_, 0.0, limit_);
}

void ScrollAxis::jumpTo(double offset)
{
    stop();
    offset_ = std::clamp(offset, 0.0, limit_);
}

void ScrollAxis::shift(double way)
{
    offset_ += way;
    // The glide moves along, so what is left of its way stays the same.
    if (glide_) {
        glide_->from += way;
        glide_->to += way;
    }
}

void ScrollAxis::glideTo(double offset, Seconds time, Easing easing)
{
    stop();
    glide_ = Glide{offset_, std::clamp(offset, 0.0, limit_), time, easing};
}

void ScrollAxis::hold()
{
    stop();
    held_ = true;
    reached_ = 0;
    way_ = 0;
    time_ = {};
}

void ScrollAxis::drag(double way, Seconds time)
{
    // Beyond an end the content follows the finger less and less willingly.
    offset_ += isBeyond() && brakes_ ? way * 0.4 : way;
    // Noted before the clamp below, so that an end counts even where nothing bounces.
    if (isBeyond())
        reached_ = offset_ < 0 ? -1 : 1;
    if (!bounces_)
        offset_ = std::clamp(offset_, 0.0, limit_);
    // A frame may bring several moves at once, so the speed is taken over some milliseconds.
    way_ += way;
    time_ += time;
    if (time_ < std::chrono::milliseconds{8})
        return;
    // From rest, 16 units in 8 ms are 2000 a second, of which 0.7 gives 1400. The same again gives
    // 420 + 1400 = 1820, so one uneven move can't set the speed alone.
    speed_ = std::clamp(speed_ * 0.3 + way_ / time_.count() * 0.7, -topSpeed_, topSpeed_);
    way_ = 0;
    time_ = {};
}

void ScrollAxis::release()
{
    held_ = false;
}

bool ScrollAxis::isMoving() const
{
    return !held_ && (glide_ || speed_ != 0 || isBeyond());
}

bool ScrollAxis::step(Seconds time)
{
    if (held_)
        return false;
    if (glide_) {
        glide_->passed += time;
        // A glide without time is finished at once, with no division by 0.
        const double part = glide_->time.count() > 0 ? std::min(glide_->passed / glide_->time, 1.0) : 1;
        offset_ = part >= 1 ? glide_->to : glide_->from + (glide_->to - glide_->from) * double(glide_->easing(float(part)));
        if (part >= 1)
            glide_.reset();
        return isMoving();
    }
    if (isBeyond()) {
        speed_ = 0;
        const double goal = edge();
        // The exponent makes the pull independent of the frame rate: a sixtieth of a second covers
        // about 21 percent of what is left. It would never quite arrive, so the last half unit is
        // skipped.
        offset_ += (goal - offset_) * (1 - std::exp(-14 * time.count()));
        if (std::abs(offset_ - goal) < 0.5)
            offset_ = goal;
        return isMoving();
    }
    offset_ += speed_ * time.count();
    // The loss is in proportion to the speed, so 1400 units a second run on for about 500 units.
    speed_ *= std::exp(-2.8 * time.count());
    if (isBeyond()) {
        reached_ = offset_ < 0 ? -1 : 1;
        if (!bounces_)
            offset_ = edge();
        speed_ = 0;
    }
    if (std::abs(speed_) < 15)
        speed_ = 0;
    return isMoving();
}

int ScrollAxis::takeReachedEnd()
{
    return std::exchange(reached_, 0);
}

}  // namespace engine

#pragma once

#include "engine/effect/Figure.h"
#include "engine/using.h"

#include <cstdint>
#include <functional>
#include <map>
#include <string_view>

namespace engine {
class Image;
class ProgressBar;
}

// Somebody who stands on the field of a hero battle, with his bar, his foot ring and whatever is on him. Everything he does
// keeps to the field's pace.
class HeroFigure : public Node {
public:
    enum class Kind { Hero, Creature, Captain };
    HeroFigure(std::string_view figure, Kind kind, bool isOwn);

    void walkTo(Vec2 place, Seconds time);
    Vec2 goal() const { return goal_; }  // where he stands, or will

    enum class Attack : std::uint8_t { Blow, Shot };
    // Reaches the foe, or lets his shot go, when this time is over.
    void strike(Vec2 foe, Seconds until, Attack attack, std::function<void()> released = {});
    void stopStrike();
    void act(std::string_view action);  // once, then he stands again
    void prepare(std::string_view action, Seconds until);  // what it brings is due then
    void leapAt(Vec2 foe);  // and back, with a trail of light

    void flinch(float lostShare);  // away from the other side
    void fall(std::function<void()> gone);
    bool breaksDown() const { return breaksDown_; }  // too large to tip over: he falls on the spot
    static constexpr Seconds trembles = std::chrono::milliseconds{630};  // before he breaks down
    void flyAway();
    void cheer();
    void rejoice();  // for a moment

    void setLife(float share);
    void setDark(bool isDark);  // while somebody else has his moment
    // A spell that lasts, by the number of its cause.
    void hold(int cause, std::string_view effect);
    void release(int cause);

    Vec2 chest() const;  // in the field
    Vec2 head() const;
    float reach(float side) const;  // of what is painted of him, to the left (-1) or to the right
    float height() const { return height_; }

private:
    void standStill();

    Node& body_;  // leans, lunges and is thrown back, while the foot ring stays
    Figure& figure_;
    ProgressBar& bar_;
    std::map<int, NodeRef<>> spells_;
    Vec2 goal_;
    float height_;
    float width_, middle_;
    bool breaksDown_ = false;
    float side_;  // 1 towards the right, where the foes of the own side stand
    bool isFalling_ = false;
    bool isStriking_ = false;  // until the blow falls, whatever hits him meanwhile
};

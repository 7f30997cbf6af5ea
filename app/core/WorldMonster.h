#pragma once

#include "app/constant/WholeDefineNotice.h"
#include "app/core/Walker.h"

#include <optional>

// A monster that lives on its place: it strolls about, strikes at who attacks it, and dies there.
//
//     WorldMonster& ogre = tile.add<WorldMonster>("30507");   // strolls from now on
//     ogre.goBackCenterAndAttack(attacker);                    // home in a second, and then at him
class WorldMonster final : public Walker {
public:
    explicit WorldMonster(std::string_view figure);

    void setStateType(WorldMonsterStateType state);
    WorldMonsterStateType getStateType() const { return state_; }

    void setNeedMove(bool needMove);        // false: it stays where it is put, as in a march
    void setIsRepeatAction(bool isRepeat);  // stands and strikes in turn, three seconds each: a guard
    void restartAction();                   // strolls again, round the same place
    void goBackCenterAndAttack(Vec2 enemy);

    // Where it may go next, seen from its place: somewhere on the outline of a flat diamond.
    static Vec2 drawPoint();
    static constexpr Vec2 range{50, 15};

protected:
    void onEnter() override;

private:
    Vec2 centre();
    void stroll();

    WorldMonsterStateType state_ = WorldMonsterStateType::idle;
    std::optional<Vec2> centre_;  // where it was put, known when it first moves
    bool needMove_ = true;
    Listener guard_;
};

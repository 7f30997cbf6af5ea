#pragma once

#include "app/battleModule/creature/CreatureVO.h"
#include "engine/stage/Space.h"
#include "engine/using.h"

#include <functional>
#include <vector>

// One thing that a creature is told to do.
struct CreatureAct {
    CreatureEvent type = CreatureEvent::CREATURE_END;
    Vec3 pos{};                  // of a walk
    int index = 0;               // who strikes, by his number on the field
    std::vector<int> targets{};  // whom
    int damage = 0;              // what it does to the life of each: a loss is below 0
};

// Plays what a single creature is told to do, one thing after the other, and tells when the list is over. How it looks is up
// to those who derive from this: BaseCreatureFMSComponent moves an Actor3d, BaseCreature a flat picture.
class CreaturePlayer {
public:
    using Finder = std::function<CreaturePlayer*(int index)>;

    CreaturePlayer(std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex);
    virtual ~CreaturePlayer() = default;

    void playEvent(std::vector<CreatureAct> list);
    std::function<void()> creatureEnd;  // CREATURE_END

    virtual void attacked(const CreatureAct& blow) = 0;
    bool isLive() const { return vo_->hp > 0; }
    std::int64_t getHp() const { return vo_->hp; }
    CreatureState getState() const { return state_; }
    const CreatureVO& data() const { return *vo_; }

protected:
    virtual void setStateType(CreatureState state) = 0;
    virtual void walk(const CreatureAct& act) = 0;
    virtual void attack(const CreatureAct& act) = 0;

    void idle();    // the dead don't
    void goOn();    // with the next event
    void endAct();  // both
    CreaturePlayer* player(int index) const { return getPlayerByIndex_ ? getPlayerByIndex_(index) : nullptr; }
    int direction() const { return vo_->camp == CreatureVODefine::CAMP_DEFFENCE ? -1 : 1; }
    bool shoots() const { return vo_->attack_type == CreatureVODefine::attack_far; }

    std::shared_ptr<CreatureVO> vo_;
    CreatureState state_ = CreatureState::STATE_NULL;

private:
    void handle();

    Finder getPlayerByIndex_;
    std::vector<CreatureAct> event_arr_;
    std::size_t event_index_ = 0;
};

std::string_view nameOf(CreatureState state);  // "STATE_IDLE"

/*
 * Works through a list of acts one at a time. A walk or an attack goes to the deriving class,
 * which has to call goOn() or endAct() once it is done, or the list stands still. An end act lays
 * the creature idle and reports it, while a list that runs out without one stops silently.
 */
#include "app/battleModule/creature/CreatureEvents.h"

using enum CreatureEvent;
using enum CreatureState;

CreaturePlayer::CreaturePlayer(std::shared_ptr<CreatureVO> vo, Finder getPlayerByIndex)
    : vo_(std::move(vo)), getPlayerByIndex_(std::move(getPlayerByIndex))
{}

void CreaturePlayer::playEvent(std::vector<CreatureAct> list)
{
    event_arr_ = std::move(list);
    event_index_ = 0;
    handle();
}

void CreaturePlayer::handle()
{
    if (event_index_ >= event_arr_.size())
        return;
    const CreatureAct act = event_arr_[event_index_];  // a new list may come meanwhile
    switch (act.type) {
    case CREATURE_WALK: return walk(act);
    case CREATURE_ATTACK: return attack(act);
    case CREATURE_END:
        idle();
        // Comes last, so that whoever listens may start a new list from inside this call: nothing
        // of the old one is touched afterwards.
        if (creatureEnd)
            creatureEnd();
        return;
    default: return goOn();
    }
}

void CreaturePlayer::goOn()
{
    ++event_index_;
    handle();
}

void CreaturePlayer::idle()
{
    if (isLive())
        setStateType(STATE_IDLE);
}

void CreaturePlayer::endAct()
{
    idle();
    goOn();
}

std::string_view nameOf(CreatureState state)
{
    switch (state) {
    case STATE_NULL: return "STATE_NULL";
    case STATE_IDLE: return "STATE_IDLE";
    case STATE_WALK: return "STATE_WALK";
    case STATE_ATTACK: return "STATE_ATTACK";
    case STATE_ATTACKED: return "STATE_ATTACKED";
    case STATE_DIE: return "STATE_DIE";
    case STATE_DEATH: return "STATE_DEATH";
    case STATE_WIN: return "STATE_WIN";
    }
    return "";
}

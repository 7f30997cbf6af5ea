#pragma once

// Tag of a record request, echoed in "GET_MAIL_DETAIL".
namespace battle_record_tag {
enum BattleRecordTag : int {
    RecordTag_Trial = 0,
    RecordTag_CityMonster = 1,
    RecordTag_Mail = 2,
};
}
using battle_record_tag::BattleRecordTag;

// Keys of the replay script.
namespace battle_event {
enum BattleEvent : int {
    BATTLE_INIT,
    BATTLE_ROUND,
    BATTLE_RESULT,
};
}
using battle_event::BattleEvent;

// Creature events of the replay script and notices of a legion.
namespace creature_event {
enum CreatureEvent : int {
    CREATURE_START,
    CREATURE_WALK,
    CREATURE_IDLE,
    CREATURE_ATTACK,
    CREATURE_END,
    CREATURE_DIE,
    CREATURE_ADD,
};
}
using creature_event::CreatureEvent;

// Kinds of an attack entry.
namespace attack_event {
enum AttackEvent : int {
    ATTACK_HURT,
    ATTACK_HEAL,
};
}
using attack_event::AttackEvent;

// States of legions, troop models and creatures.
namespace creature_state {
enum CreatureState : int {
    STATE_NULL,
    STATE_IDLE,
    STATE_WALK,
    STATE_ATTACK,
    STATE_ATTACKED,
    STATE_DIE,
    STATE_DEATH,
    STATE_WIN,
};
}
using creature_state::CreatureState;

// Camp and attack type of a troop actor.
namespace CreatureVODefine {
inline constexpr int CAMP_ATTACK = 0;
inline constexpr int CAMP_DEFFENCE = 1;
inline constexpr int attack_short = 1;
inline constexpr int attack_far = 2;
}

// Figures of the replay director.
namespace BattleDirectorDefine {
inline constexpr int MAXNUM = 60;
inline constexpr int LESSSCALE = 2;
inline constexpr int MAXLINE = 20;
inline constexpr int SHOW_HEAD = 100;
}

// Class of a creature's action list in a round.
namespace round_action_type {
enum RoundActionType : int {
    ACTION_NONE_ACTION = 0,
    ACTION_ONLY_MOVE = 1,
    ACTION_ONLY_ATTACK = 2,
    ACTION_MOVE_ATTACK = 3,
};
}
using round_action_type::RoundActionType;

// Seconds until the city wall falls, in a replay and in the opening movie.
namespace BattlePlayerDefine {
inline constexpr int REMOVE_TIME = 3;
}

// Drawing orders of the troop battle.
namespace battle_layer_order {
enum BattleLayerOrder : int {
    BATTLE_BG_LAYER = 1,
    BATTLE_LAYER = 2,
    FACE_LAYER = 3,
};
}
using battle_layer_order::BattleLayerOrder;

// Drawing orders inside the sprite creature.
namespace BaseCreatureDefine {
inline constexpr int ORDER_BACK_EFFECT = 1;
inline constexpr int ORDER_BODY = 2;
inline constexpr int ORDER_FRONT_EFFECT = 3;
inline constexpr int ORDER_TITLE = 4;
inline constexpr int ORDER_TITLE_HP = 5;
}

#pragma once

// State of a building (blockState, beforeBlockState) and of a city (cityState).
namespace block_state {
enum BlockState : int {
    Normal_State = 0,
    UnderConstruction = 1,
    Rebuilding = 2,
    Demolishing = 3,
    BuildingLock = 4,
    Slow = 8,
    Paralysis = 9,
    Fired = 10,
    MovieFired = 100,
};
}
using block_state::BlockState;

// State of a hero.
namespace hero_state {
enum HeroState : int {
    Idle = 0,
    InMarch = 1,
    BeCaptured = 2,
    Dead = 3,
    Pray = 4,
    Expore = 5,
};
}
using hero_state::HeroState;

// State of troops in counts and army groups.
namespace troop_state {
enum TroopState : int {
    Troop_Idle = 1,
    Troop_Injured = 2,
    Troop_Cure = 3,
    Troop_Protect = 4,
};
}
using troop_state::TroopState;

// State of a technology.
namespace technology_state {
enum TechnologyState : int {
    TechIdle = 0,
    Researching = 1,
    Sealed = 2,
};
}
using technology_state::TechnologyState;

// Result of a check whether something may be built or researched; above 0 refuses.
namespace operate_state {
enum OperateState : int {
    NotCond = 0,
    PrepositionLack = 1,
    QueueFull = 2,
    ResourceLack = 3,
};
}
using operate_state::OperateState;

// Addition id of the newcomer protection in the buff list, beside 498.
namespace protect_state {
enum ProtectState : int {
    NewProtect = 499,
};
}
using protect_state::ProtectState;

#pragma once

// In the group CMD_GAME_PLAYER_JOIN_SERVER: a player stands on another server now. The body is raw.
inline constexpr int STS_ACTION_SERVER_SWITCH_STATE = 100;

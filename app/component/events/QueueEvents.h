/*
 * Holds one event without data: its type is the whole message.
 */
#pragma once

struct event_refresh_tui_jian_ren_wu {};

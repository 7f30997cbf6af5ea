#pragma once

// The game is written on top of the engine and uses its names as they are.
namespace engine {}
using namespace engine;
